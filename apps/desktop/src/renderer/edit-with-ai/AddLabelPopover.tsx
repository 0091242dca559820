import { useMemo } from 'react';
import type { LabelRequest } from './AddLabelProvider.tsx';
import { getEditConfig } from './edit-contexts.ts';
import { EditPopover } from './EditPopover.tsx';

interface AddLabelPopoverProps {
  request: LabelRequest;
  workspaceRoot: string;
  isOpen: boolean;
  onOpenChange: (isOpen: boolean) => void;
}

/** Opens above the composer in which the user has looked for a label that there is not. */
export function AddLabelPopover({
  request: { name, field },
  workspaceRoot,
  isOpen,
  onOpenChange,
}: AddLabelPopoverProps) {
  const config = useMemo(() => getEditConfig('add-label', workspaceRoot), [workspaceRoot]);
  const { left = 0, top = 0 } = field.element?.closest('form')?.getBoundingClientRect() ?? {};
  return (
    <EditPopover
      {...config}
      // The focus returns to it when the popover closes, and goes on to where the user writes.
      trigger={<span tabIndex={-1} onFocus={() => field.focus()} style={{ position: 'fixed', left, top }} />}
      open={isOpen}
      onOpenChange={onOpenChange}
      side="top"
      align="start"
      defaultValue={name && `Add new label ${name}`}
      secondaryAction={{ label: 'Edit File', filePath: config.context.filePath }}
    />
  );
}
