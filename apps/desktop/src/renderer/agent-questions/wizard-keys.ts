import type { KeyboardEvent } from 'react';
import {
  closeCustomInput,
  getCustomDraft,
  getCustomRowNumber,
  getQuestion,
  moveQuestion,
  moveRow,
  selectRow,
  skipCurrent,
  type Wizard,
} from './question-wizard.ts';

/** What a key makes of the wizard. The user may go on to the next question with it. */
interface WizardStep {
  wizard: Wizard;
  goesOn?: boolean;
}

/**
 * Gives nothing for a key that means what it always does.
 * @param field for the user's own words, while it is open
 */
export function readWizardKey(
  event: KeyboardEvent,
  wizard: Wizard,
  field: HTMLInputElement | null,
): WizardStep | undefined {
  const { key, repeat, target } = event;
  // The input method has these keys, and a key that is held down answers nothing.
  if (event.nativeEvent.isComposing || (repeat && (key === 'Enter' || key === 'Escape'))) return undefined;
  if (event.altKey) return undefined;
  const isSubmitKey = key === 'Enter' && (event.metaKey || event.ctrlKey);
  if (isSubmitKey) return { wizard, goesOn: true };
  if (event.metaKey || event.ctrlKey || event.shiftKey) return undefined;
  if (key === 'ArrowUp') return { wizard: moveRow(wizard, -1) };
  if (key === 'ArrowDown') return { wizard: moveRow(wizard, 1) };
  return target === field ? readFieldKey(key, wizard) : readCardKey(event, wizard);
}

function readFieldKey(key: string, wizard: Wizard): WizardStep | undefined {
  if (key === 'Escape') return { wizard: closeCustomInput(wizard) };
  return key === 'Enter' && !getQuestion(wizard).multiSelect ? { wizard, goesOn: true } : undefined;
}

function readCardKey({ key, target }: KeyboardEvent, wizard: Wizard): WizardStep | undefined {
  if (key === 'ArrowLeft') return { wizard: moveQuestion(wizard, -1) };
  if (key === 'ArrowRight') return { wizard: moveQuestion(wizard, 1) };
  if (key === 'Escape') return { wizard: skipCurrent(wizard) };
  if (/^[1-9]$/.test(key)) {
    return { wizard: Number(key) <= getCustomRowNumber(wizard) ? selectRow(wizard, Number(key)) : wizard };
  }
  // A button that has the focus is what this key presses.
  const isOnButton = target instanceof Element && target.closest('button:not([data-row])') !== null;
  if (key !== 'Enter' || isOnButton) return undefined;
  const chosen = selectRow(wizard, wizard.focusedRowNumber);
  // Whoever has come to the field and written nothing wants to write.
  const isUnwritten =
    wizard.focusedRowNumber === getCustomRowNumber(wizard) && getCustomDraft(wizard).trim() === '';
  return { wizard: chosen, goesOn: !getQuestion(wizard).multiSelect && !isUnwritten };
}
