import { unaryCall } from '#core/rpc';
import { Friendship } from '#proto/friendship/friendship_pb';
import { showInTurn } from '#ui/overlay';

const shown = new Set<bigint>();

/** Who would like to be the person's partner is answered at home, one after the other. None is shown twice by itself. */
export async function showCoupleInvitations(isHome: () => boolean): Promise<void> {
  const { list } = await unaryCall(Friendship.method.getCoupleInvitations, {}, { silent: true });
  const unseen = list.filter(({ invitationId }) => !shown.has(invitationId));
  if (!unseen.length) return;
  const { openInvitation } = await import('#features/chat/relationInvitation');
  for (const { invitationId } of unseen) {
    const open = () => {
      shown.add(invitationId);
      return openInvitation(invitationId);
    };
    await showInTurn(open, { when: () => isHome() && !shown.has(invitationId) });
  }
}
