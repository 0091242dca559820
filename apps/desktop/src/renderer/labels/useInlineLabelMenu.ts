import type { LabelConfig } from '@zentrove/core/labels/label-config';
import { extractLabelId } from '@zentrove/core/labels/label-entries';
import { useMemo, type RefObject } from 'react';
import { beginsWord, createTriggerFinder } from '../kit/menus/caret-trigger.ts';
import { useCaretTrigger, type CaretMenuInputElement } from '../kit/menus/useCaretTrigger.ts';
import type { SessionStatus, SessionStatusId } from '../statuses/session-status.tsx';
import { listItems } from './label-search.ts';

export type LabelMenuInputElement = CaretMenuInputElement;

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

const findTrigger = createTriggerFinder('#＃', '/-', beginsWord);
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
  const trigger = useCaretTrigger({ inputRef, findTrigger });
  const applied = useMemo(() => new Set(sessionLabels.map(extractLabelId)), [sessionLabels]);
  const isNaming = trigger.filter !== '';
  const items = useMemo(
    () =>
      listItems(labels)
        .map((item) => ({ ...item, isSet: applied.has(item.id) }))
        // Whoever writes the name of one that is set means that label too, and nothing for the agent.
        .filter(({ isSet }) => isNaming || !isSet),
    [labels, applied, isNaming],
  );

  return {
    isOpen: trigger.isOpen,
    filter: trigger.filter,
    position: trigger.position,
    items,
    states: sessionStatuses,
    activeStateId,
    close: trigger.close,
    /** Call this with every change of the text. */
    handleInputChange: (text: string, caret: number) => void trigger.handleInputChange(text, caret),
    /** Gives the message without what has opened the menu. Without an id, no label is chosen. */
    handleSelect(labelId: string): string {
      const text = trigger.cutTrigger().join('').trim();
      if (labelId && !applied.has(labelId)) onSelect(labelId);
      return text;
    },
  };
}
