import type { GroupInfo } from '#proto/group/group_info_pb';
import { avatarUrl } from '#ui/pictures/addresses';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';

interface GroupAvatarProps {
  group: Pick<GroupInfo, 'groupId' | 'avatarKey'> & Partial<Pick<GroupInfo, 'isFamily'>>;
  size: number;
  class?: string;
}

/** The picture of a group, with a mark when it is a family. */
export function GroupAvatar({ group, size, class: className = 'rounded-chip' }: GroupAvatarProps) {
  return (
    <span class="relative block shrink-0" style={{ width: size, height: size }}>
      <NetworkImageView
        address={avatarUrl('group', group.groupId, group.avatarKey)}
        class={`size-full bg-fill ${className}`}
        failed={<Picture name="assets/group/img_60_my-group.webp" class="size-full" />}
      />
      {group.isFamily && <Picture name="assets/group/ic_family.webp" class="absolute -inset-e-0.5 -bottom-0.5 size-4" />}
    </span>
  );
}
