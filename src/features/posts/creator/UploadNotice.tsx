/*
 * Asks once for the kept drafts, then follows the shared `postUploads` signal and draws one notice
 * for each upload in it. A notice holds no state of its own: its buttons call `publishPost` with
 * the same draft or `discardDraft` with the upload's key, and what is shown changes with the
 * signal.
 */
import { useEffect } from 'preact/hooks';
import { lookupMessage } from '#l10n';
import { LoadingMark } from '#ui/lists/LoadingMark';
import { PictureTile } from '#ui/media/PictureTile';
import { viewFile } from '#ui/media/viewFile';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { discardDraft, type PostUpload, postUploads, publishPost, restoreDrafts } from './publishing';

/** Tells which posts are on their way, and offers another try for those that did not get there. */
export function UploadNotices() {
  // `void` drops the promise, since an effect may return nothing but a cleanup function.
  useEffect(() => void restoreDrafts(), []);
  return (
    <>
      {postUploads.value.map((upload) => (
        <UploadNotice key={upload.key} upload={upload} />
      ))}
    </>
  );
}

/**
 * The keys are the states of an upload, so a new state needs a text here too.
 */
const texts = {
  sending: 'ugc_send_ing_notice',
  failed: 'ugc_send_fail_notice',
  kept: 'ugc_post_creater_loading_failed_desc',
} as const;

function UploadNotice({ upload }: { upload: PostUpload }) {
  // Covers both `failed` and `kept`: they differ in their words, but offer the same two buttons.
  const failed = upload.state !== 'sending';
  // The first file stands for the whole draft, and a tap on it opens all of them. A post of words
  // or voice alone has none, and its notice shows no tile.
  const [picture] = upload.draft.files;
  return (
    <div role="status" class="flex min-h-12 shrink-0 items-center gap-3 bg-surface px-4 text-sm shadow-sm">
      {!failed && <LoadingMark />}
      {picture && (
        <span class="size-10 shrink-0">
          <PictureTile picture={picture} onTap={() => void viewFile(picture, upload.draft.files)} />
        </span>
      )}
      <p class="min-w-0 flex-1">{lookupMessage(texts[upload.state])}</p>
      {failed && (
        <>
          <button type="button" class="touch-target font-semibold text-link" onClick={() => void publishPost(upload.draft)}>
            {lookupMessage('ugc_post_creater_loading_again_btn')}
          </button>
          <CompactIconButton label={lookupMessage('control_remove')} onPress={() => discardDraft(upload.key)}>
            <Picture name="assets/ugc/ic_post_general_close.webp" class="size-5" />
          </CompactIconButton>
        </>
      )}
    </div>
  );
}
