import { pushRouteLink, topPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { Auth } from '#proto/auth/auth_pb';

/** Leads whoever has come for nothing else to what waits for them now, such as their team. */
export async function checkPushRoute(): Promise<void> {
  const isHome = () => currentUserId.peek() > 0n && topPage.peek()?.name === 'main';
  if (!isHome()) return;
  const { url } = await unaryCall(Auth.method.getJumpInfo, {}, { silent: true });
  if (url && isHome()) await pushRouteLink(url);
}
