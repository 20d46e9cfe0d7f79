import { signal } from '@preact/signals';
import { logWarn } from '#core/log';
import { withQuery } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { setScopedTimeout, watch } from '#core/scope';
import { trackGameEntrance } from '#core/tracking/gameEntrance';
import { bannersAt } from '#features/home/banners';
import { openLink, openWebPage } from '#features/web';
import { formatIgnoringPound } from '#l10n/serverText';
import { type ChannelActivity, ControlH5Attribute } from '#proto/channel/activities_pb';
import { Channel } from '#proto/channel/channel_pb';
import type { Banner } from '#proto/topic_channel/banners_pb';
import type { Ground } from '../ground/ground';
import type { Room } from '../room';

/** Where the service keeps the pictures that take turns at the edge of a room. */
const IN_TURN = 26;

const TIP_SHOWN_MS = 10_000;

/** What goes on beside a room of this kind: pages that it leads to, and a small one that it shows. */
export function createActivities({
  id: channelId,
  info,
  on,
  scope,
  whenHeard,
}: Pick<Ground, 'id' | 'info' | 'on' | 'scope' | 'whenHeard'>) {
  const links = signal<readonly ChannelActivity[]>([]);
  const page = signal<ChannelActivity | undefined>(undefined);
  /** Whether the person has opened what goes on beside the room */
  const isOpen = signal(false);
  /** The person wants to see no small page for as long as they stay. */
  const isPageClosed = signal(false);
  const banners = signal<readonly Banner[]>([]);
  /** The page of an offer that ends soon. It may come while who enters still loads what shows it. */
  const offered = signal('');
  on('limitedTopUpNotify', ({ url }) => {
    offered.value = url;
  });
  /** Whether the person is told that teams get rewards */
  const isTipShown = signal(false);
  const hideTip = () => {
    isTipShown.value = false;
  };
  /** How often the service has told that the small page shows something old */
  const changed = signal(0);

  async function refresh() {
    const request = { channelId, tabId: info.tabId.value };
    const answer = await unaryCall(Channel.method.getChannelActivities, request, { silent: true, signal: scope.signal });
    links.value = [...answer.h5Game, ...answer.activities].filter(({ content }) => content.case === 'h5' && content.value.url);
    page.value = answer.h5Activity;
  }
  whenHeard(refresh);
  watch(scope, () => void refresh().catch((error) => scope.ended || logWarn('channel_live_manager', 'the activities are unknown', error)));
  whenHeard(async () => {
    banners.value = await bannersAt(IN_TURN, scope.signal);
  });
  on('showActivity', ({ activities }) => {
    page.value = activities;
  });
  on('refreashChannelActivity', () => void changed.value++);
  return {
    links,
    page,
    isOpen,
    isPageClosed,
    banners,
    changed,
    offered,
    isTipShown,
    hideTip,
    showTip() {
      isTipShown.value = true;
      setScopedTimeout(scope, hideTip, TIP_SHOWN_MS);
    },
  };
}

/** Beside a game there is no place for them at the edge of the chat. */
export const hasPlaceForActivities = ({ game, info }: Room): boolean => !game.set.value && info.kind.value !== 'webGame';

/** The address of the small page, as long as the service wants it to be seen. */
export function smallPageOf(activity: ChannelActivity | undefined, roomId: bigint): string | undefined {
  if (activity?.content.case !== 'activity') return undefined;
  const { url, controlH5Attribute } = activity.content.value;
  const { APPEAR, DISAPPEAR } = ControlH5Attribute;
  const isShown = controlH5Attribute.findLast((attribute) => attribute === APPEAR || attribute === DISAPPEAR) === APPEAR;
  return url && isShown
    ? withQuery(url, ...controlH5Attribute.flatMap((attribute) => added[attribute] ?? []), `channelid=${roomId}`)
    : undefined;
}

const added: { readonly [Attribute in ControlH5Attribute]?: string } = {
  [ControlH5Attribute.REFRESH]: 'refreshWebPage=1',
  [ControlH5Attribute.POP_UP]: 'leavedialog=1',
};

/** Leads to the rewards of teams, which tells how many wait. */
export const hasRewards = ({ content }: ChannelActivity): boolean =>
  content.case === 'h5' && content.value.url.includes('wapp/ac-mlbb-rank') && !/[?&]tab=1(&|$)/.test(content.value.url);

/** The page as it opens from this room. */
export function addressOf({ content }: ChannelActivity, { info }: Pick<Room, 'info'>): string {
  if (content.case !== 'h5') return '';
  const { url, controlH5Attribute } = content.value;
  if (url.includes('/music-room')) return url;
  const isGame = info.kind.peek() === 'game' && info.tabId.peek() > 0;
  const more = [...controlH5Attribute.flatMap((attribute) => added[attribute] ?? []), ...(isGame ? [`tabId=${info.tabId.peek()}`] : [])];
  return withQuery(url, ...more);
}

/** Pages with names come as tabs, so that one leads to the other. */
export function openActivity(activity: ChannelActivity, room: Room): Promise<unknown> {
  const address = addressOf(activity, room);
  if (!address.includes('/music-room')) {
    trackGameEntrance(activity.content.case === 'h5' ? activity.content.value.url : '', 'channel_activity_banner');
  }
  if (address.startsWith('ombrel://')) return openLink(address);
  const tabs = room.activities.links.peek().flatMap((link) => {
    const name = link.content.case === 'h5' && formatIgnoringPound(link.content.value.gameName);
    const url = addressOf(link, room);
    return name && !url.startsWith('ombrel://') ? { name, url } : [];
  });
  const selected = tabs.findIndex(({ url }) => url === address);
  return openWebPage(address, { halfScreen: true, ...(selected >= 0 && tabs.length > 1 && { tabs, selected }) });
}
