import { useEffect, useRef } from 'react';
import { Button } from '../buttons/button.tsx';
import { Input } from '../forms/input.tsx';
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from './dialog.tsx';
import { useRegisterModal } from './ModalContext.tsx';

interface RenameDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  title: string;
  value: string;
  onValueChange: (value: string) => void;
  /** The caller renames, and closes the dialog. */
  onSubmit: () => void;
  placeholder?: string;
}

export function RenameDialog({
  open,
  onOpenChange,
  title,
  value,
  onValueChange,
  onSubmit,
  placeholder = 'Enter a name...',
}: RenameDialogProps) {
  const inputRef = useRef<HTMLInputElement>(null);
  const close = () => onOpenChange(false);
  useRegisterModal(open, close);

  useEffect(() => {
    if (!open) return;
    // A menu that opened the dialog first gives the focus back to its button.
    const timer = setTimeout(() => {
      inputRef.current?.focus();
      inputRef.current?.select();
    });
    return () => clearTimeout(timer);
  }, [open]);

  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent
        aria-describedby={undefined}
        className="sm:max-w-[400px]"
        onOpenAutoFocus={(event) => event.preventDefault()}
      >
        <DialogHeader>
          <DialogTitle>{title}</DialogTitle>
        </DialogHeader>
        <form
          className="grid gap-4"
          onSubmit={(event) => {
            event.preventDefault();
            onSubmit();
          }}
        >
          <Input
            ref={inputRef}
            aria-label="Name"
            value={value}
            onChange={(event) => onValueChange(event.target.value)}
            placeholder={placeholder}
          />
          <DialogFooter>
            <Button variant="ghost" size="sm" onClick={close}>
              Cancel
            </Button>
            {/* While it is disabled, Enter does nothing either. */}
            <Button type="submit" size="sm" disabled={!value.trim()}>
              Save
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  );
}
