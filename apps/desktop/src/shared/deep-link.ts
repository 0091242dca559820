import {
  buildRouteFromNavigationState,
  isCompoundRoute,
  parseCompoundRoute,
  parseRoute,
} from './route-parser.ts';
import { routes, toQueryString } from './routes.ts';

// Links of the app's own scheme. They come from the app itself, and from anywhere else: a web page, a mail, the text of
// an agent.

/** What a link asks for. A view is shown, an action is done; without either a window only comes to the front. */
export interface DeepLinkTarget {
  /** Absent: the workspace of the window that is used already. */
  workspaceId?: string;
  /** A route that names a place to show. */
  view?: string;
  action?: string;
  /** "id" is what the action is done to. */
  actionParams?: Record<string, string>;
  /** Asks for a window of its own, a small one when "focused". */
  windowMode?: 'focused' | 'full';
}

/** What a window is told of a link. */
export interface DeepLinkNavigation extends Pick<DeepLinkTarget, 'view' | 'action' | 'actionParams'> {
  /** A stranger made the link, and the user has to agree before the action is done. */
  needsConsent?: boolean;
}

const DEEP_LINK = /^zentrove:\/\/([^/?#]*)([^?#]*)(?:\?([^#]*))?/i;

export function parseDeepLink(link: string): DeepLinkTarget | undefined {
  const [, host = '', path = '', query = ''] = DEEP_LINK.exec(link) ?? [];
  const segments = [host, ...path.split('/').filter(Boolean)];
  const { window, sidebar: _, ...params } = Object.fromEntries(new URLSearchParams(query));
  const windowMode = window === 'focused' || window === 'full' ? { windowMode: window } : {};
  if (host !== 'workspace') {
    const place = parsePlace(segments, params);
    return place && { ...place, ...windowMode };
  }
  const [, workspaceId, ...rest] = segments;
  return workspaceId === undefined ? undefined : { workspaceId, ...parsePlace(rest, params), ...windowMode };
}

/** Gives the route to which a link leads a window. */
export function buildRouteFromDeepLink({
  view,
  action,
  actionParams = {},
}: DeepLinkNavigation): string | undefined {
  if (view) return view;
  const { id = '', ...params } = actionParams;
  // Such an id would become something else than an id, like the parameter that sends a message.
  if (!action || /[/?#]/.test(id)) return undefined;
  return `action/${action}${id && `/${id}`}${toQueryString(params)}`;
}

/** What is left of a link that a stranger has made. */
export interface ForeignLink {
  link: string;
  /** The link does something: nothing may happen before the user has agreed. */
  needsConsent: boolean;
}

const ACTIONS_THAT_NEED_CONSENT = [
  'rename-session',
  'delete-session',
  'flag-session',
  'unflag-session',
  'oauth',
  'delete-source',
  'copy',
];

/**
 * Reduces a link to what anybody may ask for. Whoever opens a link that the app has not made itself passes it through
 * here first, be it from the system or from a text in a window. Gives nothing for a link that is not followed at all.
 */
export function reduceForeignLink(link: string): ForeignLink | undefined {
  const target = parseDeepLink(link);
  if (!target) return undefined;
  const { workspaceId, windowMode, view, action } = target;
  const open = (route: string, needsConsent = false) => {
    const place = workspaceId === undefined ? route : `workspace/${workspaceId}/${route}`;
    const separator = place.includes('?') ? '&' : '?';
    return {
      link: `zentrove://${place}${windowMode ? `${separator}window=${windowMode}` : ''}`,
      needsConsent,
    };
  };
  if (!view && !action) return workspaceId === undefined ? undefined : open('');

  // The route decides, not the link: it is what the window will read.
  const route = buildRouteFromDeepLink(target) ?? '';
  const state = parseCompoundRoute(route);
  if (state) return open(buildRouteFromNavigationState(state));
  const { name = '', params = {} } = parseRoute(route) ?? {};
  if (name === 'new-session') {
    return open(routes.action.newSession({ input: params.input, name: params.name }));
  }
  return ACTIONS_THAT_NEED_CONSENT.includes(name) ? open(route, true) : undefined;
}

/** Reads what a link names within a workspace. */
function parsePlace(
  segments: string[],
  params: Record<string, string>,
): Pick<DeepLinkTarget, 'view' | 'action' | 'actionParams'> | undefined {
  const [first = '', action, id] = segments;
  if (first === 'action') return { action, actionParams: { ...(id !== undefined && { id }), ...params } };
  return isCompoundRoute(first) ? { view: segments.join('/') } : undefined;
}
