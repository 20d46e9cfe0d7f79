/*
 * Takes two screenshots, has them read and leads on by how that went and where the person came
 * from. Each `StepBox` puts a picture into its slot of the check, and the button is enabled once
 * the check says that it is ready. New people, whose source is `register`, are first asked whether
 * they play, and may go on while the reading still runs. `evaluate` therefore has to look, after
 * each wait that matters, at whether the session has ended or the person has left.
 */
import { useSignal } from '@preact/signals';
import { useEffect, useMemo, useRef, useState } from 'preact/hooks';
import { openPage, type PageProps } from '#core/pages';
import { sessionScope } from '#core/session';
import { leadToPlayers } from '#features/account/register/leadToPlayers';
import { unfinishedSections } from '#features/account/tags/validity';
import { openGame } from '#features/people/openGame';
import { RANKED_GAME } from '#features/people/rankedGame';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { pickMedia } from '#ui/media/pickMedia';
import { showInTurn } from '#ui/overlay';
import { ThemedTopBar, TopBarAction } from '#ui/pages/ThemedTopBar';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { editCardOf } from '../gameCards/editGameCard';
import { offerTasksForPlayers } from './offerTasks';
import { createStrengthCheck, isEvaluating, myGameCard, type Slot } from './strengthCheck';
import { suggestUpload } from './suggestUpload';

interface Step {
  title: PlainMessageKey;
  caption: PlainMessageKey;
  example: PictureName;
  note?: PlainMessageKey;
}

/**
 * Matched by position with the slots of the check: the first step fills the first slot, the second
 * the statistics slot that `evaluate` looks at. Reordering one without the other would put
 * pictures into the wrong slot.
 */
const steps: readonly Step[] = [
  { title: 'game_orc_profile_1', caption: 'game_orc_upload_tips_top', example: 'assets/my/game_orc_step1.webp' },
  {
    title: 'game_orc_statistics_2',
    caption: 'game_orc_upload_tips_bottom',
    example: 'assets/my/game_orc_step2.webp',
    note: 'game_orc_verified_rank_tips',
  },
];

/** How long a new person waits for their pictures before they are offered to go on without them. */
const PATIENCE_MS = 5000;

