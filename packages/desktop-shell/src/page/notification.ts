import type { Surface } from './surface.ts';

declare const surface: Surface<
  { title: string; body: string; icon?: string },
  { shown(): void; clicked(): void }
>;

const { title, ...options } = surface.input;
const notification = new Notification(title, options);
notification.onshow = () => surface.call('shown');
notification.onclick = () => surface.call('clicked');
notification.onerror = () => surface.finish('refused');
notification.onclose = () => surface.finish();
