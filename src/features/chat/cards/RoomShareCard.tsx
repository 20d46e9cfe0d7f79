/*
 * Draws an invitation into a room, with what is played there and who is in it. The message itself
 * supplies the name, the game and the first counts, and the service is asked for the present
 * state, which replaces those counts when it comes. A tap enters the room with the token from the
 * message, the sender's id and a number telling whether it was shared in a group or not.
 */
import { unaryCall } from '#core/rpc';
import { shareAnswers } from '#core/rpc/shareAnswers';
import { enterInvited } from '#features/room/enterInvited';
import { playersWanted } from '#features/room/top/choicesText';
import { lookupMessage } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import { type ChannelShareMessage, FragType } from '#proto/messenger/shares_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { useFetched } from '#ui/lists/useFetched';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { avatarUrl } from '#ui/pictures/addresses';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { TapGuard } from '#ui/press/TapGuard';
import { isGroupMessage } from '../store/message';
import type { CardProps } from './card';
import { SharedSeats } from './SharedSeats';

/** Where people come from, for the statistics */
const FROM_GROUP = 98;
const FROM_PERSON = 106;

/** How a room is now. The same one is often shared several times in one conversation. */
const roomNow = shareAnswers(
  async (channelId: bigint) =>
    (await unaryCall(TopicChannel.method.getTopicChannelInfo, { channelId }, { silent: true })).info?.channelInfo,
  60_000,
);

/** What is played in the room: mode, maps, ranks and how many play. */
function gameLines({ tabFrags }: ChannelShareMessage): string[] {
  // Gathers the texts of one type in the order they were sent. Of modes and player counts the last
  // one wins, while maps and ranks are joined: maps A and B become "A | B". A line with nothing in
  // it is trimmed to an empty string and dropped, so there are between none and three lines.
  const texts = (type: FragType) => tabFrags.filter(({ fragType }) => fragType === type).map(({ content }) => formatIgnoringPound(content));
  const mode = texts(FragType.FRAG_TYPE_MODE).at(-1);
  const players = texts(FragType.FRAG_TYPE_PLAYER).at(-1);
  const ranks = texts(FragType.FRAG_TYPE_RANK).join('-');
  return [
    mode ? lookupMessage('im_share_channel_msg_mode', { mn: mode }) : '',
    texts(FragType.FRAG_TYPE_MAP).join(' | '),
    `${ranks} ${players ? playersWanted(players) : ''}`.trim(),
  ].filter(Boolean);
}

/** An invitation into the room that somebody is in. */
export function RoomShareCard({ message, value }: CardProps<'channelShareMessage'>) {
  const { channelId, channelName, channelTabIcon, joinChannelToken } = value;
  // Asked again only when the room changes. It is undefined until there is an answer, and also
  // when the answer holds no room.
  const now = useFetched(() => roomNow(channelId), [channelId]);
  // The service adds how it was then, but not to what the sender keeps.
  const { personCount, micCount } = now ?? { personCount: value.onlineCount, micCount: value.micCount };
  // The source is 98 for a message in a group and 106 for any other.
  const join = () =>
    enterInvited(channelId, {
      channel_source: isGroupMessage(message) ? FROM_GROUP : FROM_PERSON,
      short_lived_token: joinChannelToken,
      invite_uid: message.sender.id,
    });
  // Seats are drawn only when there are some. Before the answer nobody is known to sit there: with
  // 8 seats, `SharedSeats` shows five free places and "0/8", and the row keeps its size when the
  // faces come.
  return (
    <TapGuard onTap={join} class="relative isolate block w-60 max-w-full overflow-hidden rounded-chip bg-deep text-white">
      <span class="absolute inset-0 -z-10 flex">
        <NetworkImageView address={channelTabIcon} class="size-full" />
        <span class="absolute inset-0 bg-deep/80" />
      </span>
      <span class="flex flex-col py-2 ps-3 pe-2">
        <span class="flex items-center justify-end gap-1 font-semibold text-2xs">
          <span class="size-1 rounded-full bg-accent" />
          {personCount}
        </span>
        <span class="mt-2 flex items-center gap-2">
          <AvatarImage uid={channelId} url={avatarUrl('channel', channelId, '')} size={32} class="shrink-0 rounded-chip" />
          <span class="flex min-w-0 flex-1 flex-col gap-0.5 text-2xs text-white/80">
            <span dir="auto" class="line-clamp-2 font-semibold text-accent text-xs">
              {channelName}
            </span>
            {gameLines(value).map((line) => (
              <span key={line} class="line-clamp-2">
                {line}
              </span>
            ))}
          </span>
          <span class="rounded-full bg-accent px-3 py-1 font-semibold text-2xs text-on-accent">{lookupMessage('join_group')}</span>
        </span>
        {micCount > 0 && <SharedSeats people={now?.onMicUsers.map(({ uid }) => uid)} taken={now?.onMicCount} seats={micCount} />}
        <span class="mt-2 mb-1.5 h-px bg-white/10" />
        <span class="line-clamp-2 text-2xs text-white/70">{lookupMessage('tip_share_room_join_us')}</span>
      </span>
    </TapGuard>
  );
}
