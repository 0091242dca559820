import { DRAFT_APP_NAMES } from '@zentrove/core/requests/draft-message';
import { deriveConnectionStatus } from '@zentrove/core/sources/connection-status';
import { ExactText } from '@zentrove/ui';
import type { LoadedSource } from '#contract';
import { Button } from '../../kit/buttons/button.tsx';
import { navigate, routes } from '../../navigation/navigate.ts';
import { useOptionalAppShellContext } from '../../shell-context/AppShellContext.tsx';

/** Says before the user sends a draft that its app is not connected, and opens the page where it can be. */
export function UnconnectedApp({ appName }: { appName: string }) {
  const sources = useOptionalAppShellContext()?.enabledSources;
  // A message without a medium names no app.
  if (!sources || appName === DRAFT_APP_NAMES.message) return null;
  const named = sources.filter((source) => isNamed(source, appName));
  if (named.some(isConnected)) return null;
  const sourceSlug = named[0]?.config.slug;
  return (
    <p className="mr-auto min-w-0 pl-1 text-xs wrap-anywhere text-muted-foreground">
      <ExactText>{appName.slice(0, 100)}</ExactText> is not connected.{' '}
      <Button
        variant="link"
        className="h-auto p-0 text-xs underline"
        onClick={() => navigate(routes.view.sources({ sourceSlug }))}
      >
        Connect
      </Button>
    </p>
  );
}

/** Also true for "Outlook" and "Microsoft Outlook". */
function isNamed({ config }: LoadedSource, appName: string): boolean {
  // The source's settings are not validated.
  const name = String(config.name).trim().toLowerCase();
  const wanted = appName.trim().toLowerCase();
  return name.includes(wanted) || wanted.includes(name);
}

function isConnected(source: LoadedSource): boolean {
  return ['connected', 'untested'].includes(deriveConnectionStatus(source));
}
