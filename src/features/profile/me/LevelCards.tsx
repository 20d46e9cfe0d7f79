import type { ComponentChildren } from 'preact';
import { currentUserId } from '#core/session';
import { openLevels } from '#features/people/levels';
import { openPremium, premium } from '#features/people/premium';
import { standingOf } from '#features/people/standing';
import { isVipKnown, openVipHome, vipBadgeIconUrl, vipState } from '#features/people/vip';
import { refreshCoinsQuietly } from '#features/wallet/balances';
import { lookupMessage } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { GradientText } from '#ui/tell/GradientText';

/**
 * Must stay sorted from the highest level down, because the lookup takes the first entry whose
 * from is not above the level. Level 7 fails at 9 and takes 6; were the entry for 1 first, every
 * level from 1 up would get its look.
 */
const vipLooks: readonly { from: number; ground: PictureName; colour: string }[] = [
  { from: 9, ground: 'assets/vip/profile_home_card_vip_9_11.png', colour: '#FFDB8B' },
  { from: 6, ground: 'assets/vip/profile_home_card_vip_6_8.png', colour: '#82B5FF' },
  { from: 3, ground: 'assets/vip/profile_home_card_vip_3_5.png', colour: '#77D9D6' },
  { from: 1, ground: 'assets/vip/profile_home_card_vip_1_2.png', colour: '#D8A893' },
];

/** How far the signed-in person has come: VIP rank, level for gifts given, charm for those received. */
export function LevelCards() {
  const { enabled, level, configs } = vipState.value;
  const { premiumInfo, displayUi } = premium.value;
  // The uid is read from its signal as well, so a change of person leads to the standing of the
  // new one.
  const standing = standingOf(currentUserId.value).value;
  // Level 0 matches no entry and falls back to the first one, the look from level 9 up. The title
  // then has no number and the medal is the picture for no VIP.
  const look = vipLooks.find(({ from }) => level >= from) ?? vipLooks[0]!;
  // Stays 0 when no config has exactly this level. The count is shown only for a level above 0, as
  // level 0 gets the words for privileges that aren't activated.
  const privileges = configs.find((config) => config.level === level)?.activatedNumOfPrivileges ?? 0;
  // The negative margin and the equal padding let the strip scroll to the edges of the padded page
  // while its first card lines up with the rest. The blank placeholder has the width and height of
  // Card, so the two sizes must change together. After premium has been opened, the coins are
  // refreshed only once the promise of openPremium resolves.
  return (
    <div class="scrollbar-none -mx-4 flex shrink-0 gap-2.5 overflow-x-auto px-4">
      {/* Its place is kept, so that it moves nothing. */}
      {!isVipKnown() && <span class="h-[4.5rem] w-[7.5rem] shrink-0 rounded-card-small bg-surface" />}
      {enabled && (
        <button type="button" class="pressable shrink-0 text-start" onClick={() => openVipHome('me_center')}>
          <Card
            title={`VIP${level || ''}`}
            colour={look.colour}
            ground={look.ground}
            picture={
              level ? (
                <NetworkImageView address={vipBadgeIconUrl(level)} shown={{ width: 50 }} class="absolute! inset-e-2 top-2.5 size-12.5" />
              ) : (
                <Picture name="assets/vip/profile_home_vip_medal_no_vip.png" class={medal} />
              )
            }
          >
            {level
              ? lookupMessage('profile_home_privilege_count', { count: privileges })
              : lookupMessage('profile_home_privilege_not_activated')}
          </Card>
        </button>
      )}
      <button type="button" class="pressable shrink-0 text-start" onClick={() => void openPremium('profile').then(refreshCoinsQuietly)}>
        <Card
          title={
            <GradientText colors={['#FFF8E0', '#FFE3A0']}>
              {premiumInfo ? formatIgnoringPound(premiumInfo.nameI18n) : lookupMessage('premium_title')}
            </GradientText>
          }
          colour="#FFF3CE"
          ground="assets/home/profile_home_gz_card_bg.png"
          picture={
            premiumInfo ? (
              <NetworkImageView address={displayUi?.levelIcon ?? ''} shown={{ width: 32 }} class={lowMedal} />
            ) : (
              <Picture name="assets/home/me_premium_empty.webp" class={lowMedal} />
            )
          }
        >
          {premiumInfo
            ? lookupMessage('profile_home_privilege_count', { count: premiumInfo.numOfAbility })
            : lookupMessage('profile_home_privilege_not_activated')}
        </Card>
      </button>
      <button type="button" class="pressable shrink-0 text-start" onClick={() => openLevels('level')}>
        <Card
          title={`LV.${standing?.numerical?.level ?? 0}`}
          colour="#FFB638"
          picture={<Picture name="assets/channel/ic_36_room_gift.webp" class={medal} />}
        >
          {lookupMessage('user_level_title_app')}
        </Card>
      </button>
      <button type="button" class="pressable shrink-0 text-start" onClick={() => openLevels('charm')}>
        <Card title={`LV.${standing?.charmLevel ?? 0}`} colour="#FF8AC8" picture={<Picture name="assets/my/charm_5.webp" class={medal} />}>
          {lookupMessage('word_charm')}
        </Card>
      </button>
    </div>
  );
}

/**
 * Placed against Card, whose root is relative. The inset is from the end side, so the medal
 * changes sides in a layout from right to left.
 */
const medal = 'absolute inset-e-2 top-3 size-12';
/** Leaves room for a long title. */
const lowMedal = 'absolute! inset-e-2 bottom-1 size-8';

interface CardProps {
  title: ComponentChildren;
  /**
   * Set on the root of the card, so the title and the words inherit it unless they bring their own
   * colour.
   */
  colour: string;
  /**
   * When left out, as for the gift level and charm, the common dark cover is used.
   */
  ground?: PictureName;
  /** The medal beside the words */
  picture: ComponentChildren;
  /**
   * Kept to 3.5rem so that the words wrap before the medal. Of the 7.5rem of the card, they take
   * 0.5 to 4, and a medal of 3rem set 0.5rem from the end takes 4 to 7.
   */
  children: ComponentChildren;
}

/** All are dark, so that the strip stays calm: what somebody has reached shows in the medal and the colour of the words. */
const Card = ({ title, colour, ground = 'assets/home/profile_home_level_cover.png', picture, children }: CardProps) => (
  <div
    class="relative flex h-[4.5rem] w-[7.5rem] shrink-0 flex-col justify-center overflow-hidden rounded-card-small px-2"
    style={{ color: colour }}
  >
    <Picture name={ground} fit="fill" class="absolute inset-0 size-full" />
    {picture}
    <b class="relative text-sm leading-tight">{title}</b>
    <span class="relative max-w-14 text-2xs leading-tight">{children}</span>
  </div>
);
