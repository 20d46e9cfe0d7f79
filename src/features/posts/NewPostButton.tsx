import { openPage } from '#core/pages';
import { lookupMessage } from '#l10n';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';

interface NewPostButtonProps {
  /** From where a post is written, for the way back */
  from: string;
  topicInfo?: { id: bigint; name: string };
}

/** Floats over a list of posts and begins another. */
export const NewPostButton = (begun: NewPostButtonProps) => (
  <div class="absolute end-4 z-10 bottom-[calc(env(safe-area-inset-bottom)+24px)]">
    <CompactIconButton
      label={lookupMessage('ugc_post_creater_title')}
      class="size-14"
      onPress={() => openPage('ugcPostCreater', { ...begun })}
    >
      <Picture name="assets/ugc/ic_54_discover_post_light.png" class="size-14" />
    </CompactIconButton>
  </div>
);