/** Shows which two screenshots of the game prove how strong somebody is, and has them read. New people can skip it. */
export default function StrengthGuidePage({ parameters: { source = 'UNDEFINED' }, page }: PageProps<'gameORCGuide'>) {
  // The initializer runs for the first render alone. Calling it in each render would make a new
  // check and lose the pictures that were picked.
  const [check] = useState(() => createStrengthCheck(source));
  const isNewPerson = source === 'register';
  // A ref, as nothing drawn depends on it and an `evaluate` that is still waiting must see the
  // newest value.
  const hasLeft = useRef(false);
  // New people can't simply go back; they leave by answering, skipping or finishing, each of which
  // sets `hasLeft`. Others are held only while a reading runs. The function is asked at the moment
  // of leaving, so it peeks at the signal instead of subscribing the page to it.
  page.mayLeave = () => hasLeft.current || !(isNewPerson || isEvaluating.peek());

  const isAsked = useSignal(isNewPerson);

  function askWhatTheyPlay(other_games = false) {
    // Must come before the page is replaced, or `mayLeave` would still hold a new person here. It
    // also tells a running `evaluate` not to lead them elsewhere.
    hasLeft.current = true;
    void openPage('login/registerGameTag', { other_games }, { replace: true });
  }

  async function evaluate() {
    // Taken before the wait, so that the check below concerns the person who started the reading
    // and not somebody who has signed in since.
    const session = sessionScope();
    const isKnown = await check.run();
    if (session.ended) return;
    const [, statistics] = check.slots;
    if (hasLeft.current) {
      // They have gone on meanwhile, and hear of it when they have their hands free.
      if (!isKnown && statistics.error.peek()) void showInTurn(() => suggestUpload('UNDEFINED'), { kind: 'news' });
    } else if (!isKnown) {
      // Read from left to right: without an error on the statistics the person stays here, where
      // the slots show what is wrong. With one, `suggestUpload` asks; a yes also keeps them here,
      // and only a new person who declines goes on to choosing games.
      if (statistics.error.peek() && !(await suggestUpload(source)) && isNewPerson) askWhatTheyPlay();
    } else if (isNewPerson) {
      // Set first for the same reason as in `askWhatTheyPlay`: the way on leads out of a page that
      // new people can't leave otherwise.
      hasLeft.current = true;
      await leadToPlayers(page.scope, RANKED_GAME);
    } else {
      // Those who come from the ladder skip the page with the result. For the others it is opened
      // before this one closes. The card is completed next, and the tasks are offered only after
      // that, so the two don't compete for attention.
      if (source !== 'ladder') await openPage('gameORCPower', { source });
      page.close(true);
      await completeCard();
      void offerTasksForPlayers();
    }
  }

  const goOn = () => {
    isAsked.value = false;
  };
  // Stands below all hooks of the page, since these have to run in the same order at every render.
  // A yes clears the signal and the guide appears in place of the question.
  if (isAsked.value) return <Question onYes={goOn} onNo={() => askWhatTheyPlay(true)} />;
  return (
    <div class="relative flex size-full flex-col bg-surface">
      <ThemedTopBar
        title={lookupMessage('feedback_mobile_legends')}
        {...(isNewPerson && {
          leading: null,
          actions: <TopBarAction onPress={() => askWhatTheyPlay()}>{lookupMessage('login_skip')}</TopBarAction>,
        })}
      />
      <div class="flex min-h-0 flex-1 flex-col gap-4 overflow-y-auto px-4 pt-2 pb-4">
        {isNewPerson ? <Welcome /> : <Explanation />}
        {steps.map((step, place) => (
          <StepBox key={step.title} place={place + 1} step={step} slot={check.slots[place]!} onPick={check.choose} />
        ))}
      </div>
      <div class="px-4 pt-2 pb-[max(1rem,env(safe-area-inset-bottom))]">
        <CapsuleButton wide look="dark" disabled={!check.isReady.value} onPress={evaluate}>
          {lookupMessage('game_orc_guide_identify_btn')}
        </CapsuleButton>
      </div>
      {isEvaluating.value && <Wait onLeave={isNewPerson ? () => askWhatTheyPlay() : undefined} />}
    </div>
  );
}

/** Most new people come for something else, and need only say so. */
const Question = ({ onYes, onNo }: { onYes: () => void; onNo: () => void }) => (
  <div class="flex size-full flex-col bg-surface">
    <ThemedTopBar title={lookupMessage('feedback_mobile_legends')} leading={null} />
    <div class="m-auto flex flex-col items-center gap-4 px-8 text-center">
      <Picture name="assets/tag/mobile_legends.webp" class="size-24 rounded-card" />
      <h2 class="font-bold text-2xl">{lookupMessage('register_plays_question')}</h2>
      <p class="text-ink-quiet text-sm">{lookupMessage('game_orc_register_title')}</p>
    </div>
    <div class="flex flex-col gap-3 px-7.5 pt-2 pb-[calc(env(safe-area-inset-bottom)+24px)]">
      <CapsuleButton wide look="outline" onPress={onYes}>
        {lookupMessage('register_plays_yes')}
      </CapsuleButton>
      <CapsuleButton wide look="dark" onPress={onNo}>
        {lookupMessage('register_plays_no')}
      </CapsuleButton>
    </div>
  </div>
);

/** A card that was made by the screenshots alone lacks what they can't tell. */
async function completeCard() {
  // Nothing is opened if there is no card or if no section of it is unfinished.
  const card = myGameCard.peek();
  if (card && unfinishedSections(card).length) await editCardOf(RANKED_GAME);
}

const LaunchGame = () => (
  <CapsuleButton size="small" look="dark" onPress={() => openGame(RANKED_GAME)}>
    {lookupMessage('game_orc_guide_open_MLBB')}
  </CapsuleButton>
);

/**
 * For those who aren't new; `Welcome` takes its place during registration.
 */
const Explanation = () => (
  <header class="flex flex-col gap-2 border-divider border-b pb-3">
    <div class="flex items-center gap-1">
      <Picture name="assets/my/orc_ic_power.webp" class="size-6" />
      <h2 class="min-w-0 flex-1 font-semibold text-base">{lookupMessage('game_orc_guide_title')}</h2>
      <LaunchGame />
    </div>
    <p class="text-xs">
      {lookupMessage('game_orc_guide_upload_btn_v2')} <b class="font-semibold text-gold">{lookupMessage('game_orc_tips_highlight')}</b>{' '}
      {lookupMessage('game_orc_to_end')}
    </p>
  </header>
);

