import { createLateModule } from '../../kit/display/late-module.ts';
import type { ActiveOptionBadgesProps } from './ActiveOptionBadges.tsx';

const useBadges = createLateModule(() => import('./ActiveOptionBadges.tsx'));

/** The badges of a session above its composer. Most sessions have none, and load nothing. */
export function OptionStrip(props: ActiveOptionBadgesProps) {
  const isEmpty = !props.ultrathinkEnabled && !props.sessionLabels?.length;
  return isEmpty ? null : <LateBadges {...props} />;
}

function LateBadges(props: ActiveOptionBadgesProps) {
  const module = useBadges();
  return module && <module.ActiveOptionBadges {...props} />;
}
