import { type ReadonlySignal, signal } from '@preact/signals';
import { aboutPeople } from '#core/aboutPeople';
import { unaryCall } from '#core/rpc';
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

const mark = signal('');
/** The picture that new people get beside their name */
export const newcomerMark: ReadonlySignal<string> = mark;

const records = aboutPeople<NewUserRecord>('newcomers', {
  async load(uids) {
    const answer = await unaryCall(CloseFriend.method.checkNewUserExpireTime, { uidList: [...uids] }, { silent: true });
    mark.value = answer.newUserTags[0]?.iconUrl ?? '';
    const [newUserDuration, fetchedAt] = [Number(answer.newUserDuration), Date.now()];
    return new Map(uids.map((uid) => [uid, { expiredAfter: Number(answer.expiredAfter[`${uid}`] ?? 0n), newUserDuration, fetchedAt }]));
  },
  freshMs: EACH,
  everyMs: EACH,
});
export const keepNewcomers = records.keep;

/** Whether somebody is new here, for a view that shows it. */
export function isNewcomer(uid: bigint): boolean {
  const record = records.of(uid).value;
  return record !== undefined && !isNewUserExpired(record);
}
