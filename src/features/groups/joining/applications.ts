import { computed, type ReadonlySignal, signal } from '@preact/signals';
import { subscribePush, whenHeard } from '#core/push';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { correctedNow } from '#core/serverClock';
import { currentUserId } from '#core/session';
import { openBox } from '#core/store/box';
import { ApplicationAction } from '#proto/group/applications_pb';
import { JoinStatus } from '#proto/group/enums_pb';
import { Group } from '#proto/group/group_pb';
import { type ApplicationInfo, JoinGroupApplicationPushSchema, PushMessageSchema } from '#proto/group/pushes_pb';
import { createPagedList, type ShownList } from '#ui/lists/pagedList';

/** Stands for all groups that the person looks after. */
const ALL_GROUPS = 0n;

const openReadTimes = () => openBox<number>('GroupApplicantsMarkReadKey');
const keyOf = (groupId: bigint | '') => `${currentUserId.peek()}_${groupId}`;
const seconds = () => Math.floor(correctedNow() / 1000);

/** When the person last looked at who waits, by group, in seconds */
const readTimes = signal<ReadonlyMap<bigint, number>>(new Map());
/** The same for one group; a look at all groups counts for each. */
export const readUpTo = (groupId: bigint): number => Math.max(readTimes.value.get(groupId) ?? 0, readTimes.value.get(ALL_GROUPS) ?? 0);

/** So many of the latest are looked through for one that the person hasn't seen. */
const MOST_WAITING = 100;
/** Who waits to be let into the person's groups, the latest first */
const waiting = signal<readonly ApplicationInfo[]>([]);
export const latestApplication: ReadonlySignal<ApplicationInfo | undefined> = computed(() => waiting.value[0]);
export const hasNewApplications = computed(() => waiting.value.some(({ applyAt, groupId }) => Number(applyAt) > readUpTo(groupId)));

export function keepApplications(session: Scope): void {
  session.own(() => {
    waiting.value = [];
    readTimes.value = new Map();
  });
  void openReadTimes().then((times) => {
    if (session.ended) return;
    const start = keyOf('');
    const mine = [...times.entries].filter(([key]) => key.startsWith(start));
    readTimes.value = new Map(mine.map(([key, time]) => [BigInt(key.slice(start.length)), time]));
  });
  const refresh = whenHeard(async () => {
    const { applicationList } = await unaryCall(
      Group.method.getApplicationList,
      { groupId: ALL_GROUPS, size: MOST_WAITING },
      { silent: true },
    );
    if (!session.ended) waiting.value = applicationList;
  }, session);
  subscribePush(JoinGroupApplicationPushSchema, refresh, session);
  // Nobody has to be let in where the person doesn't look after the group any more, or where there is none.
  subscribePush(
    PushMessageSchema,
    ({ event }) => {
      if (event.case === 'groupInfoUpdate' && waiting.peek().some(({ groupId }) => groupId === event.value.groupId)) refresh();
    },
    session,
  );
}

/** Who would like to join a group, or any of the person's groups: then those of one group stand together. */
export function createApplications(groupId: bigint, scope: Scope) {
  const pages = createPagedList<ApplicationInfo, bigint>({
    keyOf: ({ applicationId }) => applicationId,
    async load(loadMore) {
      const answer = await unaryCall(Group.method.getApplicationList, { groupId, loadMore });
      return { items: answer.applicationList, next: answer.loadMore || undefined };
    },
  });
  const list: ShownList<ApplicationInfo> = {
    ...pages,
    items: computed(() => {
      const order = [...new Set(pages.items.value.map((one) => one.groupId))];
      return [...pages.items.value].sort((a, b) => order.indexOf(a.groupId) - order.indexOf(b.groupId));
    }),
  };
  const drop = (id: bigint) => {
    pages.items.value = pages.items.peek().filter(({ applicationId }) => applicationId !== id);
  };
  // Whoever else looks after the group may answer first.
  subscribePush(
    JoinGroupApplicationPushSchema,
    ({ info, joinStatus }) => {
      if (!info || (groupId && info.groupId !== groupId)) return;
      drop(info.applicationId);
      if (joinStatus === JoinStatus.JOIN_VALIDATION && pages.state.peek() === 'ready') pages.items.value = [info, ...pages.items.peek()];
    },
    scope,
  );
  const seenUpTo = signal(Number.POSITIVE_INFINITY);
  void openReadTimes().then((times) => {
    seenUpTo.value = times.get(keyOf(groupId)) ?? 0;
  });

  async function markRead() {
    seenUpTo.value = seconds();
    readTimes.value = new Map(readTimes.peek()).set(groupId, seconds());
    await (await openReadTimes()).set(keyOf(groupId), seconds());
  }
  scope.own(() => void markRead());

  return {
    list,
    isNew: ({ applyAt }: ApplicationInfo) => Number(applyAt) >= seenUpTo.value,
    markRead,
    async reply({ applicationId, groupId }: ApplicationInfo, isWelcome: boolean): Promise<void> {
      void markRead();
      try {
        await send(groupId, isWelcome, applicationId);
        drop(applicationId);
      } catch (error) {
        void pages.refresh();
        throw error;
      }
    },
    async replyToAll(isWelcome: boolean): Promise<void> {
      try {
        for (const group of new Set(pages.items.peek().map((one) => one.groupId))) await send(group, isWelcome);
      } finally {
        // Some may have to wait: a full group has no room for all.
        await pages.refresh();
      }
    },
  };
}

/** Without an application it answers all of the group. */
const send = (groupId: bigint, isWelcome: boolean, applicationId = 0n) =>
  unaryCall(Group.method.replyApplication, {
    groupId,
    applicationId,
    action: isWelcome ? ApplicationAction.ACTION_ACCEPT : ApplicationAction.ACTION_REJECT,
  });
