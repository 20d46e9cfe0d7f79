/*
 * Holds the card for how people join and the card for how the group behaves. The switches keep no
 * state of their own: they show what the info says, and a change goes out behind a loading
 * indicator through the group model, or through setNotification for the person's notifications. In
 * the second card the notification switch is for everybody who sees the card, and the rest is for
 * managers. Joining does not check the role itself, so whoever renders it has to.
 */
import { openPage } from '#core/pages';
import { lookupMessage } from '#l10n';
import { GroupNotificationSetting, MuteStatus, RemoveMemberSetting, ValidationSetting } from '#proto/group/enums_pb';
import { SettingRow, SwitchRow } from '#ui/lists/rows';
import { runWithLoading, showLocalizedToast, showTwoButtonDialog } from '#ui/overlay';
import { AutoApprovalRow } from '../approval/AutoApprovalRow';
import { setNotification } from '../groups';
import { useNewApplicants } from '../joining/ApplicationsDot';
import { GroupCard, type GroupCardProps } from './GroupCard';
import { attributeText, chooseAttribute } from './settings';

/** How people come into the group */
export function GroupJoining({ group, info }: GroupCardProps) {
  const hasNews = useNewApplicants(info);
  const isOn = info.validationSetting === ValidationSetting.SETTING_ON;
  const set = (validationSetting: ValidationSetting) => runWithLoading(() => group.update({ validationSetting }));
  // Only switching on asks for confirmation; switching off is sent at once. If the person
  // declines, nothing is sent and isOn remains false.
  async function toggle(next: boolean) {
    if (!next) return set(ValidationSetting.SETTING_OFF);
    const isSure = await showTwoButtonDialog({
      message: lookupMessage('chat_group_open_validation_desc'),
    });
    if (isSure) await set(ValidationSetting.SETTING_ON);
  }
  // Two rows depend on validation. While it is off, automatic approval is disabled but still shows
  // its setting, and the row for applications is gone.
  return (
    <GroupCard title={lookupMessage('group_joining_setting')}>
      <SwitchRow title={lookupMessage('chat_group_validation')} checked={isOn} onChange={toggle} />
      <AutoApprovalRow
        group={info}
        setting={info.autoValidationSetting}
        disabled={!isOn}
        onChange={(autoValidationSetting) => runWithLoading(() => group.update({ autoValidationSetting }))}
      />
      {isOn && (
        <SettingRow
          title={lookupMessage('chat_group_join_group_applications')}
          dot={hasNews}
          onTap={async () => {
            // Awaited so that the refresh comes after openPage has settled and not alongside it,
            // and can bring in what was decided about the applications.
            await openPage('group_applications_page', { groupId: group.groupId });
            await group.refresh();
          }}
        />
      )}
    </GroupCard>
  );
}

export function GroupSettings({ group, info }: GroupCardProps) {
  // The switch asks about silence and the setting about notifications, so the two are opposites.
  // Switching it on gives next = true and calls setNotification with false.
  const isQuiet = info.notificationSetting === GroupNotificationSetting.NOTIFICATION_OFF;
  const isMuted = info.muteStatus === MuteStatus.GROUP_BANNING;
  return (
    <GroupCard title={lookupMessage('chat_group_setting')}>
      <SwitchRow
        title={lookupMessage('chat_group_mute_notifications')}
        checked={isQuiet}
        onChange={(next) => runWithLoading(() => setNotification(info, !next))}
      />
      {group.isManager.value && (
        <>
          {!info.isFamily && <InactiveMembers group={group} info={info} />}
          <SwitchRow
            title={lookupMessage('chat_group_total_silence')}
            checked={isMuted}
            onChange={(next) =>
              runWithLoading(async () => {
                // The message waits for the group to be muted or unmuted; if that fails, the error
                // leaves this function before any success is announced.
                await group.muteAll(next);
                showLocalizedToast(next ? 'chat_group_banning' : 'chat_group_unbanning');
              })
            }
          />
          <SettingRow
            title={lookupMessage('chat_group_privacy_setting')}
            value={attributeText(info.attribute)}
            onTap={async () => {
              // Closing the chooser without an answer, or picking the attribute already set, sends
              // no update.
              const attribute = await chooseAttribute(info.attribute);
              if (attribute && attribute !== info.attribute) await runWithLoading(() => group.update({ attribute }));
            }}
          />
        </>
      )}
    </GroupCard>
  );
}

/** Administrators see how it stands; only the owner decides. */
function InactiveMembers({ group, info }: GroupCardProps) {
  return (
    <SwitchRow
      title={lookupMessage('group_setting_kick_out_inactive_members')}
      caption={lookupMessage('group_setting_kick_out_inactive_members_hint')}
      checked={info.removeMemberSetting === RemoveMemberSetting.REMOVE_MEMBER_ON}
      onChange={(next) => {
        // peek() reads the role at the moment of the tap without subscribing the component.
        // Managers who are not the owner get a message and no update is sent, so the setting stays
        // as the info has it.
        if (!group.isOwner.peek()) return showLocalizedToast('group_setting_operate_limit_owner');
        const removeMemberSetting = next ? RemoveMemberSetting.REMOVE_MEMBER_ON : RemoveMemberSetting.REMOVE_MEMBER_OFF;
        return runWithLoading(() => group.update({ removeMemberSetting }));
      }}
    />
  );
}
