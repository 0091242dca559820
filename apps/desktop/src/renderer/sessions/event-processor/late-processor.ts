import type * as Taking from '../take-event.ts';
import type * as Processor from './processor.ts';

// No window begins with an event, so what takes them over is no part of its first script.

let loaded: (typeof Processor & typeof Taking) | undefined;

/** The window's gate opens after this: by the first event all is there. */
export async function loadEventProcessor(): Promise<void> {
  if (loaded) return;
  const [processor, taking] = await Promise.all([import('./processor.ts'), import('../take-event.ts')]);
  loaded = { ...processor, ...taking };
}

export const takeEvent: typeof Taking.takeEvent = (window, event) => getLoaded().takeEvent(window, event);

export const processEvent: typeof Processor.processEvent = (state, event) =>
  getLoaded().processEvent(state, event);

export const catchUp: typeof Processor.catchUp = (session, events) =>
  events.length === 0 ? session : getLoaded().catchUp(session, events);

function getLoaded() {
  if (!loaded) throw new Error('An event has come before the window was ready for it');
  return loaded;
}
