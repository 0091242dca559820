import { useState } from 'react';
import { RenameDialog } from '../../kit/dialogs/rename-dialog.tsx';
import { useAppShellContext } from '../../shell-context/AppShellContext.tsx';

interface RenameChatDialogProps {
  sessionId: string;
  /** With which the field begins. */
  title: string;
  onClose: () => void;
}

export function RenameChatDialog({ sessionId, title, onClose }: RenameChatDialogProps) {
  const { onRenameSession } = useAppShellContext();
  const [typed, setTyped] = useState(title);
  const rename = () => {
    const name = typed.trim();
    if (name && name !== title) onRenameSession(sessionId, name);
    onClose();
  };
  return (
    <RenameDialog
      open
      onOpenChange={onClose}
      title="Rename Session"
      placeholder="Enter session name..."
      value={typed}
      onValueChange={setTyped}
      onSubmit={rename}
    />
  );
}
