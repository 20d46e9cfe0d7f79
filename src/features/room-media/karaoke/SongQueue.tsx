/*
 * Draws the queue from the room's karaoke signals, with the person on the first seat on top if
 * they have no entry of their own. Each entry is told apart by its `joinAt`, since one person can
 * wait with several songs. Removing goes through a confirmation and then either `quit`, for a song
 * that waits, or `askToSkip`, for the one being sung. The lists aren't changed here: the rows
 * follow when `karaoke.queue` changes.
 */
import { currentUserId } from '#core/session';
import { openUserCard } from '#features/room/card/openUserCard';
import type { Room } from '#features/room/room';
import { openSeatInviteSheet } from '#features/room/seats/managing/InviteSheet';
import { lookupMessage } from '#l10n';
import type { WaitMicInfo } from '#proto/channel/wait_list_pb';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { showLocalizedToast, showRequestError, showTwoButtonDialog } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { askToSkip, PlayedTime } from './StageBar';

/** Who sings now, and who waits for their turn with which song. */
export function SongQueue({ room, choose, close }: { room: Room; choose: () => void; close: () => void }) {
  const { karaoke, roles } = room;
  const queue = karaoke.queue.value;
  // The first seat is the stage. It can be taken by somebody without a wish in the queue, who then
  // gets a row without a number.
  const onStage = room.seats.all.value[0]?.userInfo;
  const isManager = roles.isManager.value;
  // Decides what the main button does: whoever has a wish in the queue is offered to cancel,
  // everybody else to choose a song.
  const isWaiting = queue.some(({ uid }) => uid === currentUserId.value);

  const cancelAll = () =>
    showTwoButtonDialog({
      message: lookupMessage('channel_music_cancel_all_mic_text'),
      confirmLabel: lookupMessage('channel_music_cancel_the_mic_yes'),
      cancelLabel: lookupMessage('channel_music_cancel_the_mic_no'),
      // Passes the person alone, without a `joinAt`, whereas a single row passes both. The second
      // argument of `then` takes the failure, so a failed request shows its error and not the
      // success toast.
      onConfirm: () =>
        karaoke.quit(currentUserId.peek()).then(() => showLocalizedToast('channel_music_cancel_the_mic_success'), showRequestError),
    });

  // The empty picture needs both an empty queue and an empty stage. With one singer on the first
  // seat and no wishes, the list shows just that singer.
  return (
    <>
      {queue.length > 0 && (
        <p class="px-4 py-1 text-ink-quiet text-sm">
          🎵 {lookupMessage('channel_library_subtitle_one')} 🎧 {lookupMessage('channel_library_subtitle_two')}
        </p>
      )}
      <ul class="min-h-0 flex-1 overflow-y-auto">
        {onStage && !queue.some(({ uid }) => uid === onStage.uid) && (
          <li class="flex h-18 items-center gap-3 ps-11 pe-2">
            <Face room={room} uid={onStage.uid} name={onStage.nickname} />
            <bdi class="truncate font-medium text-base">{onStage.nickname}</bdi>
          </li>
        )}
        {queue.map((wish, position) => (
          <Wish key={String(wish.joinAt)} room={room} wish={wish} position={position} />
        ))}
        {!queue.length && !onStage && (
          <EmptyStateView picture="assets/default/empty_music.webp" text={lookupMessage('sort_mic_list_empty_text')} />
        )}
      </ul>
      <div class="flex gap-2 px-4 py-4 *:flex-1">
        <CapsuleButton look={isManager ? 'outline' : 'accent'} onPress={isWaiting ? cancelAll : choose}>
          {lookupMessage(isWaiting ? 'channel_music_cancel_the_mic' : 'channel_music_choose_a_song')}
        </CapsuleButton>
        {isManager && (
          <CapsuleButton
            onPress={() => {
              // The song sheet closes first, so that the invitation sheet doesn't open on top of
              // it.
              close();
              void openSeatInviteSheet(room);
            }}
          >
            {lookupMessage('channel_music_invite_a_friend')}
          </CapsuleButton>
        )}
      </div>
    </>
  );
}

/** A tap shows who it is. */
const Face = ({ room, uid, name }: { room: Room; uid: bigint; name: string }) => (
  <button type="button" aria-label={name} class="pressable shrink-0" onClick={() => void openUserCard(room, uid)}>
    <AvatarImage uid={uid} size={48} class="rounded-full" />
  </button>
);

/**
 * One numbered row of the queue. The number is the place in the list plus one, so the first entry
 * shows 1.
 */
function Wish({ room, wish, position }: { room: Room; wish: WaitMicInfo; position: number }) {
  const { karaoke, roles } = room;
  const { uid, nickname, joinAt, music } = wish;
  // Compares `joinAt` and not the person, because the singer may have further songs waiting that
  // aren't sung now. Before the singing has begun, no row counts as the current one.
  const isNow = karaoke.isSinging.value && karaoke.turn.value?.joinAt === joinAt;
  // Managers may remove every entry, others just their own.
  const mayRemove = roles.isManager.value || uid === currentUserId.value;
  // A song under way has to be cut for the whole room, so it takes the skip dialog; one that still
  // waits is merely taken out.
  const remove = () =>
    isNow
      ? askToSkip(room, wish)
      : showTwoButtonDialog({
          message: lookupMessage('channel_music_cancel_the_mic_text'),
          confirmLabel: lookupMessage('channel_music_cancel_the_mic_yes'),
          cancelLabel: lookupMessage('channel_music_cancel_the_mic_no'),
          // `joinAt` narrows the request to this entry, so that the person's other wishes are not
          // meant.
          onConfirm: () =>
            karaoke.quit(uid, joinAt).then(() => showLocalizedToast('channel_music_cancel_the_mic_success'), showRequestError),
        });
  return (
    <li class="flex h-18 items-center gap-3 ps-4 pe-2">
      <span class="w-4 text-ink-quiet text-xs tabular-nums">{position + 1}</span>
      <Face room={room} uid={uid} name={nickname} />
      <span class="min-w-0 flex-1">
        <span class="flex items-center gap-1.5">
          {isNow && <PlayedTime room={room} />}
          <span dir="auto" class="truncate font-medium text-base">
            {music?.songName}
          </span>
        </span>
        <span dir="auto" class="block truncate text-2xs text-ink-quiet">
          {nickname}
        </span>
      </span>
      {mayRemove && (
        <CompactIconButton label={`${lookupMessage('my_delete')}: ${music?.songName}`} onPress={remove}>
          <Picture name="assets/operate/delete.webp" class="size-4" />
        </CompactIconButton>
      )}
    </li>
  );
}
