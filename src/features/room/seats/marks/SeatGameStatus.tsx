/*
 * Puts a small mark on the lower edge of a seat, chosen from the player list of the room's current
 * game set, and nothing for whoever isn't in that list.
 */
import { lookupMessage } from '#l10n';
import { GameSetStatus, PlayerStatus } from '#proto/minigame/minigame_pb';
import { Picture } from '#ui/pictures/Picture';
import type { Room } from '../../room';

/** How somebody on a seat stands with the room's game: joined, ready, or playing. */
export function SeatGameStatus({ room, uid }: { room: Room; uid: bigint }) {
  const set = room.game.set.value;
  // An empty seat has the uid 0n, so it is never looked up among the players.
  const player = uid ? set?.players.find((one) => one.uid === uid) : undefined;
  if (!player) return null;
  const place = 'absolute inset-x-0 -bottom-1 mx-auto';
  // From here on the player's own status no longer counts.
  if (set?.status === GameSetStatus.STARTED) {
    return <Picture name="assets/game/ic_room_game_mic_playing_game.webp" class={`size-3 ${place}`} />;
  }
  const isReady = player.status === PlayerStatus.READY;
  // Before the start, a status other than READY or IDLE shows nothing.
  if (!isReady && player.status !== PlayerStatus.IDLE) return null;
  return (
    <span
      class={`w-fit max-w-full truncate rounded-full px-0.5 font-semibold text-[11px] leading-[1.45] ${place} ${isReady ? 'bg-accent text-on-accent' : 'bg-link text-white'}`}
    >
      {lookupMessage(isReady ? 'game_status_ready' : 'game_status_unready')}
    </span>
  );
}
