/*
 * Three separate parts of a companion's page: their card for the game, their top supporters and
 * their latest post. Each fetches its own data by the companion's id and draws nothing until there
 * is something to show, so the page needs no placeholders for them and one that stays empty
 * doesn't affect the others.
 */
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { TimelineItem } from '#features/posts/PostListItem';
import { recallPost } from '#features/posts/post';
import { GameCardView } from '#features/profile/gameCards/GameCardView';
import { openGameCard } from '#features/profile/gameCards/openGameCard';
import { lookupMessage } from '#l10n';
import { PlatformContribution, PlatformContributionType } from '#proto/activity/platformcontribution/platformcontribution_pb';
import { Profile } from '#proto/profile/profile_pb';
import { Feeds } from '#proto/ugc/feeds/feeds_pb';
import { useFetched } from '#ui/lists/useFetched';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { TapGuard } from '#ui/press/TapGuard';
import { Amount } from './skillFacts';

/** How the companion plays, by their own card for the game. */
export function GameCard({ uid, collectionId }: { uid: bigint; collectionId: string }) {
  const card = useFetched(() => unaryCall(Profile.method.getUserGameTag, { uid, collectionId }, { silent: true }))?.tagCollection;
  // A card can come with all its sections and nothing chosen in them. One selected tag in any
  // section is enough to show it.
  const isFilled = card?.sections.some(({ tagsSelectorInput }) => tagsSelectorInput?.tags.some(({ selected }) => selected));
  return card && isFilled ? <GameCardView card={card} onOpen={() => openGameCard(card, uid)} /> : null;
}

/** The three who have given the companion most. */
export function Supporters({ uid: targetUid }: { uid: bigint }) {
  // The three asked for match the three columns of the grid below. The companion's id is called
  // `targetUid` here because `uid` in the list is each supporter's own.
  const wanted = { targetUid, topN: 3, type: PlatformContributionType.PLATFORM_CONTRIBUTION_TYPE_ALL };
  const answer = useFetched(() => unaryCall(PlatformContribution.method.getPlatformContributionsRank, wanted, { silent: true }));
  // Only the first ranking in the answer is used. No answer yet and an empty ranking both give an
  // empty list, and the section with its heading is left out.
  const items = answer?.rankList[0]?.items ?? [];
  if (!items.length) return null;
  return (
    <section class="rounded-card bg-surface px-4 py-3">
      <h2 class="flex min-h-9 items-center font-semibold text-base">{lookupMessage('home_profile_contribution_ranking')}</h2>
      <ol class="grid grid-cols-3 gap-2">
        {items.map(({ uid, nickname, goldCoinCount }) => (
          <li key={uid} class="min-w-0">
            <TapGuard
              class="flex w-full flex-col items-center gap-1 text-xs"
              onTap={() => void openPage('myHome', { uid, name: nickname })}
            >
              <AvatarImage uid={uid} size={48} />
              <bdi class="max-w-full truncate">{nickname}</bdi>
              <Amount value={goldCoinCount} class="text-gold text-xs" />
            </TapGuard>
          </li>
        ))}
      </ol>
    </section>
  );
}

export function LatestPost({ uid }: { uid: bigint }) {
  // Undefined while the request runs and also when the person has no post, so both cases draw
  // nothing. The post goes through `recallPost` before the timeline item gets it.
  const post = useFetched(() => unaryCall(Feeds.method.getUserLatestActivityPost, { uid }, { silent: true }))?.post;
  return post ? (
    <section class="overflow-hidden rounded-card bg-surface">
      <TimelineItem post={recallPost(post)} />
    </section>
  ) : null;
}
