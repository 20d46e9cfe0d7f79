/*
 * Opens a sheet with the sound effects of a room, fetched by the room's id. A button plays its
 * effect through the room's quick chats, and their playing signal decides which button looks
 * pressed. The switch at the bottom reads and sets the effect shortcut in the same object.
 */
import { unaryCall } from '#core/rpc';
import type { Room } from '#features/room/room';
import { lookupMessage } from '#l10n';
import { ChannelMusic } from '#proto/channelmusic/channel_music_pb';
import { Fetched } from '#ui/lists/Fetched';
import { showSheet } from '#ui/overlay';
import { Switch } from '#ui/press/Switch';
import { effectKey } from './quickChats';
import { SoundButton } from './SoundButton';

/** Sounds that everybody in the room hears: applause, a roll of drums. */
export const openRoomEffects = (room: Room): Promise<void> =>
  showSheet(() => <RoomEffects room={room} />, {
    name: 'channel_sound_effects',
    inRoom: true,
    dimmed: false,
    title: lookupMessage('channel_sound_effect'),
  });

/**
 * Quick chats and effects share one playing signal, so an effect's id is turned into its key by
 * effectKey before the two are compared. The switch takes its accessible name from the span beside
 * it: the span's id and `labelledBy` have to stay the same.
 */
const RoomEffects = ({ room: { id: channelId, quickChats } }: { room: Room }) => (
  <Fetched fetch={() => unaryCall(ChannelMusic.method.getChannelSoundEffect, { channelId }, { silent: true })}>
    {({ soundList }) => (
      <div class="flex flex-col gap-4 px-4 pb-6">
        <div class="grid grid-cols-3 gap-2">
          {soundList.map((effect) => (
            <SoundButton
              key={effect.id}
              isPlaying={quickChats.playing.value === effectKey(effect.id)}
              onPress={() => quickChats.playEffect(effect)}
            >
              <span dir="auto">{effect.name}</span>
            </SoundButton>
          ))}
        </div>
        <div class="flex items-center justify-between gap-3 text-sm">
          <span id="effect_shortcut">{lookupMessage('channel_sound_effect_enable_quick_entry')}</span>
          <Switch checked={quickChats.hasEffectShortcut.value} labelledBy="effect_shortcut" onChange={quickChats.setEffectShortcut} />
        </div>
      </div>
    )}
  </Fetched>
);
