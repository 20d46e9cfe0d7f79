import { lookupMessage } from '#l10n';
import type { AutoValidationSetting, GroupInfo } from '#proto/group/group_info_pb';
import { SettingRow } from '#ui/lists/rows';
import type { GroupPlace } from '../info/settings';
import { chooseApproval } from './chooseApproval';
import { conditionName } from './conditions';

interface AutoApprovalRowProps {
  /** What the group is about, and where it is at home */
  group: Pick<GroupInfo, 'groupTags'> & GroupPlace;
  setting: AutoValidationSetting | undefined;
  /** Without checks, everybody joins anyway. */
  disabled: boolean;
  onChange: (setting: AutoValidationSetting) => unknown;
}

/** Who joins a group without being checked. */
export function AutoApprovalRow({ group, setting, disabled, onChange }: AutoApprovalRowProps) {
  return (
    <SettingRow
      title={lookupMessage('group_auto_approval_setting')}
      value={conditionName(setting?.validation.case)}
      disabled={disabled}
      onTap={async () => {
        const chosen = await chooseApproval(group, setting);
        if (chosen) await onChange(chosen);
      }}
    />
  );
}
