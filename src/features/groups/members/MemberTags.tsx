import { formatIgnoringPound } from '#l10n/serverText';
import type { GroupMemberTag } from '#proto/group/group_info_pb';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { GameTagChip } from '#ui/press/chips';

/** What a group sees of somebody at a glance; what was checked is golden. */
export const MemberTags = ({ tags }: { tags: readonly Pick<GroupMemberTag, 'iconUrl' | 'text' | 'aiCert'>[] }) =>
  tags.length ? (
    <span class="flex flex-wrap gap-1">
      {tags.map(({ iconUrl, text, aiCert }) => (
        <GameTagChip key={iconUrl} icon={<NetworkImageView address={iconUrl} class="size-3.5 shrink-0" />} highlighted={aiCert}>
          {formatIgnoringPound(text)}
        </GameTagChip>
      ))}
    </span>
  ) : null;
