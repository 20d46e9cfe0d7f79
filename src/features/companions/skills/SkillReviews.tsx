/*
 * Renders what customers say of a skill: the averages on top, then single reviews, then a button
 * for older ones. judgedIn picks the two labels from the collectionId, and the same pair, ability
 * first, runs through Scores, Review and Judgement. Averages come in whole-star units and single
 * reviews in half stars, so only the latter are divided. The list itself belongs to the caller,
 * which extends it through onMore.
 */
import { useSignal } from '@preact/signals';
import { useLayoutEffect, useRef } from 'preact/hooks';
import { currentLanguage, lookupMessage, type PlainMessageKey } from '#l10n';
import type { ScoreDetail } from '#proto/gameaccompany/companion_tags_pb';
import type { GetItsAccompanyOrderEvaluateResponse, ItsAccompanyOrderEvaluate } from '#proto/gameaccompany/evaluations_pb';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { formatCompactNumber } from '#ui/tell/compactNumber';
import { Stars } from './Stars';

/** What customers judge: with who listens to them, the voice in place of the game. */
export const judgedIn = (collectionId: string | undefined): readonly [ability: PlainMessageKey, attitude: PlainMessageKey] =>
  ['chat', 'lover'].includes(collectionId ?? '')
    ? ['accompany_comments_chat_ability_text', 'accompany_comments_chat_attitude_text']
    : ['accompany_comments_game_ability_text', 'accompany_comments_service_attitude_text'];

interface ReviewsProps {
  /**
   * Decides only the wording of the two labels.
   */
  collectionId: string;
  /**
   * The pages fetched so far, already joined by the caller.
   */
  reviews: GetItsAccompanyOrderEvaluateResponse;
  /**
   * When undefined, the box with the averages is left out and the reviews still show.
   */
  scores: ScoreDetail | undefined;
  /** Fetches older ones. */
  onMore: () => Promise<void>;
}

/** What customers say of a skill; nothing while nobody has said anything. */
export function Reviews({ collectionId, reviews: { items, totalCount, loadMore }, scores, onMore }: ReviewsProps) {
  // Goes by the total rather than by the items at hand.
  if (!totalCount) return null;
  // The button for older reviews shows while loadMore is above 0n. Each answer brings a new value,
  // so it disappears by itself after the last page.
  return (
    <section class="rounded-card bg-surface px-4 py-3">
      <h2 class="flex min-h-9 items-center font-semibold text-base">{lookupMessage('ladder_player_detail_comment_title')}</h2>
      <Scores detail={scores} judged={judgedIn(collectionId)} />
      <ul class="divide-y divide-divider">
        {items.map((review) => (
          <Review key={review.orderId} review={review} judged={judgedIn(collectionId)} />
        ))}
      </ul>
      {loadMore > 0n && (
        <CapsuleButton wide look="quiet" size="medium" onPress={onMore}>
          {lookupMessage('more')}
        </CapsuleButton>
      )}
    </section>
  );
}

/** What all customers together say of the skill. */
function Scores({ detail, judged: [ability, attitude] }: { detail: ScoreDetail | undefined; judged: ReturnType<typeof judgedIn> }) {
  if (!detail) return null;
  // Ties each label to its score by position; swapping one pair here would put the stars beside
  // the wrong words.
  const scores = [
    [ability, detail.avgScoreSkill],
    [attitude, detail.avgScoreAttitude],
  ] as const;
  // The composite average is printed just as it arrives, while the two part scores are turned into
  // numbers for Stars.
  return (
    <div class="flex items-center gap-4 rounded-card-small bg-fill px-4 py-3">
      <p class="flex flex-col items-center text-2xs text-ink-quiet">
        <b class="text-2xl text-gold">{detail.avgScoreComposite}</b>
        {lookupMessage('skill_ratings', { n: formatCompactNumber(detail.evaluationCount) })}
      </p>
      <dl class="flex flex-1 flex-col gap-1 text-xs">
        {scores.map(([label, score]) => (
          <div key={label} class="flex items-center justify-between gap-2">
            <dt class="text-ink-quiet">{lookupMessage(label)}</dt>
            <dd>
              <Stars score={Number(score)} />
            </dd>
          </div>
        ))}
      </dl>
    </div>
  );
}

