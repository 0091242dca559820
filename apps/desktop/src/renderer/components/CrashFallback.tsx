import { Component, type ReactNode } from 'react';
import { Notice } from './Notice.tsx';

/** Replaces the window's content when drawing it has failed. What the host does goes on meanwhile. */
export class CrashBoundary extends Component<{ children: ReactNode }> {
  override state = { hasCrashed: false };

  static getDerivedStateFromError() {
    return { hasCrashed: true };
  }

  override render() {
    return this.state.hasCrashed ? <CrashFallback /> : this.props.children;
  }
}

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
