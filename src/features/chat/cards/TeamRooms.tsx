import { create } from '@bufbuild/protobuf';
import { useSignal } from '@preact/signals';
import { useEffect, useMemo } from 'preact/hooks';
import { unaryCall } from '#core/rpc';
import { shareAnswers } from '#core/rpc/shareAnswers';
import { GameRoomCard } from '#features/home/rooms/GameRoomCard';
import { idOf } from '#features/home/rooms/roomFacts';
import { teamRooms } from '#features/home/rooms/teamRooms';
import { lookupMessage } from '#l10n';
import type { GameInviteMessage } from '#proto/messenger/invitations_pb';
import { TopicChannelItemSchema } from '#proto/topic_channel/room_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { useFetched } from '#ui/lists/useFetched';
import { CapsuleButton } from '#ui/press/CapsuleButton';

const OTHERS = 4;
/** Who calls others into a room enters it just after that: it isn't empty, as it seemed at first. */
const CALLER_ENTERS_MS = 8_000;

// A conversation may hold many invitations for one game, and all of them ask the same.
const roomNow = shareAnswers(async (channelId: bigint) => {
  const { info } = await unaryCall(TopicChannel.method.getTopicChannelInfo, { channelId }, { silent: true });
  return info ? [info] : [];
}, CALLER_ENTERS_MS / 2);
const otherRooms = shareAnswers((tabId: bigint) => teamRooms(tabId, OTHERS), 60_000);

interface TeamRoomsProps {
  value: GameInviteMessage;
  /** Then the rooms where the same is played now stand there instead. */
  isOver: boolean;
  mine: boolean;
  onJoin: () => unknown;
}

/** The room that somebody calls into, as it is now. */
export function TeamRooms({ value, isOver, mine, onJoin }: TeamRoomsProps) {
  /** What the message tells, until the service has answered */
  const told = useMemo(() => {
    const { channelId, channelName: name, tabName, gameInviteIcon: listLogoUri } = value;
    return create(TopicChannelItemSchema, { channelInfo: { channelId, name }, tabInfo: { tabName, listLogoUri } });
  }, [value]);
  const hasEntered = useSignal(false);
  useEffect(() => {
    const timer = setTimeout(() => {
      hasEntered.value = true;
    }, CALLER_ENTERS_MS);
    return () => clearTimeout(timer);
  }, []);
  const find = () => (isOver ? otherRooms(value.tabId) : roomNow(value.channelId));
  const rooms = useFetched(find, [value, isOver, !isOver && hasEntered.value]) ?? [];
  const others = isOver ? rooms : [];
  return (
    <div class="w-66 max-w-full overflow-hidden rounded-card bg-deep text-white">
      <div class="flex min-h-11 items-center gap-2 px-3 py-2">
        <b class="flex-1 text-sm">{lookupMessage('channel_game_invite_im_team_up')}</b>
        {isOver && <span class="text-2xs text-white/60">{lookupMessage('im_invite_expired_tip')}</span>}
        {!isOver && !mine && (
          <CapsuleButton size="small" class="touch-target shrink-0" onPress={onJoin}>
            {lookupMessage('join_group')}
          </CapsuleButton>
        )}
      </div>
      <div class="scrollbar-none flex snap-x scroll-px-2 gap-2 overflow-x-auto px-2 pb-2">
        {others.map((room) => (
          <GameRoomCard key={String(idOf(room))} room={room} class={`shrink-0 snap-start ${others.length > 1 ? 'w-56' : 'w-full'}`} />
        ))}
        {!others.length && (
          <GameRoomCard room={(!isOver && rooms[0]) || told} onTap={onJoin} class={`w-full ${isOver ? 'opacity-60' : ''}`} />
        )}
      </div>
    </div>
  );
}