interface JudgementProps {
  judged: ReturnType<typeof judgedIn>;
  /** In half stars */
  scoreSkill: number;
  /**
   * Also in half stars: 9 is printed as 4.5.
   */
  scoreAttitude: number;
}

/** "Game ability 5  Service attitude 4.5" */
export const Judgement = ({ judged: [ability, attitude], scoreSkill, scoreAttitude }: JudgementProps) => (
  <p class="flex flex-wrap gap-x-3 text-2xs text-ink-quiet">
    <span>
      {lookupMessage(ability)} {scoreSkill / 2}
    </span>
    <span>
      {lookupMessage(attitude)} {scoreAttitude / 2}
    </span>
  </p>
);

/** The ready-made words that a customer chose */
export const CommentChips = ({ comments }: { comments: readonly { value: string }[] }) => (
  <ul class="my-1 flex flex-wrap gap-1 empty:hidden">
    {comments.map(({ value }) => (
      <li key={value} class="rounded-full bg-fill px-2 py-0.5 font-semibold text-2xs">
        {value}
      </li>
    ))}
  </ul>
);

function Review({ review, judged }: { review: ItsAccompanyOrderEvaluate; judged: ReturnType<typeof judgedIn> }) {
  const { uid, nickname, evaluation, comments, evaluationAt, scoreSkill, scoreAttitude } = review;
  // The time comes in seconds, hence the factor 1000. Reading currentLanguage.value while
  // rendering makes the date follow a change of language.
  const day = new Intl.DateTimeFormat(currentLanguage.value, { dateStyle: 'medium' }).format(new Date(Number(evaluationAt) * 1000));
  // The stars by the name show the mean of both scores. The sum is halved for the mean and halved
  // again to get from half stars to stars: 10 and 9 give 19 / 4 = 4.75, which Stars rounds to five
  // full ones.
  return (
    <li class="flex gap-3 py-3">
      <AvatarImage uid={uid} size={32} />
      <div class="min-w-0 flex-1">
        <p class="flex items-center justify-between gap-2 text-xs">
          <bdi class="truncate font-semibold">{nickname}</bdi>
          <Stars score={(scoreSkill + scoreAttitude) / 4} />
        </p>
        <Judgement judged={judged} scoreSkill={scoreSkill} scoreAttitude={scoreAttitude} />
        <CommentChips comments={comments} />
        <ReviewText text={evaluation} />
        <p class="text-2xs text-ink-quiet">{day}</p>
      </div>
    </li>
  );
}

/** What a customer wrote; of a long text two lines at first. */
function ReviewText({ text }: { text: string }) {
  const words = useRef<HTMLParagraphElement>(null);
  // Tells whether the text exceeds two lines, and with it whether there is a button at all.
  const isCut = useSignal(false);
  const isOpen = useSignal(false);
  // A layout effect measures before the browser paints, so the button does not pop in afterwards.
  // It depends on the text alone: measured again while open, nothing would be cut and the button
  // for folding would vanish.
  useLayoutEffect(() => {
    // scrollHeight includes the clamped lines, clientHeight only the visible ones; the extra pixel
    // absorbs rounding. For an empty text there is no paragraph and the result is false.
    isCut.value = words.current !== null && words.current.scrollHeight > words.current.clientHeight + 1;
  }, [text]);
  // Has to stand after the hooks, which must run in the same order at every render.
  if (!text) return null;
  return (
    <>
      <p ref={words} dir="auto" class={`text-sm ${isOpen.value ? '' : 'line-clamp-2'}`}>
        “{text}”
      </p>
      {isCut.value && (
        <button
          type="button"
          class="touch-target font-semibold text-link text-xs"
          onClick={() => {
            // Leaves isCut alone, so the button remains to fold the text again.
            isOpen.value = !isOpen.value;
          }}
        >
          {lookupMessage(isOpen.value ? 'ladder_players_detail_fold' : 'more')}
        </button>
      )}
    </>
  );
}
