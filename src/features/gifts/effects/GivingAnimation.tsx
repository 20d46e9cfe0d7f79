/*
 * Plays an animation with a shower of gift pictures and, if the gift asks for it, a band naming
 * giver and receiver. It goes through the receivers one by one: the end of the main animation
 * moves to the next pass, and after the last pass it calls onEnd. The shower and the band have no
 * say in when a pass ends.
 */
import { useState } from 'preact/hooks';
import { openUserCard } from '#features/room/card/openUserCard';
import type { Room } from '#features/room/room';
import { lookupMessage } from '#l10n';
import { AnimationLevel, type GivingGift } from '#proto/gift/gift_pb';
import { Animation } from '#ui/animation/Animation';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { avatarUrl } from '#ui/pictures/addresses';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { GiftCountText } from '../GiftCountText';

/**
 * Levels without an entry here fall back to the batch_kt2 animation where this is read.
 */
const animations = {
  [AnimationLevel.LV2]: 'assets/lottie/present/batch_lx/batch_lx.json',
  [AnimationLevel.LV3]: 'assets/lottie/present/batch_axbb/batch_axbb.json',
} as const;

/**
 * Copies are spread evenly over a full turn: 8 stand 45 degrees apart, 14 about 26.
 */
const copies: { readonly [Level in AnimationLevel]?: number } = {
  [AnimationLevel.LV1]: 8,
  [AnimationLevel.LV2]: 11,
  [AnimationLevel.LV3]: 14,
};

/** The gift itself, many times, on its way out of the middle. */
const Shower = ({ picture, count }: { picture: string; count: number }) => (
  <div aria-hidden="true" class="pointer-events-none absolute inset-0 grid place-items-center overflow-hidden">
    {Array.from({ length: count }, (_, index) => (
      <img
        key={index}
        src={picture}
        alt=""
        class="gift-shower col-start-1 row-start-1 size-14"
        style={{
          '--turn': `${(index * 360) / count}deg`,
          '--far': `${index % 2 ? 34 : 46}cqmin`,
          animationDelay: `${(index % 4) * 120}ms`,
        }}
      />
    ))}
  </div>
);

/** Many small gifts at once, once for each who gets them. */
export function GivingAnimation({ room, given, onEnd }: { room: Room; given: GivingGift; onEnd: () => void }) {
  // Part of the keys below, so each pass mounts the animation and the shower anew and they start
  // from the beginning. For three receivers it runs 0, 1, 2, and then onEnd follows.
  const [pass, setPass] = useState(0);
  const receivers = Object.entries(given.receivers);
  // Without receivers there is still one pass, with an empty name; '0' keeps the BigInt conversion
  // below valid.
  const [uid, nickname] = receivers[pass] ?? ['0', ''];
  // The cast only satisfies the type checker: the level may be one that the table lacks, such as
  // LV1, which is why both lookups have a default.
  const level = given.animationLevel as keyof typeof animations;
  return (
    <>
      <Animation
        key={pass}
        name={animations[level] ?? 'assets/lottie/present/batch_kt2/batch_kt2.json'}
        loop={false}
        fit="cover"
        class="absolute inset-0 size-full"
        onComplete={() => (pass + 1 < receivers.length ? setPass(pass + 1) : onEnd())}
      />
      <Shower key={`shower ${pass}`} picture={given.gift?.imageUri ?? ''} count={copies[level] ?? 8} />
      {given.showChannelBanner && (
        <div key={uid} class="gift-band absolute inset-x-0 top-25 mx-auto flex h-15.5 w-85.75 items-center gap-1 px-6 text-xs">
          <Picture name="assets/lottie/present/mission_room/data.json" fit="fill" class="absolute inset-0 size-full" />
          <Person room={room} uid={given.senderId} name={given.senderNickname} />
          <span class="relative shrink-0">{lookupMessage('present_giving')}</span>
          <Person room={room} uid={BigInt(uid)} name={nickname} />
          <NetworkImageView address={given.gift?.imageUri ?? ''} class="gift-spring relative ms-auto size-6 shrink-0" />
          <span class="relative">
            <GiftCountText count={given.amount} class="text-sm" />
          </span>
        </div>
      )}
    </>
  );
}

/**
 * Takes clicks itself, even inside a layer that lets them through. A long name is cut off, so that
 * two people, the gift and its count fit in one row.
 */
const Person = ({ room, uid, name }: { room: Room; uid: bigint; name: string }) => (
  <button
    type="button"
    class="pressable pointer-events-auto relative flex min-w-0 items-center gap-1"
    onClick={() => void openUserCard(room, uid)}
  >
    <AvatarImage uid={uid} url={avatarUrl('user', uid, '')} size={16} />
    <span dir="auto" class="max-w-18 truncate">
      {name}
    </span>
  </button>
);
