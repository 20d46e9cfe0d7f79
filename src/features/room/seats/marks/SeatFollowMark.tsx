import { useEffect } from 'preact/hooks';
import { checkRelation, contactOf, followUser, isFollowing } from '#features/contacts';
import { lookupMessage } from '#l10n';
import { showLocalizedToast, showRequestError } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';

const SOURCE = 'room_leadattention';

/** On the lower edge of an avatar of whom the person doesn't follow yet: a tap does. So small that the face can still be tapped. */
export function SeatFollowMark({ uid, top }: { uid: bigint; top: number }) {
  useEffect(() => void checkRelation(uid, SOURCE), [uid]);
  const contact = contactOf(uid).value;
  if (!contact || isFollowing(contact.relation)) return null;
  return (
    <button
      type="button"
      aria-label={`${lookupMessage('follow')}: ${contact.nickname}`}
      class="pressable absolute -mt-0.5 grid size-6 place-items-center"
      style={{ top }}
      onClick={() => void followUser(uid, SOURCE).then(() => showLocalizedToast('follow_successfully'), showRequestError)}
    >
      <span class="grid size-4 place-items-center rounded-full bg-accent text-on-accent">
        <Picture name="assets/channel/ic_follow.png" class="size-2.5" />
      </span>
    </button>
  );
}
