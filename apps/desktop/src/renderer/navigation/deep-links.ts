import { reasonOf } from '@zentrove/core/text/reason-of';
import { buildRouteFromDeepLink, type DeepLinkNavigation } from '#contract/deep-link';
import { parseRoute } from '#contract/route-parser';
import { toast } from '../kit/toasts/toast.ts';

type Navigate = (route: string) => Promise<void>;

/** Gives the route to which a link leads, or the link itself where another window is meant. Of one that leads nowhere the user is told. */
export function readLink(link: DeepLinkNavigation): string | undefined {
  if (link.elsewhere !== undefined) return link.elsewhere;
  const route = buildRouteFromDeepLink(link);
  if (route && parseRoute(route)) return route;
  if (link.view || link.action) {
    toast.error('Invalid link', { description: 'The content may have been moved or deleted.' });
  }
  return undefined;
}

/** @param target as `readLink` gives it */
export async function followLink(target: string, navigate: Navigate): Promise<void> {
  try {
    await (parseRoute(target) ? navigate(target) : window.windowBridge.openUrl(target));
  } catch (error) {
    console.error('[Navigation] Failed to follow a link:', error);
    // A request that the user has written may stand in the link alone.
    const action = { label: 'Try Again', onClick: () => void followLink(target, navigate) };
    toast.error('The link could not be followed', { description: reasonOf(error), action });
  }
}
