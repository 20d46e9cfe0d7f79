/*
 * Invites to a party with its host, the row of its room and a button, where row and button both
 * lead in through the same `join`.
 */
import type { PageProps } from '#core/pages';
import { lookupMessage } from '#l10n';
import type { TopicChannelItem } from '#proto/topic_channel/room_pb';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { TapGuard } from '#ui/press/TapGuard';
import { openRoom } from './openRoom';
import { RoomRow } from './RoomRow';

/** Which list leads into the room, for the statistics */
const SOURCE = 37;

/** A party to go to: who holds it, and what is on there. */
export default function PartyInvitation({ parameters, page }: PageProps<'enter_party_dialog'>) {
  // The cast checks nothing: whoever opens the dialog must pass a room as `channelItem`, because
  // its fields are read at once.
  const room = parameters.channelItem as TopicChannelItem;
  const host = room.ownerInfo?.userInfo;
  // Closes the dialog, then calls the opener's `onTap` if there is one, then enters. No position
  // goes along, so `openRoom` sends the source alone, without the room's own figures.
  function join() {
    page.close();
    (parameters.onTap as (() => void) | undefined)?.();
    openRoom(room, SOURCE);
  }
  return (
    <div class="flex flex-col gap-4 px-4 pt-2 pb-6">
      <p class="flex flex-col items-center gap-2 text-center">
        {host && <AvatarImage uid={host.uid} size={64} />}
        <b class="max-w-full truncate text-base">
          <bdi class="own-end">{host?.nickname}</bdi>
        </b>
        <span class="text-ink-quiet text-sm">{lookupMessage('enter_party_top_title2', { type: room.tabInfo?.tabName ?? '' })}</span>
      </p>
      <TapGuard class="block w-full text-start" onTap={join}>
        <RoomRow room={room} />
      </TapGuard>
      <CapsuleButton size="large" wide onPress={join}>
        {lookupMessage('home_friends_online_join')}
      </CapsuleButton>
    </div>
  );
}
