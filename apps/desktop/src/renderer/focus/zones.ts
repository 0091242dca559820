import { findFirstTabStop, findNextTabStop } from './tab-stops.ts';

/** The parts of the window between which the keyboard leads, in their order. */
export const ZONE_ORDER = ['sidebar', 'session-list', 'chat'] as const;

/** The popover lies above the others, and Tab goes round in it. */
export type FocusZoneId = (typeof ZONE_ORDER)[number] | 'edit-popover';

export interface FocusZone {
  id: FocusZoneId;
  ref: { readonly current: HTMLElement | null };
  /** Puts the focus on the right element of the zone. Without it the first control gets it. */
  focusFirst?: () => void;
}

/** Knows the zones that the window shows. Split panes share one: when the latest closes, the one before has it again. */
export function createFocusZones() {
  let zones: readonly FocusZone[] = [];
  const find = (id: FocusZoneId) => zones.findLast((zone) => zone.id === id);
  const findZoneOf = (element: Element | null = null) =>
    zones.findLast(({ ref }) => ref.current?.contains(element));

  return {
    find,
    register: (zone: FocusZone) => void (zones = [...zones, zone]),
    unregister: (zone: FocusZone) => void (zones = zones.filter((other) => other !== zone)),

    /** Where the focus is, whichever way it has come there. */
    findFocusedId: () => findZoneOf(document.activeElement)?.id,

    moveFocusInto({ ref, focusFirst }: FocusZone): void {
      focusFirst?.();
      const container = ref.current;
      if (focusFirst && container?.contains(document.activeElement)) return;
      if (container) findFirstTabStop(container)?.focus();
    },

    /** Goes round from a zone to the next one in which there is a control, or to the one before it. */
    findNeighbour(id: FocusZoneId | null, step: 1 | -1): FocusZoneId | undefined {
      const order = step === 1 ? ZONE_ORDER : ZONE_ORDER.toReversed();
      const start = order.findIndex((other) => other === id) + 1;
      return [...order.slice(start), ...order.slice(0, start)].find((other) => {
        const container = find(other)?.ref.current;
        return container && findFirstTabStop(container);
      });
    },

    /** Whether the Tab key leads from one zone to another. What belongs to none, such as a toast, lies between them. */
    isFocusAtEnd(): boolean {
      const { activeElement } = document;
      const zone = findZoneOf(activeElement);
      if (zone?.id === 'edit-popover') return false;
      const nextZone = zone && activeElement && findZoneOf(findNextTabStop(activeElement));
      return Boolean(nextZone && nextZone.id !== zone?.id);
    },
  };
}
