import type { WindowPage } from '@zentrove/desktop-shell';
import { CHANNELS, type PushConstant, type PushValue } from '../shared/channels.ts';

/** Any window, as far as pushes go. */
export interface PushTarget {
  page: Pick<WindowPage, 'push'>;
}

/** Tells a window something. One that is gone does not hear it, and that is no error. */
export function pushTo<Constant extends PushConstant>(
  { page }: PushTarget,
  constant: Constant,
  value: PushValue<Constant>,
): void {
  page.push(CHANNELS[constant].name, ...(value === undefined ? [] : [value]));
}
