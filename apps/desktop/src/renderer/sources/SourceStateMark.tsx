import type { ComponentProps } from 'react';
import { StateMark } from '../kit/info/state-mark.tsx';
import type { SourceState } from './source-conditions.ts';

const STATES: Record<SourceState, Pick<ComponentProps<typeof StateMark>, 'kind' | 'children'>> = {
  connected: { kind: 'good', children: 'Connected' },
  needs_auth: { kind: 'key', children: 'Auth Required' },
  failed: { kind: 'bad', children: 'Disconnected' },
  untested: { kind: 'unknown', children: 'Not Tested' },
  disabled: { kind: 'paused', children: 'Disabled' },
  local_disabled: { kind: 'paused', children: 'Disabled' },
  waiting: { kind: 'consent', children: 'Waits for your consent' },
  unreadable: { kind: 'bad', children: 'Cannot be read' },
};

/** Says at a glance whether an app works. */
export function SourceStateMark({ state }: { state: SourceState }) {
  return <StateMark {...STATES[state]} />;
}
