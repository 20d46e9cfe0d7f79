/*
 * Draws one avatar at once and a second, smaller one when the service names a partner. The
 * relation is fetched by uid, and until an answer with an entry is there the first avatar stands
 * alone. Both share one way out, which closes the card and opens the home page of the person
 * tapped.
 */
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { UserAvatar } from '#features/people/UserAvatar';
import { lookupMessage } from '#l10n';
import { Friendship } from '#proto/friendship/friendship_pb';
import { useFetched } from '#ui/lists/useFetched';
import { Picture } from '#ui/pictures/Picture';
import type { CardProps } from './UserCard';

/** The person over the edge of the card, and their partner beside them. A tap leads to who it is. */
export function CardFaces({ uid, close }: Pick<CardProps, 'uid' | 'close'>) {
  const relation = useFetched(() => unaryCall(Friendship.method.getRelationInfo, { uid, onlyCp: true }, { silent: true }), [uid]);
  // Zero stands for nobody: it covers the time before the answer as well as an empty list, and the
  // test for more than 0n then leaves out the second avatar and its diamond.
  const partner = relation?.infos[0]?.uid ?? 0n;
  const show = (whom: bigint) => () => {
    close();
    void openPage('myHome', { uid: whom });
  };
  return (
    <div class="absolute -top-10">
      <button type="button" aria-label={lookupMessage('am_fix_translation_37')} class="pressable flex rounded-full" onClick={show(uid)}>
        <UserAvatar uid={uid} size={80} class="rounded-full border-2 border-panel" />
      </button>
      {partner > 0n && (
        <>
          <button
            type="button"
            aria-label={lookupMessage('profile_home_cp_space_title')}
            class="pressable absolute -inset-e-11 bottom-0 flex rounded-full"
            onClick={show(partner)}
          >
            <UserAvatar uid={partner} size={52} class="rounded-full border-2 border-panel" />
          </button>
          <Picture name="assets/my/profile_user_card_cp_diamond_ic.png" class="pointer-events-none absolute -inset-e-1.5 bottom-0 size-6" />
        </>
      )}
    </div>
  );
}
