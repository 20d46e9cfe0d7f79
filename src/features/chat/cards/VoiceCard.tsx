/*
 * Draws a voice message as a bubble with a sound sign and its length in seconds. The shared
 * playingVoice tells which message is being played, so the card keeps no state of its own and
 * changes when another voice takes over.
 */
import { topPage } from '#core/pages';
import { lookupMessage } from '#l10n';
import { showLocalizedToast } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { isGone } from '../media/freshAddresses';
import { playingVoice, playVoice, stopVoice } from '../media/voicePlayer';
import { Bubble } from './Bubble';
import type { CardProps } from './card';

const SHORTEST = 60;
/**
 * Added to the base width in proportion to the length: 30 seconds give 60 + 30 * 187 / 60 = 153.5
 * pixels, a full minute 247. The style caps the result at the width available.
 */
const PIXELS_PER_MINUTE = 187;

const own = { still: 'assets/im/ico_im_dialogue_right.webp', playing: 'assets/lottie/im/mission_dialogueright/data.json' } as const;
const others = { still: 'assets/im/ico_im_dialogue_left.webp', playing: 'assets/lottie/im/mission_dialogueleft/data.json' } as const;

/** A voice message, the wider the longer it is. A tap plays it, another one stops it. */
export function VoiceCard({ message, mine, chat, value: { duration } }: CardProps<'audioMessage'>) {
  const isPlaying = playingVoice.value === message.key;
  const toggle = () => (isPlaying ? stopVoice() : void playVoice(message, topPage.peek()!.scope).catch(explain));
  function explain() {
    // Looks the message up again by its key, since its payload may have been replaced after this
    // card was rendered. If it is no longer in the list, the general failure is shown.
    const now = chat.messages.peek().find(({ key }) => key === message.key);
    showLocalizedToast(now && isGone(now.payload) ? 'im_invite_expired_tip' : 'control_load_failed');
  }
  return (
    <Bubble mine={mine} class="max-w-full">
      <button
        type="button"
        aria-label={`${lookupMessage('voice_message')} ${duration}"`}
        aria-pressed={isPlaying}
        class={`pressable touch-target flex items-center gap-2 px-4 py-2 text-xs ${mine ? 'flex-row-reverse' : ''}`}
        style={{ width: `min(100%, ${SHORTEST + (duration * PIXELS_PER_MINUTE) / 60}px)` }}
        onClick={toggle}
      >
        <Picture name={(mine ? own : others)[isPlaying ? 'playing' : 'still']} class="size-4.5 rtl:-scale-x-100" />
        <span dir="ltr" class="tabular-nums">
          {duration}&quot;
        </span>
      </button>
    </Bubble>
  );
}
