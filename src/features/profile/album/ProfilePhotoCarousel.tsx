import type { ComponentChildren } from 'preact';
import { openPage } from '#core/pages';
import { lookupMessage } from '#l10n';
import type { Photo } from '#proto/profile/pictures_pb';
import { openPictureViewer } from '#ui/media/openPictureViewer';
import { LoopingCarousel } from '#ui/pages/LoopingCarousel';
import { avatarUrl, processImageUrl } from '#ui/pictures/addresses';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';

export const largeFace = (uid: bigint) => processImageUrl(avatarUrl('user', uid, '', { size: 'raw' }), { width: 300 });

const grounds = ['from-violet to-pink', 'from-link to-accent', 'from-pink to-gold', 'from-link to-violet'];

interface ProfilePhotoCarouselProps {
  uid: bigint;
  photos: readonly Photo[];
  isMine: boolean;
  /** Stands over the lower edge */
  children: ComponentChildren;
}

/** Somebody's photos across the top of their profile, swiped and opened in full. Who has none shows their face there. */
export function ProfilePhotoCarousel({ uid, photos, isMine, children }: ProfilePhotoCarouselProps) {
  const addresses = photos.map(({ url }) => url);
  const open = (start: number, from: Element) =>
    void openPictureViewer(addresses, {
      start,
      from,
      button: isMine ? { label: lookupMessage('my_edit'), onPress: () => void openPage('myPhoto') } : undefined,
    });
  return (
    <div class="in-room relative mb-3 h-[min(365px,50cqh)] overflow-hidden bg-panel text-white">
      {photos.length ? (
        <LoopingCarousel
          items={photos}
          label={lookupMessage('my_photo_new_title')}
          interval={0}
          dots="top-[calc(env(safe-area-inset-top)+25px)]"
        >
          {({ url }, index) => (
            <button
              type="button"
              aria-label={lookupMessage('asset_picker_preview')}
              class="relative block h-[min(365px,50cqh)] w-full -outline-offset-4"
              onClick={(event) => open(index, event.currentTarget)}
            >
              <NetworkImageView address={url} class="size-full" />
              <span class="absolute inset-0 bg-black/20" />
            </button>
          )}
        </LoopingCarousel>
      ) : (
        <>
          {/* In two colours, so that it is a ground and not the same face once more */}
          <span class={`absolute inset-0 bg-linear-to-br ${grounds[Number(uid % BigInt(grounds.length))]}`} />
          <NetworkImageView address={largeFace(uid)} class="size-full opacity-45 mix-blend-luminosity" />
          <span class="absolute inset-0 bg-black/20" />
        </>
      )}
      <div class="pointer-events-none absolute inset-x-0 top-0 h-20 bg-linear-to-b from-black/40" />
      <div class="pointer-events-none absolute inset-x-0 bottom-0 flex items-center gap-4 bg-linear-to-t from-black/60 px-4 pt-10 pb-4 *:pointer-events-auto">
        {children}
      </div>
    </div>
  );
}
