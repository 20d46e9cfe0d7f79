/*
 * Draws a banner that suggests following somebody, with a button to follow and one to dismiss it.
 * Whether it appears depends on two things: the proposal's mark must be due, and the contact must
 * be known and without any relation. Following ends the second condition, and the closing button
 * clears the mark.
 */
import { lookupMessage } from '#l10n';
import { Gender } from '#proto/core/enums_pb';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { followProposal } from './blocking';
import { contactOf, Relation } from './contacts';
import { FollowButton } from './FollowButton';

/** Proposes to follow somebody, until that is done or not wanted. */
export function FollowBanner({ uid }: { uid: bigint }) {
  const mark = followProposal(uid);
  const contact = contactOf(uid).value;
  // A contact that isn't loaded yet has no relation to compare, so the banner waits instead of
  // flashing up for somebody already followed. Followers are left out too; FollowBackCard is for
  // them.
  if (!mark.isDue() || contact?.relation !== Relation.RELATION_UNDEFINED) return null;
  // Any other gender, an unstated one included, gets the general texts.
  const isWoman = contact.gender === Gender.FEMALE;
  return (
    <div class="mx-4 my-1.5 flex min-h-13 shrink-0 items-center gap-2 rounded-card border-2 border-fill bg-surface ps-3 pe-1">
      <div class="min-w-0 flex-1">
        <p class="truncate font-semibold text-sm">
          {lookupMessage(isWoman ? 'im_guide_follow_banner_title_for_female' : 'im_guide_follow_banner_title')}
        </p>
        <p class="line-clamp-2 text-ink-quiet text-xs">
          {lookupMessage(isWoman ? 'im_guide_follow_banner_content_for_female' : 'im_guide_follow_banner_content')}
        </p>
      </div>
      <FollowButton uid={uid} source="chat_interface" />
      <CompactIconButton label={lookupMessage('cancel')} class="size-9" onPress={mark.clear}>
        <Picture name="assets/common/ic_general_close_1.webp" class="size-4 text-ink-quiet" />
      </CompactIconButton>
    </div>
  );
}
