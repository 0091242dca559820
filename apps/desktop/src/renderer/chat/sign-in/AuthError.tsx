import { LongText } from '@zentrove/ui';

/** Why the last try did not work. Most often, somebody has changed his mind, which services tell by a code. */
export function AuthError({ children }: { children: string }) {
  return (
    <p role="alert" className="mt-2.5 max-w-prose text-xs wrap-anywhere text-destructive">
      <LongText>{/access_denied/.test(children) ? 'Access was denied in the browser.' : children}</LongText>
    </p>
  );
}
