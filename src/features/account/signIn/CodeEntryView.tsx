/*
 * Draws the state of a CodeEntry and hands every action back to it. A pasted code and a completed
 * one take the same way through entry.enter.
 */
import { lookupMessage } from '#l10n';
import { BubbleBox } from '#ui/tell/BubbleBox';
import { CodeInput } from '#ui/write/CodeInput';
import type { CodeEntry } from './codeEntry';

/** The boxes for the digits, the offer to paste a copied code, and the way to another one. */
export function CodeEntryView({ entry }: { entry: CodeEntry }) {
  // These are signals. Their values are read in the markup, so the countdown and a failed code
  // show without any state in here.
  const { code, failed, secondsLeft, copied } = entry;
  // The row for the paste offer has a fixed height, so the boxes below do not jump when it comes
  // or goes. It is offered only while no digit is typed. Sending again is locked until secondsLeft
  // reaches 0, and the rest is shown beside it.
  return (
    <>
      <div class="flex h-20 items-end justify-center pb-1">
        {copied.value && !code.value && (
          <button type="button" class="pressable" onClick={() => void entry.enter(copied.value)}>
            <BubbleBox class="bg-deep text-white text-xs">
              {lookupMessage('phone_code_paste')} <bdi>{copied}</bdi>
            </BubbleBox>
          </button>
        )}
      </div>
      <CodeInput
        value={code}
        label={lookupMessage('login_code_title')}
        length={6}
        failed={failed.value}
        onComplete={(digits) => void entry.enter(digits)}
        autoFocus
      />
      <button
        type="button"
        disabled={secondsLeft.value > 0}
        class="min-h-11 w-full text-center font-semibold text-ink-quiet text-sm"
        onClick={() => void entry.sendAgain()}
      >
        {lookupMessage('login_code_not_get')}{' '}
        <span class="text-link tabular-nums">
          {lookupMessage('login_code_resend')}
          {secondsLeft.value > 0 && ` (${lookupMessage('share_dialog_button_cd', { cd: secondsLeft.value })})`}
        </span>
      </button>
    </>
  );
}
