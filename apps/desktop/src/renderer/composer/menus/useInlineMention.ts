import { useMemo, type RefObject } from 'react';
import type { LoadedSkill, LoadedSource } from '#contract';
import { createTriggerFinder } from '../../kit/menus/caret-trigger.ts';
import { useCaretTrigger, type CaretMenuInputElement } from '../../kit/menus/useCaretTrigger.ts';
import { createMentionSections, type MentionItem } from './mention-items.ts';
import { createMentionToken } from './mention-token.ts';
import { isValidMentionTrigger } from './mention-trigger.ts';
import { useFileSearch } from './useFileSearch.ts';

export type MentionInputElement = CaretMenuInputElement;

export interface UseInlineMentionOptions {
  inputRef: RefObject<MentionInputElement | null>;
  skills: LoadedSkill[];
  sources: LoadedSource[];
  /** The folder in which files are searched. */
  basePath?: string;
  onSelect: (item: MentionItem) => void;
  /** The name of the workspace's folder, under which the agent knows its skills. */
  workspaceId?: string;
  /** Without it, the menu offers connected apps alone. */
  showSkillsAndFiles?: boolean;
}

/** What is typed may be a path. */
const findTrigger = createTriggerFinder('@＠', '/.-', isValidMentionTrigger);
const NONE: never[] = [];

/** Notices when the user types "@" in a message, and what the menu that opens then has to offer. */
export function useInlineMention({
  inputRef,
  skills,
  sources,
  basePath,
  onSelect,
  workspaceId,
  showSkillsAndFiles = false,
}: UseInlineMentionOptions) {
  const trigger = useCaretTrigger({ inputRef, findTrigger });
  const search = useFileSearch(showSkillsAndFiles ? basePath : undefined);
  const sections = useMemo(
    () => createMentionSections(showSkillsAndFiles ? skills : NONE, sources, search.files),
    [showSkillsAndFiles, skills, sources, search.files],
  );
  const close = () => {
    trigger.close();
    search.reset();
  };

  return {
    isOpen: trigger.isOpen,
    /** What the shown rows are found by. While files are searched, it may be an earlier one than `typedFilter`. */
    filter: search.filter,
    typedFilter: trigger.filter,
    position: trigger.position,
    sections,
    close,
    /** Call this with every change of the text. */
    handleInputChange(text: string, caret: number): void {
      const found = trigger.handleInputChange(text, caret);
      if (found) search.find(found.filter);
      else search.reset();
    },
    /** Gives the message with the item in place of what has opened the menu, and the caret behind it. */
    handleSelect(item: MentionItem): { value: string; cursorPosition: number } {
      const [before, after] = trigger.cutTrigger();
      const start = `${before}${createMentionToken(item, workspaceId)} `;
      onSelect(item);
      search.reset();
      return { value: start + after, cursorPosition: start.length };
    },
  };
}
