import type { WindowPage } from '@zentrove/desktop-shell';
import { IPC_CHANNELS, type PushConstant, type PushValue } from '#contract/channels';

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
  page.push(IPC_CHANNELS[constant].name, ...(value === undefined ? [] : [value]));
}
