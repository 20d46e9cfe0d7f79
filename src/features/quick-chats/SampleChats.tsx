/*
 * Offers up to two sounds from the default quick chats as chips to listen to. The catalogue is
 * requested once, on mounting, and nothing is drawn until a sound has been found in it. Both chips
 * share one player, which is bound to a scope that ends with the component.
 */
import { useSignal } from '@preact/signals';
import { useEffect, useState } from 'preact/hooks';
import { createScope } from '#core/scope';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { createPlayer } from '#platform/soundPlayer';
import { showRequestError } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { Chip } from '#ui/press/chips';
import { keyOf, loadQuickChats, type QuickChat, soundOf } from './catalogue';
import { createClipPlayer } from './playing';

/** Two quick chats to listen to, heard by nobody else. */
export function SampleChats({ title }: { title: PlainMessageKey }) {
  const samples = useSignal<readonly QuickChat[]>([]);
  // The scope comes first because the player is bound to it. Both are made in initializers, so
  // they last from render to render and the chips keep watching the player that they started.
  const [scope] = useState(() => createScope('quick chat samples'));
  const [player] = useState(() => createClipPlayer(createPlayer(), scope));
  useEffect(() => {
    // Filtering by soundOf keeps only items that have a sound, which the `!` further down relies
    // on. If nothing was loaded, the list stays empty.
    void loadQuickChats().then((loaded) => {
      samples.value = loaded?.default.filter(soundOf).slice(0, 2) ?? [];
    });
    // Handed over as the effect's cleanup, so the scope ends on unmount and not here.
    return scope.end;
  }, []);
  if (!samples.value.length) return null;
  return (
    <div class="flex flex-wrap items-center gap-2">
      <span class="text-ink-quiet text-xs">{lookupMessage(title)}</span>
      {samples.value.map((item) => {
        const { voiceName, voiceUrl } = soundOf(item)!;
        const key = keyOf(item);
        const isPlaying = player.playing.value === key;
        return (
          <Chip
            key={key}
            look="accent"
            selected={isPlaying}
            icon={
              <Picture name={isPlaying ? 'assets/lottie/soundeffect/sound_wave/data.json' : 'assets/channel/play_on.webp'} class="size-4" />
            }
            onPress={() => (isPlaying ? player.stop() : void player.play({ id: key, address: voiceUrl }).catch(showRequestError))}
          >
            {voiceName}
          </Chip>
        );
      })}
    </div>
  );
}
