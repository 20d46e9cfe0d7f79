/*
 * Shows one companion's skill in one game and leads on to chat, ordering, following and reporting
 * or, for its owner, to editing. On mount, refresh fetches the skill and the first reviews side by
 * side; pulling down and retrying run it again. The signals found, reviews and failure carry the
 * results into the view, where a skill once fetched takes precedence over an error. Head,
 * OtherSkills and BottomBar draw from that fetched detail, whereas sections such as SkillPhotos
 * get only ids. Reviews may be missing without harm to the rest.
 */
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { DAY_MS } from '#core/clock';
import { logWarn } from '#core/log';
import { openPage, type PageProps } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { takeTurn } from '#core/store/howOften';
import { toChatByUid } from '#features/chat';
import { FollowButton } from '#features/contacts/FollowButton';
import { OnlineAvatar } from '#features/contacts/OnlineAvatar';
import { Reasons } from '#features/contacts/Reasons';
import { GenderSign } from '#features/people/GenderSign';
import { PersonName } from '#features/people/PersonName';
import { VoiceNote } from '#features/posts/VoiceNote';
import { lookupMessage } from '#l10n';
import { GameAccompany } from '#proto/game_accompany/game_accompany_pb';
import type { GetSkillDetailInfoResp, SkillDetail } from '#proto/game_accompany/skills_pb';
import type { GetItsAccompanyOrderEvaluateResponse } from '#proto/gameaccompany/evaluations_pb';
import { Order } from '#proto/gameaccompany/order_pb';
import { LimitedTopUp } from '#proto/limitedtopup/limitedtopup_pb';
import { PullRefresh } from '#ui/lists/PullRefresh';
import { LoadingView, NetworkErrorView } from '#ui/lists/StatePlaceholder';
import { showActionSheet } from '#ui/overlay';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { TapGuard } from '#ui/press/TapGuard';
import { BubbleBox } from '#ui/tell/BubbleBox';
import { CompanionFace } from '../CompanionFace';
import { awaitGreeting } from '../greeting';
import { hoursIn, hoursText } from '../hours/hours';
import { DiscountBar } from '../orders/DiscountBar';
import { GameCard, LatestPost, Supporters } from './AboutCompanion';
import { Impressions } from './Impressions';
import { SkillPhotos } from './SkillPhotos';
import { Reviews } from './SkillReviews';
import { Rating } from './Stars';
import { levelMarks, percentOff, promisesWin, SkillPriceText, SkillTags, WinMark, WinRank } from './skillFacts';

/** So long a bubble says that the first order costs less. */
const HINT_MS = 3000;

