import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { unaryCall } from '#core/rpc';
import type { Room } from '#features/room/room';
import { lookupMessage } from '#l10n';
import { ChannelMusic } from '#proto/channelmusic/channel_music_pb';
import type { SoundEffect } from '#proto/channelmusic/voice_ball_pb';
import { LoadingView, NetworkErrorView } from '#ui/lists/StatePlaceholder';
import { showRequestError, showSheet } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { Switch } from '#ui/press/Switch';
import { effectKey } from './quickChats';

/** Sounds that everybody in the room hears: applause, a roll of drums. */
export const openRoomEffects = (room: Room): Promise<void> =>
  showSheet(() => <RoomEffects room={room} />, {
    name: 'channel_sound_effects',
    inRoom: true,
    dimmed: false,
    title: lookupMessage('channel_sound_effect'),
  });

function RoomEffects({ room }: { room: Room }) {
  const effects = useSignal<readonly SoundEffect[] | undefined>(undefined);
  const failure = useSignal<unknown>(undefined);
  async function load() {
    failure.value = undefined;
    try {
      effects.value = (await unaryCall(ChannelMusic.method.getChannelSoundEffect, { channelId: room.id }, { silent: true })).soundList;
    } catch (error) {
      failure.value = error;
    }
  }
  useEffect(() => void load(), []);
  if (failure.value) return <NetworkErrorView error={failure.value} onRetry={load} />;
  if (!effects.value) return <LoadingView />;
  return (
    <div class="flex flex-col gap-4 px-4 pb-6">
      <div class="grid grid-cols-3 gap-2">
        {effects.value.map((effect) => {
          const isPlaying = room.quickChats.playing.value === effectKey(effect.id);
          return (
            <button
              key={effect.id}
              type="button"
              aria-pressed={isPlaying}
              class={`pressable flex min-h-12 min-w-0 items-center justify-center gap-1 rounded-card-small px-2 font-semibold text-xs ${isPlaying ? 'bg-accent/20 text-accent' : 'bg-white/5'}`}
              onClick={() => room.quickChats.playEffect(effect).catch(showRequestError)}
            >
              {isPlaying && <Picture name="assets/lottie/soundeffect/sound_wave/data.json" class="size-4 shrink-0" />}
              <span dir="auto">{effect.name}</span>
            </button>
          );
        })}
      </div>
      <div class="flex items-center justify-between gap-3 text-sm">
        <span id="effect_shortcut">{lookupMessage('channel_sound_effect_enable_quick_entry')}</span>
        <Switch
          checked={room.quickChats.hasEffectShortcut.value}
          labelledBy="effect_shortcut"
          onChange={room.quickChats.setEffectShortcut}
        />
      </div>
    </div>
  );
}
