/*
 * Shows the songs kept on this device, either as a plain list where a single song can be put on
 * the room's list or deleted, or in an editing mode where several are ticked first. One signal
 * holds both the mode and the ticks, and the header, the rows and the buttons at the bottom follow
 * from it. Both ways of deleting go through the same confirmation, which takes songs off the
 * room's list before it removes them from the device.
 */
import { useSignal } from '@preact/signals';
import type { Room } from '#features/room/room';
import { lookupMessage } from '#l10n';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { showLocalizedToast, showRequestError, showTwoButtonDialog } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { ImageCheckToggle } from '#ui/press/ImageCheckToggle';
import { addFromDevice } from './addFromDevice';
import { type OwnSong, ownSongs, removeOwnSongs } from './ownSongs';
import { AddButton, isListed, SongLine } from './SongLine';

/** Deletes songs from the person's own and from the room's list. False when they think better of it. */
const remove = ({ music }: Room, songs: readonly OwnSong[]): Promise<boolean> =>
  showTwoButtonDialog({
    message: lookupMessage('tip_delete_local_music'),
    confirmLabel: lookupMessage('confirm'),
    cancelLabel: lookupMessage('btn_delete_local_music_refuse'),
    danger: true,
    async onConfirm() {
      // The service is asked about listed songs only: with a, b and c chosen and just b on the
      // list, it is told to delete b, and with none listed it is not called.
      const listed = songs.map(({ id }) => id).filter((id) => music.playlist.peek().some(({ songId }) => songId === id));
      if (listed.length) await music.remove(listed);
      // This comes last, so that a failed request above leaves the person's own songs and their
      // files in place.
      await removeOwnSongs(songs);
    },
  }).then(
    (isSure) => isSure === true,
    (error) => {
      showRequestError(error);
      return false;
    },
  );

/** The songs that the person has taken over from their device. Several can be ticked, to list or delete them together. */
export function OwnSongs({ room }: { room: Room }) {
  /** The ids of those that are ticked, while the person edits */
  const ticked = useSignal<readonly string[] | undefined>(undefined);
  // Reading the value here makes the component render again when songs come or go. The hook above
  // has to stay ahead of the early return, so that hooks run in the same order for an empty list.
  const songs = ownSongs.value;
  if (!songs.length) {
    return (
      <EmptyStateView
        picture="assets/default/empty_music.webp"
        text={lookupMessage('channel_music_empty')}
        action={lookupMessage('btn_music_empty_add_song')}
        onAction={() => addFromDevice(room)}
      />
    );
  }
  // Built from the songs rather than from the ticks, so the id of a song that has gone meanwhile
  // drops out. Outside editing nothing is chosen.
  const chosen = songs.filter(({ id }) => ticked.value?.includes(id));
  // Returns a handler instead of acting at once. An empty array starts editing with nothing ticked
  // and still counts as true in the conditions below; undefined ends editing.
  const edit = (ids: readonly string[] | undefined) => () => {
    ticked.value = ids;
  };
  // The list can't be empty here, so equal counts mean that everything is ticked. With two of
  // three ticked the toggle ticks all three, with three of three it clears them.
  const isAll = chosen.length === songs.length;
  return (
    <>
      <div class="flex min-h-10 shrink-0 items-center justify-between px-4">
        {ticked.value ? (
          <ImageCheckToggle value={isAll} onChange={edit(isAll ? [] : songs.map(({ id }) => id))}>
            {lookupMessage('btn_local_music_edit_select_all')}
          </ImageCheckToggle>
        ) : (
          <b class="text-sm">{lookupMessage('music_total_count', { n: songs.length })}</b>
        )}
        <CapsuleButton size="small" look={ticked.value ? 'accent' : 'outline'} onPress={edit(ticked.value ? undefined : [])}>
          {lookupMessage(ticked.value ? 'confirm' : 'my_edit')}
        </CapsuleButton>
      </div>
      <ul class="min-h-0 flex-1 overflow-y-auto">
        {songs.map((song) => (
          <li key={song.id}>
            {ticked.value ? (
              <TickedSong song={song} ticked={ticked.value} onChange={(ids) => edit(ids)()} />
            ) : (
              <SongLine name={song.name} singer={song.singer}>
                <AddButton
                  name={song.name}
                  isAdded={isListed(room, song.id)}
                  add={() => room.music.addOwn([song]).catch(showRequestError)}
                />
                <CompactIconButton label={`${lookupMessage('my_delete')}: ${song.name}`} onPress={() => remove(room, [song])}>
                  <Picture name="assets/operate/delete.webp" class="size-4" />
                </CompactIconButton>
              </SongLine>
            )}
          </li>
        ))}
      </ul>
      {ticked.value && (
        <div data-editing class="flex shrink-0 gap-3 border-divider border-t px-4 py-3">
          <CapsuleButton
            wide
            size="medium"
            look="danger"
            disabled={!chosen.length}
            onPress={async () => {
              // A cancelled or failed deletion gives false, and the ticks stay for another try.
              if (await remove(room, chosen)) ticked.value = undefined;
            }}
          >
            {lookupMessage('my_delete')}
          </CapsuleButton>
          <CapsuleButton
            wide
            size="medium"
            disabled={!chosen.length}
            onPress={async () => {
              try {
                // Songs on the list already are left out: a, b and c with b listed sends a and c.
                await room.music.addOwn(chosen.filter(({ id }) => !isListed(room, id)));
                // Reached once the service has accepted the songs; after a failure editing goes on
                // with the same ticks.
                ticked.value = undefined;
                showLocalizedToast('tip_add_music_to_playlist_success');
              } catch (error) {
                showRequestError(error);
              }
            }}
          >
            {lookupMessage('btn_add_music_tp_playlist')}
          </CapsuleButton>
        </div>
      )}
    </>
  );
}

interface TickedSongProps {
  song: OwnSong;
  ticked: readonly string[];
  /**
   * Gets the whole new set of ids, not the one that changed.
   */
  onChange(ticked: readonly string[]): void;
}

function TickedSong({ song: { id, name, singer }, ticked, onChange }: TickedSongProps) {
  // Pressing builds a new array and leaves the old one alone, since the signal notices a change by
  // identity: from a and b, pressing b gives a, and pressing c gives a, b and c.
  const isTicked = ticked.includes(id);
  return (
    <div class="ps-4 *:w-full *:gap-0">
      <ImageCheckToggle value={isTicked} onChange={() => onChange(isTicked ? ticked.filter((other) => other !== id) : [...ticked, id])}>
        <span class="min-w-0 flex-1">
          <SongLine name={name} singer={singer} />
        </span>
      </ImageCheckToggle>
    </div>
  );
}
