import { Component, type ReactNode } from 'react';

interface MarkdownBlockErrorBoundaryProps {
  /** What the log says before the error. */
  warning: string;
  fallback: ReactNode;
  children: ReactNode;
}

/** Shows a fallback from the moment on in which a rich block fails to draw. New text gets a new boundary. */
export class MarkdownBlockErrorBoundary extends Component<MarkdownBlockErrorBoundaryProps> {
  override state = { hasError: false };

  static getDerivedStateFromError() {
    return { hasError: true };
  }

  override componentDidCatch(error: unknown) {
    console.warn(this.props.warning, error);
  }

  override render() {
    return this.state.hasError ? this.props.fallback : this.props.children;
  }
}
