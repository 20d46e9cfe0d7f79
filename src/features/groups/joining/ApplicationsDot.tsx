/*
 * Decides whether a group has an applicant the person hasn't seen, and draws a red dot if so. It
 * fetches the latest application and compares its time with the last look.
 */
import { unaryCall } from '#core/rpc';
import type { GroupInfo } from '#proto/group/group_info_pb';
import { Group } from '#proto/group/group_pb';
import { useFetched } from '#ui/lists/useFetched';
import { RedDot } from '#ui/tell/badges';
import { readUpTo } from './applications';

/** Whether somebody has asked to join a group since the person last looked at who waits. */
export function useNewApplicants({ groupId, unreadApplicationCount }: GroupInfo): boolean {
  // Without unread applications the request is spared. Otherwise a single entry is enough, as its
  // time stands for the newest.
  const latest = useFetched(async () => {
    if (!unreadApplicationCount) return 0;
    const { applicationList } = await unaryCall(Group.method.getApplicationList, { groupId, size: 1 }, { silent: true });
    return Number(applicationList[0]?.applyAt ?? 0n);
  }, [groupId, unreadApplicationCount]);
  // Both times are in seconds: after a look at 1000, an application of 1000 gives no dot and one
  // of 1001 does. While the answer is awaited, 0 stands in and no dot shows.
  return unreadApplicationCount > 0 && (latest ?? 0) > readUpTo(groupId);
}

export const ApplicationsDot = ({ info, class: className }: { info: GroupInfo; class: string }) =>
  useNewApplicants(info) ? <RedDot size={8} class={className} /> : null;
