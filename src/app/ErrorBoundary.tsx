import { Component, type ComponentChildren } from 'preact';
import { logError } from '#core/log';
import { PageNotice } from './PageNotice';

interface ErrorBoundaryProps {
  /** The page, for the log. */
  name: string;
  children: ComponentChildren;
}

/** Keeps a page that fails while it draws from taking the others with it. */
export class ErrorBoundary extends Component<ErrorBoundaryProps, { error?: unknown }> {
  override state: { error?: unknown } = {};

  override componentDidCatch(error: unknown) {
    logError('ui', `"${this.props.name}" could not be drawn`, error);
    this.setState({ error: error ?? 'unknown' });
  }

  override render() {
    const { error } = this.state;
    if (!error) return this.props.children;
    return <PageNotice kind="broken" error={error} onRetry={() => this.setState({ error: undefined })} />;
  }
}
