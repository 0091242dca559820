import { Notice } from '../kit/display/Notice.tsx';

/** Replaces the window's content when drawing it has failed. What the host does goes on meanwhile. */
export function CrashFallback() {
  return (
    <Notice
      title="Something went wrong"
      text="Please restart the app. The error has been reported."
      action="Reload"
      onAction={() => window.location.reload()}
    />
  );
}
