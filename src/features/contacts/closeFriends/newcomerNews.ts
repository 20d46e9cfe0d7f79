import { computed, signal } from '@preact/signals';
import { subscribePush, whenHeard } from '#core/push';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { userSettingGetText, userSettingSet } from '#core/store/userSettings';
import { CloseFriend, CloseFriendPushMessageSchema } from '#proto/closefriend/closefriend_pb';

/** The latest newcomer whom the person has seen in a list */
const SEEN = 'CloseBoxIMNewComingKey';

const latest = signal('');
const seen = signal('');

/** Whether somebody new has come since the person last looked at the newcomers. */
export const hasNewcomers = computed(() => latest.value !== '' && latest.value !== seen.value);

/** Only companions look for newcomers. */
let isLooking = false;

export async function lookForNewcomers(): Promise<void> {
  isLooking = true;
  const { userInfoList } = await unaryCall(CloseFriend.method.getNewUserList, {}, { silent: true });
  seen.value = userSettingGetText(SEEN);
  latest.value = String(userInfoList[0]?.userInfo?.uid ?? '');
}

/** The service tells companions who has just come. */
export function keepNewcomerNews(session: Scope): void {
  session.own(() => {
    latest.value = seen.value = '';
    isLooking = false;
  });
  whenHeard(async () => {
    if (isLooking) await lookForNewcomers();
  }, session);
  subscribePush(
    CloseFriendPushMessageSchema,
    ({ event }) => {
      const { uid = 0n, nickname = '' } = event.value ?? {};
      if (!uid || latest.peek() === String(uid)) return;
      latest.value = String(uid);
      void import('./showNewcomer').then(({ showNewcomer }) => session.ended || showNewcomer(session, uid, nickname));
    },
    session,
  );
}

export function noteNewcomersSeen(first: bigint | undefined): void {
  if (!first) return;
  latest.value = seen.value = String(first);
  userSettingSet(SEEN, latest.value);
}