const Welcome = () => (
  <header class="flex items-center gap-3 border-divider border-b pb-3">
    <Picture name="assets/tag/mobile_legends.webp" class="size-18 shrink-0 rounded-card" />
    <div class="flex min-w-0 flex-1 flex-col items-start gap-2">
      <h2 class="font-semibold text-sm">{lookupMessage('game_orc_register_title')}</h2>
      <LaunchGame />
    </div>
  </header>
);

/** Covers the page while the service reads. Whoever may go on without it is offered to after a while. */
function Wait({ onLeave }: { onLeave: (() => void) | undefined }) {
  // This component exists only while a reading runs, so every reading starts again at false with
  // its own 5000 ms. The button also needs `onLeave`, which people who aren't new don't get,
  // however long it takes.
  const isLong = useSignal(false);
  useEffect(() => {
    const timer = setTimeout(() => {
      isLong.value = true;
    }, PATIENCE_MS);
    // A reading that ends after, say, 2000 ms removes the component, and the timer must go with
    // it.
    return () => clearTimeout(timer);
  }, []);
  return (
    <div
      role="status"
      class="absolute inset-0 z-10 grid select-none place-content-center justify-items-center gap-2 bg-black/80 text-base text-white/80"
    >
      {isLong.value && onLeave && (
        <CompactIconButton
          label={lookupMessage('close')}
          class="absolute! inset-e-4 top-[calc(env(safe-area-inset-top)+10px)]"
          onPress={onLeave}
        >
          <Picture name="assets/channel/btn_28_wheel_close.webp" class="size-7" />
        </CompactIconButton>
      )}
      <Picture name="assets/lottie/identifing/data.json" class="h-44 max-w-full rounded-card" />
      {lookupMessage('game_orc_identifying')}
    </div>
  );
}

/**
 * `place` counts from 1 and serves the heading; the slot was already picked by the index from 0.
 */
interface StepBoxProps {
  place: number;
  step: Step;
  slot: Slot;
  onPick: (slot: Slot, picture: File) => void;
}

function StepBox({ place, step: { title, caption, example, note }, slot, onPick }: StepBoxProps) {
  const picture = slot.picture.value;
  // One address for each picture. Without the memo every render, such as the one that shows an
  // error, would create another. With no picture there is no address, and the example is drawn
  // instead.
  const address = useMemo(() => picture && URL.createObjectURL(picture), [picture]);
  // The cleanup holds the address of its own render, so it frees the old one when the picture is
  // replaced and the last one when the box goes away. Otherwise the browser would keep the files
  // in memory as long as the document lives.
  useEffect(() => () => URL.revokeObjectURL(address ?? ''), [address]);
  async function pick() {
    // Whoever closes the picker without a choice gives nothing or an empty list; both leave the
    // earlier picture in place.
    const [picked] = (await pickMedia({ max: 1 })) ?? [];
    if (picked) onPick(slot, picked);
  }
  return (
    <section class="flex flex-col gap-2">
      <h3 class="font-semibold text-sm">{`${place}. ${lookupMessage(title)}`}</h3>
      {note && <p class="text-ink-quiet text-xs">{lookupMessage(note)}</p>}
      <button
        type="button"
        aria-label={lookupMessage(caption)}
        class={`pressable relative h-39.5 overflow-hidden rounded-card bg-fill ${slot.error.value ? 'outline-2 outline-danger' : ''}`}
        onClick={() => void pick()}
      >
        {address ? (
          <img src={address} alt="" class="size-full object-contain" />
        ) : (
          <>
            <Picture name={example} fit="cover" class="size-full opacity-40" />
            <span class="absolute inset-0 grid place-content-center">
              <span class="flex items-center gap-1.5 rounded-full bg-surface px-3 py-1.5 font-semibold text-sm">
                <Picture name="assets/my/game_orc_add.webp" class="size-6" />
                {lookupMessage(caption)}
              </span>
            </span>
          </>
        )}
      </button>
      {slot.error.value && (
        <p role="alert" class="text-danger text-xs">
          {slot.error.value}
        </p>
      )}
    </section>
  );
}
