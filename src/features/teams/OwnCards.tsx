/*
 * Lists the person's own team cards in the order given, in a row that snaps while scrolling. Each
 * has a menu to edit or recall it, which gives way to the progress while the card is being sent. A
 * card not updated for more than three days also gets a button to renew it, which leads to the
 * game card instead if that is missing from the profile.
 */
import { openPage } from '#core/pages';
import { myProfile } from '#features/account';
import { editCardOf } from '#features/profile/gameCards/editGameCard';
import { lookupMessage } from '#l10n';
import type { WantedPost } from '#proto/friendship/wanted_posts_pb';
import { showActionSheet, showRequestError, showTwoButtonDialog } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { UploadProgress } from './OwnCardHint';
import { ownCardOf, recallCard, renewCard } from './ownCard';
import { WantedCard } from './WantedCard';

/**
 * In seconds, like updateAt, so the limit is 3 × 86,400 = 259,200 seconds.
 */
const DAY_S = 86_400;
/** From then on a card looks forgotten. */
const OLD_AFTER_DAYS = 3;

/** A card whose game card is gone would say nothing of how they play: that comes first then. */
const renew = (card: WantedPost) =>
  myProfile.peek()?.gameTags.some(({ id }) => id === card.collectionId) ? renewCard(card) : editCardOf(card.collectionId);

/** The person's own cards, the one for the chosen game first. */
export function OwnCards({ cards }: { cards: readonly WantedPost[] }) {
  // The age is worked out while drawing, so a card that turns old on an open page gets its button
  // with the next render. Exactly three days is not old yet. With several cards each is narrower
  // than the row, so that the next one peeks in.
  return (
    <div class="scrollbar-none -mb-3 flex snap-x scroll-px-4 items-start gap-3 overflow-x-auto px-4 empty:hidden">
      {cards.map((card) => (
        <WantedCard
          key={String(card.postId)}
          post={card}
          class={`shrink-0 snap-start ${cards.length > 1 ? 'w-80 max-w-[88%]' : 'w-full'}`}
          action={
            <>
              {Date.now() / 1000 - Number(card.updateAt) > OLD_AFTER_DAYS * DAY_S && (
                <CapsuleButton size="small" class="shrink-0" onPress={() => renew(card)}>
                  {lookupMessage('play_wall_release_page_repost')}
                </CapsuleButton>
              )}
              <OwnCardMenu gameId={card.collectionId} />
            </>
          }
        />
      ))}
    </div>
  );
}

function OwnCardMenu({ gameId }: { gameId: string }) {
  // Read here and not in the list, so each step of an upload redraws this small part and not the
  // whole row.
  const { progress } = ownCardOf(gameId);
  if (progress.value !== undefined) return <UploadProgress part={progress.value} />;
  async function recall() {
    const sure = await showTwoButtonDialog({ message: lookupMessage('play_wall_callback_confirm'), danger: true });
    // Recalling needs a clear yes; closing the dialog leaves the card up.
    if (sure) await recallCard(gameId).catch(showRequestError);
  }
  // Opens the editor without is_post, unlike OwnCardHint. If the published post is known, the page
  // then labels its button as posting again.
  const open = () =>
    void showActionSheet(
      [
        { label: lookupMessage('my_edit'), action: () => openPage('editPlaymatePost', { collectionId: gameId }) },
        { label: lookupMessage('play_wall_callback'), action: recall, danger: true },
      ],
      { label: 'my_game_card', inRoom: true },
    );
  return (
    <CompactIconButton label={lookupMessage('more')} class="size-10" onPress={open}>
      <Picture name="assets/ugc/ico_nav_dynamic_more.webp" class="size-6" />
    </CompactIconButton>
  );
}
