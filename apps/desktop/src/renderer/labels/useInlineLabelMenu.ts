import type { LabelConfig } from '@zentrove/core/labels/label-config';
import { extractLabelId } from '@zentrove/core/labels/label-entries';
import { useMemo, useState, type RefObject } from 'react';
import type { SessionStatus, SessionStatusId } from '../statuses/session-status.tsx';
import type { LabelMenuItem } from './label-search.ts';

/** What the menu needs of the field in which the user types. */
export interface LabelMenuInputElement {
  getBoundingClientRect: () => DOMRect;
  getCaretRect?: () => DOMRect | null;
  readonly value: string;
  readonly selectionStart: number;
}

interface InlineLabelMenuOptions {
  inputRef: RefObject<LabelMenuInputElement | null>;
  /** What the workspace offers. */
  labels: LabelConfig[];
  /** The entries that the session has. */
  sessionLabels?: string[];
  onSelect: (labelId: string) => void;
  sessionStatuses?: SessionStatus[];
  activeStateId?: SessionStatusId;
}

/** A "#" that begins a word, with what stands between it and the caret. */
const TRIGGER = /(?<!\S)#([\w/-]*)$/;
const LINE_HEIGHT = 20;
const CLOSED = { isOpen: false, filter: '', position: { x: 0, y: 0 }, start: -1, text: '', caret: 0 };
const NONE: never[] = [];

/** Notices when the user types "#" in a message, and what the menu that opens then has to offer. */
export function useInlineLabelMenu({
  inputRef,
  labels,
  sessionLabels = NONE,
  onSelect,
  sessionStatuses = NONE,
  activeStateId,
}: InlineLabelMenuOptions) {
  const [state, setState] = useState(CLOSED);
  const items = useMemo(() => {
    const applied = new Set(sessionLabels.map(extractLabelId));
    return listItems(labels).filter(({ id }) => !applied.has(id));
  }, [labels, sessionLabels]);

  const close = () => setState(CLOSED);
  return {
    isOpen: state.isOpen,
    filter: state.filter,
    position: state.position,
    items,
    states: sessionStatuses,
    activeStateId,
    close,
    /** Call this with every change of the text. */
    handleInputChange(text: string, caret: number) {
      const before = text.slice(0, caret);
      const trigger = TRIGGER.exec(before);
      if (!trigger) return close();
      const position = findPosition(inputRef.current, before);
      setState({ isOpen: true, filter: trigger[1] ?? '', position, start: trigger.index, text, caret });
    },
    /** Gives the message without what has opened the menu. Without an id, no label is chosen. */
    handleSelect(labelId: string): string {
      const { start, text, caret } = state;
      if (start === -1) return inputRef.current?.value ?? '';
      if (labelId) onSelect(labelId);
      setState({ ...state, isOpen: false });
      return (text.slice(0, start) + text.slice(caret)).trim();
    },
  };
}

/** Each label stands before those below it. */
function listItems(labels: LabelConfig[], parentPath?: string): LabelMenuItem[] {
  return labels.flatMap((config) => {
    const { id, name, children = [] } = config;
    return [{ id, label: name, config, parentPath }, ...listItems(children, `${parentPath ?? ''}${name} / `)];
  });
}

function findPosition(input: LabelMenuInputElement | null, textBefore: string): { x: number; y: number } {
  const caret = input?.getCaretRect?.();
  if (caret && caret.x > 0) return { x: caret.x, y: caret.y };
  const { left, top } = input?.getBoundingClientRect() ?? { left: 0, top: 0 };
  return { x: left, y: top + LINE_HEIGHT * textBefore.split('\n').length };
}
