/*
 * Shows a sheet with one tab for each teammate and, below it, phrases that can be picked for them.
 * The choice lives in the signal each teammate carries, so the tab's badge and the phrase buttons
 * follow the same list, and it outlasts the page that changed it. Nothing is sent from here: a
 * press only rewrites that signal, and closing the sheet just completes the promise. Which phrases
 * are on view is the page's own state, drawn at random and replaced on request.
 */
import { useState } from 'preact/hooks';
import type { Phrase } from '#features/people/phrases';
import { lookupMessage } from '#l10n';
import { showLocalizedToast, showSheet } from '#ui/overlay';
import { BadgeTabPageView } from '#ui/pages/BadgeTabPageView';
import { createTabController, panelId, type TabController, tabId } from '#ui/pages/tabs';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { MOST_PHRASES, type Teammate } from './praise';

/**
 * How many phrases a page shows at once, the chosen ones included.
 */
const SHOWN = 8;

/** Lets the person pick what to say of each teammate. Completes when the sheet is closed. */
export const openPraiseSheet = (teammates: readonly Teammate[], phrases: readonly Phrase[]): Promise<void> =>
  showSheet((sheet) => <PraiseSheet teammates={teammates} phrases={phrases} close={() => sheet.close()} />, {
    label: 'on_mic_comment_dialog_title',
    name: 'commentDialogRouteName',
    inRoom: true,
    bare: true,
  });

interface PraiseSheetProps {
  teammates: readonly Teammate[];
  phrases: readonly Phrase[];
  close: () => void;
}

function PraiseSheet({ teammates, phrases, close }: PraiseSheetProps) {
  // Made in the initialiser so that the sheet keeps one controller for as long as it is open. A
  // new one at each drawing would lose the current tab, and the ids that link tabs and panels are
  // made from it.
  const [tabs] = useState(() => createTabController());
  return (
    <div class="relative flex flex-col overflow-hidden rounded-t-sheet bg-linear-to-b from-[#2F6BD8] to-panel pb-[env(safe-area-inset-bottom)]">
      <Picture
        name="assets/channel/bg_comment.webp"
        fit="cover"
        class="mask-b-from-20% absolute inset-x-0 top-0 h-42.5 w-full mix-blend-soft-light"
      />
      <div class="relative flex min-h-14 items-center justify-center px-14 pt-4 text-white">
        <CompactIconButton label={lookupMessage('close')} class="absolute! inset-s-4" onPress={close}>
          <Picture name="assets/channel/ic_arrows_unfold.webp" class="size-6" />
        </CompactIconButton>
        <h2 class="text-center font-bold text-base">{lookupMessage('on_mic_comment_dialog_title')}</h2>
      </div>
      <div role="tablist" class="scrollbar-none relative flex shrink-0 overflow-x-auto px-4 pt-4">
        {teammates.map((teammate, index) => (
          <TeammateTab key={teammate.user.uid} teammate={teammate} tabs={tabs} index={index} />
        ))}
      </div>
      <BadgeTabPageView
        controller={tabs}
        class="relative h-62.5 flex-none!"
        pages={teammates.map((teammate) => () => <Phrases teammate={teammate} phrases={phrases} />)}
      />
    </div>
  );
}

function TeammateTab({ teammate, tabs, index }: { teammate: Teammate; tabs: TabController; index: number }) {
  // isPraised is a plain value while chosen is a signal, so only a change of the choice redraws
  // this tab by itself.
  const { user, isPraised, chosen } = teammate;
  const isCurrent = tabs.index.value === index;
  // With nothing chosen there is no badge, even for somebody already praised. Otherwise it shows
  // the number of phrases, or the word for done once the praise has been given.
  const count = chosen.value.length;
  return (
    <button
      type="button"
      role="tab"
      id={tabId(tabs, index)}
      aria-selected={isCurrent}
      aria-controls={panelId(tabs, index)}
      class={`pressable flex w-19 shrink-0 flex-col items-center gap-2 text-white ${isCurrent ? '' : 'opacity-50'}`}
      onClick={() => tabs.select(index)}
    >
      <span class="relative pb-0.5">
        <AvatarImage uid={user.uid} size={64} class="rounded-full border border-white" />
        {count > 0 && (
          <span class="absolute inset-x-0 bottom-0 mx-auto flex min-h-6 w-fit items-center gap-1 rounded-full bg-deep px-2 font-semibold text-xs">
            <Picture name="assets/channel/ic_comment_done.webp" class="size-4" />
            {isPraised ? lookupMessage('comment_dialog_done') : count}
          </span>
        )}
      </span>
      <span dir="auto" class="line-clamp-2 w-full break-words px-1 text-center font-semibold text-xs">
        {user.nickname}
      </span>
    </button>
  );
}

