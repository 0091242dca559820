import type { ComponentProps } from 'react';
import { Button } from '../kit/buttons/button.tsx';

/** What usually opens the popover beside something that can be edited. */
export function EditButton(props: Omit<ComponentProps<typeof Button>, 'children' | 'asChild'>) {
  return (
    <Button variant="ghost" size="sm" {...props}>
      Edit
    </Button>
  );
}
