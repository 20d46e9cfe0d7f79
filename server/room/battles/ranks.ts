import type { MessageInitShape } from '@bufbuild/protobuf';
import type { PkRankInfoSchema } from '#proto/topic_channel/pk_pb';
import { pictureUrl } from '#server/pictures/pictures';

/** What rooms climb by the stars they win against opponents they haven't chosen. */
const ranks = [
  { id: 'room_rank_bronze', name: 'Bronze', icon: '3rd-place-medal' },
  { id: 'room_rank_silver', name: 'Silver', icon: '2nd-place-medal' },
  { id: 'room_rank_gold', name: 'Gold', icon: '1st-place-medal' },
  { id: 'room_rank_legend', name: 'Legend', icon: 'trophy' },
] as const;
/** So many lead on to the next rank; the last one has no end. */
const STARS = 5;

export function standingOf(won: bigint) {
  const place = Math.min(Math.floor(Number(won) / STARS), ranks.length - 1);
  return { ...ranks[place]!, stars: Number(won) - place * STARS };
}

export function rankInfoOf(won: bigint): MessageInitShape<typeof PkRankInfoSchema> {
  const { id, name, icon, stars } = standingOf(won);
  return { rankName: { id, defaultValue: name }, iconUrl: pictureUrl(icon), stars };
}
