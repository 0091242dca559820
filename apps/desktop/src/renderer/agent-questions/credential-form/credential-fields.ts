import {
  getPasswordLabel,
  getPasswordPlaceholder,
  getPasswordValue,
  validateBasicAuthCredentials,
} from '@zentrove/core/auth/basic-auth-form';
import type { CredentialAuthRequest } from '@zentrove/core/requests/auth-request';
import type { CredentialResponse } from '#contract';

/** What the form for a secret goes by. */
export type CredentialFormRequest = Pick<
  CredentialAuthRequest,
  'mode' | 'labels' | 'headerName' | 'headerNames' | 'passwordRequired'
>;

export interface CredentialField {
  kind: 'username' | 'password' | 'header' | 'value';
  label: string;
  /** The header in which the value is sent. */
  headerName?: string;
  placeholder: string;
}

/** Gives the fields in their order. The texts of a form come in the same one. */
export function listCredentialFields(
  { mode, labels = {}, headerName, headerNames, passwordRequired }: CredentialFormRequest,
  tokenLabel: string,
): CredentialField[] {
  if (mode === 'basic') {
    const username = labels.username || 'Username';
    const password = labels.password || 'Password';
    return [
      { kind: 'username', label: username, placeholder: `Enter ${username.toLowerCase()}` },
      {
        kind: 'password',
        label: getPasswordLabel(password, passwordRequired),
        placeholder: getPasswordPlaceholder(password, passwordRequired),
      },
    ];
  }
  if (mode === 'multi-header' && headerNames) {
    return headerNames.map((name) => ({ kind: 'header', label: name, placeholder: `Enter ${name}` }));
  }
  const label = labels.credential || (mode === 'bearer' ? tokenLabel : 'API Key');
  return [
    {
      kind: 'value',
      label,
      headerName: mode === 'header' ? headerName : undefined,
      placeholder: `Enter ${label.toLowerCase()}`,
    },
  ];
}

export function isCredentialComplete(
  { mode, headerNames, passwordRequired }: CredentialFormRequest,
  texts: readonly string[],
): boolean {
  const [first = '', second = ''] = texts;
  if (mode === 'basic') return validateBasicAuthCredentials(first, second, passwordRequired);
  // Nobody could tell in which headers the secret goes.
  if (mode === 'multi-header' && !headerNames) return false;
  return texts.length > 0 && texts.every((text) => text.trim() !== '');
}

export function toCredentialResponse(
  { mode, headerNames = [], passwordRequired }: CredentialFormRequest,
  texts: readonly string[],
): CredentialResponse {
  const answer = { type: 'credential', cancelled: false } as const;
  const [first = '', second = ''] = texts;
  switch (mode) {
    case 'basic':
      return { ...answer, username: first.trim(), password: getPasswordValue(second, passwordRequired) };
    case 'multi-header':
      return {
        ...answer,
        headers: Object.fromEntries(headerNames.map((name, index) => [name, texts[index]?.trim() ?? ''])),
      };
    default:
      return { ...answer, value: first.trim() };
  }
}
