/*
 * Lists recorded lines, each with a player beside it, and lets one of them be chosen. The choice
 * lives in a signal that the caller owns: a press writes it, each render compares against it, and
 * the greeting form reads it when sending.
 */
import type { Signal } from '@preact/signals';
import { VoiceNote } from '#features/posts/VoiceNote';
import { lookupMessage } from '#l10n';
import type { SayHelloVoice } from '#proto/closefriend/closefriend_pb';
import { Picture } from '#ui/pictures/Picture';

interface GreetingVoicesProps {
  voices: readonly SayHelloVoice[];
  /** The address of the one that goes along; empty for none */
  chosen: Signal<string>;
}

/** Lines that can be heard, of which one may go along with the written words. */
export const GreetingVoices = ({ voices, chosen }: GreetingVoicesProps) => (
  <section class="flex flex-col gap-1">
    <h3 class="font-semibold text-sm">{lookupMessage('close_friend_batch_greet_voice_field_title')}</h3>
    {voices.map(({ voiceUrl, title, voiceDuration }) => {
      // The address is what identifies a line; two entries with the same address would both look
      // chosen.
      const isChosen = chosen.value === voiceUrl;
      return (
        <div key={voiceUrl} class="flex items-center gap-2">
          <button
            type="button"
            aria-pressed={isChosen}
            class="pressable flex min-h-11 min-w-0 flex-1 items-center gap-2 text-start text-sm"
            onClick={() => {
              // Pressing the chosen line takes the choice back, and pressing another replaces it,
              // so one address at most is held.
              chosen.value = isChosen ? '' : voiceUrl;
            }}
          >
            <Picture name={isChosen ? 'assets/my/ic_choose_on.webp' : 'assets/my/ic_choose_off.webp'} class="size-4.5 shrink-0" />
            <span dir="auto" class="truncate">
              {title?.value}
            </span>
          </button>
          <VoiceNote address={voiceUrl} seconds={voiceDuration} compact />
        </div>
      );
    })}
  </section>
);
