import { printable } from '@zentrove/core/logging/printable';
import type { ComponentProps } from 'react';
import { LongText } from './long-text.tsx';

/**
 * Text that somebody relies on, such as a command. What is not seen, or turns the reading direction around, stands
 * there by its number.
 */
export function ExactText({ children, ...rest }: ComponentProps<typeof LongText>) {
  return <LongText {...rest}>{printable(children, { keepsLines: true })}</LongText>;
}
