import { currentPageName } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { setScopedTimeout } from '#core/scope';
import { sessionScope } from '#core/session';
import { currentCall } from '#features/calls/currentCall';
import { listContacts, Relation } from '#features/contacts';
import { currentRoom, openRoomByLink } from '#features/room';
import { wishCompany } from '#features/room/publishing/wish';
import { openShareSheet } from '#features/share';
import { lookupMessage } from '#l10n';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { runWithLoading, showInTurn, showRequestError, showTwoButtonDialog } from '#ui/overlay';

interface NewRoom {
  tabId: number;
  secondaryTabIds?: number[];
  name?: string;
  password?: string;
}

interface Way {
  /** A room that is not listed is found by friends alone. */
  isListed?: boolean;
  /** Runs once there is a room, before it is entered: closes the page that it was made on, for instance. */
  onCreated?: () => void;
  /** Calls for company at once, if it is a room for a game. */
  calls?: boolean;
}

/** Strangers will come into the own room: has it a password until now, this asks whether they may. */
async function askToUnlock(): Promise<boolean> {
  const { isLocked } = await runWithLoading(() => unaryCall(TopicChannel.method.getMyChannelInfo, {}));
  return !isLocked || (await showTwoButtonDialog({ message: lookupMessage('channel_publish_channel_unlock_to_publish') })) === true;
}

/**
 * Makes the person's own room one for this kind of company. Nothing when they want to keep it locked, or when it fails,
 * which they are told.
 */
export async function createOwnRoom(room: NewRoom, isListed = true): Promise<bigint | undefined> {
  try {
    if (isListed && !room.password && !(await askToUnlock())) return undefined;
    return await runWithLoading(async () => {
      const { channelId } = await unaryCall(TopicChannel.method.createTopicChannel, room);
      if (!isListed) await unaryCall(TopicChannel.method.cancelPublishChannel, { channelId });
      return channelId;
    });
  } catch (error) {
    showRequestError(error);
    return undefined;
  }
}

/** The person's own room, when it has to stay as it is: others are in it, or it isn't open to everybody. */
export async function ownRoomToKeep(): Promise<bigint | undefined> {
  const { channelInfo, isPrivate } = await unaryCall(TopicChannel.method.getMyChannelInfo, {});
  if (!channelInfo) return undefined;
  const { channelId, personCount } = channelInfo;
  return isPrivate || personCount > (currentRoom.peek()?.id === channelId ? 1 : 0) ? channelId : undefined;
}

/** Makes the room and enters it. `source` says where they come from. */
export async function openOwnRoom(room: NewRoom, source: number, { isListed, onCreated, calls }: Way = {}): Promise<boolean> {
  // Asked before there is a room: who goes on with the call keeps the form, and nobody finds an empty room.
  if (currentCall.peek() && !(await (await import('#features/calls/calling')).confirmLeaveCallForRoom())) return false;
  const channelId = await createOwnRoom(room, isListed);
  if (!channelId) return false;
  onCreated?.();
  if (calls) wishCompany(channelId);
  void openRoomByLink(channelId, { channel_source: source });
  return true;
}

const INVITE_AFTER_MS = 2_000;

/** A new room is empty: proposes to call friends, if there are any. */
export function offerToInvite(): void {
  setScopedTimeout(
    sessionScope(),
    async () => {
      const [friend] = await listContacts([Relation.FRIEND], 0, 1);
      const room = currentRoom.peek();
      if (!friend || !room?.roles.isOwner.peek()) return;
      const show = () => openShareSheet({ kind: 'room', id: room.id, name: room.info.name.peek() });
      await showInTurn(show, { when: () => !room.scope.ended && currentPageName.peek() === 'channel_live' });
    },
    INVITE_AFTER_MS,
  );
}
