/*
 * Waits until a cinema room has settled, then queues a dialog that offers its films. `watch`
 * decides when to start the timer, `when` checks again once the turn comes, and `show` records the
 * version, opens the dialog and leads on to the film sheet. The stored app version keeps the offer
 * from being repeated until the version changes.
 */
import { setScopedTimeout, watch } from '#core/scope';
import { preferenceStore } from '#core/store/settings';
import { appVersion } from '#core/version';
import { lookupMessage } from '#l10n';
import { showAppDialog, showInTurn } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import type { Room } from '../room';
import { isInRoom } from './hints';

const SHOWN_FOR = 'channel_video_list_guide_shown';
const SETTLED_MS = 15_000;

/** Shows those who may choose the films of a room that there are some, once with each version of the app. */
export function offerFilms(room: Room): void {
  const { films, scope } = room;
  // Read with `peek`, because this is asked at the moment of the turn. A film that already shows
  // makes the offer pointless.
  const isWelcome = () => isInRoom(room) && films.isCinema.peek() && films.mayOperate.peek() && !films.showing.peek();
  const isDue = () => preferenceStore.get(SHOWN_FOR, '') !== appVersion;
  async function show() {
    // Noted before the dialog opens, so closing it without an answer counts as shown too.
    preferenceStore.set(SHOWN_FOR, appVersion);
    // A scope of its own ties the dialog to the cinema: it ends when the room changes its kind,
    // though the room itself goes on.
    const cinema = scope.child('a room with films');
    watch(cinema, () => {
      if (!films.isCinema.value) cinema.end();
    });
    const isWanted = await showAppDialog<boolean>((dialog) => <Films onAnswer={dialog.close} />, {
      name: 'channel_video_list_guide',
      label: lookupMessage('channel_video_list_guide_title'),
      about: cinema,
    });
    // After an answer this also ends the watch on `isCinema`, which would otherwise last as long
    // as the room.
    cinema.end();
    // The close button answers with undefined and stops here; only true loads the sheet.
    if (isWanted) void (await import('#features/room-media/films/FilmSheet')).openFilmSheet(room);
  }
  // Reading `value` makes this run again when the room becomes a cinema or the person gains or
  // loses the right to operate it.
  watch(scope, () => {
    if (!films.isCinema.value || !films.mayOperate.value || !isDue()) return undefined;
    return setScopedTimeout(scope, () => void showInTurn(show, { as: 'films', when: () => isWelcome() && isDue() }), SETTLED_MS);
  });
}

const Films = ({ onAnswer }: { onAnswer: (isWanted?: boolean) => void }) => (
  <div class="mx-8 flex w-80 max-w-[calc(100%-64px)] flex-col items-center gap-4 rounded-sheet bg-surface p-5 text-center">
    <h2 class="font-bold text-lg leading-tight">{lookupMessage('channel_video_list_guide_title')}</h2>
    <Picture name="assets/channel/img_video_list_guide.webp" class="aspect-[279/116] w-full" />
    <div class="flex w-full gap-3">
      <CapsuleButton look="quiet" size="medium" class="flex-1" onPress={() => onAnswer()}>
        {lookupMessage('close')}
      </CapsuleButton>
      <CapsuleButton size="medium" class="flex-1" onPress={() => onAnswer(true)}>
        {lookupMessage('channel_video_btn_play_text')}
      </CapsuleButton>
    </div>
  </div>
);
