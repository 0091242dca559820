import { VIEWER_LANGUAGE_MAP } from '@zentrove/ui';

/** Names the language in which the code editor shows a file. */
export function getLanguageFromPath(path: string): string {
  const extension = path.slice(path.lastIndexOf('.') + 1).toLowerCase();
  return VIEWER_LANGUAGE_MAP.get(extension) ?? 'plaintext';
}
