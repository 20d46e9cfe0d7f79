/*
 * Lets a customer rate an order, or shows the rating again once there is one. The form keeps
 * stars, free text and ready-made comments in signals; the comment chips write into the same
 * signal that sending reads. Scores travel as twice the number of stars, so they are doubled on
 * the way out and halved for display. Once a review has gone through, the sheet closes first, then
 * the coupon dialog and the questionnaire may follow, in that order.
 */
import { type Signal, useSignal } from '@preact/signals';
import { useMemo } from 'preact/hooks';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { loadComplaints, loadPhrases, type Phrase } from '#features/people/phrases';
import { lookupMessage } from '#l10n';
import { EvaluationType } from '#proto/gameaccompany/enums_pb';
import { Order } from '#proto/gameaccompany/order_pb';
import { useFetched } from '#ui/lists/useFetched';
import { showLocalizedToast, showSheet, showTwoButtonDialog } from '#ui/overlay';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { Chip } from '#ui/press/chips';
import { TextField } from '#ui/write/TextField';
import { CommentChips, judgedIn } from '../skills/SkillReviews';
import { StarPicker, Stars } from '../skills/Stars';
import { type CompanionOrder, refreshOrder } from './order';
import { askCustomer } from './survey';
import { told } from './told';

/** Says how it was, or shows what was said. */
export function review(order: CompanionOrder): Promise<void> {
  // An order that has a review opens read-only, so it can't be rated a second time from here.
  if (order.evaluationAt) return showSheet(() => <MyReview order={order} />, { title: lookupMessage('order_my_rated_pop_title') });
  return showSheet((sheet) => <ReviewSheet order={order} close={sheet.close} />, { title: lookupMessage('order_rate_pop_rate_title') });
}

function MyReview({
  order: { scoreSkill, scoreAttitude, evaluation, evaluationType, comments, skillSnapshot },
}: {
  order: CompanionOrder;
}) {
  // For the system type a localized sentence stands in for the stored text; the scores are shown
  // either way.
  const isLate = evaluationType === EvaluationType.EVALUATION_TYPE_SYSTEM;
  const words = isLate ? lookupMessage('accompany_system_default_comment_text') : evaluation;
  return (
    <div class="flex flex-col gap-3 px-5 pt-2 pb-6 text-sm">
      {judgedIn(skillSnapshot?.collectionId).map((label, index) => (
        <p key={label} class="flex items-center justify-between gap-3">
          {lookupMessage(label)}
          <Stars score={(index ? scoreAttitude : scoreSkill) / 2} />
        </p>
      ))}
      <CommentChips comments={comments} />
      {words && (
        <p dir="auto" class="rounded-card-small bg-fill p-3">
          {words}
        </p>
      )}
    </div>
  );
}

const FEW_STARS = 2;
const MOST_COMMENTS = 3;
/**
 * The cut comes after ordering, so chosen phrases, which stand first, stay visible. With one
 * chosen, low stars and four complaints left, praise gets the remaining three places.
 */
const SHOWN_COMMENTS = 8;
const LONGEST_REVIEW = 100;

/** Ready-made words: those that were chosen, for who wasn't content what can be wrong, and others by chance. */
function Comments({ chosen, isLow, of }: { chosen: Signal<readonly string[]>; isLow: boolean; of: string | undefined }) {
  const praise = useFetched(() => loadPhrases(of));
  const complaints = useFetched(loadComplaints);
  // The number itself means nothing; raising it makes the memo below shuffle anew.
  const round = useSignal(0);
  // Without the memo, each tap on a chip would render again and shuffle the list under the finger.
  // That is why the choice is peeked at and left out of the dependencies: chosen phrases move to
  // the front at the next shuffle, not at once.
  const shown = useMemo(() => {
    // Each phrase draws its random key once, which keeps the comparisons consistent while sorting.
    const byChance = (praise ?? [])
      .map((phrase) => ({ phrase, at: Math.random() }))
      .sort((a, b) => a.at - b.at)
      .map(({ phrase }) => phrase);
    const isPicked = ({ id }: Phrase) => chosen.peek().includes(id);
    // Both lists are searched, so a chosen complaint can still be taken back after the stars have
    // gone up.
    const picked = [...(praise ?? []), ...(complaints ?? [])].filter(isPicked);
    return [...picked, ...[...((isLow && complaints) || []), ...byChance].filter((phrase) => !isPicked(phrase))];
  }, [praise, complaints, isLow, round.value]);
  if (!shown.length) return null;
  function toggle(id: string) {
    // Removal is checked before the limit, so with three chosen a tap can still take one away,
    // while a fourth is refused. The array is replaced because a signal doesn't notice changes
    // made inside it.
    if (chosen.value.includes(id)) chosen.value = chosen.value.filter((other) => other !== id);
    else if (chosen.value.length >= MOST_COMMENTS) showLocalizedToast('on_mic_comment_comment_toast');
    else chosen.value = [...chosen.value, id];
  }
  return (
    <section class="flex flex-col gap-2">
      <h3 class="font-semibold text-sm">{lookupMessage('accompany_shortcut_comments_text')}</h3>
      <div class="flex flex-wrap gap-2">
        {shown.slice(0, SHOWN_COMMENTS).map(({ id, text }) => (
          <Chip key={id} selected={chosen.value.includes(id)} onPress={() => toggle(id)}>
            {text}
          </Chip>
        ))}
        <button type="button" class="pressable touch-target px-2 text-ink-quiet text-xs" onClick={() => round.value++}>
          {lookupMessage('comment_dialog_refresh')}
        </button>
      </div>
    </section>
  );
}