/** What one companion offers in one game, and what customers say of it. */
export default function SkillDetailPage({ parameters: { uid = 0n, collectionId = '' }, page }: PageProps<'ladderPlayers/skillDetail'>) {
  // Owners get the edit button in place of the menu, and neither the follow button, the reasons,
  // the bottom bar nor the request for an offer.
  const isOwn = uid === currentUserId.value;
  // Undefined until the first answer. A refresh that fails later leaves the old answer here, so
  // the page stays readable instead of giving way to the error.
  const found = useSignal<GetSkillDetailInfoResp | undefined>(undefined);
  // Holds all pages fetched so far as one response: the items of every page, with the other fields
  // of the latest.
  const reviews = useSignal<GetItsAccompanyOrderEvaluateResponse | undefined>(undefined);
  // Reaches the screen only while there is no detail to show.
  const failure = useSignal<unknown>(undefined);
  // Shared by the first request and those for older reviews, so that both ask about the same
  // companion and skill.
  const about = { companionUid: uid, collectionIdList: [collectionId] };
  // Sends back the loadMore of the last answer to get the next page, then joins the two. With 10
  // reviews held and 5 arriving, the list has 15, and loadMore comes from the new answer, ready
  // for the next call.
  async function loadOlder() {
    // The assertion holds because the button that leads here is drawn only once reviews has a
    // value.
    const before = reviews.peek()!;
    const next = await unaryCall(Order.method.getItsAccompanyOrderEvaluate, { ...about, loadMore: before.loadMore });
    // Compares by identity: if a refresh has replaced the reviews during the wait, the late page
    // belongs to the old list and is dropped. The same check keeps two overlapping calls from
    // adding one page twice, since the first to finish replaces the object that both started from.
    if (reviews.peek() === before) reviews.value = { ...next, items: [...before.items, ...next.items] };
  }
  /** One can order without them. */
  async function loadReviews() {
    try {
      reviews.value = await unaryCall(Order.method.getItsAccompanyOrderEvaluate, about, { silent: true });
    } catch (error) {
      // The error must end here. If it went on, Promise.all in refresh would reject and a page
      // without reviews would become a page with an error. Reviews fetched earlier stay as they
      // are.
      logWarn('companions', 'what customers say is not known', error);
    }
  }
  // Catches its own errors, so callers may leave the promise unawaited; the result tells whether
  // the skill arrived.
  async function refresh() {
    // Clearing this first turns the error view back into the loading view during a retry.
    failure.value = undefined;
    try {
      // Both requests start at once, but the skill is stored only when the reviews have settled
      // too. If the skill request fails, the catch below runs immediately, and the reviews may
      // still come in afterwards.
      const [answer] = await Promise.all([
        unaryCall(GameAccompany.method.getSkillDetailInfo, { uid, collectionId }, { silent: true }),
        loadReviews(),
      ]);
      found.value = answer;
    } catch (error) {
      failure.value = error;
    }
    return !failure.value;
  }
  // The empty list means once per mount, with the ids the page was opened with.
  useEffect(() => {
    void refresh();
    awaitGreeting(uid, page.scope);
    // Nobody needs an offer for their own skill, so the owner's visit ends the effect here.
    if (isOwn) return;
    // The answer is not used and a failure is only logged, so the page does not depend on this
    // call.
    unaryCall(LimitedTopUp.method.tryCreatePackageForGameAccompany, { gameAccompanyUid: uid }, { silent: true }).catch((error) =>
      logWarn('companions', 'no offer is made', error),
    );
  }, []);

  // After the editor, the companion's skills are fetched anew to see what became of this one. If
  // it is still listed, the page refreshes; if it was deleted, there is nothing left to show and
  // the page closes with true.
  async function edit() {
    // Skills stand in the order of the companion; without this one, the first of the others comes first.
    const nextCollectionId = found.peek()?.skillDetail?.otherSkillIntroduction[0]?.collectionId ?? '';
    // With no other skill, nextCollectionId is an empty string; the editor hands it on when the
    // skill is deleted.
    await openPage('ladderPlayers/skillDetail/editUpdate', { collectionId, nextCollectionId });
    const { skillIntroduction } = await unaryCall(GameAccompany.method.getSkillIntroduction, { uid });
    // The ids are compared rather than the count, because only this skill matters here.
    if (skillIntroduction.some((skill) => skill.collectionId === collectionId)) void refresh();
    else page.close(true);
  }
  const more = () =>
    void showActionSheet(
      [{ label: lookupMessage('my_report'), action: () => void openPage('myReport', { targetId: uid, reportType: 'user' }), danger: true }],
      { label: 'more' },
    );
  // Until the first answer the empty object leaves both names undefined, which selects the loading
  // or error view below.
  const { skillDetail: detail, accompanyLevel } = found.value ?? {};
  return (
    <div class="flex size-full flex-col">
      <ThemedTopBar
        title={lookupMessage('my_home_skill_detail_title')}
        actions={
          <>
            {!isOwn && <FollowButton uid={uid} source="player_skill_detail_page" onlyToFollow />}
            <CompactIconButton label={lookupMessage(isOwn ? 'my_edit' : 'more')} class="size-10" onPress={isOwn ? edit : more}>
              <Picture
                name={isOwn ? 'assets/ladder_players/ico_me_bar_edit_white.webp' : 'assets/ladder_players/ico_me_bar_more_white.webp'}
                class="size-6"
              />
            </CompactIconButton>
          </>
        }
      />
      <PullRefresh onRefresh={refresh} class="min-h-0 flex-1 bg-fill">
        {detail ? (
          <div class="flex flex-col gap-2.5 px-4 pt-2.5 pb-25">
            <Head detail={detail} level={levelMarks[accompanyLevel?.type ?? 0]} />
            <SkillPhotos uid={uid} collectionId={collectionId} />
            {!isOwn && <Reasons uid={uid} />}
            <Impressions uid={uid} />
            <GameCard uid={uid} collectionId={collectionId} />
            <Supporters uid={uid} />
            <OtherSkills detail={detail} />
            <LatestPost uid={uid} />
            {reviews.value && (
              <Reviews
                collectionId={collectionId}
                reviews={reviews.value}
                scores={detail.currentSkillIntroduction?.scoreDetail}
                onMore={loadOlder}
              />
            )}
          </div>
        ) : failure.value ? (
          <NetworkErrorView error={failure.value} onRetry={refresh} class="pt-20" />
        ) : (
          <LoadingView class="pt-20" />
        )}
      </PullRefresh>
      {detail && !isOwn && <BottomBar detail={detail} />}
    </div>
  );
}

