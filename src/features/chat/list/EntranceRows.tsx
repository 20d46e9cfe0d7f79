/*
 * Draws two entries above the list of chats, one for new followers and one for newcomers waiting
 * to be greeted. Both read shared signals and vanish when these have nothing to show. The first
 * also lets the person follow back without leaving the list.
 */
import { openPage } from '#core/pages';
import { followUser } from '#features/contacts';
import { newFollowers, offeredFollowers } from '#features/contacts/newFollowers';
import { lookupMessage } from '#l10n';
import { showLocalizedToast } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { AvatarCountRow } from '#ui/tell/AvatarCountRow';
import { CountBadge } from '#ui/tell/badges';
import { greetingEntrance } from '../greetings/greetings';
import { Entrance } from './Entrance';

/**
 * Limits the follow-back rows alone; the badge still counts all followers. With 5 followers, 4 of
 * them offered, the badge says 5 and two rows stand below.
 */
const SHOWN = 2;

/** Who has begun to follow the person. Whom they haven't passed by some times already they can follow back at once. */
export function FollowersEntrance() {
  const followers = newFollowers.value;
  const offered = offeredFollowers.value.slice(0, SHOWN);
  // Guards the look at the first follower further down, whose time the entry shows; with an empty
  // list that would fail.
  if (!followers.length) return null;
  // Called while rendering, this merely makes the handler for one follower; the request starts
  // with the press.
  const follow = (uid: bigint) => async () => {
    // The toast waits for the request. If that fails, the error goes on to the button and no
    // success is claimed.
    await followUser(uid, 'chat_im_list');
    showLocalizedToast('follow_successfully');
  };
  return (
    <section>
      <Entrance
        icon="assets/im/ic_follower.webp"
        title={lookupMessage('chat_tab_follow_entrance_title')}
        time={followers[0]!.since}
        badge={<CountBadge count={followers.length} class="shrink-0" />}
        onTap={() => void openPage('ugcFollow')}
      >
        <span class="truncate">{lookupMessage('chat_tab_follow_entrance_content')}</span>
      </Entrance>
      {offered.length > 0 && (
        <ul class="ms-20.5 me-4 mb-2 flex flex-col gap-3 rounded-card-small bg-fill p-3">
          {offered.map(({ uid, nickname }) => (
            <li key={uid} class="flex items-center gap-2 text-ink-quiet text-xs">
              <AvatarImage uid={uid} size={20} />
              <bdi class="min-w-0 flex-1 truncate">{nickname}</bdi>
              <CapsuleButton size="small" look="dark" onPress={follow(uid)}>
                {lookupMessage('follow_back')}
              </CapsuleButton>
            </li>
          ))}
        </ul>
      )}
    </section>
  );
}

/** Newcomers who wait to be greeted. */
export function GreetingEntrance() {
  // Before anything has been fetched the fallback is an empty object, so showEnter is undefined
  // and nothing is drawn. The total and the time are bigints; they are made numbers before use, as
  // a bigint can't be multiplied by the plain 1000. A newestTime of 5n becomes 5000.
  const { showEnter, newestUserAvatar = [], unreadTotal = 0n, newestTime = 0n } = greetingEntrance.value ?? {};
  if (!showEnter) return null;
  // Just picture addresses are known here, so the place in the list serves as uid: three pictures
  // get 0n, 1n and 2n. These are no real users and mustn't be used to look anybody up.
  const people = newestUserAvatar.map((url, place) => ({ uid: BigInt(place), url }));
  return (
    <Entrance
      icon="assets/im/ic_sayhi.webp"
      title={lookupMessage('am_fix_translation_113')}
      time={Number(newestTime) * 1000}
      badge={<CountBadge count={Number(unreadTotal)} class="shrink-0" />}
      onTap={() => void openPage('chatSayHi')}
    >
      <span class="me-1 truncate">{lookupMessage('greeting_newcomers_wait')}</span>
      <AvatarCountRow people={people} />
    </Entrance>
  );
}
