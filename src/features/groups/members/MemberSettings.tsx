/*
 * Offers muting, promotion and removal for one member, as far as the signed-in person's role
 * allows. The rights are fetched once on creation and again after each successful change, so the
 * switches show what the server reports and not what was pressed. Removal takes another path: it
 * reloads nothing and tells the parent through onRemoved.
 */
import { signal } from '@preact/signals';
import { useState } from 'preact/hooks';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { lookupMessage } from '#l10n';
import { MemberRole, MuteStatus } from '#proto/group/enums_pb';
import { Group } from '#proto/group/group_pb';
import { SectionList, SettingRow, SwitchRow } from '#ui/lists/rows';
import { runWithLoading, showTwoButtonDialog } from '#ui/overlay';
import { muteMembers, nameManagers, putOut } from './decisions';

/**
 * Mixes two people: isOwner is about the signed-in person, while the other three describe the
 * member.
 */
interface Rights {
  readonly isOwner: boolean;
  readonly isManager: boolean;
  readonly isMuted: boolean;
  /** Only who looks after the group may write there now. */
  readonly isOneOfAll: boolean;
}

/** What the person may decide about a member of a group; nothing when they don't stand above them. */
async function rightsOver(groupId: bigint, uid: bigint): Promise<Rights | undefined> {
  const me = currentUserId.peek();
  // Both roles come from one request, and the mutes are asked for only once the roles allow a
  // decision.
  const { groupMember } = await unaryCall(Group.method.getGroupMemberList, { groupId, uidList: [me, uid] }, { silent: true });
  const roleOf = (of: bigint) => groupMember.find(({ userInfo }) => userInfo?.uid === of)?.role;
  const [mine, theirs] = [roleOf(me), roleOf(uid)];
  const isOwner = mine === MemberRole.ROLE_OWNER;
  // An owner passes for anybody else in the group, an administrator only for ordinary members.
  // Nobody passes for themselves or for somebody who isn't among the answered members.
  if (uid === me || theirs === undefined || !(isOwner || (mine === MemberRole.ROLE_MANAGER && theirs === MemberRole.ROLE_NORMAL)))
    return undefined;
  const { groupMuteStatus, muteMemberList } = await unaryCall(Group.method.getMute, { groupId }, { silent: true });
  const isManager = theirs === MemberRole.ROLE_MANAGER;
  // A group-wide mute doesn't reach administrators, so for them only the list of muted members
  // counts. An ordinary member then shows as muted even when absent from that list.
  const isOneOfAll = groupMuteStatus === MuteStatus.GROUP_BANNING && !isManager;
  return { isOwner, isManager, isOneOfAll, isMuted: isOneOfAll || muteMemberList.includes(uid) };
}

function createMemberSettings(groupId: bigint, uid: bigint) {
  const rights = signal<Rights | undefined>(undefined);
  const load = async () => {
    rights.value = await rightsOver(groupId, uid);
  };
  // When this first load fails, rights stays undefined and the whole section remains hidden.
  load().catch((error) => logWarn('group_im', 'it is not known what may be decided about a member', error));
  // Reloads only after the action has succeeded, and both run under the same loading display.
  const change = (action: () => Promise<unknown>) => () => runWithLoading(() => action().then(load));
  return { rights, change };
}

interface MemberSettingsProps {
  groupId: bigint;
  uid: bigint;
  /** They are in the group no more. */
  onRemoved: () => void;
}

/** What who looks after a group can do about one of its members. */
export function MemberSettings({ groupId, uid, onRemoved }: MemberSettingsProps) {
  // Bound to the first groupId and uid; showing another member takes a fresh mount.
  const [{ rights, change }] = useState(() => createMemberSettings(groupId, uid));
  if (!rights.value) return null;
  const { isOwner, isManager, isMuted, isOneOfAll } = rights.value;
  async function remove() {
    const isSure = await showTwoButtonDialog({
      title: lookupMessage('visit_user_setting_remove_from_group'),
      message: lookupMessage('remove_group_member_tips'),
      danger: true,
      onConfirm: () => putOut(groupId, [uid]),
    });
    // Cancelling leaves the member and the section as they were.
    if (isSure) onRemoved();
  }
  return (
    <>
      <h2 class="px-4.5 pt-4 pb-2 text-ink-quiet text-xs">{lookupMessage('visit_user_setting_group_setting')}</h2>
      <SectionList class="mx-4 overflow-hidden rounded-card-small">
        <SwitchRow
          title={lookupMessage('visit_user_setting_mute')}
          caption={isOneOfAll && lookupMessage('group_notice_muted_all')}
          checked={isMuted}
          onChange={change(() => muteMembers(groupId, [uid], !isMuted))}
        />
        {isOwner && (
          <SwitchRow
            title={lookupMessage('visit_user_setting_set_as_admin')}
            checked={isManager}
            onChange={change(() => nameManagers(groupId, [uid], !isManager))}
          />
        )}
        <SettingRow title={<span class="text-danger">{lookupMessage('visit_user_setting_remove_from_group')}</span>} onTap={remove} />
      </SectionList>
    </>
  );
}
