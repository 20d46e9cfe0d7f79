import { type ReadonlySignal, signal } from '@preact/signals';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { watch } from '#core/scope';
import { openLink, openWebPage } from '#features/web';
import { type ChannelActivity, ControlH5Attribute } from '#proto/channel/activities_pb';
import { Channel } from '#proto/channel/channel_pb';
import { MicMode } from '#proto/core/enums_pb';
import type { Ground } from '../ground';
import type { Room } from '../room';

/** The pages that a room of this kind leads to. */
export function createActivities({
  id: channelId,
  info,
  scope,
  whenHeard,
}: Pick<Ground, 'id' | 'info' | 'scope' | 'whenHeard'>): ReadonlySignal<readonly ChannelActivity[]> {
  const shown = signal<readonly ChannelActivity[]>([]);
  async function refresh() {
    const request = { channelId, tabId: info.tabId.value };
    const answer = await unaryCall(Channel.method.getChannelActivities, request, { silent: true, signal: scope.signal });
    shown.value = [...answer.h5Game, ...answer.activities].filter(({ content }) => content.case === 'h5' && content.value.url);
  }
  whenHeard(refresh);
  watch(scope, () => void refresh().catch((error) => scope.ended || logWarn('channel_live_manager', 'the activities are unknown', error)));
  return shown;
}

const added: { readonly [Attribute in ControlH5Attribute]?: string } = {
  [ControlH5Attribute.REFRESH]: 'refreshWebPage=1',
  [ControlH5Attribute.POP_UP]: 'leavedialog=1',
};

/** The page as it opens from this room. */
export function addressOf({ content }: ChannelActivity, { info }: Pick<Room, 'info'>): string {
  if (content.case !== 'h5') return '';
  const { url, controlH5Attribute } = content.value;
  if (url.includes('/music-room')) return url;
  const isGame = info.micMode.peek() === MicMode.MINI_GAME_MODE && info.tabId.peek() > 0;
  const more = [...controlH5Attribute.flatMap((attribute) => added[attribute] ?? []), ...(isGame ? [`tabId=${info.tabId.peek()}`] : [])];
  return more.reduce((address, part) => `${address}${address.includes('?') ? '&' : '?'}${part}`, url);
}

export function openActivity(activity: ChannelActivity, room: Room): Promise<unknown> {
  const address = addressOf(activity, room);
  return address.startsWith('ombrel://') ? openLink(address) : openWebPage(address, { halfScreen: true });
}
