// What passes between the host and a window, as text (value-codec.ts). Host and page both import this file, and it
// imports nothing.

/** From a window to the host. */
export type FromWindow =
  // The page's own messages.
  | ['request', id: number, channel: string, values: unknown[]]
  | ['send', channel: string, values: unknown[]]
  /** Asks for the path of a file that the shell's script holds ready under this id. */
  | ['path', id: number]
  // Those of the shell's scripts.
  | ['call', id: number, surface: number, name: string, values: unknown[]]
  | ['finish', surface: number, result: unknown]
  | ['foreign', url: string]
  | ['focus', isFocused: boolean]
  | ['resize']
  /** The user wants the page larger (1), smaller (-1) or in its natural size (0). */
  | ['zoom', step: number];

/** An answer from the host. */
export type Answer = ['answer', id: number, value: unknown] | ['failure', id: number, message: string];

/** From the host to the page. */
export type ToPage =
  | Answer
  | ['push', channel: string, values: unknown[]]
  /** Items of a long list, ahead of the answer that it belongs to. */
  | ['items', id: number, items: unknown[]]
  /** An answer without its long list: that is the field of this name, or without a name the answer itself. */
  | ['rest', id: number, value: unknown, field: string | undefined];

/** The event by which the page's world hands the shell's world their common wire, before any script of the page. */
export const WIRE_OFFER = 'shell-wire';
