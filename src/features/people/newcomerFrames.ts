/*
 * Loads newcomers' frames for many people in one silent call, through the same per-person cache
 * that standings and praises use.
 */
import { aboutPeople } from '#core/aboutPeople';
import { unaryCall } from '#core/rpc';
import type { DecorationInfo } from '#proto/decoration/decoration_pb';
import { Friendship } from '#proto/friendship/friendship_pb';

const frames = aboutPeople<DecorationInfo | undefined>('newcomer frames', {
  async load(uids) {
    const { freshManMap } = await unaryCall(Friendship.method.batchGetFreshManList, { uidList: [...uids] }, { silent: true });
    // Everybody asked about gets an entry, undefined for those without a frame. The answer's keys
    // are strings, hence the conversion.
    return new Map(uids.map((uid) => [uid, freshManMap[String(uid)]?.decorationInfo]));
  },
  freshMs: 600_000,
});

/** What newcomers wear around their face, so that others greet them */
export const newcomerFrameOf = frames.of;
