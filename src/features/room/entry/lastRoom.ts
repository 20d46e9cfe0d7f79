import { logInfo, logWarn } from '#core/log';
import { currentPageName, routeStackContains } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { setScopedInterval } from '#core/scope';
import { currentUserId } from '#core/session';
import { areOffersOff } from '#core/store/howOften';
import { ownSettings } from '#core/store/userSettings';
import { tabTexts } from '#platform/localTexts';
import { ChannelType } from '#proto/core/enums_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { showInTurn } from '#ui/overlay';
import { currentRoomId, openRoomByLink } from '..';
import type { Room } from '../room';

const WRITE_MS = 5_000;
const FRESH_MS = 180_000;
const keyOf = () => `last_in_channel_info ${currentUserId.peek()}`;

/** For an app that was closed within a room. Another tab of it may still be there, and says so. */
const CLOSED = 'last_room';
const TELL_MS = 60_000;
const SILENT_MS = 2 * TELL_MS;
const WORTH_MS = 12 * 3_600_000;

/** Notes that the person is in the room, until they leave it: a tab that is loaded anew finds the way back. */
export function rememberRoom({ id, info, scope }: Pick<Room, 'id' | 'info' | 'scope'>): void {
  if (info.type === ChannelType.COMPETITION) return;
  const key = keyOf();
  const write = () => tabTexts.set(key, `${id}|${Date.now()}`);
  write();
  setScopedInterval(scope, write, WRITE_MS);
  scope.own(() => tabTexts.remove(key));

  const settings = ownSettings();
  const tell = () => settings.set(CLOSED, `${id}|${Date.now()}`);
  tell();
  setScopedInterval(scope, tell, TELL_MS);
  scope.own(() => settings.set(CLOSED, undefined));
}

/**
 * Brings the person back into the room that they were in a moment ago, without having left it. Its page stays small when
 * they look at another one, which a link has opened perhaps.
 */
export function enterLastRoom(): void {
  if (currentRoomId.peek() || routeStackContains('channel_live')) return;
  const [id, time] = tabTexts.get(keyOf())?.split('|') ?? [];
  if (!id || Date.now() - Number(time) > FRESH_MS) return void offerLastRoom().catch((error) => logInfo('guide', `no last room: ${error}`));
  logInfo('ChannelInRoomManager', `auto enter previous channel. channelId:${id}, latestTime:${time}`);
  const channelId = BigInt(id);
  if (['', 'main'].includes(currentPageName.peek())) return void openRoomByLink(channelId);
  import('./joining')
    .then(({ joinChannel }) => joinChannel({ channelId }))
    .catch((error) => logWarn('ChannelInRoomManager', 'the previous room can’t be entered', error));
}

/** Offers the room in which the app was closed, as long as somebody is there. */
async function offerLastRoom(): Promise<void> {
  const settings = ownSettings();
  const [id, time] = settings.get(CLOSED, '').split('|');
  const silence = Date.now() - Number(time);
  if (!id || silence < SILENT_MS) return;
  settings.set(CLOSED, undefined);
  if (silence > WORTH_MS || areOffersOff()) return;
  const { info } = await unaryCall(TopicChannel.method.getTopicChannelInfo, { channelId: BigInt(id) }, { silent: true });
  if (!info?.channelInfo?.personCount) return;
  const { showLastRoom } = await import('./LastRoomDialog');
  await showInTurn(() => showLastRoom(info), { kind: 'news', when: () => !currentRoomId.peek() });
}
