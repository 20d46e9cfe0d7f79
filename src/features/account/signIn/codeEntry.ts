import { signal } from '@preact/signals';
import { secondsUntil } from '#core/countdown';
import { errorCodeText, ServiceError } from '#core/rpc';
import { type Scope, setScopedTimeout, watch } from '#core/scope';
import { readClipboardQuietly } from '#platform/clipboard';
import { isForeground } from '#platform/foreground';
import { showFailure } from './signIn';

const RESEND_MS = 59_000;

interface CodeEntryOptions {
  /** Fails when the code is refused. */
  submit: (code: string) => Promise<void>;
  /** True when another code is on its way. */
  resend: () => Promise<boolean>;
  /** When it was sent, in ms; just now, if it isn't said */
  sentAt?: number;
  scope: Scope;
}

/** The code in a message on the clipboard: six digits alone, or the first six of a message that names the app. */
export const codeInMessage = (text: string): string =>
  /^\d{6}$/.exec(text.trim())?.[0] ?? (/vemo|ombrel/i.test(text) ? /\d{6}/.exec(text)?.[0] : undefined) ?? '';

/** The entry of a code that was sent to a phone or mailbox. */
export function createCodeEntry({ submit, resend, sentAt: firstSentAt = Date.now(), scope }: CodeEntryOptions) {
  const code = signal('');
  const failed = signal(false);
  const sentAt = signal(firstSentAt);
  /** Until another code may be asked for */
  const secondsLeft = secondsUntil(() => sentAt.value + RESEND_MS, scope);
  /** A code that the person has copied */
  const copied = signal('');

  async function enter(text: string) {
    code.value = text;
    copied.value = ''; // a code that was refused isn't offered once more
    try {
      await submit(text);
    } catch (error) {
      if (error instanceof ServiceError && errorCodeText(error) === 'INVALID_VERIFICATION_CODE') {
        failed.value = true;
        setScopedTimeout(
          scope,
          () => {
            if (code.value === text) code.value = '';
          },
          500,
        );
      }
      await showFailure(error);
    }
  }

  async function sendAgain() {
    if (!secondsLeft.value && (await resend())) sentAt.value = Date.now();
  }

  watch(scope, () => {
    if (code.value) failed.value = false;
  });
  watch(scope, () => {
    if (isForeground.value)
      void readClipboardQuietly().then((text) => {
        copied.value = codeInMessage(text);
      });
  });
  return { code, failed, secondsLeft, copied, enter, sendAgain };
}

export type CodeEntry = ReturnType<typeof createCodeEntry>;
