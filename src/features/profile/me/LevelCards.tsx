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

const vipLooks: readonly { from: number; ground: PictureName; colour: string }[] = [
  { from: 9, ground: 'assets/vip/profile_home_card_vip_9_11.png', colour: '#FFDB8B' },
  { from: 6, ground: 'assets/vip/profile_home_card_vip_6_8.png', colour: '#D6E5FF' },
  { from: 3, ground: 'assets/vip/profile_home_card_vip_3_5.png', colour: '#D2FFFD' },
  { from: 1, ground: 'assets/vip/profile_home_card_vip_1_2.png', colour: '#FFE3D3' },
];

/** How far the signed-in person has come: VIP rank, level for gifts given, charm for those received. */
export function LevelCards() {
  const { enabled, level, configs } = vipState.value;
  const { premiumInfo, displayUi } = premium.value;
  const standing = standingOf(currentUserId.value).value;
  const look = vipLooks.find(({ from }) => level >= from) ?? vipLooks[0]!;
  const privileges = configs.find((config) => config.level === level)?.activatedNumOfPrivileges ?? 0;
  return (
    <div class="scrollbar-none -mx-4 flex shrink-0 gap-2.5 overflow-x-auto px-4">
      {/* Its place is kept, so that it moves nothing. */}
      {!isVipKnown() && <span class="h-[4.5rem] w-[7.5rem] shrink-0 rounded-card-small bg-surface" />}
      {enabled && (
        <button type="button" class="pressable shrink-0 text-start" onClick={() => openVipHome('me_center')}>
          <Card
            title={`VIP${level || ''}`}
            colour={look.colour}
            picture={
              <>
                <Picture name={look.ground} fit="fill" class="absolute inset-0 size-full" />
                {level ? (
                  <NetworkImageView address={vipBadgeIconUrl(level)} shown={{ width: 50 }} class="absolute! inset-e-2 top-2.5 size-12.5" />
                ) : (
                  <Picture name="assets/vip/profile_home_vip_medal_no_vip.png" class={medal} />
                )}
              </>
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
            <GradientText colors={['#FFF8E0', '#FFE3A0']} class="text-sm">
              {premiumInfo ? formatIgnoringPound(premiumInfo.nameI18n) : lookupMessage('premium_title')}
            </GradientText>
          }
          colour="#FFF3CE"
          picture={
            <>
              <Picture name="assets/home/profile_home_gz_card_bg.png" fit="fill" class="absolute inset-0 size-full" />
              {premiumInfo ? (
                <NetworkImageView address={displayUi?.levelIcon ?? ''} shown={{ width: 32 }} class={lowMedal} />
              ) : (
                <Picture name="assets/home/me_premium_empty.webp" class={lowMedal} />
              )}
            </>
          }
        >
          {premiumInfo
            ? lookupMessage('profile_home_privilege_count', { count: premiumInfo.numOfAbility })
            : lookupMessage('profile_home_privilege_not_activated')}
        </Card>
      </button>
      <button type="button" class="pressable shrink-0 text-start" onClick={() => openLevels('level')}>
        <Card
          class="bg-linear-to-b from-[#FFB638] to-[#FF9523]"
          title={`LV.${standing?.numerical?.level ?? 0}`}
          picture={<Picture name="assets/channel/ic_36_room_gift.webp" class={medal} />}
        >
          {lookupMessage('user_level_title_app')}
        </Card>
      </button>
      <button type="button" class="pressable shrink-0 text-start" onClick={() => openLevels('charm')}>
        <Card
          class="bg-linear-to-b from-[#FF57B3] to-[#DB0078]"
          title={`LV.${standing?.charmLevel ?? 0}`}
          picture={<Picture name="assets/my/charm_5.webp" class={medal} />}
        >
          {lookupMessage('word_charm')}
        </Card>
      </button>
    </div>
  );
}

const medal = 'absolute inset-e-2 top-3 size-12';
/** Leaves room for a long title. */
const lowMedal = 'absolute! inset-e-2 bottom-1 size-8';

interface CardProps {
  title: ComponentChildren;
  colour?: string;
  /** What lies behind the words */
  picture: ComponentChildren;
  class?: string;
  children: ComponentChildren;
}

const Card = ({ title, colour = '#fff', picture, class: className = '', children }: CardProps) => (
  <div
    class={`relative flex h-[4.5rem] w-[7.5rem] shrink-0 flex-col justify-center overflow-hidden rounded-card-small px-2 ${className}`}
    style={{ color: colour }}
  >
    {picture}
    <b class="relative text-lg leading-tight">{title}</b>
    <span class="relative max-w-14 text-2xs leading-tight opacity-80">{children}</span>
  </div>
);
