import { untracked } from '@preact/signals';
import { unaryCall } from '#core/rpc';
import { type Scope, setScopedTimeout, watch } from '#core/scope';
import { currentUserId, sessionScope } from '#core/session';
import { currentRoom } from '#features/room';
import { sharedInText } from '#platform/sharedIn';
import { GameInvite } from '#proto/game/invite/invite_pb';
import { showLocalizedToast } from '#ui/overlay';
import { openShareSheet } from '.';

/** The app has been opened anew, and is perhaps on its way back into a room. */
const ENTRY_MS = 5_000;

function enteredRoom(): Promise<typeof currentRoom.value> {
  const wait = sessionScope().child('way into the room');
  return new Promise((resolve) => {
    watch(wait, () => void (currentRoom.value && resolve(currentRoom.value)));
    setScopedTimeout(wait, () => resolve(undefined), ENTRY_MS);
  }).finally(wait.end) as Promise<typeof currentRoom.value>;
}

const isTeamLink = (gameLink: string): Promise<boolean> =>
  unaryCall(GameInvite.method.checkGameLink, { gameLink }, { silent: true }).then(
    ({ gameName }) => gameName !== '',
    () => false,
  );

/** Another app has opened this one to hand something over. Whoever has to sign in first finds it then. */
export function receiveShared(scope: Scope): void {
  if (!sharedInText()) return;
  const wait = scope.child('sign-in before sharing');
  watch(wait, () => {
    if (!currentUserId.value) return;
    queueMicrotask(wait.end);
    void untracked(offerSharedIn);
  });
}

/** Somebody has shared something into the app: the way into their team goes to those they call into their room, all else to a friend. */
async function offerSharedIn(): Promise<void> {
  const text = sharedInText();
  const [link] = /https:\/\/\S+/.exec(text) ?? [];
  if (link && (await isTeamLink(link))) {
    const room = await enteredRoom();
    if (room?.publishing.mayPublish.peek() && room.info.has('outsideGame'))
      return (await import('#features/room/inviting/InviteTeam')).openInviteTeam(room, link);
    showLocalizedToast('channel_team_link_share_tips');
  }
  await openShareSheet({ kind: 'message', payload: { content: { case: 'textMessage', value: { content: text } } } });
}
