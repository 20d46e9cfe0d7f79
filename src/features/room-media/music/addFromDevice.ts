/*
 * Leads from the file picker to the person's own songs and, if they agree, on to the room's list.
 * Keeping the songs comes first, so refusing the second step loses nothing.
 */
import { logError } from '#core/log';
import type { Room } from '#features/room/room';
import { comma, lookupMessage } from '#l10n';
import { askForFiles } from '#platform/askForFiles';
import { runWithLoading, showLocalizedToast, showRequestError, showToast, showTwoButtonDialog } from '#ui/overlay';
import { addOwnSongs } from './ownSongs';

/** Lets people pick songs from their device, and offers to put them on the room's list at once. */
export async function addFromDevice(room: Room): Promise<void> {
  const files = await askForFiles({ accept: 'audio/*', multiple: true });
  // Nothing picked ends it without a message.
  if (!files.length) return;
  try {
    const { added, refused } = await runWithLoading(() => addOwnSongs(files), lookupMessage('music_local_scanning'));
    if (refused.length) showToast(lookupMessage('channel_music_play_error', { musicName: refused.join(comma()) }));
    // Nothing added and nothing refused means that the picked songs were all kept already; after a
    // refusal the toast above has said enough.
    if (!added.length) return refused.length ? undefined : showLocalizedToast('channel_music_song_exist_text');
    const isWanted = await showTwoButtonDialog({
      title: lookupMessage('music_local_scan_result', { n: added.length }),
      message: lookupMessage('tip_sync_music_to_playlist'),
      confirmLabel: lookupMessage('btn_sync_music_confirm'),
      cancelLabel: lookupMessage('btn_sync_music_refuse'),
    });
    // Handled apart, because the songs are kept by now and the message below would be wrong.
    if (isWanted) await room.music.addOwn(added).catch(showRequestError);
  } catch (error) {
    logError('local_music', 'songs can’t be kept', error);
    showLocalizedToast('channel_music_add_fail_text'); // the device is full
  }
}
