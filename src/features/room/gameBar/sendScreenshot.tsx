/*
 * Sends a picture of the game to the room's chat. It first makes sure that the person may write
 * and show pictures there, then gathers known pictures from the game card and from earlier
 * sending, and lets the person choose in a sheet. The choice comes back as an address, as the word
 * "new" or as nothing, and that decides between sending again, picking a file and stopping.
 */
import { currentUserId } from '#core/session';
import { photosOf } from '#features/profile/album/album';
import { lookupMessage } from '#l10n';
import { pickMedia } from '#ui/media/pickMedia';
import { runWithLoading, showLocalizedToast, showSheet } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { tellUnsent } from '../messages/tellUnsent';
import type { Room } from '../room';
import { recentEntries } from './recentEntries';

/**
 * Handed to the chat as it stands, without lookupMessage, for new and repeated pictures alike.
 */
const HEADING = 'game_orc_message_title';

/** Shows the others how one plays, by a picture of the game: one from before, or a new one. */
export async function sendScreenshot(room: Room): Promise<void> {
  if (!room.chat.isOpenToMe.peek()) return room.chat.tellClosed();
  if (!room.chat.mayShowPictures.peek()) return showLocalizedToast('channel_forbid_send_image_toast');
  const sent = recentEntries('screenshot', room.info.game.peek());
  const gameId = room.info.more.peek()?.tagCollectionId;
  // Without a card ID there is nothing to load. A failed load counts as no pictures, so the sheet
  // still opens with those sent before.
  const onCard = gameId ? await runWithLoading(() => photosOf(currentUserId.peek(), gameId)).catch(() => []) : [];
  // The set drops repeats and keeps first places: card pictures a, b and sent ones b, c give a, b,
  // c. The sheet uses the addresses as keys, so they must be unique.
  const known = [...new Set([...onCard.map(({ url }) => url), ...sent.all.peek()])];
  const chosen = await choose(known, gameId);
  try {
    // The await keeps a rejection inside this try; a bare return would let it pass the catch.
    // Nothing is remembered here, as the address was known before.
    if (chosen && chosen !== 'new') return await room.chat.sendPictureAgain(chosen, HEADING);
    // Closing the sheet or picking nothing leaves picture undefined, and the function ends
    // quietly.
    const [picture] = (chosen && (await pickMedia({ max: 1 }))) || [];
    // What gets remembered is the result of sendPicture, and just after it has succeeded. The
    // newest six are kept for each game.
    if (picture) sent.add(await room.chat.sendPicture(picture, HEADING));
  } catch (error) {
    tellUnsent(error);
  }
}

/** Pictures that are there already, those on the person's card of the game first. */
const choose = (addresses: readonly string[], gameId?: string): Promise<string | undefined> =>
  showSheet<string>(
    (sheet) => (
      <>
        {gameId && (
          <p class="px-4 pb-3 text-ink-quiet text-xs">
            {lookupMessage('game_send_orc_tips1')}{' '}
            <button
              type="button"
              class="touch-target text-link underline"
              onClick={() => {
                // Closed without a value, so sendScreenshot sends nothing while the person goes on
                // to edit the card.
                sheet.close();
                void import('#features/profile/gameCards/editGameCard').then(({ editCardOf }) => editCardOf(gameId));
              }}
            >
              {lookupMessage('game_send_orc_tips2')}
            </button>{' '}
            {lookupMessage('game_send_orc_tips3')}
          </p>
        )}
        <ul class="scrollbar-none flex gap-2 overflow-x-auto px-4 pb-6">
          {addresses.map((address, index) => (
            <li key={address} class="shrink-0">
              <button
                type="button"
                aria-label={`${lookupMessage('my_photo')} ${index + 1}`}
                class="pressable h-40 w-24 overflow-hidden rounded-card-small bg-fill"
                onClick={() => sheet.close(address)}
              >
                <NetworkImageView address={address} class="size-full" />
              </button>
            </li>
          ))}
          <li class="shrink-0">
            <button
              type="button"
              aria-label={lookupMessage('game_card_add_photo')}
              class={`pressable grid h-40 place-items-center rounded-card-small bg-fill ${addresses.length ? 'w-24' : 'w-60'}`}
              onClick={() => sheet.close('new')}
            >
              <Picture name="assets/im/dark/im_picture_nor_white.webp" class="size-8 text-ink-quiet" />
            </button>
          </li>
        </ul>
      </>
    ),
    { name: 'ScreenshotSheet', title: lookupMessage('channel_screenshot_send'), inRoom: true },
  );
