import { myProfile } from '#features/account';
import { recordOfCard } from '#features/profile/gameCards/gameCard';
import { isIdentified } from '#features/profile/gameCards/tiles';
import { EvaluatePower } from '#features/profile/strength/EvaluatePower';
import type { Post } from './post';

/** Who reads what somebody of proven strength writes about their game may want to prove theirs. */
export function StrengthPrompt({ post }: { post: Post }) {
  const { tag, topicInfo } = post.value;
  const own = myProfile.value?.gameTags.find(({ id }) => id === tag?.id);
  const isAboutGame = tag && tag.localizedName === topicInfo?.name;
  if (!isAboutGame || !isIdentified(recordOfCard(tag)) || isIdentified(recordOfCard(own))) return null;
  return <EvaluatePower source="post" class="relative mb-2" />;
}
