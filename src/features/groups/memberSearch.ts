/*
 * Keeps two signals in step: writing keyword starts a search 400 ms later, and found receives the
 * answer. An undefined found means that no search applies, while an empty array means that nobody
 * matched.
 */
import { type ReadonlySignal, signal } from '@preact/signals';
import { unaryCall } from '#core/rpc';
import { type Scope, setScopedTimeout, watch } from '#core/scope';
import type { GroupMember } from '#proto/group/group_info_pb';
import { Group } from '#proto/group/group_pb';
import { showRequestError } from '#ui/overlay';

const SEARCH_AFTER = 400;

/** Finds members by name or number while the person types. */
export function createMemberSearch(groupId: bigint, scope: Scope) {
  const keyword = signal('');
  const found = signal<readonly GroupMember[] | undefined>(undefined);
  watch(scope, () => {
    const text = keyword.value.trim();
    if (!text) {
      found.value = undefined;
      return undefined;
    }
    return setScopedTimeout(
      scope,
      async () => {
        const answer = await unaryCall(Group.method.searchGroupMember, { groupId, keyword: text, limit: 20 }).catch(showRequestError);
        // An answer may arrive after further typing: one for "ann" is dropped once the field says
        // "anna" or has been cleared.
        if (answer && text === keyword.peek().trim()) found.value = answer.members;
      },
      SEARCH_AFTER,
    );
  });
  return { keyword, found: found as ReadonlySignal<readonly GroupMember[] | undefined> };
}
