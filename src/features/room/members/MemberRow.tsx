/*
 * Draws one person as a row: avatar, role icon, coloured name, game rank, rating and badges, with
 * room at the end for the caller's buttons. The row works from whatever details the caller's data
 * has and leaves out the rest. A tap opens the person's card unless the caller gives its own
 * onTap.
 */
import type { ComponentChildren } from 'preact';
import { userBadges } from '#features/people/badges';
import { UserAvatar } from '#features/people/UserAvatar';
import { rankOfCard } from '#features/profile/gameCards/gameCard';
import type { ChannelMember } from '#proto/channel/members_pb';
import { Picture } from '#ui/pictures/Picture';
import { ColoredNameText } from '#ui/tell/ColoredNameText';
import { openUserCard } from '../card/openUserCard';
import { ringOf, roleIcons } from '../messages/MessageRow';
import type { Room } from '../room';

/**
 * All of these are optional in Person, so lists whose entries carry less than a full ChannelMember
 * can use the row too. A detail added here must therefore be handled when it is missing.
 */
type Details =
  | 'gender'
  | 'nicknameColorsSet'
  | 'numerical'
  | 'premiumMedal'
  | 'familyInfo'
  | 'decorationList'
  | 'vipLevel'
  | 'headImageUrl'
  | 'tagCollection'
  | 'accompanyScoreDetail';
export type Person = Pick<ChannelMember, 'uid' | 'nickname'> & Partial<Pick<ChannelMember, Details>>;

interface MemberRowProps {
  room: Room;
  member: Person;
  /**
   * Puts the playmate icon before the name. The caller must tell, as the member's data isn't asked
   * for it.
   */
  isCompanion?: boolean;
  /** What a tap anywhere does, when it isn't to show who it is. */
  onTap?: () => void;
  /** What can be done with the person here */
  children?: ComponentChildren;
}

/** The colour behind a VIP, brighter with the rank; else gold behind the aristocracy */
function groundOf({ vipLevel: level = 0, premiumMedal }: Person): string {
  // VIP level goes before the medal. Levels 1 to 5 give green, 6 to 8 blue and from 9 on purple;
  // level 0 with a medal gives gold, and without one no ground at all.
  if (!level && !premiumMedal) return '';
  const colour = !level ? 'from-[#6C420C]' : level > 8 ? 'from-[#C31FFF]/50' : level > 5 ? 'from-[#0B89FF]/50' : 'from-[#00E39E]/50';
  return `bg-linear-to-r rtl:bg-linear-to-l to-transparent ${colour}`;
}

/** A person in one of the room's lists. */
export function MemberRow({ room, member, isCompanion, onTap, children }: MemberRowProps) {
  // The empty defaults matter: without them a person with no tagCollection would break the
  // unpacking. Only the first game card is used, and it may be undefined.
  const {
    uid,
    nickname,
    gender,
    nicknameColorsSet,
    numerical,
    premiumMedal,
    familyInfo,
    decorationList = [],
    vipLevel,
    headImageUrl,
    tagCollection: [game] = [],
    accompanyScoreDetail: rating,
  } = member;
  // Stays undefined without a card, and the rank is then left out, as it is when it has no name.
  const rank = game && rankOfCard(game);
  const icon = roleIcons[room.roles.roleOf(uid)];
  // Where people meet to play, how well they do says more than what they wear.
  const badges = userBadges({ numerical, premiumMedal, family: familyInfo, vipLevel, medals: decorationList });
  // The rating appears only from the first evaluation on, so nobody is shown with an average that
  // rests on none. The line for rank, rating and badges hides itself when it is empty, which keeps
  // the name centred.
  return (
    <div class={`relative flex h-18 items-center gap-3 px-4 ${groundOf(member)}`}>
      <button
        type="button"
        class={`pressable flex min-w-0 flex-1 items-center gap-2 text-start ${onTap ? 'after:absolute after:inset-0' : ''}`}
        onClick={() => (onTap ? onTap() : void openUserCard(room, uid))}
      >
        <UserAvatar uid={uid} size={48} frame={headImageUrl} class={`rounded-full border ${ringOf(gender)}`} />
        <span class="ms-1 flex min-w-0 flex-col gap-1">
          <span class="flex min-w-0 items-center gap-1">
            {icon && <Picture name={icon} class="size-3 shrink-0" />}
            {isCompanion && <Picture name="assets/channel/ic_16_playmate_s.webp" class="size-4 shrink-0" />}
            <ColoredNameText name={nickname} colors={nicknameColorsSet?.darkNicknameColors} class="font-semibold text-sm" />
          </span>
          <span class="flex items-center gap-1 overflow-hidden empty:hidden">
            {rank?.name && (
              <span class="flex shrink-0 items-center gap-0.5 rounded-full bg-white/10 pe-1.5 font-semibold text-2xs text-white/80">
                <Picture name={rank.picture} class="size-4" />
                {rank.name}
              </span>
            )}
            {(rating?.evaluationCount ?? 0) > 0 && (
              <span class="flex shrink-0 items-center gap-0.5 font-semibold text-2xs text-gold">
                <Picture name="assets/ladder_players/im_sk_score_star_yellow.webp" class="size-2.5" />
                {rating!.avgScoreComposite}
              </span>
            )}
            {badges}
          </span>
        </span>
      </button>
      {children}
    </div>
  );
}
