import { subscribePush } from '#core/push';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import {
  QuickMatchV2ReqMatchType as MatchType,
  QuickMatchV2RespResult as Result,
  TopicChannelNotifyMessageSchema,
} from '#proto/topic_channel/quick_match_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';

/** Rooms in which companions wait for orders */
export const HOST_ORDERS = 230_626;

/** Where a match can start */
export type MatchOrigin = 'other' | 'gameTab' | 'partyTab' | 'roomList';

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

/** Asks the service for a room that fits. */
export function askForRoom({ type = MatchType.CHANNEL_MATCH, tabId, secondaryTabIds }: MatchWish, signal?: AbortSignal): Promise<Match> {
  const wish = type === MatchType.RANDOM_MATCH ? {} : { tabId, secondaryTabIds: [...(secondaryTabIds ?? [])] };
  return unaryCall(TopicChannel.method.quickMatchV2, { ...wish, matchType: type }, { signal });
}

/** Where none does yet, waits for the first that opens, until the scope ends. */
export async function findRoom(wish: MatchWish, scope: Scope): Promise<Match> {
  const pushed = new Promise<bigint>((resolve) => {
    subscribePush(
      TopicChannelNotifyMessageSchema,
      ({ event }) => {
        if (event.case === 'quickMatch') resolve(event.value.channelId);
      },
      scope,
    );
  });
  const { channelId, result } = await askForRoom(wish, scope.signal);
  return result === Result.WAIT_FOR_PUSH ? { channelId: await pushed, result } : { channelId, result };
}
