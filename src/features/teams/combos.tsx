/*
 * Draws a band with a player on one side, the signed-in person on the other and a percentage
 * between them. One variant reads both strengths from the game cards and works the percentage out;
 * the other shows two heroes and a fixed 100. Both fill the same layout, which draws nothing
 * without a percentage or while the person's own profile is not there.
 */
import type { ComponentChildren } from 'preact';
import { myProfile } from '#features/account';
import { pictureOfHero } from '#features/people/gamePictures';
import { recordOfCard } from '#features/profile/gameCards/gameCard';
import { lookupMessage } from '#l10n';
import { Gender } from '#proto/core/enums_pb';
import type { TagCollection } from '#proto/core/tags/tags_pb';
import type { UserInfo } from '#proto/core/user_pb';
import type { RecommendReason } from '#proto/friendship/recommendations_pb';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';

/** Players who differ by more would bore or scare each other. */
const WEAKEST = 0.8;
/**
 * Both limits are shut out themselves: beside 2000, neither 1600 nor 2400 gives a percentage.
 */
const STRONGEST = 1.2;

/** How well two strengths go together, in percent; nothing when they don't. */
export function comboOf(theirs: number, mine: number): number | undefined {
  // Dividing by 1 in place of 0 keeps 0 beside 0 from becoming NaN, which would slip past both
  // comparisons below and be returned as the percentage.
  const ratio = theirs / (mine || 1);
  if (ratio <= WEAKEST || ratio >= STRONGEST) return undefined;
  // A ratio above 1 is mirrored, so that being stronger costs as much as being weaker. 1700 beside
  // 2000 gives 85; for 2200 the floating-point result of 2 - 1.1 lies just under 0.9, so that
  // rounding down gives 89.
  return Math.floor((ratio > 1 ? 2 - ratio : ratio) * 100);
}

/** The strengths of a player and of the person, and how well they go together */
export function powersOf(card: TagCollection) {
  const theirs = recordOfCard(card)?.power ?? 0;
  // The person's own card for the same game is found by its id; without one, or without a record
  // on it, the strength counts as 0.
  const mine = recordOfCard(myProfile.value?.gameTags.find(({ id }) => id === card.id))?.power ?? 0;
  return { theirs, mine, percent: comboOf(theirs, mine) };
}

export const PowerCombo = ({ player, card }: { player: UserInfo; card: TagCollection }) => {
  const { theirs, mine, percent } = powersOf(card);
  const side = (power: number) => <Worth picture="assets/group/ic_power.webp" value={`${power}`} />;
  return <Combo player={player} percent={percent} title={lookupMessage('power_combo')} theirs={side(theirs)} mine={side(mine)} />;
};

/** Both like to play heroes who complete each other. */
export const HeroCombo = ({ player, reason }: { player: UserInfo; reason: RecommendReason }) => (
  <Combo
    player={player}
    percent={100}
    title={lookupMessage('hero_combo')}
    theirs={<Worth picture={pictureOfHero(reason.heroId)} value={reason.heroName} />}
    mine={<Worth picture={pictureOfHero(reason.myHeroId)} value={reason.myHeroName} />}
  />
);

interface ComboProps {
  player: UserInfo;
  percent: number | undefined;
  title: string;
  theirs: ComponentChildren;
  mine: ComponentChildren;
}

function Combo({ player, percent, title, theirs, mine }: ComboProps) {
  const me = myProfile.value?.userInfo;
  // Strengths too far apart end here, since PowerCombo hands on its percentage unchecked.
  if (!me || percent === undefined) return null;
  return (
    <div class="flex w-full shrink-0 items-center justify-between rounded-chip bg-gold/10 px-3 py-2">
      <Side uid={player.uid} label={lookupMessage(player.gender === Gender.MALE ? 'he' : 'she')}>
        {theirs}
      </Side>
      <p class="flex flex-col text-xs">
        <span class="font-black text-2xl text-gold italic">{percent}%</span>
        {title}
      </p>
      <Side uid={me.uid} label={lookupMessage('you')}>
        {mine}
      </Side>
    </div>
  );
}

const Side = ({ uid, label, children }: { uid: bigint; label: string; children: ComponentChildren }) => (
  <span class="flex w-18 flex-col items-center gap-1 text-2xs">
    <span class="relative flex w-full justify-center pb-1">
      <AvatarImage uid={uid} size={48} class="rounded-full" />
      <span class="absolute inset-x-0 bottom-0 flex justify-center">{children}</span>
    </span>
    {label}
  </span>
);

/**
 * Without a picture the value stands alone. The bdi element keeps a name in another writing
 * direction from disturbing the text around it.
 */
const Worth = ({ picture, value }: { picture: PictureName | undefined; value: string }) => (
  <span class="flex min-w-0 items-center justify-center gap-0.5 rounded-full bg-deep px-1.5 font-semibold text-gold-pale">
    {picture && <Picture name={picture} class="size-3 shrink-0 rounded-full" />}
    <bdi class="truncate">{value}</bdi>
  </span>
);
