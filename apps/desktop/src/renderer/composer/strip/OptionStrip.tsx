import { createLateComponent } from '../../kit/display/late-module.ts';
import type { ActiveOptionBadgesProps } from './ActiveOptionBadges.tsx';

const ActiveOptionBadges = createLateComponent(
  async () => (await import('./ActiveOptionBadges.tsx')).ActiveOptionBadges,
);

/** The badges of a session above its composer. Most sessions have none, and load nothing. */
export function OptionStrip(props: ActiveOptionBadgesProps) {
  const isEmpty = !props.ultrathinkEnabled && !props.sessionLabels?.length;
  return isEmpty ? null : <ActiveOptionBadges {...props} />;
}
