import type { ComponentProps } from 'react';
import { QuietButton } from '../kit/buttons/QuietButton.tsx';

/** What usually opens the popover beside something that can be edited. */
export function EditButton(props: Omit<ComponentProps<typeof QuietButton>, 'children'>) {
  return <QuietButton {...props}>Edit</QuietButton>;
}
