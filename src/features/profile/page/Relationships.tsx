/*
 * Shows a person's bonds as a couple card and a row of up to three places. The bonds come from a
 * signal by uid; the partner is taken out first and the others are dealt to the fixed places by
 * type. The owner also sees places without a bond, each offering an invitation, while visitors see
 * only the filled ones. If that leaves nothing, the whole section is absent.
 */
import { openPage } from '#core/pages';
import { currentUserId } from '#core/session';
import { relationName } from '#features/chat/relations';
import { bondsOf } from '#features/contacts/bonds';
import { openWebPage } from '#features/web';
import { lookupMessage } from '#l10n';
import { type RelationShipInfo, RelationShipType } from '#proto/friendship/relations_pb';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { CoupleCard, CoupleSpaceLink } from './CoupleCard';
import { FreePlace } from './FreePlace';

const { RelationType_CP: CP, RelationType_BESTIE: BESTIE, RelationType_FRIEND: FRIEND } = RelationShipType;

/** Besides a partner there is a place for one bestie and two friends. */
const places = [
  { type: BESTIE, ground: 'assets/my/profile_relationship_bestie_bg.png' },
  { type: FRIEND, ground: 'assets/my/profile_relationship_friend_bg.png' },
  { type: FRIEND, ground: 'assets/my/profile_relationship_friend_bg.png' },
] as const;

/** Whom somebody calls their partner, bestie or friend. On one's own profile a free place asks for somebody. */
export function Relationships({ uid, name }: { uid: bigint; name: string }) {
  const bonds = bondsOf(uid).value;
  // Undefined bonds draw nothing, not even for the owner. An empty list passes, and gives the
  // owner the couple card and three free places.
  if (!bonds) return null;
  const isMine = uid === currentUserId.value;
  const partner = bonds.find(({ type }) => type === CP);
  // filter() returns a new array, so the splicing below doesn't alter the list held by the signal.
  const left = bonds.filter(({ type }) => type !== CP);
  const filled = places.map((place) => {
    const at = left.findIndex(({ type }) => type === place.type);
    // Each bond is removed once it has a place. With friends A and B and no bestie, the bestie
    // place stays undefined, the first friend place takes A and the second finds B. If A stayed in
    // the list, both would show A. A third friend would remain in the list and not be drawn.
    return { ...place, bond: at < 0 ? undefined : left.splice(at, 1)[0] };
  });
  // For the owner all three places remain, so the check below can hide the section only from
  // visitors.
  const shown = filled.filter(({ bond }) => bond || isMine);
  if (!shown.length && !partner) return null;
  // The couple space link needs a partner and a viewer who is one of the two. List keys include
  // the index because the friend type occurs twice and would give the same key.
  return (
    <section class="mt-4 flex flex-col gap-2.5">
      <div class="flex items-center gap-0.5">
        <h3 class="font-bold text-sm">{lookupMessage('profile_relationship_title')}</h3>
        <button
          type="button"
          aria-label={lookupMessage('profile_relationship_rules')}
          class="pressable touch-target"
          onClick={() => void openWebPage('/omcCommonality/cp-rule/?fullScreen=0')}
        >
          <Picture name="assets/my/profile_relationship_rule_ic.png" class="size-5 text-ink-faint" />
        </button>
        {partner && (isMine || partner.uid === currentUserId.value) && <CoupleSpaceLink uid={uid} />}
      </div>
      {(partner || isMine) && <CoupleCard uid={uid} name={name} partner={partner} />}
      {shown.length > 0 && (
        <ul class="grid grid-cols-3 gap-2.5">
          {shown.map(({ type, ground, bond }, index) => (
            <li
              key={`${type} ${index}`}
              class="relative isolate flex min-h-31 flex-col items-center gap-1 overflow-hidden rounded-card-small pb-2 text-white"
            >
              <Picture name={ground} fit="cover" class="absolute inset-0 -z-10 size-full" />
              <span class="max-w-full truncate rounded-b-lg bg-black/20 px-3 py-0.5 text-center font-semibold text-xs">
                {relationName(type)}
              </span>
              {bond ? <Bound bond={bond} /> : <FreePlace type={type} class="my-auto size-15 ring-white/20" />}
            </li>
          ))}
        </ul>
      )}
    </section>
  );
}

/**
 * Leads to the bound person's own profile. The day count is turned into a plain number before it
 * goes into the text.
 */
const Bound = ({ bond: { uid, nickname, day } }: { bond: RelationShipInfo }) => (
  <button
    type="button"
    class="pressable flex w-full flex-col items-center gap-0.5 px-1 pt-1"
    onClick={() => void openPage('myHome', { uid, name: nickname })}
  >
    <AvatarImage uid={uid} size={60} class="rounded-full ring-2 ring-white/60" />
    <bdi class="mt-1 max-w-full truncate text-xs">{nickname}</bdi>
    <span class="text-2xs opacity-80">{lookupMessage('profile_relationship_day', { day: Number(day) })}</span>
  </button>
);
