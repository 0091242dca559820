import { Notice } from '../kit/display/Notice.tsx';

/** Replaces the window's content when drawing it has failed. What the host does goes on meanwhile. */
export function CrashFallback() {
  return (
    <Notice
      title="Something went wrong"
      text="Please restart the app. The error has been reported."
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
