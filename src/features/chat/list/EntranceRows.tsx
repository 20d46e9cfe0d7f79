import type { ComponentChildren } from 'preact';
import { openPage } from '#core/pages';
import { followUser } from '#features/contacts';
import { offeredFollowers } from '#features/contacts/newFollowers';
import { lookupMessage } from '#l10n';
import { showLocalizedToast, showRequestError } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { AvatarCountRow } from '#ui/tell/AvatarCountRow';
import { CountBadge } from '#ui/tell/badges';
import { chatTimeText } from '../conversation/messageTime';
import { greetingEntrance } from '../greetings/greetings';

interface EntranceProps {
  icon: PictureName;
  title: string;
  time: number;
  count: number;
  onTap: () => void;
  children: ComponentChildren;
}

const Entrance = ({ icon, title, time, count, onTap, children }: EntranceProps) => (
  <button
    type="button"
    class="pressable flex min-h-18 w-full items-center gap-3 px-4 py-2 text-start -outline-offset-2 active:bg-fill"
    onClick={onTap}
  >
    <Picture name={icon} class="size-13.5 shrink-0" />
    <span class="flex min-w-0 flex-1 flex-col gap-1">
      <span class="flex items-center gap-3">
        <span class="min-w-0 flex-1 truncate font-semibold text-base">{title}</span>
        <time class="shrink-0 text-2xs text-ink-quiet">{chatTimeText(time)}</time>
      </span>
      <span class="flex items-center gap-1 text-ink-quiet text-xs">
        <span class="flex min-w-0 flex-1 items-center gap-2">{children}</span>
        {count > 0 && <CountBadge count={count} class="shrink-0" />}
      </span>
    </span>
  </button>
);

const SHOWN = 2;

/** Who has begun to follow the person, with a way to follow them back at once. */
export function FollowersEntrance() {
  const followers = offeredFollowers.value;
  if (!followers.length) return null;
  const follow = (uid: bigint) => async () => {
    try {
      await followUser(uid, 'chat_im_list');
      showLocalizedToast('follow_successfully');
    } catch (error) {
      showRequestError(error);
    }
  };
  return (
    <section>
      <Entrance
        icon="assets/im/ic_follower.webp"
        title={lookupMessage('chat_tab_follow_entrance_title')}
        time={followers[0]!.since}
        count={followers.length}
        onTap={() => void openPage('ugcFollow')}
      >
        <span class="truncate">{lookupMessage('chat_tab_follow_entrance_content')}</span>
      </Entrance>
      <ul class="ms-20.5 me-4 mb-2 flex flex-col gap-3 rounded-card-small bg-fill p-3">
        {followers.slice(0, SHOWN).map(({ uid, nickname }) => (
          <li key={uid} class="flex items-center gap-2 text-ink-quiet text-xs">
            <AvatarImage uid={uid} size={20} />
            <bdi class="min-w-0 flex-1 truncate">{nickname}</bdi>
            <CapsuleButton size="small" look="dark" onPress={follow(uid)}>
              {lookupMessage('follow_back')}
            </CapsuleButton>
          </li>
        ))}
      </ul>
    </section>
  );
}

/** Newcomers who wait to be greeted. */
export function GreetingEntrance() {
  const { showEnter, newestUserAvatar = [], unreadTotal = 0n, newestTime = 0n } = greetingEntrance.value ?? {};
  if (!showEnter) return null;
  const people = newestUserAvatar.map((url, place) => ({ uid: BigInt(place), url }));
  return (
    <Entrance
      icon="assets/im/ic_sayhi.webp"
      title={lookupMessage('am_fix_translation_113')}
      time={Number(newestTime) * 1000}
      count={Number(unreadTotal)}
      onTap={() => void openPage('chatSayHi')}
    >
      <span class="truncate">{lookupMessage('greeting_newcomers_wait')}</span>
      <AvatarCountRow people={people} />
    </Entrance>
  );
}
