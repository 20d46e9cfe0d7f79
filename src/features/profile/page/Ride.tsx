import { useSignal } from '@preact/signals';
import { standingOf, wornBy } from '#features/people/standing';
import { lookupMessage } from '#l10n';
import { DecorationType } from '#proto/core/enums_pb';
import { Animation } from '#ui/animation/Animation';
import { avatarUrl } from '#ui/pictures/addresses';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';

interface RideProps {
  uid: bigint;
  name: string;
  /** It drives only once it was tapped. */
  waits?: boolean;
  /** Only the drive, without the button that starts it again */
  bare?: boolean;
}

/** What somebody rides on: it drives by when their profile opens, and again with a tap. Stands in an element that it may cover. */
export function Ride({ uid, name, waits = false, bare = false }: RideProps) {
  const isDriving = useSignal(!waits);
  const ride = wornBy(standingOf(uid).value, DecorationType.RIDE);
  if (!ride) return null;
  const stop = () => {
    isDriving.value = false;
  };
  return (
    <>
      {!bare && (
        <button
          type="button"
          class="pressable touch-target inline-flex min-h-4.5 items-center gap-1 rounded-full bg-black/30 ps-2 pe-1 font-semibold text-2xs text-white"
          onClick={() => {
            isDriving.value = true;
          }}
        >
          {lookupMessage('home_profile_ride_tag')}
          <NetworkImageView address={ride.imgUrl || ride.url} class="size-4" />
          <Picture name="assets/home/gift_general_arrows_right_white.webp" class="size-3" />
        </button>
      )}
      {isDriving.value && (
        <Animation
          address={ride.url}
          loop={false}
          slots={{ head1: { image: avatarUrl('user', uid, '', { round: true }) }, name1: { text: name } }}
          class="pointer-events-none absolute! inset-x-0 bottom-0 aspect-[375/240] w-full"
          onComplete={stop}
          onFailed={stop}
        />
      )}
    </>
  );
}
