/*
 * Opens a sheet for writing one comment and gives that comment to whoever asked, or nothing when
 * the sheet closes without one. The text lives in a signal that the field edits and `write` reads,
 * and both Enter and the send button go through the same `send`. A sent comment empties the text
 * and closes the sheet with the result. After a failure the sheet stays open with the words in it,
 * unless the post itself is gone.
 */
import { useSignal } from '@preact/signals';
import { useEffect, useRef, useState } from 'preact/hooks';
import type { OpenPage } from '#core/pages';
import { begunText } from '#core/store/begun';
import { lookupMessage } from '#l10n';
import type { CommentInfo } from '#proto/ugc/post_pb';
import { showLocalizedToast, showRequestError, showSheet } from '#ui/overlay';
import { TopBarAction } from '#ui/pages/ThemedTopBar';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { onceAtATime } from '#ui/press/press';
import { EmojiGrid } from '#ui/write/EmojiGrid';
import type { RichTextHandle } from '#ui/write/RichTextField';
import { MentionField } from '../creator/MentionField';
import { isPostGone, type Post } from '../post';
import { writeComment } from './comments';

const LONGEST_COMMENT = 200;

/** Asks for a comment, or for an answer to one, and gives it once it stands under the post. */
export const commentOnPost = (post: Post, replyTo?: CommentInfo, about?: HTMLElement | null): Promise<CommentInfo | undefined> =>
  showSheet<CommentInfo>((sheet) => <CommentInput post={post} replyTo={replyTo} about={about} sheet={sheet} />, {
    name: 'comment_input',
    label: 'ugc_input_hint_text',
  });

interface CommentInputProps {
  post: Post;
  replyTo: CommentInfo | undefined;
  /** Stays in view above the sheet. */
  about: HTMLElement | null | undefined;
  sheet: OpenPage<CommentInfo>;
}

function CommentInput({ post, replyTo, about, sheet }: CommentInputProps) {
  // The key joins the post and the answered comment, so each answer has a text of its own: post 7
  // and comment 12 give `comment 7 12`, a plain comment on post 7 gives `comment 7 ` with nothing
  // after the space.
  const [text] = useState(() => begunText(`comment ${post.peek().id} ${replyTo?.id ?? ''}`));
  const line = useRef<HTMLDivElement>(null);
  useEffect(() => {
    line.current?.querySelector<HTMLElement>('[role=textbox]')?.focus();
    if (!about) return;
    // The margin is as high as the dialog, so that `nearest` scrolls the element clear of the
    // sheet and not merely into the part of the screen that the sheet covers. It has to be set
    // before the scrolling starts.
    about.style.scrollMarginBottom = `${line.current?.closest<HTMLElement>('[role=dialog]')?.offsetHeight ?? 0}px`;
    about.scrollIntoView({ block: 'nearest', behavior: 'smooth' });
  }, []);
  const answered = replyTo?.creator?.nickname;
  const field = useRef<RichTextHandle>(null);
  const showsEmojis = useSignal(false);
  function toggleEmojis() {
    showsEmojis.value = !showsEmojis.value;
    // Grid and keyboard take turns: opening the grid takes the focus from the field, closing it
    // gives the focus back.
    if (showsEmojis.value) (document.activeElement as HTMLElement | null)?.blur();
    else field.current?.focus();
  }
  async function write() {
    // The send button is disabled only for an empty text, so one of nothing but spaces gets as far
    // as this.
    if (!text.peek().trim()) return showLocalizedToast('comment_cannot_empty');
    try {
      const comment = await writeComment(post, text.peek().trim(), replyTo);
      // Emptied only after the service has answered; a call that throws skips this, and the words
      // remain for another try.
      text.value = '';
      showLocalizedToast('check_content_healthy_commented_toast');
      sheet.close(comment);
    } catch (error) {
      showRequestError(error); // what was written stays, as long as there is a post for it
      if (isPostGone(error)) sheet.close();
    }
  }
  // Made once, so that Enter and the button share one wrapper across renders. It keeps the `write`
  // of the first render, which still sees the current words because it reads them from the signal.
  const [send] = useState(() => onceAtATime(write));
  return (
    <>
      <div ref={line} class="flex items-end gap-3 px-4 pb-4">
        <MentionField
          value={text}
          handle={field}
          isOnTop={sheet.isOnTop}
          hint={answered ? lookupMessage('ugc_input_hint_text_reply_to', { nickName: answered }) : lookupMessage('ugc_input_hint_text')}
          maxLength={LONGEST_COMMENT}
          onEnter={send}
          class="min-w-0 flex-1"
        />
        <CompactIconButton label={lookupMessage('control_emoji')} pressed={showsEmojis.value} class="h-11" onPress={toggleEmojis}>
          <Picture name={showsEmojis.value ? 'assets/im/im_expression_select.webp' : 'assets/im/im_expression_nor.webp'} class="size-6" />
        </CompactIconButton>
        <div class="flex h-11 items-center">
          <TopBarAction onPress={send} disabled={!text.value}>
            {lookupMessage('send')}
          </TopBarAction>
        </div>
      </div>
      {showsEmojis.value && (
        <EmojiGrid
          class="h-55 overflow-y-auto"
          onEmoji={(emoji) => field.current?.insert(emoji, 'beside')}
          onDelete={() => field.current?.deleteBack()}
        />
      )}
    </>
  );
}
