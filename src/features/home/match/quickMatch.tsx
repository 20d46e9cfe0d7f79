import { subscribePush } from '#core/push';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { openRoomByLink } from '#features/room';
import {
  QuickMatchV2ReqMatchType as MatchType,
  QuickMatchV2RespResult as Result,
  TopicChannelNotifyMessageSchema,
} from '#proto/topic_channel/quick_match_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { showAppDialog, showLocalizedToast } from '#ui/overlay';
import { openOwnRoom } from '../create/ownRoom';
import { MatchDialog } from './MatchDialog';

/** Where a match can start, in the order that statistics know. */
const origins = ['other', 'gameTab', 'partyTab', 'roomList'] as const;
export type MatchOrigin = (typeof origins)[number];

export interface MatchWish {
  type?: MatchType;
  /** The kind of room; 0 for any. */
  tabId?: number;
  secondaryTabIds?: readonly number[];
  /** What the person chose, as they read it */
  title?: string;
  origin?: MatchOrigin;
}

export interface Match {
  /** 0 when no room fits. */
  channelId: bigint;
  result: Result;
}

const laddersOnly = 230_626;

const sourceOf = (origin: MatchOrigin, type: MatchType): number =>
  ({ other: 13, gameTab: type === MatchType.TURNTABLE_MATCH ? 25 : 2, partyTab: 46, roomList: 65 })[origin];

/** Asks the service for a room that fits. Where none does yet, it is told of the first that opens, until the scope ends. */
export async function findRoom({ type = MatchType.CHANNEL_MATCH, tabId, secondaryTabIds }: MatchWish, scope: Scope): Promise<Match> {
  const pushed = new Promise<bigint>((resolve) => {
    subscribePush(
      TopicChannelNotifyMessageSchema,
      ({ event }) => {
        if (event.case === 'quickMatch') resolve(event.value.channelId);
      },
      scope,
    );
  });
  const wish = type === MatchType.RANDOM_MATCH ? {} : { tabId, secondaryTabIds: [...(secondaryTabIds ?? [])] };
  const { channelId, result } = await unaryCall(TopicChannel.method.quickMatchV2, { ...wish, matchType: type }, { signal: scope.signal });
  return result === Result.WAIT_FOR_PUSH ? { channelId: await pushed, result } : { channelId, result };
}

/** Looks for a room while a dialog shows it, and enters the one found; if there is none, the person's own. */
export async function quickMatch(wish: MatchWish): Promise<void> {
  const { type = MatchType.CHANNEL_MATCH, tabId = 0, origin = 'other' } = wish;
  const match = await showAppDialog<Match>((dialog) => <MatchDialog wish={wish} dialog={dialog} />, {
    name: 'quick_match',
    dismissible: false,
  });
  if (!match) return;
  const source = sourceOf(origin, type);
  if (match.channelId > 0n) {
    void openRoomByLink(match.channelId, { channel_source: source });
  } else if (tabId === laddersOnly) {
    showLocalizedToast('ladder_not_active_room');
  } else {
    if (await openOwnRoom({ tabId: tabId || ANY_ROOM }, source)) showLocalizedToast('match_failed_enter_own_room');
  }
}
/** What one's own room is for when nothing was chosen: talk. */
const ANY_ROOM = 101;
