/*
 * Draws the head of a conversation in one of three shapes: a group's button with its online count,
 * a bare name where there is neither group nor person, or the avatars of both sides with their
 * relation. The props alone choose the shape. For a person, the parts get the uid and look up
 * partner, closeness and newcomer frame themselves, so the page needn't load or pass these. The
 * avatars, the couple's heart, the closeness and the group's title are buttons that lead to other
 * pages, while the mark for somebody who isn't the partner sends an invitation.
 */
import type { ComponentChildren } from 'preact';
import { openPage } from '#core/pages';
import { currentUserId } from '#core/session';
import { hasDeletedAccount } from '#features/contacts';
import { openCloseness } from '#features/contacts/closeness';
import { openCoupleSpace } from '#features/contacts/coupleSpace';
import { OnlineAvatar } from '#features/contacts/OnlineAvatar';
import { myPartner } from '#features/contacts/partner';
import type { GroupModel } from '#features/groups/group';
import { OnlineCount } from '#features/groups/members/OnlineCount';
import { DecorationView, FRAME_SCALE } from '#features/people/DecorationView';
import { newcomerFrameOf } from '#features/people/newcomerFrames';
import { intimacyWith } from '#features/people/standing';
import { UserAvatar } from '#features/people/UserAvatar';
import { lookupMessage } from '#l10n';
import { RelationShipType } from '#proto/friendship/relations_pb';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { inviteToRelation } from '../relations';

interface ChatTitleProps {
  name: string;
  /** The other side, when it is one person */
  uid?: bigint | undefined;
  /**
   * Wins over uid if both are given, because it is tested first.
   */
  group?: GroupModel | undefined;
}

/** Whom the person talks with, at the top of a conversation. */
export function ChatTitle({ name, uid, group }: ChatTitleProps) {
  if (group) return <GroupTitle name={name} group={group} />;
  // An id of 0n is falsy and so counts as no person, like a missing one. The name may then take
  // two lines, as nothing else stands in the title.
  if (!uid) return <span class="line-clamp-2 whitespace-normal">{name}</span>;
  // A deleted account keeps its avatar, its name and the way to its profile. The couple's mark,
  // the newcomer's frame and the closeness are left out, so nothing here offers a relation with
  // it.
  const isGone = hasDeletedAccount(uid);
  return (
    <span class="flex flex-col items-center pt-1.5 pb-1 lowest:flex-row lowest:gap-1 lowest:p-0">
      <span class="flex shrink-0 items-center gap-2.5 px-1 py-0.5 lowest:[zoom:0.7]">
        <Profile uid={currentUserId.value} label={lookupMessage('tab_me')}>
          <UserAvatar uid={currentUserId.value} size={44} />
        </Profile>
        {!isGone && <CoupleMark uid={uid} name={name} />}
        <Profile uid={uid} label={name}>
          <span class="relative block">
            <OnlineAvatar uid={uid} size={44} />
            {!isGone && <NewcomerFrame uid={uid} />}
          </span>
        </Profile>
      </span>
      <span class="relative flex min-w-0 max-w-full items-center gap-1 text-xs">
        <span dir="auto" class="max-w-50 truncate font-semibold">
          {name}
        </span>
        {!isGone && <Closeness uid={uid} />}
      </span>
    </span>
  );
}

/**
 * Lies over the avatar in the relative span of the caller. The 44 has to stay the same as the
 * avatar's size there, or the frame no longer fits around the picture.
 */
const NewcomerFrame = ({ uid }: { uid: bigint }) => {
  const frame = newcomerFrameOf(uid).value;
  return frame ? <DecorationView decoration={frame} size={44 * FRAME_SCALE} /> : null;
};

/** How far two people have come. It leads to what they get for it. */
function Closeness({ uid }: { uid: bigint }) {
  // No known intimacy gives 0 for both. The score alone decides whether the button shows: a score
  // of 20 at level 0 still draws the heart with a 0 beside it.
  const { badgeLevel = 0, score = 0 } = intimacyWith(uid) ?? {};
  if (!score) return null;
  return (
    <button
      type="button"
      aria-label={`${lookupMessage('closeness')} ${badgeLevel}`}
      class="pressable touch-target flex items-center gap-0.5 text-2xs text-pink"
      onClick={() => void openCloseness(uid)}
    >
      <Picture name="assets/im/im_cp_title_anim_high.webp" class="size-3.5" />
      {badgeLevel}
    </button>
  );
}

