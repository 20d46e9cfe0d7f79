import { useMemo, useState } from 'preact/hooks';
import { formatIgnoringPound } from '#l10n/serverText';
import type { GivingGift } from '#proto/gift/gift_pb';
import { Animation } from '#ui/animation/Animation';
import type { Slots } from '#ui/animation/slots';
import { avatarUrl } from '#ui/pictures/addresses';

/** Fills the screen; all others leave a margin beside them. */
const isFull = (address: string) => address.endsWith('.mp4') || address.slice(address.lastIndexOf('/') + 1).startsWith('full_');

/** The great animation of a gift, once for each who gets it, with the faces and names of both. */
export function FlashAnimation({ given, onEnd }: { given: GivingGift; onEnd: () => void }) {
  const { gift, senderId, senderNickname } = given;
  const [pass, setPass] = useState(0);
  const [hasFailed, setFailed] = useState(false);
  const receivers = Object.entries(given.receivers);
  const [uid, nickname] = receivers[pass] ?? ['0', ''];
  const slots = useMemo<Slots>(
    () => ({
      presentName: { text: formatIgnoringPound(gift?.name) },
      userNameFrom: { text: senderNickname },
      userNameTarget: { text: nickname },
      present: { image: gift?.imageUri ?? '' },
      headerFrom: { image: avatarUrl('user', senderId, '') },
      headerTarget: { image: avatarUrl('user', BigInt(uid), '') },
    }),
    [pass],
  );
  if (hasFailed || !gift?.resourceUri) {
    return (
      <div class="gift-fade-away absolute inset-0 grid place-items-center px-12.5" onAnimationEnd={onEnd}>
        <img src={gift?.imageUri} alt="" class="w-full" />
      </div>
    );
  }
  const fills = isFull(gift.resourceUri);
  return (
    <Animation
      key={pass}
      address={gift.resourceUri}
      loop={false}
      fit={fills ? 'cover' : 'contain'}
      slots={slots}
      class={`absolute inset-y-0 ${fills ? 'inset-x-0' : 'inset-x-12.5'}`}
      onComplete={() => (pass + 1 < receivers.length ? setPass(pass + 1) : onEnd())}
      onFailed={() => setFailed(true)}
    />
  );
}
