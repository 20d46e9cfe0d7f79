/*
 * Draws a button that counts down to `opensAt` and calls `onReady` only when no seconds are left.
 * It can be pressed before that too, and then a toast says that it is too early.
 */
import { clockText, longClockText } from '#core/clock';
import { onThisClock } from '#core/serverClock';
import { lookupMessage } from '#l10n';
import { showLocalizedToast } from '#ui/overlay';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { useSecondsLeft } from '#ui/tell/secondsLeft';

/**
 * In seconds: 3599 is still written by `clockText`, 3600 by `longClockText`.
 */
const AN_HOUR = 3600;

/** Opens two minutes before the game, and says until then how long that is. */
export function ReadyButton({ opensAt, onReady }: { opensAt: number; onReady: () => unknown }) {
  const seconds = useSecondsLeft(onThisClock(opensAt));
  return (
    <CapsuleButton
      size="medium"
      look={seconds ? 'quiet' : 'accent'}
      class="flex-1 whitespace-nowrap px-2! text-sm! tabular-nums"
      onPress={() => (seconds ? showLocalizedToast('championship_team_ready_fail_not_in_time') : onReady())}
    >
      {lookupMessage('championship_team_ready_button')}
      {seconds > 0 && ` (${(seconds < AN_HOUR ? clockText : longClockText)(seconds)})`}
    </CapsuleButton>
  );
}
