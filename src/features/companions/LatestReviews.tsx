/*
 * Shows customer reviews in a looping carousel. The reviews come from one request for at most ten
 * entries, tied to `round`, and the component renders nothing until there is at least one. A tap
 * on a review opens the skill page of the companion it is about.
 */
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import { Order } from '#proto/gameaccompany/order_pb';
import { useFetched } from '#ui/lists/useFetched';
import { LoopingCarousel } from '#ui/pages/LoopingCarousel';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';

/** What customers have said last, one after the other; nothing while nobody has. */
export function LatestReviews({ round }: { round: number }) {
  // The request does not use `round`; it serves only as the dependency under which the fetched
  // answer is kept.
  const reviews = useFetched(() => unaryCall(Order.method.getLatestNEvaluate, { size: 10 }, { silent: true }), [round])?.items;
  if (!reviews?.length) return null;
  // The stars are the mean of two scores, halved: skill 10 and attitude 8 give 18 / 4 = 4.5. A
  // review without written text shows its comment values instead, joined by commas.
  return (
    <LoopingCarousel
      items={reviews}
      label={lookupMessage('ladder_player_detail_comment_title')}
      class="mx-4 my-2 overflow-hidden rounded-card-small bg-link/15"
    >
      {({ companionUid: uid, companionNickname, collectionId, evaluation, comments, scoreSkill, scoreAttitude }) => (
        <TapGuard
          class="flex min-h-13.5 w-full items-center gap-2 px-3 py-2 text-start text-xs"
          onTap={() => void openPage('ladderPlayers/skillDetail', { uid, collectionId })}
        >
          <AvatarImage uid={uid} size={32} class="shrink-0 rounded-full" />
          <span class="min-w-0 flex-1">
            <span class="flex items-center gap-1">
              <bdi class="truncate font-bold">{companionNickname}</bdi>
              <Picture name="assets/ladder_players/im_sk_score_star_yellow.webp" class="size-4 shrink-0" />
              <b class="text-gold">{(scoreSkill + scoreAttitude) / 4}</b>
            </span>
            <span class="block truncate text-ink-quiet">
              <bdi class="own-end">{evaluation || comments.map(({ value }) => value).join(', ')}</bdi>
            </span>
          </span>
          <Picture name="assets/my/ic_arrow_gray_normal_bright.webp" class="size-4 shrink-0 text-ink-faint" />
        </TapGuard>
      )}
    </LoopingCarousel>
  );
}
