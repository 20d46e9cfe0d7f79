/*
 * Draws two partners with a heart between them that holds the days and the level. One reward of
 * the partner's entry decides both the heart and the rings, with built-in pictures where it gives
 * none. Without a partner the right-hand half becomes a free place to ask somebody, and the heart
 * stays without a number.
 */
import type { ComponentChildren } from 'preact';
import { openPage } from '#core/pages';
import { heartOfCouple, ringOfCouple } from '#features/contacts/coupleHearts';
import { openCoupleSpace } from '#features/contacts/coupleSpace';
import { lookupMessage } from '#l10n';
import { type RelationShipInfo, RelationShipType } from '#proto/friendship/relations_pb';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { FreePlace } from './FreePlace';

interface CoupleCardProps {
  /**
   * The owner of the profile, whose face is always the first half and cannot be tapped.
   */
  uid: bigint;
  name: string;
  /** Nobody yet on one's own profile: then the card asks for somebody. */
  partner: RelationShipInfo | undefined;
}

/** The lower ones lie under the names. */
const corners = [
  'start-0.5 top-0.5',
  'end-0.5 top-0.5 -scale-x-100',
  'start-0.5 bottom-0.5 -scale-y-100 opacity-30',
  'end-0.5 bottom-0.5 -scale-100 opacity-30',
];

/** Two partners, how long they have been a couple, and how close they are. */
export function CoupleCard({ uid, name, partner }: CoupleCardProps) {
  // Without a partner the reward is undefined. Whenever no address comes back, the built-in heart
  // video plays instead.
  const heart = heartOfCouple(partner?.reward);
  // Looked up once and given to both faces, so the two partners always wear the same ring.
  const ring = ringOfCouple(partner?.reward);
  // The card isolates its stacking, so the layers at -z-10 stay behind its content but in front of
  // whatever lies under the card. The corners are one picture mirrored by fixed scales, and their
  // wrapper is set to ltr so that start stays on the left in a right-to-left language; otherwise
  // the mirrored corners would change sides.
  return (
    <div class="relative isolate flex h-33.5 items-start justify-between overflow-hidden rounded-card-small px-4 pt-2 text-white">
      <Picture name="assets/my/profile_relationship_cp_bg.png" fit="cover" class="absolute inset-0 -z-10 size-full" />
      <span dir="ltr" class="absolute inset-0 -z-10">
        {corners.map((corner) => (
          <Picture key={corner} name="assets/my/profile_relationship_cp_corner.png" class={`absolute h-15 w-23 ${corner}`} />
        ))}
      </span>
      <Half name={name}>
        <Face uid={uid} ring={ring} />
      </Half>
      <div class="relative flex min-w-0 flex-1 flex-col items-center">
        <span class="relative grid size-23 place-items-center">
          {heart ? (
            <NetworkImageView address={heart} shown={{ width: 92 }} class="absolute! inset-0 size-full" />
          ) : (
            <Picture name="assets/lottie/home/cp_heart_vap_0/video.mp4" class="absolute inset-0 size-full" />
          )}
          {partner && (
            <span class="relative flex flex-col items-center text-center leading-none [text-shadow:0_1px_3px_rgb(120_0_50/80%)]">
              <b class="text-base tabular-nums">{Number(partner.day)}</b>
              <span class="font-semibold text-2xs">{lookupMessage('profile_relationship_cp_day', { n: Number(partner.day) })}</span>
            </span>
          )}
        </span>
        <span class="relative mt-0.5 grid h-6 w-25 place-items-center">
          <Picture name="assets/my/profile_relationship_cp_day_bg.png" fit="fill" class="absolute inset-0 size-full" />
          <b class="relative max-w-20 truncate text-2xs">{partner ? `LV.${partner.cpLevel}` : lookupMessage('profile_home_cp_no_days')}</b>
        </span>
      </div>
      {partner ? (
        <Half name={partner.nickname}>
          <button
            type="button"
            aria-label={partner.nickname}
            class="pressable"
            onClick={() => void openPage('myHome', { uid: partner.uid, name: partner.nickname })}
          >
            <Face uid={partner.uid} ring={ring} />
          </button>
        </Half>
      ) : (
        <Half>
          <FreePlace type={RelationShipType.RelationType_CP} class="m-4 size-16 ring-[#FFC072]" />
        </Half>
      )}
    </div>
  );
}

/**
 * The name stands in a bdi, so a name written in the other direction does not disturb its
 * surroundings. It defaults to empty for the free place, which has nobody to name.
 */
const Half = ({ name = '', children }: { name?: string; children: ComponentChildren }) => (
  <span class="flex w-24 shrink-0 flex-col items-center">
    {children}
    <bdi class="max-w-full truncate text-xs">{name}</bdi>
  </span>
);

/**
 * The order of the layers matters: the built-in animation comes before the avatar and lies behind
 * it, while a ring comes after and lies on top. An empty ring selects the animation, so the two
 * never show together.
 */
const Face = ({ uid, ring }: { uid: bigint; ring: string }) => (
  <span class="relative grid size-24 place-items-center">
    {!ring && <Picture name="assets/lottie/home/cp_mic_level_1/data.json" class="absolute inset-0 size-full" />}
    <AvatarImage uid={uid} size={64} class="relative rounded-full ring-2 ring-[#FFC072]" />
    {ring && <NetworkImageView address={ring} shown={{ width: 96 }} class="absolute! inset-0 size-full" />}
  </span>
);

/**
 * Pushes itself to the far end with an automatic margin, so it belongs in a flex row, such as a
 * heading. The uid is handed on to openCoupleSpace as it is.
 */
export const CoupleSpaceLink = ({ uid }: { uid: bigint }) => (
  <button
    type="button"
    class="pressable touch-target ms-auto flex items-center gap-0.5 font-semibold text-xs"
    onClick={() => void openCoupleSpace(uid, 'personal')}
  >
    {lookupMessage('profile_home_cp_space_title')}
    <Picture name="assets/my/profile_home_arrow_right.png" class="size-3.5" />
  </button>
);
