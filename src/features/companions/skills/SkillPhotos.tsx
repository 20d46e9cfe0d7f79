/*
 * Fetches a companion's album and draws up to two strips from it that scroll sideways: the general
 * photos, then those filed under the shown skill. SkillPhotos picks the lists, and Strip renders
 * one of them or nothing if it is empty. A tap opens the viewer on the whole strip.
 */
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import type { Photo } from '#proto/profile/pictures_pb';
import { Profile } from '#proto/profile/profile_pb';
import { useFetched } from '#ui/lists/useFetched';
import { openPictureViewer } from '#ui/media/openPictureViewer';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';

/** Pictures of a companion, and of how they play: nothing while there are none. */
export function SkillPhotos({ uid, collectionId }: { uid: bigint; collectionId: string }) {
  // Depends on uid alone: one answer holds the photos by skill, so another collectionId needs no
  // new request.
  const album = useFetched(() => unaryCall(Profile.method.getAlbumPhotos, { uid }, { silent: true }), [uid]);
  if (!album) return null;
  return (
    <>
      <Strip title={lookupMessage('decorate_card_section_title_photo')} photos={album.photoInfo} />
      <Strip title={lookupMessage('ladder_players_skill_detail_pic')} photos={album.tagPhotos[collectionId]?.photos ?? []} />
    </>
  );
}

function Strip({ title, photos }: { title: string; photos: readonly Photo[] }) {
  if (!photos.length) return null;
  // Keeps the order of photos, so the index from map also fits here: tapping the third picture
  // passes start 2.
  const addresses = photos.map(({ url }) => url);
  return (
    <section class="rounded-card bg-surface py-3">
      <h2 class="flex min-h-9 items-center px-4 font-semibold text-base">{title}</h2>
      <div class="scrollbar-none flex gap-2 overflow-x-auto px-4">
        {photos.map(({ photoId, url }, start) => (
          <button
            key={photoId}
            type="button"
            aria-label={lookupMessage('asset_picker_preview')}
            class="pressable size-28 shrink-0 overflow-hidden rounded-card-small bg-fill"
            onClick={({ currentTarget: from }) => void openPictureViewer(addresses, { start, from })}
          >
            <NetworkImageView address={url} class="size-full" />
          </button>
        ))}
      </div>
    </section>
  );
}