/**
 * The page looks level up in levelMarks, using type 0 if the answer has no level; when undefined,
 * no mark is drawn in the corner. Coupon, hours, introduction and voice note are each left out
 * when the data lacks them.
 */
function Head({ detail, level }: { detail: SkillDetail; level: PictureName | undefined }) {
  const { companion, currentSkillIntroduction, introduction } = detail;
  // The skill and, on the next line, the companion have to be present in the detail: rendering
  // throws without them.
  const skill = currentSkillIntroduction!;
  const { uid, nickname, gender, age, country } = companion!;
  const openProfile = () => void openPage('myHome', { uid, name: nickname });
  // Stays undefined without a time tag, and the line with the hours is then left out.
  const hours = detail.timeTag && hoursIn(detail.timeTag);
  // Turns seconds in a bigint into milliseconds: 1700000000n becomes 1700000000000. Without an
  // expiry the result is 0, which lies in the past and so counts as no coupon.
  const until = Number(skill.price?.couponExpireAt ?? 0n) * 1000;
  // Compared only while rendering, so a coupon that runs out on an open page keeps its bar until
  // the next render. The price is explained only if a coupon runs and there is no
  // newCustomerPrice.
  const hasCoupon = until >= Date.now();
  return (
    <section class="relative flex flex-col items-center gap-2 rounded-card bg-surface px-4 py-6 text-center">
      {level && <Picture name={level} class="absolute inset-e-3 top-3 size-15" />}
      <CompanionFace uid={uid} name={nickname} onTap={openProfile}>
        <OnlineAvatar uid={uid} size={96} />
      </CompanionFace>
      <TapGuard class="flex flex-col items-center gap-2" onTap={openProfile}>
        <h1 class="mt-2 flex items-center gap-1.5 font-bold text-xl">
          {country?.flag && <span class="text-base">{country.flag}</span>}
          <PersonName uid={uid} name={nickname} />
        </h1>
        <span class="flex items-center text-ink-quiet text-xs">
          {lookupMessage('ladder_players_detail_profile_entrance')}
          <Picture name="assets/my/ic_arrow_gray_normal_bright.webp" class="size-3" />
        </span>
      </TapGuard>
      <p class="flex items-center gap-1 font-semibold text-ink-quiet text-sm">
        <GenderSign gender={gender} class="size-4" />
        {age > 0 && `${age} · `}
        {skill.skillLocalizedName}
      </p>
      <SkillTags {...skill} class="items-center justify-center gap-1.5" />
      <Rating skill={skill} otherwise={lookupMessage('not_yet')} />
      {promisesWin(skill) && (
        <p class="flex items-center gap-1 font-semibold text-xs">
          <WinMark />
          <WinRank rankId={skill.orderConfig!.tagId} />
        </p>
      )}
      <SkillPriceText price={skill.price} large isExplained={hasCoupon && !skill.price?.newCustomerPrice} />
      {skill.orderConfig?.openBuyN && (
        <p class="text-danger text-xs">{lookupMessage('ladder_order_config_buy_n_send', { n: skill.orderConfig.buyN })}</p>
      )}
      {hasCoupon && <DiscountBar percent={percentOff(skill.price?.discount)} until={until} />}
      <p class="text-ink-quiet text-xs">
        {lookupMessage('ladder_order_served')} {skill.orderDescription?.completeOrder ?? 0}
      </p>
      {hours && (
        <p class="text-ink-quiet text-xs">
          {lookupMessage('ladder_players_center_time')}: {hoursText(hours)}
        </p>
      )}
      {introduction?.text && (
        <p dir="auto" class="w-fit text-sm">
          {introduction.text}
        </p>
      )}
      {introduction?.audio && <VoiceNote address={introduction.audio.url} seconds={introduction.audio.long} />}
    </section>
  );
}

