/*
 * Compares a player's power with the person's own in the same game and shows the match as a
 * percentage between both faces. The component looks up the two numbers and comboOf judges them.
 * Nothing is drawn when the strengths are too far apart or the person's profile isn't there yet.
 */
import { myProfile } from '#features/account';
import { recordOfCard } from '#features/profile/gameCards/gameCard';
import { lookupMessage } from '#l10n';
import { Gender } from '#proto/core/enums_pb';
import type { TagCollection } from '#proto/core/tags/tags_pb';
import type { UserInfo } from '#proto/core/user_pb';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';

/** Players who differ by more would bore or scare each other. */
const WEAKEST = 0.8;
/**
 * Both bounds are excluded: a ratio of exactly 0.8 or 1.2 is no match.
 */
const STRONGEST = 1.2;

/** How well two strengths go together, in percent; nothing when they don't. */
export function comboOf(theirs: number, mine: number): number | undefined {
  // Dividing by 1 in place of 0 keeps the ratio finite: 5000 against 0 gives 5000, far out of
  // range.
  const ratio = theirs / (mine || 1);
  if (ratio <= WEAKEST || ratio >= STRONGEST) return undefined;
  // Mirrors ratios above 1, so being stronger costs as much as being weaker: 1125 against 1000
  // gives 2 - 1.125 = 0.875 and so 87, the same as 875 against 1000. Results lie between 80 and
  // 100.
  return Math.floor((ratio > 1 ? 2 - ratio : ratio) * 100);
}

/** Shows that a player is about as strong as the person. */
export function PowerCombo({ player, card }: { player: UserInfo; card: TagCollection }) {
  const me = myProfile.value;
  // A card without a record counts as 0, which gives a ratio of 0 and so no combo.
  const theirs = recordOfCard(card)?.power ?? 0;
  // Matched by the id of the card, so the powers of two different games are not compared.
  const mine = recordOfCard(me?.gameTags.find(({ id }) => id === card.id))?.power ?? 0;
  const percent = comboOf(theirs, mine);
  if (!me?.userInfo || percent === undefined) return null;
  return (
    <div class="flex w-full items-center justify-between rounded-chip bg-gold/10 px-4 py-2">
      <Side uid={player.uid} power={theirs} label={lookupMessage(player.gender === Gender.MALE ? 'he' : 'she')} />
      <p class="flex flex-col text-xs">
        <span class="font-black text-2xl text-gold italic">{percent}%</span>
        {lookupMessage('power_combo')}
      </p>
      <Side uid={me.userInfo.uid} power={mine} label={lookupMessage('you')} />
    </div>
  );
}

const Side = ({ uid, power, label }: { uid: bigint; power: number; label: string }) => (
  <span class="flex w-14 flex-col items-center gap-1 text-2xs">
    <span class="relative">
      <AvatarImage uid={uid} size={48} class="rounded-full" />
      <span class="absolute inset-x-0 -bottom-1 flex items-center justify-center gap-0.5 rounded-full bg-deep px-1 text-gold-pale">
        <Picture name="assets/group/ic_power.webp" class="size-3 shrink-0" />
        <bdi class="truncate">{power}</bdi>
      </span>
    </span>
    {label}
  </span>
);
