import { logInfo, logWarn } from '#core/log';
import { currentPageName, routeStackContains } from '#core/pages';
import { setScopedInterval } from '#core/scope';
import { currentUserId } from '#core/session';
import { tabTexts } from '#platform/localTexts';
import { ChannelType } from '#proto/core/enums_pb';
import { currentRoomId, openRoomByLink } from '..';
import type { Room } from '../room';

const WRITE_MS = 5_000;
const FRESH_MS = 180_000;
const keyOf = () => `last_in_channel_info ${currentUserId.peek()}`;

/** Notes that the person is in the room, until they leave it: a tab that is loaded anew finds the way back. */
export function rememberRoom({ id, info, scope }: Pick<Room, 'id' | 'info' | 'scope'>): void {
  if (info.type === ChannelType.COMPETITION) return;
  const key = keyOf();
  const write = () => tabTexts.set(key, `${id}|${Date.now()}`);
  write();
  setScopedInterval(scope, write, WRITE_MS);
  scope.own(() => tabTexts.remove(key));
}

/**
 * Brings the person back into the room that they were in a moment ago, without having left it. Its page stays small when
 * they look at another one, which a link has opened perhaps.
 */
export function enterLastRoom(): void {
  const [id, time] = tabTexts.get(keyOf())?.split('|') ?? [];
  if (!id || Date.now() - Number(time) > FRESH_MS || currentRoomId.peek() || routeStackContains('channel_live')) return;
  logInfo('ChannelInRoomManager', `auto enter previous channel. channelId:${id}, latestTime:${time}`);
  const channelId = BigInt(id);
  if (['', 'main'].includes(currentPageName.peek())) return void openRoomByLink(channelId);
  import('./joining')
    .then(({ joinChannel }) => joinChannel({ channelId }))
    .catch((error) => logWarn('ChannelInRoomManager', 'the previous room can’t be entered', error));
}