/**
 * Takes the share of the way to the next level, and both limits belong to the lower picture: 150
 * of 500 is 0.3 and gives low, 350 of 500 is 0.7 and gives mid, 351 gives high. Shares above 1
 * give high too.
 */
const heart = (closeness: number): PictureName => {
  if (closeness <= 0.3) return 'assets/im/im_cp_title_anim_low.webp';
  return closeness <= 0.7 ? 'assets/im/im_cp_title_anim_mid.webp' : 'assets/im/im_cp_title_anim_high.webp';
};

/** Between a couple, a heart that glows the more, the nearer the two are to their next level. Others can become one. */
function CoupleMark({ uid, name }: { uid: bigint; name: string }) {
  const couple = myPartner.value;
  // The partner is the current user's own, so the uid must match before anything of the couple is
  // shown to this side. No partner, another partner or a partner without a current level leads to
  // the invitation. Below this block both couple and currentLevel are certain to exist.
  if (couple?.uid !== uid || !couple.currentLevel) {
    const invite = () => inviteToRelation(uid, name, RelationShipType.RelationType_CP);
    return (
      <CompactIconButton
        label={`${lookupMessage('relationship_invite_msg_title')} ${lookupMessage('profile_relationship_cp')}`}
        class="size-7.5"
        onPress={invite}
      >
        <Picture name="assets/im/im_chat_title_no_cp.png" class="size-7.5" />
      </CompactIconButton>
    );
  }
  const { intimacy, currentLevel, nextLevel } = couple;
  // Without a next level the goal is 0, and the heart below gets 1 instead of a division by zero,
  // so the highest level glows fully. Otherwise the whole intimacy is divided by the whole
  // threshold, without taking off what the current level needed: 120 of 400 is 0.3, the low heart.
  // Both are turned into numbers first, since dividing bigints would drop the fraction.
  const goal = Number(nextLevel?.threshold ?? 0n);
  const level = `LV.${currentLevel.level}`;
  return (
    <button
      type="button"
      aria-label={`${lookupMessage('profile_relationship_cp')} ${level}`}
      class="pressable touch-target grid size-9 place-items-center"
      onClick={() => void openCoupleSpace(uid, 'im_intimacy')}
    >
      <Picture name={heart(goal ? Number(intimacy) / goal : 1)} class="size-9" />
      <span class="absolute inset-x-0 -bottom-1 text-center font-bold text-2xs text-pink leading-3">{level}</span>
    </button>
  );
}

/**
 * The label serves twice: it is what a screen reader says, and the name handed to the profile
 * page.
 */
const Profile = ({ uid, label, children }: { uid: bigint; label: string; children: ComponentChildren }) => (
  <button type="button" aria-label={label} class="pressable" onClick={() => void openPage('myHome', { uid, name: label })}>
    {children}
  </button>
);

function GroupTitle({ name, group }: { name: string; group: GroupModel }) {
  // Undefined as long as the group isn't known. Until then the title from outside stands alone,
  // without the family sign and the row with the count. An empty name in the info falls back to
  // that title too.
  const info = group.info.value;
  return (
    <button
      type="button"
      class="pressable flex flex-col items-center"
      onClick={() => void openPage('group_info_page', { groupId: group.groupId })}
    >
      <span class="flex max-w-54 items-center gap-1">
        {info?.isFamily && <Picture name="assets/group/ic_family.webp" class="size-4 shrink-0" />}
        <span dir="auto" class="truncate">
          {info?.name || name}
        </span>
      </span>
      {info && (
        <span class="flex items-center gap-1 font-normal text-ink-quiet text-xs">
          <OnlineCount group={group} members={info.memberNumber} />
          <Picture name="assets/group/ic_arrow_gray_normal_bright.webp" class="size-3" />
        </span>
      )}
    </button>
  );
}
