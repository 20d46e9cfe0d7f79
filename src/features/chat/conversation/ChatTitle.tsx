import { useSignal } from '@preact/signals';
import type { ComponentChildren } from 'preact';
import { useEffect } from 'preact/hooks';
import { logWarn } from '#core/log';
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { OnlineAvatar } from '#features/contacts/OnlineAvatar';
import type { GroupModel } from '#features/groups/group';
import { UserAvatar } from '#features/profile/standing/UserAvatar';
import { lookupMessage } from '#l10n';
import { Couple, type CoupleInfo } from '#proto/kesto/relation/relation_pb';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';

interface ChatTitleProps {
  name: string;
  /** The other side, when it is one person */
  uid?: bigint | undefined;
  group?: GroupModel | undefined;
}

/** Whom the person talks with, at the top of a conversation. */
export function ChatTitle({ name, uid, group }: ChatTitleProps) {
  if (group) return <GroupTitle name={name} group={group} />;
  if (!uid) return <span class="line-clamp-2 whitespace-normal">{name}</span>;
  return (
    <span class="flex flex-col items-center pt-1.5">
      <span class="flex items-center gap-1.5 px-1 py-0.5">
        <Profile uid={currentUserId.value} label={lookupMessage('tab_me')}>
          <UserAvatar uid={currentUserId.value} size={44} />
        </Profile>
        <CoupleMark uid={uid} />
        <Profile uid={uid} label={name}>
          <OnlineAvatar uid={uid} size={44} />
        </Profile>
      </span>
      <span class="max-w-50 truncate font-semibold text-xs">{name}</span>
    </span>
  );
}

const heart = (closeness: number): PictureName => {
  if (closeness <= 0.3) return 'assets/im/im_cp_title_anim_low.webp';
  return closeness <= 0.7 ? 'assets/im/im_cp_title_anim_mid.webp' : 'assets/im/im_cp_title_anim_high.webp';
};

/** How close the two are: a heart that glows the more, the nearer a couple is to its next level. */
function CoupleMark({ uid }: { uid: bigint }) {
  const couple = useSignal<CoupleInfo | undefined>(undefined);
  useEffect(() => {
    unaryCall(Couple.method.getCoupleInfoWithUids, { uids: [uid] }, { silent: true }).then(
      ({ CoupleInfos }) => {
        couple.value = CoupleInfos[`${uid}`];
      },
      (error) => logWarn('chat', 'how close the two are is not known', error),
    );
  }, [uid]);
  if (!couple.value) return null;
  const { isCp, intimacy, currentLevel, nextLevel } = couple.value;
  if (!isCp || !currentLevel) return <Picture name="assets/im/im_chat_title_no_cp.png" class="size-7.5" />;
  const goal = Number(nextLevel?.threshold ?? 0n);
  return (
    <span class="relative grid size-9 place-items-center">
      <Picture name={heart(goal ? Number(intimacy) / goal : 1)} class="size-9" />
      <span class="absolute inset-x-0 -bottom-1 text-center font-bold text-[9px] text-pink leading-3">LV.{currentLevel.level}</span>
    </span>
  );
}

const Profile = ({ uid, label, children }: { uid: bigint; label: string; children: ComponentChildren }) => (
  <button type="button" aria-label={label} class="pressable" onClick={() => void openPage('myHome', { uid, name: label })}>
    {children}
  </button>
);

function GroupTitle({ name, group }: { name: string; group: GroupModel }) {
  const info = group.info.value;
  return (
    <button
      type="button"
      class="pressable flex flex-col items-center"
      onClick={() => void openPage('group_info_page', { groupId: group.groupId })}
    >
      <span class="flex max-w-54 items-center gap-1">
        {info?.isFamily && <Picture name="assets/group/ic_family.webp" class="size-4 shrink-0" />}
        <span class="truncate">{info?.name || name}</span>
      </span>
      {info && (
        <span class="flex items-center gap-1 font-normal text-ink-quiet text-xs">
          <span class="size-1 rounded-full bg-accent" />
          {info.memberNumber}/{info.maxMemberNum}
          <Picture name="assets/group/ic_arrow_gray_normal_bright.webp" class="size-3" />
        </span>
      )}
    </button>
  );
}
