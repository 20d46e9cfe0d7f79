import { computed, signal } from '@preact/signals';
import { unaryCall } from '#core/rpc';
import { userSettingGetText, userSettingSet } from '#core/store/userSettings';
import { CloseFriend } from '#proto/closefriend/closefriend_pb';

/** The latest newcomer whom the person has seen in a list */
const SEEN = 'CloseBoxIMNewComingKey';

const latest = signal('');
const seen = signal('');

/** Whether somebody new has come since the person last looked at the newcomers. */
export const hasNewcomers = computed(() => latest.value !== '' && latest.value !== seen.value);

export async function lookForNewcomers(): Promise<void> {
  const { userInfoList } = await unaryCall(CloseFriend.method.getNewUserList, {}, { silent: true });
  seen.value = userSettingGetText(SEEN);
  latest.value = String(userInfoList[0]?.userInfo?.uid ?? '');
}

export function noteNewcomersSeen(first: bigint | undefined): void {
  if (!first) return;
  latest.value = seen.value = String(first);
  userSettingSet(SEEN, latest.value);
}
