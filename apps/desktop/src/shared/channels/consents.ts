import type { PermissionDetail } from '@zentrove/core/permissions/permission';
import { request } from './row.ts';

/** What a workspace brings along, where it stands there. */
export type ConsentSubject =
  | { kind: 'automation'; event: string; index: number }
  /** The local program of an app. */
  | { kind: 'server'; sourceSlug: string }
  /** A rule file: that of an app, or that of the workspace. */
  | { kind: 'rules'; sourceSlug?: string };

/** What does not run, or does not count, until the user has seen and allowed it. */
export interface WaitingConsent {
  subject: ConsentSubject;
  /** All that it does or allows, as it has to be shown before the user can allow it. */
  details: PermissionDetail[];
  /** Stands for just this content. */
  fingerprint: string;
}

export const CONSENT_CHANNELS = {
  CONSENTS_LIST_WAITING: request<(workspaceId: string) => WaitingConsent[]>()(
    'consents:listWaiting',
    'getWaitingConsents',
  ),
  /** False when something else stands there by now, which the user has not seen. */
  CONSENTS_ALLOW: request<(workspaceId: string, shown: WaitingConsent) => boolean>()(
    'consents:allow',
    'allowWaitingConsent',
  ),
} as const;
