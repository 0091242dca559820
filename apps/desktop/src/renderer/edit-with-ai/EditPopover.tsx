import { useState, type ComponentProps, type ReactElement } from 'react';
import { Popover, PopoverTrigger, type PopoverPlace } from '../kit/dialogs/popover.tsx';
import { createFilesByKey, type AttachedFiles } from '../sessions/attached-files.ts';
import type { EditConfig } from './edit-contexts.ts';
import { EditPanel } from './EditPanel.tsx';

type Place = Pick<ComponentProps<typeof PopoverPlace>, 'side' | 'align'>;

export interface EditPopoverProps extends Omit<EditConfig, 'example'>, Place {
  /** Opens the popover. */
  trigger: ReactElement;
  example?: string;
  /** The agent has a shell, so nothing lets it do all that it wants. */
  permissionMode?: 'safe' | 'ask';
  /** A path, "user_default" for that of the workspace, or "none" for the session's own folder. */
  workingDirectory?: string;
  /** At the start, in pixels. */
  width?: number;
  triggerClassName?: string;
  /** Whoever gives this opens and closes the popover. */
  open?: boolean;
  onOpenChange?: (isOpen: boolean) => void;
  /** For a popover that is opened from a menu. */
  modal?: boolean;
  /** Opens the file for the user, who changes it himself. */
  secondaryAction?: { label: string; filePath: string };
  /** What stands in the field at the start. */
  defaultValue?: string;
}

/** What is written and not sent. It is still there when the popover opens again. */
export interface UnsentContent {
  text: string;
  files: AttachedFiles;
}

export type ChangeUnsentText = (change: (last: string) => string) => void;

/** A small chat beside something that can be edited, in which the agent does that for the user. */
export function EditPopover({
  trigger,
  triggerClassName,
  open,
  onOpenChange,
  modal = false,
  defaultValue = '',
  ...panel
}: EditPopoverProps) {
  const [isOwnOpen, setIsOwnOpen] = useState(false);
  const isOpen = open ?? isOwnOpen;
  /** By the text with which it was begun: one popover makes several things, each of which the user may leave half written. */
  const [texts, setTexts] = useState<ReadonlyMap<string, string>>(new Map());
  const [files] = useState(createFilesByKey);
  const unsent = { text: texts.get(defaultValue) ?? '', files: files.get(defaultValue) };
  const changeText: ChangeUnsentText = (change) =>
    setTexts((all) => new Map(all).set(defaultValue, change(all.get(defaultValue) ?? '')));
  /** Each opening begins a new conversation. */
  const [opening, setOpening] = useState({ count: 0, isOpen: false });
  if (opening.isOpen !== isOpen) {
    setOpening({ count: opening.count + (isOpen ? 1 : 0), isOpen });
    if (isOpen) changeText((last) => last || defaultValue);
  }

  const change = (isWanted: boolean) => {
    setIsOwnOpen(isWanted);
    onOpenChange?.(isWanted);
  };
  return (
    <Popover open={isOpen} onOpenChange={change} modal={modal}>
      <PopoverTrigger asChild className={triggerClassName}>
        {trigger}
      </PopoverTrigger>
      {opening.count > 0 && (
        <EditPanel
          key={`${opening.count} ${panel.model}`}
          {...panel}
          isOpen={isOpen}
          unsent={unsent}
          onTextChange={changeText}
          onClose={() => change(false)}
        />
      )}
    </Popover>
  );
}
