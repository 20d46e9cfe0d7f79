import { userSettingGetText, userSettingSet } from '#core/store/userSettings';
import type { GroupInfo } from '#proto/group/group_info_pb';
import { avatarUrl } from '#ui/pictures/addresses';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';

interface GroupAvatarProps {
  group: Pick<GroupInfo, 'groupId' | 'avatarKey'> & Partial<Pick<GroupInfo, 'isFamily'>>;
  size: number;
  /** Tells a group from a person, where both stand in one list */
  marked?: boolean;
  class?: string;
}

/** Stands in place of a new picture as long as the service looks at it. */
const UNDER_REVIEW = 'audit/replace2.png';
const keptKey = (groupId: bigint) => `group_${groupId}_modify_avatar_key`;

/** Whoever has given a group a new picture sees it at once. */
export const noteNewPicture = (groupId: bigint, avatarKey: string): void => userSettingSet(keptKey(groupId), avatarKey);

const keyOf = ({ groupId, avatarKey }: Pick<GroupInfo, 'groupId' | 'avatarKey'>): string =>
  avatarKey === UNDER_REVIEW ? userSettingGetText(keptKey(groupId)) || avatarKey : avatarKey;

export const largeGroupPicture = (group: Pick<GroupInfo, 'groupId' | 'avatarKey'>): string =>
  avatarUrl('group', group.groupId, keyOf(group), { size: 'raw' });

/** The picture of a group, with a mark when it is a family. */
export function GroupAvatar({ group, size, marked, class: className = 'rounded-chip' }: GroupAvatarProps) {
  return (
    <span class="relative block shrink-0" style={{ width: size, height: size }}>
      <NetworkImageView
        address={avatarUrl('group', group.groupId, keyOf(group))}
        class={`size-full bg-fill ${className}`}
        failed={<Picture name="assets/group/img_60_my-group.webp" class="size-full" />}
      />
      {(group.isFamily || marked) && (
        <Picture
          name={group.isFamily ? 'assets/group/ic_family.webp' : 'assets/group/img_60_my-group.webp'}
          class="absolute -inset-e-0.5 -bottom-0.5 size-4 rounded-sm"
        />
      )}
    </span>
  );
}
