/*
 * Shows posts of people who look for a team as a strip of cards that open the post. The effect
 * asks at first and after each new `round`, and hands the answer through `showLastVisitFirst`;
 * posts that were hidden are taken out before the signal is set. Nothing is drawn while the list
 * is empty.
 */
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { OnlineAvatar } from '#features/contacts/OnlineAvatar';
import { GenderSign } from '#features/people/GenderSign';
import { PersonName } from '#features/people/PersonName';
import { RANKED_GAME } from '#features/people/rankedGame';
import { hiddenPosts } from '#features/posts/feed/hiddenPosts';
import { chosenTags } from '#features/profile/gameCards/gameCard';
import { Friendship } from '#proto/friendship/friendship_pb';
import { GetPlaymateWantedListResponseSchema, type WantedPost } from '#proto/friendship/wanted_posts_pb';
import { GameTagChip } from '#ui/press/chips';
import { TapGuard } from '#ui/press/TapGuard';
import { showLastVisitFirst } from '../lastVisit';

/**
 * Counted before hidden posts and posts without a person are left out, so the strip can be
 * shorter.
 */
const SHOWN = 10;
const TAGS = 2;

/** Who has said lately that they look for a team, to leaf through. `round` counts how often home was refreshed. */
export function TeamCards({ round }: { round: number }) {
  const cards = useSignal<readonly WantedPost[]>([]);
  useEffect(() => {
    const queryTags = { id: RANKED_GAME };
    const ask = () => unaryCall(Friendship.method.getPlaymateWantedList, { queryTags, count: SHOWN }, { silent: true });
    showLastVisitFirst('team_cards', GetPlaymateWantedListResponseSchema, ask, async ({ list }) => {
      // Awaited before `cards` is written, so that a hidden post doesn't show up for a moment and
      // then go.
      const isHidden = await hiddenPosts();
      // The check of `userInfo` is more than tidiness: `TeamCard` relies on it. The list is
      // replaced as a whole, so posts that are no longer in the answer go.
      cards.value = list.filter(({ postId, userInfo }) => userInfo && !isHidden(postId));
    }).catch(() => {}); // what the last visit saw stays
  }, [round]);
  if (!cards.value.length) return null;
  return (
    <ul class="scrollbar-none flex snap-x scroll-px-4 gap-2 overflow-x-auto px-4 pb-3">
      {cards.value.map((card) => (
        <li key={card.postId} class="w-60 shrink-0 snap-start">
          <TeamCard card={card} />
        </li>
      ))}
    </ul>
  );
}

function TeamCard({ card: { userInfo, content, tags, postId } }: { card: WantedPost }) {
  // The `!` holds because `TeamCards` lets no post without `userInfo` through. Whoever draws this
  // card from elsewhere has to filter in the same way, or the destructuring throws.
  const { uid, nickname, gender } = userInfo!;
  return (
    <TapGuard
      class="flex size-full flex-col gap-2 rounded-card bg-white/10 p-3 text-start"
      onTap={() => openPage('ugcPost', { postId, source: 'playmateWall' })}
    >
      <span class="flex w-full items-center gap-2">
        <OnlineAvatar uid={uid} size={32} />
        <PersonName uid={uid} name={nickname} onDark class="truncate font-semibold text-sm" />
        <GenderSign gender={gender} class="size-3.5" />
      </span>
      <span dir="auto" class="line-clamp-2 min-h-8 w-full text-white/80 text-xs">
        {content}
      </span>
      <span class="flex gap-1 overflow-hidden">
        {chosenTags(tags)
          .slice(0, TAGS)
          .map((tag) => (
            <GameTagChip key={tag}>{tag}</GameTagChip>
          ))}
      </span>
    </TapGuard>
  );
}
