/*
 * Shows a sheet with a row of categories and, below it, a button for each sound of the chosen one.
 * The catalogue is loaded when the sheet opens and again on a retry; playing goes through the
 * `sounds` object that the caller hands in, which also tells what plays now. Red dots stay while a
 * category is looked at, and its sounds are marked as seen on a tap on a chip or when the sheet
 * goes away.
 */
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { lookupMessage } from '#l10n';
import type { GetVoiceBallRespV2, Message, Voice } from '#proto/channelmusic/voice_ball_pb';
import { RedDot } from '#ui/badges';
import { Chip } from '#ui/chips';
import { showLocalizedToast, showSheet } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { LoadingView, NetworkErrorView } from '#ui/StatePlaceholder';
import { hasNewSounds, loadQuickSounds, markSoundsSeen, type QuickSounds, soundsIn } from './quickSounds';

/** Offers the short sounds that a person on a seat can play into the room. */
export const openQuickSounds = (sounds: QuickSounds): Promise<void> =>
  showSheet(() => <QuickSoundSheet sounds={sounds} />, {
    name: 'quick_sounds',
    inRoom: true,
    dimmed: false,
    title: lookupMessage('quick_chat_setting_page_title'),
  });

/**
 * The two words stand for having no data, so a check for a string is enough to tell them from a
 * loaded catalogue.
 */
type Catalogue = GetVoiceBallRespV2 | 'loading' | 'failed';

/** The sounds of a category, or the usual ones. */
function shownOf(catalogue: Catalogue, id: bigint): readonly Message[] {
  // This also serves the cleanup below, which may run before anything was loaded.
  if (typeof catalogue === 'string') return [];
  // An id that no category has, as 0n is meant to be, leads to the usual ones. A category that
  // exists but is empty stays empty, since only a missing list is replaced.
  return catalogue.categoryList.find(({ categoryId }) => categoryId === id)?.messageList ?? catalogue.default;
}

function QuickSoundSheet({ sounds }: { sounds: QuickSounds }) {
  const catalogue = useSignal<Catalogue>('loading');
  /** 0n for the usual ones. */
  const chosen = useSignal(0n);
  async function load() {
    // On a retry this takes the error view away until the new outcome is there.
    catalogue.value = 'loading';
    catalogue.value = (await loadQuickSounds()) ?? 'failed';
  }
  // `void` drops the promise, because an effect may return nothing but a cleanup function.
  useEffect(() => void load(), []);
  // What is new here has been seen when the person looks elsewhere.
  useEffect(() => () => markSoundsSeen(soundsIn(shownOf(catalogue.peek(), chosen.peek()))), []);
  // These returns must stay below the hooks, which have to run in the same order at each render.
  if (catalogue.value === 'loading') return <LoadingView />;
  if (catalogue.value === 'failed') return <NetworkErrorView onRetry={load} />;
  const { categoryList } = catalogue.value;
  const shown = shownOf(catalogue.value, chosen.value);
  const choice = (id: bigint, name: string, icon?: string, sounds: readonly Voice[] = []) => (
    <Chip
      key={String(id)}
      selected={chosen.value === id}
      icon={icon && <NetworkImageView address={icon} class="size-4" />}
      onPress={() => {
        // `shown` belongs to the render that made this chip, so it is the category being left and
        // not the one just tapped.
        markSoundsSeen(soundsIn(shown));
        chosen.value = id;
      }}
    >
      {name}
      {hasNewSounds(sounds) && <RedDot />}
    </Chip>
  );
  return (
    <div class="flex flex-col gap-4 pb-6">
      <div class="flex gap-2 overflow-x-auto px-4 py-1.5">
        {choice(0n, lookupMessage('quick_chat_setting_equipped_title'))}
        {categoryList.map(({ categoryId, categoryName, categoryImageUrl, messageList }) =>
          choice(categoryId, categoryName, categoryImageUrl, soundsIn(messageList)),
        )}
      </div>
      <div class="grid min-h-42 grid-cols-2 content-start gap-2 px-4">
        {soundsIn(shown).map((sound) => (
          <SoundButton key={String(sound.voiceId)} sounds={sounds} sound={sound} />
        ))}
      </div>
    </div>
  );
}

function SoundButton({ sounds, sound }: { sounds: QuickSounds; sound: Voice }) {
  // Each button reads the signal itself, so a change of what plays redraws the buttons without the
  // whole sheet.
  const isPlaying = sounds.playing.value === sound.voiceId;
  return (
    <button
      type="button"
      aria-pressed={isPlaying}
      class={`pressable flex h-12 items-center gap-2 rounded-card-small px-3 text-start text-sm ${isPlaying ? 'bg-accent/20 text-accent' : 'bg-white/5'}`}
      onClick={async () => {
        if (!(await sounds.toggle(sound))) showLocalizedToast('tips_network_error');
      }}
    >
      <Picture name="assets/lottie/soundeffect/sound_wave/data.json" class={`size-4 shrink-0 ${isPlaying ? '' : 'opacity-40'}`} />
      <span class="truncate">{sound.voiceName}</span>
      {hasNewSounds([sound]) && <RedDot class="ms-auto shrink-0" />}
    </button>
  );
}