/** A good review brings a coupon. */
async function showThanks(orderId: string): Promise<void> {
  const { couponList } = await unaryCall(Order.method.getUserAccompanyCoupon, {}, { silent: true });
  const coupon = couponList.find(({ grantOrderId }) => grantOrderId === orderId);
  if (!coupon) return;
  // The stored percentage is what remains to be paid: 80 is announced as 20, and a missing one
  // counts as 100, which gives 0.
  await showTwoButtonDialog({
    title: lookupMessage('ladder_coupon_title'),
    message: (
      <>
        <b class="block pb-1 text-danger text-xl">
          {lookupMessage('play_mate_discounted_price', { n: 100 - (coupon.config?.percent ?? 100) })}
        </b>
        {lookupMessage('ladder_coupon_content')}
      </>
    ),
    single: true,
  });
}

function ReviewSheet({ order: { orderId, skillSnapshot }, close }: { order: CompanionOrder; close: () => void }) {
  const [abilityLabel, attitudeLabel] = judgedIn(skillSnapshot?.collectionId);
  const ability = useSignal(0);
  const attitude = useSignal(0);
  const text = useSignal('');
  const comments = useSignal<readonly string[]>([]);
  // One low rating is enough: 2 and 5 stars count as low. Zero means not rated yet, so complaints
  // don't show up before a star is picked.
  const isLow = [ability.value, attitude.value].some((stars) => stars > 0 && stars <= FEW_STARS);
  async function send() {
    if (!ability.value || !attitude.value) return showLocalizedToast('accompany_comments_select_star');
    // Copied before the question below is asked, so what is sent is what stood there at the tap. 4
    // stars become a score of 8, and a text of mere spaces becomes empty.
    const review = {
      orderId,
      scoreSkill: ability.value * 2,
      scoreAttitude: attitude.value * 2,
      evaluation: text.value.trim(),
      commentId: [...comments.value],
    };
    if (isLow && !(await showTwoButtonDialog({ message: lookupMessage('order_score_second_content') }))) return;
    const sent = await told(orderId, async () => {
      await unaryCall(Order.method.evaluate, review);
      await refreshOrder(orderId);
    });
    // Failures have been reported by then; the sheet stays open with what was entered.
    if (!sent) return;
    close();
    // Coupons are looked up only after a written review. A failure here is just logged, because
    // the review is already in and the questionnaire still has to follow.
    if (review.evaluation) await showThanks(orderId).catch((error) => logWarn('order', 'what the review brought is not known', error));
    await askCustomer();
  }
  return (
    <div class="flex flex-col gap-3 px-5 pt-2 pb-6">
      <StarPicker label={lookupMessage(abilityLabel)} value={ability} />
      <StarPicker label={lookupMessage(attitudeLabel)} value={attitude} />
      <Comments chosen={comments} isLow={isLow} of={skillSnapshot?.collectionId} />
      <TextField
        value={text}
        label={lookupMessage('accompany_shortcut_comments_text')}
        hint={lookupMessage('order_rate_pop_rate_desc')}
        lines={4}
        maxLength={LONGEST_REVIEW}
        counter
      />
      <CapsuleButton wide onPress={send}>
        {lookupMessage('confirm')}
      </CapsuleButton>
    </div>
  );
}
