/*
 * Draws the round face of a seat and all that lies on it, from the person's voice and emojis to
 * the signs of the seat itself. What belongs to the person appears only while somebody sits there;
 * the draw's light, the game sign and the mute sign belong to the seat and can lie on a free one,
 * too. The wave and the light are components with computed values of their own, so that their
 * changes redraw them and not the whole avatar.
 */
import { useComputed } from '@preact/signals';
import { UserAvatar } from '#features/people/UserAvatar';
import { SeatQuickChat } from '#features/quick-chats/SeatQuickChat';
import { SpeakingRings } from '#features/room-media/SpeakingRings';
import { lookupMessage } from '#l10n';
import { MicStatus } from '#proto/channel/enums_pb';
import { type MicSpace, SoundWaveType } from '#proto/channel/mic_space_pb';
import { Gender } from '#proto/core/enums_pb';
import { avatarUrl } from '#ui/pictures/addresses';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { SeatEmoji } from '../emojis/SeatEmoji';
import type { Room } from '../room';

interface SeatAvatarProps {
  room: Room;
  seat: MicSpace;
  /**
   * In pixels, for the box and the face alike; the emoji and the quick chat get it as well.
   */
  size: number;
  /** What an empty seat shows instead of a chair. */
  empty?: PictureName;
  /** The picture that hired companions have for their work. */
  kind?: 'user' | 'accompany';
  /** Where the sign of a muted seat stands. */
  muteSign?: 'top' | 'bottom';
}

/** Who sits on a seat, with the ring that follows their voice; or that the seat is free. */
export function SeatAvatar({ room, seat, size, empty, kind = 'user', muteSign = 'bottom' }: SeatAvatarProps) {
  // A uid of 0n means that the seat is free. A lock shows only then, because a taken seat never
  // reaches FreeSeat.
  const { micUid: uid, micStatus, userInfo } = seat;
  // Without userInfo this is false, so the ring and border have the link colour until the gender
  // is known.
  const isWoman = userInfo?.gender === Gender.FEMALE;
  // Chooses another picture for the mute sign, and a larger one.
  const isSinging = room.info.has('songStage');
  // The rings are keyed by the uid, so nothing of one person's ring carries over to the next who
  // sits here.
  return (
    <span class="relative block shrink-0" style={{ width: size, height: size }}>
      {uid ? (
        <>
          <SpeakingRings
            key={uid}
            level={room.sound.levelOf(uid)}
            isBright={seat.userSoundWave === SoundWaveType.SOUND_WAVE_TYPE_PREMIUM}
            class={isWoman ? 'text-pink' : 'text-link'}
          />
          <UserAvatar
            uid={uid}
            url={avatarUrl(kind, uid, userInfo?.avatarObjectKey ?? '')}
            size={size}
            class={`rounded-full border-[1.5px] ${isWoman ? 'border-pink' : 'border-link'}`}
          />
          <LuckyWave room={room} uid={uid} />
          <SeatEmoji room={room} uid={uid} avatar={size} />
          <SeatQuickChat room={room} uid={uid} avatar={size} />
        </>
      ) : (
        <FreeSeat isLocked={micStatus === MicStatus.LOCK} picture={empty} />
      )}
      <DrawLight room={room} micId={seat.micId} />
      {seat.inBackstage && (
        <span class="absolute -start-1 top-0 grid size-4.5 place-items-center rounded-full bg-link text-white">
          <Picture
            name="assets/channel/channel_bottom_icon_game.webp"
            label={lookupMessage('home_channel_game_status_playing')}
            class="size-3"
          />
        </span>
      )}
      {micStatus === MicStatus.MUTE && (
        <Picture
          name={isSinging ? 'assets/channel/ic_room_micoff.webp' : 'assets/channel/ico_room_offthemic.webp'}
          class={`absolute inset-e-0 ${isSinging ? 'size-6' : 'size-4.5'} ${muteSign === 'top' ? 'top-0' : 'bottom-0'}`}
        />
      )}
    </span>
  );
}

/** Goes out from who has just got a lucky gift in a row of them. */
function LuckyWave({ room, uid }: { room: Room; uid: bigint }) {
  // Yields a plain yes or no for this uid, so a wave at another seat doesn't redraw this one.
  const isShown = useComputed(() => room.luckyWaves.isShownFor(uid));
  if (!isShown.value) return null;
  return (
    <Picture
      name="assets/component/lucky_gift_combo_mic_wave/data.json"
      class="pointer-events-none absolute -inset-1/2 size-[200%] max-w-none"
    />
  );
}

/** The light of a draw, when it is here: yellow in passing, red where it stops. */
function DrawLight({ room, micId }: { room: Room; micId: number }) {
  // The light is compared by micId, not by position. When it moves from seat 3 to seat 4, the text
  // changes for those two alone; for the others it stays empty and they aren't drawn again.
  // Without a light the comparison fails as well and the result is empty.
  const look = useComputed(() => {
    const light = room.draw.light.value;
    if (light?.micId !== micId) return '';
    return light.isPicked ? 'border-danger shadow-[0_0_20px_var(--color-danger)]' : 'border-gold';
  });
  // The ring lies over the avatar without taking up space, so the seat doesn't shift as the light
  // passes.
  return look.value ? <span class={`absolute inset-0 rounded-full border-2 ${look.value}`} /> : null;
}

/**
 * The lock goes before any picture that was passed. The default also applies when SeatAvatar hands
 * on an undefined `empty`.
 */
const FreeSeat = ({ isLocked, picture = 'assets/channel/ic_28_mic_add_new_v2.png' }: { isLocked: boolean; picture?: PictureName }) => (
  <span class="grid size-full place-items-center rounded-full bg-white/10">
    <Picture name={isLocked ? 'assets/channel/ico_room_location_lock_v2.png' : picture} class="size-1/2 opacity-60" />
  </span>
);
