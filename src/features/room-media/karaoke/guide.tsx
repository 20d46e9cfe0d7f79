/*
 * Teaches karaoke in two places: a dialog on entering the room, and two popups when somebody else
 * sings. Both are handed to `showInTurn` with a key that limits them to one showing, and a `when`
 * that says whether they still fit. Watchers bound to the room's scope follow the karaoke signals.
 * The dialog itself goes through two pages, first the steps, then the tips.
 */
import { useSignal } from '@preact/signals';
import { topPage } from '#core/pages';
import { watch } from '#core/scope';
import { isDue, noteShown } from '#core/store/howOften';
import type { Room } from '#features/room/room';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { showAppDialog, showInTurn } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { showAnchoredPopup } from '#ui/tell/anchoredPopup';

/**
 * `as const` keeps the message keys as literal types, where a plain array would widen them to
 * strings.
 */
const steps = [
  ['channel_ktv_guide_desc_1', 'assets/channel/img_welcome_01.webp'],
  ['channel_ktv_guide_desc_2', 'assets/channel/img_welcome_02.webp'],
  ['channel_ktv_guide_desc_3', 'assets/channel/img_welcome_03.webp'],
] as const;

/**
 * Shared by the watcher and the dialog below. Both must use the same key, or singing would not
 * mark the guide as seen.
 */
const onceOnDevice = { key: 'channel_ktv_mode_guide', inAll: 1, ofDevice: true };

/** Tells whoever is in a karaoke room for the first time how to sing there. */
export function welcomeToKaraoke({ scope, karaoke }: Room): Promise<void> {
  // Whoever has found the way to the stage alone needs no guide any more.
  watch(scope, () => {
    // Checks `isDue` first, so that it is noted once and not again with every later song.
    if (karaoke.isMine.value && isDue(onceOnDevice)) noteShown(onceOnDevice);
  });
  // The returned promise is the one from `showInTurn`, so callers can wait for it.
  return showInTurn(
    () =>
      showAppDialog((dialog) => <Guide close={() => dialog.close()} />, {
        name: 'KTVModeEntranceGuide',
        label: lookupMessage('channel_ktv_guide_title'),
        dismissible: false,
      }),
    {
      ...onceOnDevice,
      as: 'karaoke',
      // The guide may have to wait for its turn, and by then the person can have left, karaoke can
      // be off or another page can be on top.
      when: () => !scope.ended && karaoke.isOn.peek() && topPage.peek()?.name === 'channel_live',
    },
  );
}

/**
 * How long each of the two popups stays, in milliseconds.
 */
const HINT_MS = 5000;

/** Shows whoever hears somebody sing for the first time how to applaud. */
export function watchFirstSong({ karaoke, scope }: Room): void {
  // Reads `.value` and not `peek`, so the watcher below runs again when the singing starts or
  // changes hands. One's own song doesn't count.
  const isListening = () => karaoke.isSinging.value && !karaoke.isMine.value;
  const when = () => !scope.ended && isListening() && topPage.peek()?.name === 'channel_live';
  // Resolves when the popup closes. Without a button to point at it resolves at once, so the next
  // hint isn't held up.
  const point = (of: 'gifts' | 'likes', text: PlainMessageKey) =>
    new Promise<void>((onClose) => {
      // Looked up when the hint is due, since the button may not be on the page earlier.
      const button = document.querySelector(`[data-applause="${of}"]`);
      if (button) showAnchoredPopup(button, lookupMessage(text), { duration: HINT_MS, onClose });
      else onClose();
    });
  // One after the other: the gift hint waits until the like hint has closed.
  const show = async () => {
    await point('likes', 'channel_ktv_like_guide');
    await point('gifts', 'channel_ktv_gift_guide');
  };
  // Reacts to each change, while the key and `inAll: 1` limit how often the hints really appear.
  watch(scope, () => {
    if (isListening()) void showInTurn(show, { key: 'gift_like_guide', inAll: 1, when });
  });
}

/**
 * The dialog can't be dismissed, so its button is the way through: one press to the tips, a second
 * to close.
 */
function Guide({ close }: { close: () => void }) {
  const isSecond = useSignal(false);
  return (
    <div class="mx-8 flex flex-col gap-4 rounded-sheet bg-surface px-6 py-6">
      <h2 class="text-center font-semibold text-base">
        {lookupMessage(isSecond.value ? 'channel_ktv_tips_dialog_title' : 'channel_ktv_guide_title')}
      </h2>
      {isSecond.value ? <Tips /> : <Steps />}
      <CapsuleButton
        wide
        onPress={() => {
          // Tested before the page is turned. The other way round, the first press would close the
          // dialog and the tips would never be seen.
          if (isSecond.value) close();
          isSecond.value = true;
        }}
      >
        {lookupMessage(isSecond.value ? 'channel_ktv_dialog_ok_text' : 'channel_ktv_dialog_next_text')}
      </CapsuleButton>
    </div>
  );
}

/**
 * Scrolls within 60% of the container's height, so that the button below the pictures stays within
 * reach.
 */
const Steps = () => (
  <ol class="flex max-h-[60cqh] flex-col gap-3 overflow-y-auto text-sm">
    {steps.map(([text, picture]) => (
      <li key={text} class="flex flex-col gap-2">
        {lookupMessage(text)}
        <Picture name={picture} class="h-auto w-full" />
      </li>
    ))}
  </ol>
);

const tips = [
  ['channel_ktv_tips_dialog_gifts_text', 'assets/channel/ic_btn_gift.webp'],
  ['channel_ktv_tips_dialog_like_text', 'assets/channel/ic_btn_like.webp'],
] as const;

/**
 * Each tip is one sentence built around a picture: the shared beginning, the button's icon, then
 * its own ending.
 */
const Tips = () => (
  <div class="flex flex-col gap-3 text-sm">
    {tips.map(([text, picture]) => (
      <p key={text}>
        {lookupMessage('channel_ktv_tips_dialog_text')} <Picture name={picture} class="inline-block size-6 align-middle" />{' '}
        {lookupMessage(text)}
      </p>
    ))}
    <Picture name="assets/channel/img_pop_4.webp" class="h-auto w-full" />
    <p>{lookupMessage('channel_ktv_tips_dialog_content_text')}</p>
  </div>
);
