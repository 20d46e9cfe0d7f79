import type { Service } from '#server/base/service';
import { isCompanion } from '#server/companions/skills';
import { pictureUrl } from '#server/pictures/pictures';
import { provenRecordOf } from '#server/profile/gameRecords';
import { isNew } from '#server/profile/people';
import { RANKED_GAME, tagCollectionsOf } from '#server/profile/tags';

interface MemberTag {
  iconUrl: string;
  text: { id?: string; defaultValue: string };
  /** It was read from the game itself. */
  aiCert?: boolean;
}

/** What the others in a group may like to know of somebody at a glance: how they play, and whether they are new. */
export function memberTagsOf(service: Service, uid: bigint): MemberTag[] {
  const game = tagCollectionsOf(service, uid).gameTags.find(({ id }) => id === RANKED_GAME);
  const rank = game?.sections?.find(({ id }) => id === 'rank')?.tagsSelectorInput?.tags?.find(({ selected }) => selected);
  const aiCert = Boolean(rank && provenRecordOf(service, uid));
  return [
    ...(isNew(service, uid) ? [{ iconUrl: pictureUrl('seedling'), text: { id: 'person_is_new', defaultValue: 'New here' } }] : []),
    ...(rank ? [{ iconUrl: pictureUrl('trophy'), text: { defaultValue: rank.localizedName ?? '' }, aiCert }] : []),
    ...(isCompanion(service, uid)
      ? [{ iconUrl: pictureUrl('video-game'), text: { id: 'my_drawer_ladder', defaultValue: 'Playmate' } }]
      : []),
  ];
}
