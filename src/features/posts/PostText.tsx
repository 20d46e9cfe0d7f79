import { useSignal } from '@preact/signals';
import { useLayoutEffect, useRef } from 'preact/hooks';
import { parseMentions } from '#core/mentions';
import { MentionedName } from '#features/people/MentionedName';
import { LinkedText } from '#features/web/LinkedText';
import { lookupMessage } from '#l10n';

/** What is no longer than this many times the folded text stands there in full. */
const WORTH_FOLDING = 2;

interface PostTextProps {
  content: string;
  /** Four lines stand for a long text until the person asks for the rest. */
  folds: boolean;
  /** Leads to the rest, where there is room for two lines only. */
  onMore?: () => void;
}

/** What somebody wrote, with the people and links in it. */
export function PostText({ content, folds, onMore }: PostTextProps) {
  const text = useRef<HTMLParagraphElement>(null);
  const isFolded = useSignal(folds);
  const isCut = useSignal(false);
  useLayoutEffect(() => {
    if (!isFolded.value || !text.current) return;
    const { scrollHeight, clientHeight } = text.current;
    isCut.value = scrollHeight > clientHeight + 1;
    if (isCut.value && !onMore && scrollHeight <= clientHeight * WORTH_FOLDING + 1) unfold();
  }, [content]);
  function unfold() {
    isFolded.value = false;
  }
  if (!content) return null;
  return (
    // In a list a tap on the text goes through to the post, except on the people and links in it.
    <div
      dir="auto"
      class={`relative mb-2 w-fit ${isCut.value && isFolded.value ? 'min-w-40' : ''} ${folds ? 'pointer-events-none [&_:is(a,button)]:pointer-events-auto' : ''}`}
    >
      <p ref={text} class={`whitespace-pre-wrap break-words text-sm ${isFolded.value ? (onMore ? 'line-clamp-2' : 'line-clamp-4') : ''}`}>
        <WrittenText text={content.trim()} />
      </p>
      {isCut.value && isFolded.value && (
        <button
          type="button"
          class="touch-target absolute end-0 bottom-0 bg-linear-to-r from-transparent to-15% to-(--ground,var(--color-surface)) whitespace-nowrap ps-6 text-accent text-sm [&:dir(rtl)]:bg-linear-to-l"
          onClick={onMore ?? unfold}
        >
          {lookupMessage(onMore ? 'more' : 'post_full_text_tip')}
        </button>
      )}
    </div>
  );
}

/** Words, with the people and links in them to be tapped */
export const WrittenText = ({ text }: { text: string }) => (
  <>
    {parseMentions(text).map((piece, index) =>
      typeof piece === 'string' ? <LinkedText key={index} text={piece} /> : <MentionedName key={index} mention={piece} />,
    )}
  </>
);
