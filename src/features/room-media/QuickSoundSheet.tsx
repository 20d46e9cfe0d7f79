import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { lookupMessage } from '#l10n';
import type { GetVoiceBallRespV2, Voice } from '#proto/channelmusic/voice_ball_pb';
import { Chip } from '#ui/chips';
import { showLocalizedToast, showSheet } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { LoadingView, NetworkErrorView } from '#ui/StatePlaceholder';
import { loadQuickSounds, type QuickSounds, soundsIn } from './quickSounds';

/** Offers the short sounds that a person on a seat can play into the room. */
export const openQuickSounds = (sounds: QuickSounds): Promise<void> =>
  showSheet(() => <QuickSoundSheet sounds={sounds} />, {
    name: 'quick_sounds',
    inRoom: true,
    dimmed: false,
    title: lookupMessage('quick_chat_setting_page_title'),
  });

function QuickSoundSheet({ sounds }: { sounds: QuickSounds }) {
  const catalogue = useSignal<GetVoiceBallRespV2 | 'loading' | 'failed'>('loading');
  /** 0n for the usual ones. */
  const chosen = useSignal(0n);
  async function load() {
    catalogue.value = 'loading';
    catalogue.value = (await loadQuickSounds()) ?? 'failed';
  }
  useEffect(() => void load(), []);
  if (catalogue.value === 'loading') return <LoadingView />;
  if (catalogue.value === 'failed') return <NetworkErrorView onRetry={load} />;
  const { default: usual, categoryList } = catalogue.value;
  const shown = categoryList.find(({ categoryId }) => categoryId === chosen.value)?.messageList ?? usual;
  const choice = (id: bigint, name: string, icon?: string) => (
    <Chip
      key={String(id)}
      selected={chosen.value === id}
      icon={icon && <NetworkImageView address={icon} class="size-4" />}
      onPress={() => {
        chosen.value = id;
      }}
    >
      {name}
    </Chip>
  );
  return (
    <div class="flex flex-col gap-4 pb-6">
      <div class="flex gap-2 overflow-x-auto px-4 py-1.5">
        {choice(0n, lookupMessage('quick_chat_setting_equipped_title'))}
        {categoryList.map(({ categoryId, categoryName, categoryImageUrl }) => choice(categoryId, categoryName, categoryImageUrl))}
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
    </button>
  );
}
