import { signal } from '@preact/signals';
import { errorCodeText, ServiceError } from '#core/rpc';
import { type Scope, setScopedInterval, setScopedTimeout, watch } from '#core/scope';
import { readClipboardQuietly } from '#platform/clipboard';
import { isForeground } from '#platform/foreground';
import { showFailure } from './signIn';

const RESEND_SECONDS = 59;

interface CodeEntryOptions {
  /** Fails when the code is refused. */
  submit: (code: string) => Promise<void>;
  /** True when another code is on its way. */
  resend: () => Promise<boolean>;
  scope: Scope;
}

/** The code in a message on the clipboard: six digits alone, or the first six of a message that names the app. */
export const codeInMessage = (text: string): string =>
  /^\d{6}$/.exec(text.trim())?.[0] ?? (/vemo|ombrel/i.test(text) ? /\d{6}/.exec(text)?.[0] : undefined) ?? '';

/** The entry of a code that was sent to a phone or mailbox. */
export function createCodeEntry({ submit, resend, scope }: CodeEntryOptions) {
  const code = signal('');
  const failed = signal(false);
  /** Until another code may be asked for */
  const secondsLeft = signal(RESEND_SECONDS);
  /** A code that the person has copied */
  const copied = signal('');
  let stopCountdown = () => {};

  function startCountdown() {
    stopCountdown();
    // By the clock, for timers rest while the person reads the message in another app.
    const end = Date.now() + RESEND_SECONDS * 1000;
    secondsLeft.value = RESEND_SECONDS;
    stopCountdown = setScopedInterval(
      scope,
      () => {
        secondsLeft.value = Math.max(0, Math.round((end - Date.now()) / 1000));
        if (!secondsLeft.value) stopCountdown();
      },
      1000,
    );
  }

  async function enter(text: string) {
    code.value = text;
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
    if (!secondsLeft.value && (await resend())) startCountdown();
  }

  startCountdown();
  watch(scope, () => {
    if (code.value) failed.value = false;
    return undefined;
  });
  watch(scope, () => {
    if (isForeground.value)
      void readClipboardQuietly().then((text) => {
        copied.value = codeInMessage(text);
      });
    return undefined;
  });
  return { code, failed, secondsLeft, copied, enter, sendAgain };
}

export type CodeEntry = ReturnType<typeof createCodeEntry>;
