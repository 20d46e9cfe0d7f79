import { Component, type ComponentChildren } from 'preact';
import { logError } from '#core/log';
import { PageNotice } from './PageNotice';

interface ErrorBoundaryProps {
  /** The page, for the log. */
  name: string;
  children: ComponentChildren;
}

/** Keeps a page that fails while it draws from taking the others with it. */
export class ErrorBoundary extends Component<ErrorBoundaryProps, { failed: boolean }> {
  override state = { failed: false };

  override componentDidCatch(error: unknown) {
    logError('ui', `"${this.props.name}" could not be drawn`, error);
    this.setState({ failed: true });
  }

  override render() {
    if (!this.state.failed) return this.props.children;
    return <PageNotice kind="broken" onRetry={() => this.setState({ failed: false })} />;
  }
}
