import { FailureScreen } from '../kit/display/FailureScreen.tsx';
import { reloadWithChats } from './window-calls.ts';

/** Replaces the window's content when drawing it has failed. What the host does goes on meanwhile. */
export function CrashFallback() {
  return (
    <FailureScreen
      title="Something went wrong"
      text="Reload this window. If that does not help, restart the app."
      action="Reload"
      // What could not be drawn may be the place that the address names.
      onAction={reloadWithChats}
    />
  );
}
