/*
 * Offers EvaluatePower below a post labelled as powered, unless the post is one's own or one's own
 * card is identified and has a power.
 */
import { currentUserId } from '#core/session';
import { recordOfCard } from '#features/profile/gameCards/gameCard';
import { isIdentified } from '#features/profile/gameCards/tiles';
import { EvaluatePower } from '#features/profile/strength/EvaluatePower';
import { myGameCard } from '#features/profile/strength/strengthCheck';
import { PostLabel } from '#proto/ugc/enums_pb';
import type { Post } from './post';

/** Who reads how strong somebody else is may want to know it of themselves. */
export function StrengthPrompt({ post }: { post: Post }) {
  const { postLabel, creator } = post.value;
  if (postLabel !== PostLabel.POST_LABEL_POWERED || creator?.uid === currentUserId.value) return null;
  const own = recordOfCard(myGameCard.value);
  // A power of 0 counts as none, so the offer stays, as it does for a card that isn't identified.
  return isIdentified(own) && own?.power ? null : <EvaluatePower source="post" class="relative mb-2" />;
}
