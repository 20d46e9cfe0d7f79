import { type Timestamp, timestampMs } from '@bufbuild/protobuf/wkt';
import { signal } from '@preact/signals';
import { secondsUntil } from '#core/countdown';
import { subscribePush } from '#core/push';
import { unaryCall } from '#core/rpc';
import { setScopedTimeout, watch } from '#core/scope';
import { onThisClock } from '#core/serverClock';
import { type PkEvent, PkEventSchema, type PkInfo, PkStatus } from '#proto/topic_channel/pk_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import type { Ground } from '../ground/ground';

const START_MS = 2_500;
const FIRST_GIFT_MS = 2_200;
/** Later nobody wants to see it any more. */
const LATE_MS = 15_000;

/** What fills the screen for a moment: the battle begins, or somebody gives first. */
export type Celebration = { lengthMs: number } & ({ kind: 'start'; info: PkInfo } | { kind: 'firstGift'; uid: bigint });

/** The battle of a room against another one: where more is given until the time is up. */
export function createBattle({ id: channelId, chat, info, scope }: Pick<Ground, 'id' | 'chat' | 'info' | 'scope'>) {
  const running = signal<PkInfo | undefined>();
  /** Looks for another room that wants to play. */
  const isMatching = signal(false);
  let forgetSearch = () => {};
  function setSearch(search: { expireAt?: Timestamp | undefined } | undefined) {
    forgetSearch();
    isMatching.value = search !== undefined;
    const end = () => {
      isMatching.value = false;
    };
    if (search?.expireAt) forgetSearch = setScopedTimeout(scope, end, onThisClock(timestampMs(search.expireAt)) - Date.now());
  }
  const celebration = signal<Celebration | undefined>();
  const listeners = new Set<(event: PkEvent) => void>();

  function endCelebration() {
    celebration.value = undefined;
  }
  function celebrate(what: Celebration) {
    if (celebration.peek()) return;
    celebration.value = what;
    setScopedTimeout(scope, () => celebration.peek() === what && endCelebration(), LATE_MS);
  }

  subscribePush(
    PkEventSchema,
    (push) => {
      const { pkInfo, event } = push;
      // Who has just come from another room may still hear of that one.
      if (pkInfo && ![pkInfo.fromChannel?.channelId, pkInfo.toChannel?.channelId].includes(channelId)) return;
      if (event.case === 'pkStart' || event.case === 'pkScoreUpdate') running.value = pkInfo;
      if (event.case === 'pkStartMatching') setSearch(event.value);
      if (event.case === 'pkStopMatching' || event.case === 'pkStart') setSearch(undefined);
      if (event.case === 'pkStart' && pkInfo) celebrate({ kind: 'start', info: pkInfo, lengthMs: START_MS });
      if (event.case === 'pkScoreUpdate' && event.value.firstKill?.senderUid) {
        celebrate({ kind: 'firstGift', uid: event.value.firstKill.senderUid, lengthMs: FIRST_GIFT_MS });
      }
      if (event.case === 'pkFinish') {
        running.value = undefined;
        if (pkInfo) chat.add({ content: { case: 'battleResult', value: pkInfo } });
      }
      for (const listener of listeners) listener(push);
    },
    scope,
  );
  watch(scope, () => {
    if (!info.more.value) return;
    const { pkInfo, isMatchingPk, pkMatchInfo } = info.more.value.teamGameTabFeature ?? {};
    running.value = pkInfo;
    setSearch(isMatchingPk ? { expireAt: pkMatchInfo?.expireAt } : undefined);
  });
  const endsAt = () => running.value?.endAt && onThisClock(timestampMs(running.value.endAt));
  const secondsLeft = secondsUntil(endsAt, scope);

  return {
    channelId,
    /** Absent while there is none. */
    running,
    isMatching,
    /** Whether the person wants to see no more of it than the score */
    isFolded: signal(false),
    secondsLeft,
    celebration,
    endCelebration,
    /** Whatever the service tells about battles, invitations included, until the returned function is called. */
    onEvent(listener: (event: PkEvent) => void) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    /** The rooms that could be challenged: those proposed, or those that fit the words. */
    search: async (keyword = '') => (await unaryCall(TopicChannel.method.searchPkChannels, { keyword }, { silent: true })).channelList,
    challenge: (toChannelId: bigint) => unaryCall(TopicChannel.method.addPkInvitation, { toChannelId }),
    accept: (invitationId: bigint) => unaryCall(TopicChannel.method.acceptPkInvitation, { invitationId }),
    refuse: (invitationId: bigint) => unaryCall(TopicChannel.method.denyPkInvitation, { invitationId }),
    /** Asks for the end when the time is up and nothing was heard. */
    async settle(pkId: bigint) {
      const { result } = await unaryCall(TopicChannel.method.settlementPkResult, { pkId }, { silent: true });
      if (result?.fromChannel?.pkStatus === PkStatus.PK_STATUS_FINISHED && running.peek()?.pkId === pkId) running.value = undefined;
    },
  };
}
