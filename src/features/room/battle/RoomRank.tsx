import { formatIgnoringPound } from '#l10n/serverText';
import type { PkRankInfo } from '#proto/topic_channel/pk_pb';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';

/** How far a room has come in battles against others. */
export const RoomRank = ({ rank: { iconUrl, rankName, stars }, class: className = '' }: { rank: PkRankInfo; class?: string }) => (
  <span class={`flex items-center gap-1 ${className}`}>
    <NetworkImageView address={iconUrl} fit="contain" class="size-[1.4em]" />
    {formatIgnoringPound(rankName)}
    <bdi class="font-semibold">★ {stars}</bdi>
  </span>
);
