/*
 * Takes the place of the input field for somebody outside a group, and in a disbanded one. The
 * group's signals decide on text, icon and button. A press sends the join request along with how
 * the person got here, then refreshes the group so that the bar can follow the new status.
 */
import type { PageParameters } from '#core/pages';
import { lookupMessage } from '#l10n';
import { InviteSource, JoinStatus } from '#proto/group/enums_pb';
import { GroupStatus } from '#proto/group/group_info_pb';
import { showLocalizedToast } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { conditionIcons } from '../approval/conditions';
import type { GroupModel } from '../group';
import { joinGroup } from './joinGroup';

/** How the person has come upon the group */
function sourceOf({ from_function, invite_id: inviteId = 0n }: PageParameters<'chat'>) {
  // A search result goes first and drops any invitation. Otherwise an invite_id is enough to count
  // as a deep link: 7n without a from_function gives that source with inviteId 7n. With neither,
  // joinGroup gets an empty source.
  if (from_function === 'search_result') return { inviteSource: InviteSource.INVITE_SOURCE_SEARCH };
  return from_function === 'deep_link' || inviteId ? { inviteSource: InviteSource.INVITE_SOURCE_DEEP_LINK, inviteId } : {};
}

/** Stands where one writes, for who is not in the group, and in one that has been disbanded. */
export function JoinBar({ group, way = {} }: { group: GroupModel; way?: Pick<PageParameters<'chat'>, 'from_function' | 'invite_id'> }) {
  // Being disbanded outranks a pending application in everything below: the button then stays
  // enabled, so that a press can explain itself with a toast.
  const isDisbanded = group.info.value?.groupStatus === GroupStatus.GROUP_STATUS_DELETED;
  const hasApplied = group.joinStatus.value === JoinStatus.JOIN_VALIDATION;
  const condition = group.info.value?.autoValidationSetting?.validation.case;
  // The icon hints at the condition for joining, so it is left out where there is no condition, or
  // where joining is impossible or already asked for.
  const icon = condition && condition !== 'none' && !isDisbanded && !hasApplied ? conditionIcons[condition] : undefined;
  // joinGroup gives undefined after a failure or a change of mind, and the refresh is then
  // skipped.
  async function press() {
    if (isDisbanded) showLocalizedToast('disband_group_operate_hint_toast');
    else if (await joinGroup(group.groupId, sourceOf(way))) await group.refresh();
  }
  return (
    <div class="flex shrink-0 flex-col items-center gap-3 bg-surface px-4 pt-4 pb-[calc(env(safe-area-inset-bottom)+16px)]">
      <p class={`text-center text-sm ${isDisbanded ? 'text-ink-quiet' : 'text-gold'}`}>
        {lookupMessage(isDisbanded ? 'chat_group_disband_tips_title' : 'chat_group_join_tips_title')}
      </p>
      <CapsuleButton
        look={isDisbanded ? 'quiet' : 'dark'}
        wide
        class={isDisbanded ? 'opacity-40' : ''}
        disabled={hasApplied && !isDisbanded}
        onPress={press}
      >
        {icon && <Picture name={icon} class="me-1.5 inline size-4" />}
        {lookupMessage(hasApplied && !isDisbanded ? 'chat_group_applied_tips_button' : 'join_group')}
      </CapsuleButton>
    </div>
  );
}
