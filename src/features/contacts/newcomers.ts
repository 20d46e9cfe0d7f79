import { computed, type ReadonlySignal, type Signal, signal } from '@preact/signals';
import { askTogether } from '#core/askTogether';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { type Scope, setScopedInterval } from '#core/scope';
import { isForeground } from '#platform/foreground';
import { CloseFriend } from '#proto/closefriend/closefriend_pb';

const EACH = 60_000;

/** How much longer somebody counts as new, as the service last told */
interface NewUserRecord {
  readonly expiredAfter: number;
  readonly newUserDuration: number;
  readonly fetchedAt: number;
}

export function isNewUserExpired({ expiredAfter, newUserDuration, fetchedAt }: NewUserRecord, now = Date.now()): boolean {
  return expiredAfter < 1 || expiredAfter > newUserDuration || expiredAfter < (now - fetchedAt) / 1000;
}

const known = new Map<bigint, { record: Signal<NewUserRecord | undefined>; isNew: ReadonlySignal<boolean> }>();
const shown = new Set<bigint>();
const mark = signal('');
/** The picture that new people get beside their name */
export const newcomerMark: ReadonlySignal<string> = mark;

/** Whether somebody is new here. It is asked for as long as something shows it. */
export function isNewcomer(uid: bigint): ReadonlySignal<boolean> {
  const before = known.get(uid);
  if (before) return before.isNew;
  const record = signal<NewUserRecord | undefined>(undefined);
  const watched = () => {
    shown.add(uid);
    if (Date.now() - (record.peek()?.fetchedAt ?? 0) > EACH) ask(uid);
  };
  const isNew = computed(() => record.value !== undefined && !isNewUserExpired(record.value), {
    watched,
    unwatched: () => void shown.delete(uid),
  });
  known.set(uid, { record, isNew });
  return isNew;
}

const ask = askTogether(async (uidList) => {
  try {
    const answer = await unaryCall(CloseFriend.method.checkNewUserExpireTime, { uidList: [...uidList] }, { silent: true });
    mark.value = answer.newUserTags[0]?.iconUrl ?? '';
    const [newUserDuration, fetchedAt] = [Number(answer.newUserDuration), Date.now()];
    for (const uid of uidList) {
      const entry = known.get(uid);
      if (entry) entry.record.value = { expiredAfter: Number(answer.expiredAfter[`${uid}`] ?? 0n), newUserDuration, fetchedAt };
    }
  } catch (error) {
    logWarn('newcomers', 'who is new is not known', error);
  }
});

export function keepNewcomers(session: Scope): void {
  session.own(() => {
    for (const { record } of known.values()) record.value = undefined;
  });
  setScopedInterval(session, () => isForeground.peek() && shown.forEach(ask), EACH);
}
