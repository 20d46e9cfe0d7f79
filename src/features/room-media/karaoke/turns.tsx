/*
 * Puts a karaoke room's calls, requests and results before the person as dialogs, banners and
 * toasts. watchTurns is the entry: it ties two watchers and a listener for karaoke events to the
 * room, and from there the dialogs are asked for through showInTurn, so that they come one after
 * another. Dialogs with a countdown get a fixed end time from their opener and count down to it,
 * so a new render doesn't lengthen them. The call to the stage differs from the rest, because its
 * end time is set when the call comes and not when the dialog opens.
 */
import { computed, useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { isSameDay } from '#core/clock';
import { openPages, popUntilRoute, routeStackContains } from '#core/pages';
import { watch } from '#core/scope';
import { currentUserId } from '#core/session';
import { preferenceStore } from '#core/store/settings';
import type { Room } from '#features/room/room';
import { lookupMessage } from '#l10n';
import { askPermission } from '#platform/permissions';
import type { KtvEvent_SingingSummary } from '#proto/channel/ktv_pb';
import { showAppDialog, showInTurn, showLocalizedToast, showRequestError, showTwoButtonDialog } from '#ui/overlay';
import { showNotice } from '#ui/overlay/banner';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { ImageCheckToggle } from '#ui/press/ImageCheckToggle';
import { BannerCard } from '#ui/tell/BannerCard';
import { useSecondsLeft } from '#ui/tell/secondsLeft';
import { watchFirstSong, welcomeToKaraoke } from './guide';
import { openSongSheet } from './SongSheet';

/**
 * Serves two countdowns that begin at different moments: for a call it runs from the call itself,
 * so waiting behind another dialog uses it up, and for leaving the stage it runs from the opening
 * of the dialog.
 */
const CALL_MS = 10_000;
const SUMMARY_MS = 6_000;

/**
 * Looks through the whole stack of pages, so a room covered by another page still counts. The
 * summaries need more than this: they ask for the room to be the page on top.
 */
const isInView = () => routeStackContains('channel_live');
/**
 * The user's id is part of the key, so two accounts on one device keep separate choices.
 */
const keyOf = (name: string) => `${name}${currentUserId.peek()}`;

/** It is the person's turn: they begin, or let others sing. */
async function callToStage(room: Room, until: number): Promise<void> {
  popUntilRoute('channel_live'); // whatever lies over the stage makes way
  await showAppDialog((dialog) => <Call room={room} until={until} close={() => dialog.closeWhenOnTop()} />, {
    name: 'MusicKtvUpComingDialog',
    label: lookupMessage('channel_ktv_up_coming_title'),
    dismissible: false,
  });
}

/**
 * Ends in several ways: the person begins, declines or refuses the microphone, the turn goes away,
 * or the time runs out. The last two have no button, so they are found through isOver.
 */
function Call({ room: { karaoke }, until, close }: { room: Room; until: number; close: () => void }) {
  const left = useSecondsLeft(until);
  const turn = karaoke.turn.value;
  /** The song is on its way: a slow one must not be declined when the time runs out meanwhile. */
  const isBeginning = useSignal(false);
  // Time alone doesn't end a call whose song is being fetched. Suppose the download takes 12 of
  // the 10 seconds: the dialog stays while isBeginning is true. If the download then fails,
  // isBeginning turns false with no time left, isOver becomes true, and the effect below declines
  // the turn.
  const isOver = !turn || !karaoke.isCalled.value || (left <= 0 && !isBeginning.value);
  useEffect(() => {
    // When the turn has passed to somebody else, isCalled is already false, and the dialog closes
    // without a request. A turn that is still open must be given back first.
    if (!isOver) return;
    // Else a song that the app has lost would go on in silence to its end.
    if (karaoke.isCalled.peek()) karaoke.decline().catch(() => {});
    close();
  }, [isOver]);

  async function start() {
    // Asked before isBeginning is set, so the countdown still holds while the person thinks about
    // the permission.
    if ((await askPermission('microphone')) !== 'granted') {
      showLocalizedToast('channel_hold_mic_failing_without_audio_permission');
      return close();
    }
    isBeginning.value = true;
    // begin answers false, after a toast of its own, when the song can't be fetched. The dialog
    // then stays open, and the button can be pressed again.
    if (await karaoke.begin().catch(showRequestError)) return close();
    isBeginning.value = false; // what has failed can be tried again while there is time
  }

  return (
    <div class="mx-10 flex flex-col gap-5 rounded-sheet bg-surface px-6 py-7 text-center">
      <h2 class="font-semibold text-base">{lookupMessage('channel_ktv_up_coming_title')}</h2>
      {turn && (
        <p dir="auto" class="truncate font-semibold text-accent">
          [{turn.title} - {turn.artist}]
        </p>
      )}
      <p class="text-ink-quiet text-sm">{lookupMessage('channel_ktv_up_coming_content')}</p>
      <div class="flex gap-4 *:flex-1">
        <CapsuleButton
          look="quiet"
          class="px-2!"
          onPress={async () => {
            // The dialog closes even when the request fails; the error is shown by itself.
            await karaoke.decline().catch(showRequestError);
            close();
          }}
        >
          {lookupMessage('channel_ktv_up_coming_cancel')}
        </CapsuleButton>
        <CapsuleButton class="px-2!" onPress={start}>
          {lookupMessage('channel_ktv_up_coming_yes')} ({lookupMessage('share_dialog_button_cd', { cd: left })})
        </CapsuleButton>
      </div>
    </div>
  );
}

/** Somebody else will sing: whoever sits on the stage can leave it now, or is taken off it. */
async function askToLeave(room: Room): Promise<void> {
  // Without the room's page in the stack there is no place for the dialog, so a toast has to do.
  if (!isInView()) return showLocalizedToast('channel_ktv_off_mic_content');
  const until = Date.now() + CALL_MS;
  await showAppDialog((dialog) => <Leave room={room} until={until} close={() => dialog.closeWhenOnTop()} />, {
    name: 'MusicKtvOffMicDialog',
    label: lookupMessage('channel_ktv_off_mic_title'),
    dismissible: false,
  });
}

function Leave({ room, until, close }: { room: Room; until: number; close: () => void }) {
  // Time running out merely closes this dialog and sends no request to leave. Call passes no such
  // callback, because there the end of the time must wait for a song on its way.
  const left = useSecondsLeft(until, close);
  // Follows the seat itself and not the button, so the dialog also goes when the person loses the
  // seat in some other way.
  const hasLeft = !room.seats.mine.value;
  useEffect(() => {
    if (hasLeft) close();
  }, [hasLeft]);
  return (
    <div class="mx-10 flex flex-col gap-5 rounded-sheet bg-surface px-6 py-7 text-center">
      <h2 class="font-semibold text-base">{lookupMessage('channel_ktv_off_mic_title')}</h2>
      <p class="text-ink-quiet text-sm">{lookupMessage('channel_ktv_off_mic_content')}</p>
      <CapsuleButton
        onPress={async () => {
          await room.seats.leave().catch(showRequestError);
          close();
        }}
      >
        {lookupMessage('channel_ktv_off_mic_yes')} ({lookupMessage('share_dialog_button_cd', { cd: left })})
      </CapsuleButton>
    </div>
  );
}

/**
 * Under this key lies the moment in milliseconds at which the box was ticked, or 0 when it was
 * unticked.
 */
const HIDDEN_TODAY = 'sing_summary_check_status';

/**
 * Without a stored moment the 0 stands for a day in 1970, which is not today. A tick at 23:50
 * therefore hides the summaries for ten minutes, until the day changes.
 */
const isHiddenToday = () => isSameDay(preferenceStore.get(keyOf(HIDDEN_TODAY), 0));

/** What the person has got for their song. Whoever wants to read it no more has peace until tomorrow. */
async function showSummary(summary: KtvEvent_SingingSummary): Promise<void> {
  // Counted from the opening, so a summary that had to wait its turn is still shown for its full
  // six seconds.
  const until = Date.now() + SUMMARY_MS;
  await showAppDialog((dialog) => <Summary summary={summary} until={until} close={() => dialog.closeWhenOnTop()} />, {
    name: 'MusicKtvSingSummaryDialog',
    label: summary.userNickname,
    dimmed: false,
  });
}

function Summary({ summary, until, close }: { summary: KtvEvent_SingingSummary; until: number; close: () => void }) {
  const { uid, userNickname, songName, songAuthor, giftScore, likeScore } = summary;
  const left = useSecondsLeft(until, close);
  // Begins unticked without a look at the store: watchTurns has checked isHiddenToday before
  // asking for this dialog.
  const isHidden = useSignal(false);
  const score = (picture: 'assets/channel/ic_img_gift.webp' | 'assets/channel/ic_btn_like.webp', points: number) => (
    <span class="flex items-center justify-between rounded-card-small bg-fill px-4 py-2.5">
      <Picture name={picture} class="size-7" />
      <b class="text-lg tabular-nums">{points}</b>
    </span>
  );
  return (
    <div class="relative mx-10 mt-10 flex min-w-64 flex-col gap-3 rounded-sheet bg-surface px-6 pt-14 pb-5 text-center shadow-float">
      <AvatarImage
        uid={uid}
        size={80}
        class="-top-10 -translate-x-1/2 absolute start-1/2 rounded-full border-4 border-surface rtl:translate-x-1/2"
      />
      <h2 dir="auto" class="line-clamp-2 font-semibold text-base">
        {userNickname}
      </h2>
      <p dir="auto" class="line-clamp-2 text-ink-quiet text-sm">
        ♪ {songAuthor} - {songName}
      </p>
      {score('assets/channel/ic_img_gift.webp', giftScore)}
      {score('assets/channel/ic_btn_like.webp', likeScore)}
      <ImageCheckToggle
        value={isHidden.value}
        onChange={(hidden) => {
          isHidden.value = hidden;
          // Stored at the tick and not at closing, so the choice holds even if the countdown
          // closes the dialog. Unticking writes 0 and takes it back.
          preferenceStore.set(keyOf(HIDDEN_TODAY), hidden ? Date.now() : 0);
        }}
      >
        {lookupMessage('channel_ktv_summary_no_show')}
      </ImageCheckToggle>
      <CapsuleButton onPress={close}>
        {lookupMessage('channel_ktv_dialog_ok_text')} ({lookupMessage('share_dialog_button_cd', { cd: left })})
      </CapsuleButton>
    </div>
  );
}

/** What somebody else has got for theirs is told in passing, and not at all when it was nothing. */
const OthersSummary = ({ summary, close }: { summary: KtvEvent_SingingSummary; close: () => void }) => (
  <BannerCard onOpen={close} onDismiss={close}>
    <AvatarImage uid={summary.uid} size={40} />
    <span class="flex min-w-0 flex-1 flex-col gap-1">
      <bdi class="truncate font-semibold text-sm">{summary.userNickname}</bdi>
      <bdi class="truncate text-ink-quiet text-xs">♪ {summary.songName}</bdi>
    </span>
    <Picture name="assets/channel/ic_img_gift.webp" class="size-5" />
    <b class="text-sm tabular-nums">{summary.giftScore}</b>
    <Picture name="assets/channel/ic_btn_like.webp" class="size-5" />
    <b class="text-sm tabular-nums">{summary.likeScore}</b>
  </BannerCard>
);

/**
 * The receiving end of an invitation to sing. A refusal sends nothing back; consent opens the
 * sheet of songs.
 */
async function invite(room: Room): Promise<void> {
  const isWanted = await showTwoButtonDialog({
    title: lookupMessage('channel_ktv_select_song_title'),
    message: lookupMessage('channel_ktv_select_song_content'),
    confirmLabel: lookupMessage('channel_ktv_select_song_yes'),
    cancelLabel: lookupMessage('channel_ktv_select_song_no'),
  });
  if (isWanted) await openSongSheet(room, 1);
}

/** Tells the person what the stage wants of them. */
export function watchTurns(room: Room): void {
  // Not awaited, so that the watchers below are in place while the welcome may still be going on.
  void welcomeToKaraoke(room);
  watchFirstSong(room);
  // An id that a message leaves unset arrives as 0, and must not match a person whose own id is
  // not known yet.
  const isMe = (uid: bigint) => uid > 0n && uid === currentUserId.peek();
  // As a computed value it wakes the watcher below when the answer flips, not at each page opened
  // over the room.
  const isShown = computed(isInView);
  let until = 0;
  // Kept apart from the next watcher, and ahead of it, because that one also runs when the person
  // changes pages. Set there, the deadline would start anew at each return. So someone called at
  // second 0 who comes back at second 7 has 3 seconds left, and someone back at second 12 gets no
  // dialog.
  watch(room.scope, () => {
    if (room.karaoke.isCalled.value) until = Date.now() + CALL_MS;
  });
  // Who looks at another page hears of it as well, and can still be back in time.
  watch(room.scope, () => {
    if (!room.karaoke.isCalled.value || Date.now() > until) return;
    // The call is checked again when its turn among the dialogs comes, since the singer may have
    // changed by then. If the call still stands but its time is over, Call opens with nothing left
    // and declines at once.
    if (isShown.value) void showInTurn(() => callToStage(room, until), { kind: 'request', when: () => room.karaoke.isCalled.peek() });
    else showLocalizedToast('channel_ktv_up_coming_title');
  });
  room.on('ktvEvent', ({ event }) => {
    if (event.case === 'offMic' && isMe(event.value.uid)) void showInTurn(() => askToLeave(room), { kind: 'request' });
    if (event.case === 'invite' && isMe(event.value.targetUid)) void showInTurn(() => invite(room), { kind: 'request' });
    // Stands before the split between one's own and others' summaries, so the tick in the dialog
    // silences the banners as well.
    if (event.case !== 'singingSummary' || isHiddenToday()) return;
    const summary = event.value;
    // Asked later than the event, when there is room to show something: by then the person may
    // have left the room or opened another page over it.
    const when = () => !room.scope.ended && openPages.peek().at(-1)?.name === 'channel_live';
    // One's own summary comes even with 0 points. For others a single like is enough for a banner,
    // while 0 and 0 brings none.
    if (isMe(summary.uid)) void showInTurn(() => showSummary(summary), { kind: 'news', when });
    else if (summary.giftScore || summary.likeScore)
      void showNotice((close) => <OthersSummary key={`${summary.uid}`} summary={summary} close={close} />, { about: room.scope, when });
  });
}
