/*
 * Gathers badges from two sources, the profile that was handed in and the standing looked up by
 * uid, and lays them out in two rows. Small badges and the ride come first; the VIP picture and
 * the personal medals follow in a larger size. With nothing to show in either row, the block is
 * left out.
 */
import { openPage } from '#core/pages';
import { Medal, userBadges, VipPicture } from '#features/people/badges';
import { medalsOf, standingOf, wornBy } from '#features/people/standing';
import { Ride } from '#features/profile/page/Ride';
import { DecorationType } from '#proto/core/enums_pb';
import type { GetProfileResponse } from '#proto/profile/profile_pb';
import { TapGuard } from '#ui/press/TapGuard';

const LARGE = 42;

/** What somebody has earned and wears: levels and tags, what they ride on, and below it their medals. */
export function CardBadges({ uid, profile }: { uid: bigint; profile: GetProfileResponse }) {
  const { numerical, vipLevel, premiumMedal, familyInfo: family, medalListV2 } = profile;
  const name = profile.userInfo?.nickname;
  const standing = standingOf(uid).value;
  const isLarge = (type: DecorationType) => type === DecorationType.PERSONAL_MEDAL;
  // Personal medals are left out of the small ones, because the lower row takes them from the
  // standing and draws them large.
  const medals = medalListV2.filter(({ decorationType }) => !isLarge(decorationType));
  const large = medalsOf(standing).filter(({ decorationType }) => isLarge(decorationType));
  const small = userBadges({ numerical, charmLevel: standing?.charmLevel, vipLevel, premiumMedal, family, medals }, undefined, true);
  const ride = wornBy(standing, DecorationType.RIDE);
  // The first row keeps a minimum height even when empty, so the whole block has to go to leave no
  // gap in the card.
  if (!small.length && !ride && !large.length) return null;
  return (
    <div class="flex max-w-74 flex-col items-center gap-2">
      <div class="flex min-h-8 flex-wrap items-center justify-center gap-1">
        {small}
        {ride && <Ride uid={uid} name={name ?? ''} waits />}
      </div>
      {(vipLevel > 0 || large.length > 0) && (
        <div class="flex flex-wrap items-center justify-center gap-1">
          <VipPicture level={vipLevel} size={LARGE} />
          {large.map((medal) => (
            <TapGuard key={medal.id} onTap={() => void openPage('personal_medal', { uid, name, from: 'user_info_card' })}>
              <Medal medal={medal} height={LARGE} />
            </TapGuard>
          ))}
        </div>
      )}
    </div>
  );
}
