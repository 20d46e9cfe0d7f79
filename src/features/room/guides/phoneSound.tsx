/*
 * Queues a notice when sound is interrupted while the person sits on a seat with their own voice
 * set to transparent. The conditions are checked at the interruption, and the seat and the mark
 * once more when the turn comes, since either may have changed while other things were showing.
 */
import { watch } from '#core/scope';
import { createNewMark } from '#core/store/newMark';
import { lookupMessage } from '#l10n';
import { showAppDialog, showInTurn } from '#ui/overlay';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import type { Room } from '../room';

const mark = createNewMark('channel_transparent_dialog_show');

/** Tells once whoever takes a phone call on a seat that the room hears what the phone plays, if they have chosen so. */
export function warnOfPhoneSound({ scope, sound, seats }: Room): void {
  watch(scope, () => {
    // Only `isInterrupted` is read by `value` here. Seat and transparency are looked up at that
    // moment, so changing them later during the same interruption isn't meant to bring up the
    // notice.
    if (!sound.isInterrupted.value || !seats.mine.peek() || !sound.ownVoice?.isTransparent.peek()) return;
    void showInTurn(showNotice, { kind: 'news', when: () => !scope.ended && seats.mine.peek() !== undefined && mark.isDue() });
  });
}

function showNotice() {
  // Cleared as soon as the notice opens, so that another one still waiting in the queue finds
  // `isDue` false.
  mark.clear();
  return showAppDialog(
    (dialog) => (
      <div class="flex w-[calc(100cqw-80px)] flex-col gap-4 rounded-sheet bg-surface p-6 text-center">
        <h2 class="font-semibold text-base">{lookupMessage('channel_transparent_phone_voice_dialog_title')}</h2>
        <p class="text-ink-quiet text-sm">{lookupMessage('channel_transparent_phone_voice_dialog_content')}</p>
        <CapsuleButton look="dark" onPress={() => dialog.close()}>
          {lookupMessage('channel_transparent_phone_voice_dialog_got_it')}
        </CapsuleButton>
      </div>
    ),
    { name: 'TransparentPhoneVoiceDialog', dismissible: false, label: lookupMessage('channel_transparent_phone_voice_dialog_title') },
  );
}