/** What the companion offers besides. */
function OtherSkills({ detail: { companion, otherSkillIntroduction: others } }: { detail: SkillDetail }) {
  // Without this check a companion with a single skill would get a heading over an empty card.
  if (!others.length) return null;
  // A tap opens the other skill with replace, so that it takes the place of this page instead of
  // being stacked on it.
  return (
    <section class="rounded-card bg-surface px-4 py-3">
      <h2 class="flex min-h-9 items-center font-semibold text-base">{lookupMessage('ladder_players_skill_title')}</h2>
      {others.map(({ collectionId, skillLocalizedName, price }) => (
        <TapGuard
          key={collectionId}
          class="flex min-h-11 w-full items-center justify-between gap-3"
          onTap={() => void openPage('ladderPlayers/skillDetail', { uid: companion!.uid, collectionId }, { replace: true })}
        >
          <span class="truncate font-semibold text-sm">{skillLocalizedName}</span>
          <SkillPriceText price={price} />
        </TapGuard>
      ))}
    </section>
  );
}

/**
 * Offers chat and ordering on other people's skills, with a bubble above for a short while when
 * there are coupons. Companion and skill must both be set in the detail, as in Head.
 */
function BottomBar({ detail: { companion, currentSkillIntroduction } }: { detail: SkillDetail }) {
  const { uid, nickname: name } = companion!;
  const { collectionId: id, availableCoupons } = currentSkillIntroduction!;
  // Starts hidden; only the effect below can show the bubble.
  const hasHint = useSignal(false);
  useEffect(() => {
    // The order of the two checks matters: takeTurn is asked only when there are coupons, so a
    // skill without any uses up no turn. The key holds the user's id but not the companion's, so
    // one daily turn covers all companions, and each account on a device has its own.
    if (!availableCoupons.length || !takeTurn({ key: `FreeBubbleShared_${currentUserId.peek()}`, every: DAY_MS })) return undefined;
    hasHint.value = true;
    const timer = setTimeout(() => {
      hasHint.value = false;
    }, HINT_MS);
    // Leaving the page before the 3 seconds are over cancels the timer.
    return () => clearTimeout(timer);
  }, []);
  // Shared by the bubble and the order button, so both open the same order for this skill.
  const order = () => void openPage('orderConfirm', { id, uid, from: 'from_skill_info', from_function: 'playmate_userpage' });
  return (
    <footer class="relative flex gap-4 px-4 pt-3 pb-[max(20px,env(safe-area-inset-bottom))] font-semibold text-base">
      {hasHint.value && (
        <div class="absolute inset-e-4 bottom-full max-w-62.5">
          <BubbleBox class="bg-gift text-on-gold">
            <TapGuard class="flex w-full flex-col text-start font-semibold text-2xs" onTap={order}>
              <span class="flex items-center gap-1 opacity-75">
                <AvatarImage uid={uid} size={16} />
                <bdi class="truncate">{name}</bdi>:
              </span>
              <span class="line-clamp-2">{lookupMessage('ladder_first_order_free')}</span>
            </TapGuard>
          </BubbleBox>
        </div>
      )}
      <TapGuard
        class="flex min-h-12 items-center gap-2 px-4"
        onTap={() => void toChatByUid(uid, { name, from_function: 'GAME_ACCOMPANY', scene: 'playerSkillDetailPage' })}
      >
        <Picture name="assets/ladder_players/tab_message.webp" class="size-6" />
        {lookupMessage('ladder_players_chat')}
      </TapGuard>
      <TapGuard class="flex min-h-12 flex-1 items-center justify-center gap-2 rounded-full bg-gradient-warm text-white" onTap={order}>
        <Picture name="assets/ladder_players/im_game.webp" class="size-6" />
        {lookupMessage('ladder_players_order')}
      </TapGuard>
    </footer>
  );
}
