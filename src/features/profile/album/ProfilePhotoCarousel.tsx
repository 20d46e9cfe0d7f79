/*
 * Draws the top of a profile: a carousel of the person's photos, or a coloured backdrop if there
 * are none. A tap on a photo opens the viewer at the same one, and the owner also gets a button
 * there that leads to editing. Whatever the caller passes as children lies over the lower edge in
 * both cases.
 */
import type { ComponentChildren } from 'preact';
import { openPage } from '#core/pages';
import { lookupMessage } from '#l10n';
import type { Photo } from '#proto/profile/pictures_pb';
import { openPictureViewer } from '#ui/media/openPictureViewer';
import { LoopingCarousel } from '#ui/pages/LoopingCarousel';
import { avatarUrl, processImageUrl } from '#ui/pictures/addresses';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';

/**
 * Starts from the raw avatar rather than a smaller variant, and then asks for a width of 300.
 */
export const largeFace = (uid: bigint) => processImageUrl(avatarUrl('user', uid, '', { size: 'raw' }), { width: 300 });

/** Three lights each, as behind rooms */
const lights = ['#7e4afe #dd2470 #2a66e5', '#2a66e5 #7e4afe #0e8fd0', '#dd2470 #7e4afe #ff3c8c', '#0e8fd0 #7e4afe #19a58d'];

/**
 * Picks the colours by the remainder of the uid, so a person has the same ones at each visit: with
 * four sets, uid 10 gives 10 % 4 = 2, the third set. The length becomes a bigint because the two
 * kinds can't be mixed. Each set must hold three colours parted by single spaces.
 */
function lightsOf(uid: bigint): string {
  const [first, second, third] = lights[Number(uid % BigInt(lights.length))]!.split(' ');
  // Earlier layers lie on top. The plain colour has to stay last, since CSS allows a colour only
  // in the final layer.
  return [
    `radial-gradient(circle at 15% 10%, ${first}, transparent 55%)`,
    `radial-gradient(circle at 95% 45%, ${second}, transparent 55%)`,
    `radial-gradient(circle at 40% 110%, ${third}, transparent 60%)`,
    '#15122b',
  ].join(', ');
}

/**
 * The photos decide between carousel and backdrop; the uid matters only for the colours of the
 * latter.
 */
interface ProfilePhotoCarouselProps {
  uid: bigint;
  photos: readonly Photo[];
  /**
   * Adds the edit button to the viewer.
   */
  isMine: boolean;
  /** Stands over the lower edge */
  children: ComponentChildren;
}

/** Somebody's photos across the top of their profile, swiped and opened in full. Who has none has light there, in colours of their own. */
export function ProfilePhotoCarousel({ uid, photos, isMine, children }: ProfilePhotoCarouselProps) {
  const addresses = photos.map(({ url }) => url);
  // `start` is an index into `addresses`, which keeps the order of `photos`, so the carousel's
  // index can be used as it is. `from` is the tapped element.
  const open = (start: number, from: Element) =>
    void openPictureViewer(addresses, {
      start,
      from,
      button: isMine ? { label: lookupMessage('my_edit'), onPress: () => void openPage('myPhoto') } : undefined,
    });
  // The height of the frame is repeated on each photo's button, so the two must change together.
  // The shades on top ignore the pointer to let swipes reach the carousel, while the children take
  // it back and stay tappable.
  return (
    <div
      class={`in-room relative mb-3 overflow-hidden bg-panel text-white ${photos.length ? 'h-[min(365px,50cqh)]' : 'h-[min(240px,40cqh)]'}`}
    >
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
        <span class="absolute inset-0" style={{ background: lightsOf(uid) }} />
      )}
      <div class="pointer-events-none absolute inset-x-0 top-0 h-20 bg-linear-to-b from-black/40" />
      <div class="pointer-events-none absolute inset-x-0 bottom-0 flex items-center gap-4 bg-linear-to-t from-black/60 px-4 pt-10 pb-4 *:pointer-events-auto">
        {children}
      </div>
    </div>
  );
}
