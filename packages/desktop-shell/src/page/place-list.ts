import type { Place } from '../dialog-contract.ts';
import { element, icon } from './element.ts';

const ICONS: Record<string, string> = {
  Home: 'M3.5 11L12 3.5l8.5 7.5M5.5 9.5V20h13V9.5M10 20v-5.5h4V20',
  Desktop: 'M3 4.5h18v12H3zM12 16.5V20M8 20h8',
  Documents: 'M6 3h8l4 4v14H6zM9 11h6M9 15h6',
  Downloads: 'M12 3.5V15M7 10.5l5 5l5-5M4.5 20h15',
};
const DRIVE = 'M3 13.5h18v6H3zM3 13.5L6 5h12l3 8.5M17 16.5v.01';

/** Shortcuts to the folders where people keep things. */
export class PlaceList {
  readonly element = element('nav', { className: 'places', ariaLabel: 'Places' });
  #buttons = new Map<string, HTMLButtonElement>();
  #onGo: (path: string) => void;

  constructor(onGo: (path: string) => void) {
    this.#onGo = onGo;
  }

  show(places: Place[], current: string): void {
    for (const { name, path } of places) {
      const go = () => this.#onGo(path);
      const button = element('button', { title: path, onclick: go }, icon(ICONS[name] ?? DRIVE), name);
      this.#buttons.set(path, button);
    }
    this.element.replaceChildren(...this.#buttons.values());
    this.mark(current);
  }

  mark(current: string): void {
    for (const [path, button] of this.#buttons) button.ariaCurrent = path === current ? 'location' : null;
  }
}
