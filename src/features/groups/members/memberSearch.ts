/*
 * Joins a keyword signal to a search request for one group, so that a field writes the one and a
 * list reads the other.
 */
import { signal } from '@preact/signals';
import { followKeyword } from '#core/followKeyword';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { currentUserId } from '#core/session';
import { Group } from '#proto/group/group_pb';
import { showRequestError } from '#ui/overlay';

/** Finds other members by name or number while the person types. */
export function createMemberSearch(groupId: bigint, scope: Scope) {
  const keyword = signal('');
  const search = async (text: string) => {
    // A failure is shown here and doesn't reject, so `found` gets undefined in place of a list.
    const answer = await unaryCall(Group.method.searchGroupMember, { groupId, keyword: text, limit: 20 }).catch(showRequestError);
    return answer?.members.filter(({ userInfo }) => userInfo?.uid !== currentUserId.peek());
  };
  return { keyword, found: followKeyword(keyword, search, scope) };
}
