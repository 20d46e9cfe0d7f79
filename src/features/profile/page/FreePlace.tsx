import { relationName } from '#features/chat/relations';
import { lookupMessage } from '#l10n';
import type { RelationShipType } from '#proto/friendship/relations_pb';
import { Picture } from '#ui/pictures/Picture';

/** A place on one's own profile that nobody has yet; it asks whom to invite. */
export const FreePlace = ({ type, class: className }: { type: RelationShipType; class: string }) => (
  <button
    type="button"
    aria-label={`${lookupMessage('share_title_invite')} ${relationName(type)}`}
    class={`pressable grid place-items-center rounded-full bg-black/15 ring-2 ${className}`}
    onClick={async () => (await import('./inviteSheet')).chooseForRelation(type)}
  >
    <Picture name="assets/my/profile_relationship_add_ic.png" class="size-6.5" />
  </button>
);
