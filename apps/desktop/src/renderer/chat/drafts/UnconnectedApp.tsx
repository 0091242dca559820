import { DRAFT_APP_NAMES, type DraftMessageState } from '@zentrove/core/requests/draft-message';
import { isSourceUsable } from '@zentrove/core/sources/source';
import { ExactText } from '@zentrove/ui';
import type { LoadedSource } from '#contract';
import { Button } from '../../kit/buttons/button.tsx';
import { navigate, routes } from '../../navigation/navigate.ts';
import { useOptionalAppShellContext } from '../../shell-context/AppShellContext.tsx';

/** Says before the user sends a draft that its app is not connected, and opens the page where it can be. */
export function UnconnectedApp({ draft: { medium, appName } }: { draft: DraftMessageState }) {
  const sources = useOptionalAppShellContext()?.enabledSources;
  // A message without a medium names no app.
  if (!sources || appName === DRAFT_APP_NAMES.message) return null;
  // Agents rarely name the app, and an e-mail can be sent through any that is for e-mails.
  const canSend = (source: LoadedSource) =>
    isNamed(source, appName) || (medium === 'email' && /mail|outlook/i.test(source.config.name));
  if (sources.some((source) => canSend(source) && isSourceUsable(source))) return null;
  const sourceSlug = sources.find((source) => isNamed(source, appName))?.config.slug;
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

/** Also true for "Gmail" if the source is called "Gmail at work". */
function isNamed({ config }: LoadedSource, appName: string): boolean {
  // The source's settings are not validated.
  return String(config.name).toLowerCase().includes(appName.trim().toLowerCase());
}
