/*
 * Shows a preview of a post in a sheet and asks for a short note to go with it. Preview keeps the
 * typed text in a signal that the field writes and the button reads; pressing the button closes
 * the sheet with the trimmed note, which settles the promise of askForNote. An empty note is still
 * a string, so callers must compare with undefined to tell it from a dismissed sheet.
 */
import { useSignal } from '@preact/signals';
import { mentionPlainText } from '#core/mentions';
import { coverOf } from '#features/posts/cover';
import { lookupMessage } from '#l10n';
import type { PostInfo } from '#proto/ugc/post_pb';
import { showSheet, showToast } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { cutText } from '#ui/write/cutText';
import { TextField } from '#ui/write/TextField';

const LONGEST_NOTE = 50;

/** Shows what will be sent, and asks for some words with it: none, or nothing at all when the person thinks better of it. */
export const askForNote = (post: PostInfo): Promise<string | undefined> =>
  showSheet<string>((sheet) => <Preview post={post} onDone={sheet.close} />, { title: lookupMessage('ugc_share_post_title') });

/**
 * Given to the text field as its limit. A text of 50 passes without a toast; one of 51 brings up
 * the toast and goes through cutText. The length counts UTF-16 units, so many an emoji counts as
 * two or more.
 */
function limit(text: string): string {
  if (text.length > LONGEST_NOTE) showToast(lookupMessage('ugc_input_max_length_toast', { length: LONGEST_NOTE }));
  return cutText(text, LONGEST_NOTE);
}

function Preview({ post, onDone }: { post: PostInfo; onDone: (note: string) => void }) {
  // Read only with peek in here, so typing doesn't redraw the whole preview.
  const note = useSignal('');
  // Picture and text are each left out when the post has none; the line with its creator stays.
  const cover = coverOf(post.attachments);
  const text = mentionPlainText(post.content);
  return (
    <div class="flex flex-col gap-4 px-4 pb-4">
      <figure class="overflow-hidden rounded-sheet border border-divider">
        {cover?.address && (
          <span class="relative grid place-items-center">
            <NetworkImageView address={cover.address} class="h-46 w-full" />
            {cover.isFilm && <Picture name="assets/im/btn_48_videoplay.webp" class="absolute size-9" />}
          </span>
        )}
        {text && (
          <p dir="auto" class="mx-3 my-3 line-clamp-6 whitespace-pre-wrap break-words text-sm">
            {text}
          </p>
        )}
        <figcaption class="mx-3 flex min-h-9 items-center gap-1.5 border-divider border-t text-2xs text-ink-quiet">
          <AvatarImage uid={post.creator?.uid ?? 0n} size={20} />
          <bdi class="truncate">{post.creator?.nickname}</bdi>
        </figcaption>
      </figure>
      <TextField value={note} label={lookupMessage('ugc_share_post_hint')} hint={lookupMessage('ugc_share_post_hint')} limit={limit} />
      <CapsuleButton look="dark" wide onPress={() => onDone(note.peek().trim())}>
        {lookupMessage('ok')}
      </CapsuleButton>
    </div>
  );
}
