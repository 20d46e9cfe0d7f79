import { create } from '@bufbuild/protobuf';
import { computed, signal } from '@preact/signals';
import { defineEvent, postEvent } from '#core/events';
import { shrinkIfNeeded } from '#core/files/shrink';
import { sendFile } from '#core/files/upload';
import { unaryCall } from '#core/rpc';
import { currentUserId, sessionScope } from '#core/session';
import { type Photo, PhotoSchema } from '#proto/profile/pictures_pb';
import { Profile } from '#proto/profile/profile_pb';

export const MOST_PHOTOS = 10;

/** A photo that the service keeps, or one of this device that is still to be sent. */
export type AlbumPicture = Photo | File;
export const isNew = (picture: AlbumPicture): picture is File => picture instanceof File;

/** The signed-in person has changed the photos of their profile or of one of their games. */
export const albumChanged = defineEvent<void>('AlbumChangedEvent');

/** Somebody's photos: those of their profile, or those that go with a game. */
export async function photosOf(uid: bigint, collectionId = ''): Promise<readonly Photo[]> {
  const { photoInfo, tagPhotos } = await unaryCall(Profile.method.getAlbumPhotos, { uid }, { silent: true });
  return collectionId ? (tagPhotos[collectionId]?.photos ?? []) : photoInfo;
}

async function send(picture: File, tagCollectionId: string): Promise<Photo> {
  const { signal } = sessionScope(); // whoever signs in meanwhile hasn't chosen it
  const file = await shrinkIfNeeded(picture, { force: true });
  const [place] = (await unaryCall(Profile.method.uploadAlbumPhoto, { photoNum: 1 })).uploadUrl;
  await sendFile(file, place!.url, { retries: 2, signal });
  const { objectKey } = place!;
  const { photoIdResult, downloadUrl } = await unaryCall(Profile.method.saveAlbumPhotos, { objectKey: [objectKey], tagCollectionId });
  return create(PhotoSchema, { photoId: photoIdResult[objectKey]!, url: downloadUrl[0]!.url });
}

/** The signed-in person's own photos while they change them: nothing leaves before `save`. */
export function createAlbum(collectionId = '') {
  const kept = signal<readonly Photo[]>([]);
  const pictures = signal<readonly AlbumPicture[]>([]);
  const isSaving = signal(false);
  const dropped = computed(() => kept.value.filter((photo) => !pictures.value.includes(photo)));
  const added = computed(() => pictures.value.filter(isNew));

  function reset() {
    pictures.value = kept.value;
  }

  async function load() {
    kept.value = await photosOf(currentUserId.peek(), collectionId);
    reset();
  }

  const add = (files: readonly File[]) => {
    pictures.value = [...pictures.value, ...files].slice(0, MOST_PHOTOS);
  };
  const remove = (picture: AlbumPicture) => {
    pictures.value = pictures.value.filter((other) => other !== picture);
  };

  /** Photos that are gone make room first; new ones follow one by one. One that fails is still there to be sent again. */
  async function save() {
    if (isSaving.peek()) return;
    isSaving.value = true;
    try {
      if (dropped.peek().length) {
        const photoId = dropped.peek().map((photo) => photo.photoId);
        await unaryCall(Profile.method.deleteAlbumPhotos, { photoId, tagCollectionId: collectionId });
        kept.value = kept.peek().filter((photo) => !photoId.includes(photo.photoId));
      }
      for (const file of added.peek()) {
        const photo = await send(file, collectionId);
        kept.value = [...kept.peek(), photo];
        pictures.value = pictures.peek().map((picture) => (picture === file ? photo : picture));
      }
    } finally {
      isSaving.value = false;
      postEvent(albumChanged, undefined);
    }
  }

  return {
    pictures,
    isSaving,
    added,
    hasChanges: computed(() => dropped.value.length + added.value.length > 0),
    load,
    add,
    remove,
    reset,
    save,
  };
}

export type Album = ReturnType<typeof createAlbum>;
