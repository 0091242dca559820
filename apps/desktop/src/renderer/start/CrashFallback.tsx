import { FailureScreen } from '../kit/display/FailureScreen.tsx';

/** Replaces the window's content when drawing it has failed. What the host does goes on meanwhile. */
export function CrashFallback() {
  return (
    <FailureScreen
      title="Something went wrong"
      text="Reload this window. If that does not help, restart the app."
      action="Reload"
      onAction={reload}
    />
  );
}

/** Begins with the chats: what could not be drawn may be the place that the address names. */
function reload(): void {
  const address = new URL(window.location.href);
  address.searchParams.delete('route');
  window.history.replaceState(null, '', address);
  window.location.reload();
}