/** Those that are chosen, and others by chance. */
function draw(phrases: readonly Phrase[], chosen: readonly string[]): Phrase[] {
  // Each phrase gets its random number once, before sorting. Drawing new numbers inside the
  // comparison would make it contradict itself and skew the order.
  const others = phrases.filter(({ id }) => !chosen.includes(id)).map((phrase) => ({ phrase, place: Math.random() }));
  const shuffled = others.sort((one, other) => one.place - other.place).map(({ phrase }) => phrase);
  // The chosen come first, in the order of the full list and not of the presses, so a refresh
  // doesn't push them out of view. With 20 phrases and 2 chosen, 6 others fill up the 8; a shorter
  // list is shown whole.
  return [...phrases.filter(({ id }) => chosen.includes(id)), ...shuffled].slice(0, SHOWN);
}

function Phrases({ teammate: { isPraised, chosen }, phrases }: { teammate: Teammate; phrases: readonly Phrase[] }) {
  // Drawn once for the page and then only by the refresh button. Taking the choice with peek
  // matters little for drawing, but the point is the state: pressing a phrase leaves the others
  // where they are.
  const [shown, setShown] = useState(() => draw(phrases, chosen.peek()));
  const isFull = chosen.value.length >= MOST_PHRASES;

  // The order of the cases matters. Praise already given can't be altered at all, not even taken
  // back. Removing comes before the test for the limit, or a person with a full choice could never
  // swap a phrase. Each change makes a new array, since a signal doesn't notice one that is
  // altered in place.
  function toggle(id: string) {
    if (isPraised) showLocalizedToast('comment_toast_content');
    else if (chosen.peek().includes(id)) chosen.value = chosen.peek().filter((one) => one !== id);
    else if (isFull) showLocalizedToast('on_mic_comment_comment_toast');
    else chosen.value = [...chosen.peek(), id];
  }

  return (
    <div class="mx-6 my-4 rounded-card bg-fill p-4 text-ink">
      <div class="flex items-center justify-between gap-3 text-sm">
        {lookupMessage('on_mic_comment_dialog_content')}
        <button
          type="button"
          class="pressable touch-target flex shrink-0 items-center gap-1 text-ink-quiet"
          onClick={() => setShown(draw(phrases, chosen.peek()))}
        >
          <Picture name="assets/channel/ic_refresh.webp" class="size-4" />
          {lookupMessage('comment_dialog_refresh')}
        </button>
      </div>
      <div class="mt-3 flex flex-wrap gap-2">
        {shown.map(({ id, text }) => {
          const isChosen = chosen.value.includes(id);
          // Only makes the button look faint. It can still be pressed, and toggle then explains
          // with a toast why nothing changes.
          const isClosed = !isChosen && (isPraised || isFull);
          return (
            <button
              key={id}
              type="button"
              aria-pressed={isChosen}
              class={`pressable flex min-h-8 items-center gap-1 rounded-full border px-3 font-semibold text-xs ${isChosen ? 'border-accent bg-accent text-on-accent' : 'border-ink/15'} ${isClosed ? 'text-ink-faint' : ''}`}
              onClick={() => toggle(id)}
            >
              {text}
              <Picture name={isChosen ? 'assets/channel/ic_liked.webp' : 'assets/channel/ic_like.webp'} class="size-4" />
            </button>
          );
        })}
      </div>
    </div>
  );
}
