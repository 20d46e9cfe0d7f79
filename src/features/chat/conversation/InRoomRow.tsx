/*
 * Draws a row that names the room the other person is in and opens it on a tap. It follows two
 * signals, that person's presence and the room one is in oneself, so it comes and goes as either
 * of them moves.
 */
import { presenceOf, roomIdOf } from '#features/contacts';
import { currentRoomId, openRoomByLink } from '#features/room';
import { lookupMessage } from '#l10n';
import { Gender } from '#proto/core/enums_pb';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';

/** Where people come from, for the statistics */
const FROM_CHAT = 45;

/** Tells over a conversation that the other one is in a room now, and leads there. */
export function InRoomRow({ uid }: { uid: bigint }) {
  const presence = presenceOf(uid).value;
  const roomId = roomIdOf(presence);
  // Without a room there is nothing to lead to, and if both are in the same room the row would
  // lead to where one already is.
  if (!roomId || roomId === currentRoomId.value) return null;
  // These assertions rest on the check above: roomIdOf may give an id only for a presence that has
  // channelOnline. Whoever changes roomIdOf must keep that.
  const { channel, channelTabInfo: tab } = presence!.channelOnline!;
  // There are only two sentences, so a gender that is unknown or not set gets the second one.
  const sentence = presence!.gender === Gender.MALE ? 'im_online_channel_info_man' : 'im_online_channel_info_woman';
  return (
    <div class="shrink-0 bg-surface px-4 py-2">
      <TapGuard
        class="flex min-h-11 w-full items-center gap-2 rounded-xl border-[1.5px] border-accent bg-accent/5 px-2 py-1 text-start text-sm"
        onTap={() => openRoomByLink(roomId, { channel_source: FROM_CHAT, follow_user_id: uid })}
      >
        {tab?.listLogoUri && <NetworkImageView address={tab.listLogoUri} class="size-6 shrink-0 rounded-full" />}
        <span dir="auto" class="line-clamp-2 min-w-0 flex-1">
          {lookupMessage(sentence, { room: tab?.tagCollectionId ? tab.tabName : channel!.name })}
        </span>
        <span class="font-semibold text-accent">{lookupMessage('join_group')}</span>
        <Picture name="assets/online/ic_general_arrows_right_green.webp" class="size-3 text-accent" />
      </TapGuard>
    </div>
  );
}
