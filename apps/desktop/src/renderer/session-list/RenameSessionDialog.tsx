import { useState } from 'react';
import { RenameDialog } from '../kit/dialogs/rename-dialog.tsx';

interface RenameSessionDialogProps {
  /** With which the field begins. */
  title: string;
  onRename: (name: string) => void;
  onClose: () => void;
}

export function RenameSessionDialog({ title, onRename, onClose }: RenameSessionDialogProps) {
  const [typed, setTyped] = useState(title);
  const rename = () => {
    const name = typed.trim();
    if (name) onRename(name);
    onClose();
  };
  return (
    <RenameDialog
      open
      onOpenChange={(isOpen) => isOpen || onClose()}
      title="Rename Session"
      placeholder="Enter session name..."
      value={typed}
      onValueChange={setTyped}
      onSubmit={rename}
    />
  );
}
