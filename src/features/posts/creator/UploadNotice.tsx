import { lookupMessage } from '#l10n';
import { CompactIconButton } from '#ui/CompactIconButton';
import { LoadingMark } from '#ui/LoadingMark';
import { Picture } from '#ui/pictures/Picture';
import { discardDraft, postUpload, publishPost } from './publishing';

/** Tells that a post is on its way, or offers another try for one that did not get there. */
export function UploadNotice() {
  const upload = postUpload.value;
  if (!upload) return null;
  const failed = upload.state === 'failed';
  return (
    <div role="status" class="flex min-h-12 shrink-0 items-center gap-3 bg-surface px-4 text-sm shadow-sm">
      {!failed && <LoadingMark />}
      <p class="min-w-0 flex-1">{lookupMessage(failed ? 'ugc_post_creater_loading_failed_desc' : 'ugc_send_ing_notice')}</p>
      {failed && (
        <>
          <button type="button" class="touch-target font-semibold text-link" onClick={() => void publishPost(upload.draft)}>
            {lookupMessage('ugc_post_creater_loading_again_btn')}
          </button>
          <CompactIconButton label={lookupMessage('control_remove')} onPress={discardDraft}>
            <Picture name="assets/ugc/ic_post_general_close.webp" class="size-5" />
          </CompactIconButton>
        </>
      )}
    </div>
  );
}
