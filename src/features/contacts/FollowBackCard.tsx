/*
 * Draws a card with a link for following back, for somebody who follows the person without being
 * followed.
 */
import { useEffect } from 'preact/hooks';
import { lookupMessage } from '#l10n';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import { contactOf, Relation } from './contacts';
import { checkRelation, followAndTell } from './following';

/** Asks the person to follow back who follows them; nothing when the two stand otherwise. */
export function FollowBackCard({ uid }: { uid: bigint }) {
  // Asks again whenever the card is given another person, since the relation below may not be
  // known yet.
  useEffect(() => void checkRelation(uid, 'chat_list_model_follow'), [uid]);
  // Reading the signal here takes the card away by itself once the relation becomes another, for
  // example after following back.
  if (contactOf(uid).value?.relation !== Relation.FOLLOWED_BY) return null;
  return (
    <div class="mx-12 my-1.5 flex min-h-10 @max-sm:mx-4 shrink-0 items-center gap-2 rounded-chip bg-ink/5 pe-3 text-xs">
      <Picture name="assets/im/im_img_follow.webp" class="size-10 shrink-0" />
      <p class="line-clamp-2">
        {lookupMessage('im_follow_back_msg')}{' '}
        <TapGuard class="touch-target font-semibold text-accent" onTap={() => followAndTell(uid, 'msgfollowback')}>
          {lookupMessage('follow_back')}
        </TapGuard>
      </p>
    </div>
  );
}
