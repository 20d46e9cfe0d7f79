import { openPage } from '#core/pages';
import { currentUserId } from '#core/session';
import { relationName } from '#features/chat/relations';
import { bondsOf } from '#features/contacts/bonds';
import { heartOfCouple } from '#features/contacts/coupleHearts';
import { UserAvatar } from '#features/people/UserAvatar';
import { lookupMessage } from '#l10n';
import { type RelationShipInfo, RelationShipType } from '#proto/friendship/relations_pb';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';

const { RelationType_CP: CP, RelationType_BESTIE: BESTIE, RelationType_FRIEND: FRIEND } = RelationShipType;

/** How many places there are for each, and their grounds */
const places = [
  { type: CP, ground: 'assets/my/profile_relationship_cp_bg.png' },
  { type: BESTIE, ground: 'assets/my/profile_relationship_bestie_bg.png' },
  { type: FRIEND, ground: 'assets/my/profile_relationship_friend_bg.png' },
  { type: FRIEND, ground: 'assets/my/profile_relationship_friend_bg.png' },
] as const;

/** Whom somebody calls their partner, bestie or friend. On one's own profile a free place asks for somebody. */
export function Relationships({ uid }: { uid: bigint }) {
  const bonds = bondsOf(uid).value;
  if (!bonds) return null;
  const isMine = uid === currentUserId.value;
  const left = [...bonds];
  const filled = places.map((place) => {
    const at = left.findIndex(({ type }) => type === place.type);
    return { ...place, bond: at < 0 ? undefined : left.splice(at, 1)[0] };
  });
  const shown = filled.filter(({ bond }) => bond || isMine);
  if (!shown.length) return null;
  return (
    <section class="mt-4">
      <h3 class="mb-2 font-bold text-sm">{lookupMessage('profile_relationship_title')}</h3>
      <ul class="grid grid-cols-4 gap-2">
        {shown.map(({ type, ground, bond }, index) => (
          <li
            key={`${type} ${index}`}
            class="relative isolate flex flex-col items-center gap-1 overflow-hidden rounded-card-small px-1 pb-2 text-white"
          >
            <Picture name={ground} fit="cover" class="absolute inset-0 -z-10 size-full" />
            <span class="w-full truncate bg-black/15 px-1 py-0.5 text-center font-semibold text-2xs">{relationName(type)}</span>
            {bond ? <Bound bond={bond} /> : <Free type={type} />}
          </li>
        ))}
      </ul>
    </section>
  );
}

const Bound = ({ bond: { uid, nickname, day, type, reward } }: { bond: RelationShipInfo }) => (
  <button
    type="button"
    class="pressable flex w-full flex-col items-center gap-1 pt-1"
    onClick={() => void openPage('myHome', { uid, name: nickname })}
  >
    <UserAvatar uid={uid} size={44} class="rounded-full ring-2 ring-white/60">
      {type === CP && heartOfCouple(reward) && (
        <NetworkImageView address={heartOfCouple(reward)} class="absolute! -inset-e-1.5 -bottom-1 size-5" />
      )}
    </UserAvatar>
    <bdi class="max-w-full truncate text-2xs">{nickname}</bdi>
    <span class="text-2xs opacity-80">{lookupMessage('profile_relationship_day', { day: Number(day) })}</span>
  </button>
);

const Free = ({ type }: { type: RelationShipType }) => (
  <button
    type="button"
    aria-label={`${lookupMessage('share_title_invite')} ${relationName(type)}`}
    class="pressable my-auto grid size-11 place-items-center rounded-full bg-black/15 ring-2 ring-white/20"
    onClick={async () => (await import('./inviteSheet')).chooseForRelation(type)}
  >
    <Picture name="assets/my/profile_relationship_add_ic.png" class="size-5" />
  </button>
);
