import { pushRouteLink, topPage } from '#core/pages';
import { currentHomeTab } from '#core/pages/home';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { Auth } from '#proto/auth/auth_pb';
import { showInTurn } from '#ui/overlay';

/** Later they have found something else to do. */
const PATIENCE_MS = 5000;

/** Leads whoever has come for nothing else to what waits for them now, such as their team. */
export async function checkPushRoute(): Promise<void> {
  const tab = currentHomeTab.peek();
  const isHome = () => currentUserId.peek() > 0n && topPage.peek()?.name === 'main' && currentHomeTab.peek() === tab;
  if (!isHome()) return;
  const { url } = await unaryCall(Auth.method.getJumpInfo, {}, { silent: true });
  if (url) await showInTurn(() => pushRouteLink(url), { kind: 'celebration', patience: PATIENCE_MS, when: isHome });
}
