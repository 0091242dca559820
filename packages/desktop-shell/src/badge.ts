import { busAddress, SessionBus } from './session-bus.ts';

/**
 * The count on the app's icon. Linux desktops with a dock show one when they are told over the session bus.
 * Elsewhere the icon in the dock or task bar belongs to the browser that draws the windows, and the browser shows
 * a count only for web apps that were installed into it; so there is none.
 */
export class AppBadge {
  #desktopEntry: string;
  #bus: Promise<SessionBus> | undefined;

  /** @param desktopEntry the file name of the app's desktop entry: the dock finds the icon by it */
  constructor(desktopEntry: string) {
    this.#desktopEntry = desktopEntry;
  }

  get isSupported(): boolean {
    return busAddress() !== undefined;
  }

  /** Shows a count; 0 takes it away. */
  async setCount(count: number): Promise<void> {
    if (!this.isSupported) return;
    // A dock forgets the count of a sender that has left, so one connection stays open.
    this.#bus ??= this.#connect();
    const bus = await this.#bus;
    bus.emit(
      { path: '/', interface: 'com.canonical.Unity.LauncherEntry', member: 'Update' },
      ['s', `application://${this.#desktopEntry}`],
      ['a{sv}', { count: ['x', count], 'count-visible': ['b', count > 0] }],
    );
  }

  async #connect(): Promise<SessionBus> {
    const forget = () => {
      this.#bus = undefined;
    };
    try {
      const bus = await SessionBus.connect();
      bus.onClose(forget);
      return bus;
    } catch (error) {
      forget();
      throw error;
    }
  }
}
