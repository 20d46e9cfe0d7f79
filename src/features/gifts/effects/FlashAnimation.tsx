import { useEffect, useMemo, useState } from 'preact/hooks';
import { createScope } from '#core/scope';
import { formatIgnoringPound } from '#l10n/serverText';
import { ContentJSONType } from '#proto/decoration/decoration_pb';
import type { Gift, GivingGift } from '#proto/gift/gift_pb';
import { Animation } from '#ui/animation/Animation';
import type { Slots } from '#ui/animation/slots';
import { avatarUrl } from '#ui/pictures/addresses';
import { findEffect } from './effectFiles';

/** Fills the screen; all others leave a margin beside them. */
const isFull = (address: string) => address.endsWith('.mp4') || address.slice(address.lastIndexOf('/') + 1).startsWith('full_');

/** Names that older effects have for the same places */
const aliases = { send_name1: 'nicheng1', recv_name1: 'nicheng2', send_head1: 'touxiang1', recv_head1: 'touxiang2' } as const;

/** What the gift itself says should stand in its animation. */
function contentSlots({ contentJson }: GivingGift): Slots {
  const slots = Object.entries(contentJson?.content ?? {}).flatMap(([name, { type, content }]) => {
    const slot = type === ContentJSONType.CONTENTIOUSNESS_IMG ? { image: content } : { text: content };
    const alias = aliases[name as keyof typeof aliases];
    return [[name, slot] as const, ...(alias ? [[alias, slot] as const] : [])];
  });
  return Object.fromEntries(slots);
}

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
      date: { text: '' },
      send_name1: { text: senderNickname },
      send_head1: { image: avatarUrl('user', senderId, '') },
      ...contentSlots(given),
    }),
    [pass],
  );
  const address = useEffectAddress(gift);
  if (address === undefined) return null;
  if (hasFailed || !gift || !address) {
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
      address={address}
      loop={false}
      fit={fills ? 'cover' : 'contain'}
      slots={slots}
      class={`absolute inset-y-0 ${fills ? 'inset-x-0' : 'inset-x-12.5'}`}
      onComplete={() => (pass + 1 < receivers.length ? setPass(pass + 1) : onEnd())}
      onFailed={() => setFailed(true)}
    />
  );
}

/** Where to play a gift's effect from; nothing while that is being found out, and empty when it has none. */
function useEffectAddress(gift: Gift | undefined): string | undefined {
  const [address, setAddress] = useState<string | undefined>(gift?.resourceUri ? undefined : '');
  useEffect(() => {
    const scope = createScope('gift effect');
    if (gift?.resourceUri) void findEffect(gift, scope).then(setAddress, () => setAddress(gift.resourceUri));
    return () => scope.end();
  }, []);
  return address;
}
