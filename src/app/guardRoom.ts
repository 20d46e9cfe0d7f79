import { openPage, openPages, popUntilRoute, topPage } from '#core/pages';
import type { PageParameters } from '#core/pages/names';
import type { Guard, PageRequest } from '#core/pages/navigation';
import { currentUserId } from '#core/session';
import { currentCall } from '#features/calls/currentCall';
import { currentRoom } from '#features/room/currentRoom';
import { showLocalizedToast } from '#ui/overlay/toast';

type Parameters = PageRequest['parameters'];

/** One room page at most: the same room's comes back to the top, another room's gives way. */
export const guardRoom: Guard = async (request) => {
  if (currentCall.peek()) return () => enterAfterCall(request);
  await followKindOnce(request);
  const { parameters } = request;
  const open = openPages.value.find((page) => page.name === 'channel_live');
  const here = currentRoom.peek();
  if (!open && !here && !parameters.channel_id && !parameters.display_id) {
    showLocalizedToast('channel_id_null');
    return 'drop';
  }
  if (open && isShownBy(open.parameters, parameters)) return () => comeBack(open.parameters, parameters);
  if (!(await mayLeaveFor(parameters))) return 'drop';
  if (open) request.parameters = { ...parameters, from_room: open.parameters.channel_id ?? here?.id };
  open?.close();
  return undefined;
};

async function enterAfterCall({ parameters, options }: PageRequest): Promise<void> {
  const { confirmLeaveCallForRoom } = await import('#features/calls/calling');
  if (await confirmLeaveCallForRoom()) await openPage('channel_live', parameters, options);
}

/** A link may choose what the person's own room is for. Only once: the page's address stays, and its owner may choose another. */
async function followKindOnce(request: PageRequest): Promise<void> {
  const { tabId, ...parameters } = request.parameters;
  if (!tabId) return;
  await (await import('#features/home/create/kindOfLink')).followKind(Number(tabId), parameters);
  request.parameters = parameters;
}

/** Whether the page that is open shows the room that is asked for, by either of its numbers. */
function isShownBy(shown: Parameters, asked: Parameters): boolean {
  const { channel_id: wanted, display_id: number, short_lived_token: key, invite_uid: by } = asked;
  const here = currentRoom.peek();
  // Who was refused there may have been invited since.
  const isInvitedAnew = (key && key !== shown.short_lived_token) || (by && by !== shown.invite_uid);
  if (isInvitedAnew && here?.id !== wanted) return false;
  if (wanted) return shown.channel_id === wanted;
  return !number || number === shown.display_id || (here?.id === shown.channel_id && here?.info.displayId === number);
}

/** Back to the room's page, and to what the link wants there besides. */
async function comeBack(shown: Parameters, asked: Parameters): Promise<void> {
  const isBeforeThem = topPage.peek()?.name === 'channel_live';
  popUntilRoute('channel_live');
  if (asked.redPacketId) {
    if (isBeforeThem) showLocalizedToast('red_packet_in_room');
    const { redPacketId, channel_id: roomId = currentRoom.peek()?.id } = { ...shown, ...asked };
    await openPage('red_packet_open', { redPacketId, roomId } as PageParameters<'red_packet_open'>);
  }
  if (asked.present !== undefined) await openPage('channel/present', { present: String(asked.present) });
}

/** Who plays a game in their room is asked before they leave it for another one. */
async function mayLeaveFor({ channel_id: wanted, display_id: number }: Parameters): Promise<boolean> {
  const here = currentRoom.peek();
  const isLeft = here && (wanted ? wanted !== here.id : number && number !== here.info.displayId);
  if (!isLeft || !here.game.isPlaying(currentUserId.peek())) return true;
  return (await import('#features/room/entry/mayLeave')).mayLeaveMatch();
}
