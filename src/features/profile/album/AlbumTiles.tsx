/*
 * Shows an album's photos as tiles and passes additions and removals on to the album, which holds
 * all the state. Kept photos are shown by address, new ones straight from their file. While a save
 * runs, photos can be viewed but neither added nor removed.
 */
import { openPictureViewer } from '#ui/media/openPictureViewer';
import { AddTile, PictureTile } from '#ui/media/PictureTile';
import { pickMedia } from '#ui/media/pickMedia';
import { type Album, type AlbumPicture, isNew, MOST_PHOTOS } from './album';

/**
 * Opens all pictures full screen, giving each new file a temporary address for that time.
 */
async function view(pictures: readonly AlbumPicture[], start: number) {
  const addresses = pictures.map((picture) => (isNew(picture) ? URL.createObjectURL(picture) : picture.url));
  await openPictureViewer(addresses, { start });
  // Released only after the viewer is done, as it needs them until then. Addresses of kept photos
  // pass through too, which does nothing to them.
  for (const address of addresses) URL.revokeObjectURL(address);
}

/** The own photos, to be taken away and added to, in lines of four. Nothing changes for others until the album is saved. */
export function AlbumTiles({ album, most = MOST_PHOTOS }: { album: Album; most?: number }) {
  const { pictures, isSaving } = album;
  const busy = isSaving.value;
  async function add() {
    // Asks for no more than still fits: with 7 of 10 photos, at most 3.
    const picked = await pickMedia({ max: most - pictures.peek().length });
    if (picked) album.add(picked);
  }
  return (
    <ul class="grid grid-cols-4 gap-2">
      {pictures.value.map((picture, index) => (
        <li key={isNew(picture) ? `${picture.name}${picture.lastModified}` : picture.photoId} class="relative aspect-square">
          <PictureTile
            picture={isNew(picture) ? picture : picture.url}
            busy={busy && isNew(picture)}
            onTap={() => void view(pictures.peek(), index)}
            onRemove={busy ? undefined : () => album.remove(picture)}
          />
        </li>
      ))}
      {pictures.value.length < most && !busy && (
        <li class="aspect-square">
          <AddTile onTap={() => void add()} />
        </li>
      )}
    </ul>
  );
}
