import { Component, type ComponentChildren } from 'preact';
import { defineEvent, postEvent } from '#core/events';
import { logError } from '#core/log';
import { lookupMessage } from '#l10n';
import { CapsuleButton } from '#ui/press/CapsuleButton';

/** The person wants those who look after the app to know what went wrong in a part of a page. */
export const faultReported = defineEvent<unknown>('faultReported');

interface SafePartProps {
  /** What it is, for the log */
  name: string;
  /** Drawn in its place, when a line that asks to report it is not what fits there. */
  instead?: (error: unknown, retry: () => void) => ComponentChildren;
  children: ComponentChildren;
}

/** A page, a card or a layer that may fail while it is drawn without taking with it what stands around. */
export class SafePart extends Component<SafePartProps, { error?: unknown }> {
  override state: { error?: unknown } = {};

  override componentDidCatch(error: unknown) {
    logError('ui', `"${this.props.name}" could not be drawn`, error);
    this.setState({ error: error ?? 'unknown' });
  }

  override render() {
    const { error } = this.state;
    const { instead = askForReport, children } = this.props;
    return error ? instead(error, () => this.setState({ error: undefined })) : children;
  }
}

const askForReport = (error: unknown) => (
  <div class="m-2 flex flex-wrap items-center justify-center gap-x-4 gap-y-2 rounded-card-small bg-fill p-3 text-center text-ink-quiet text-xs">
    <p class="min-w-40 flex-1">{lookupMessage('ui_feedback_tips')}</p>
    <CapsuleButton look="outline" size="small" onPress={() => postEvent(faultReported, error)}>
      {lookupMessage('my_submit')}
    </CapsuleButton>
  </div>
);
