import { signal } from '@preact/signals';
import { subscribePush, whenHeard } from '#core/push';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { AnchorWorkerActionMessageSchema, AnchorWorkerApi } from '#proto/vemo/hostmanager/hostmanager_pb';

/** With whom a host has missions, the account that tells of them first; nothing for who isn't a host. */
export const missionPeers = signal<readonly bigint[] | undefined>(undefined);

/** For the address of a conversation: it shows a host what they earn there. */
export const sparkFlag = (uid: bigint): 1 | undefined => (missionPeers.peek()?.includes(uid) ? 1 : undefined);

async function refresh(session: Scope): Promise<void> {
  const { isAnchorWorker, reminded } = await unaryCall(AnchorWorkerApi.method.isAnchorWorker, {}, { silent: true });
  if (!isAnchorWorker) {
    missionPeers.value = undefined;
    return;
  }
  if (!reminded) void import('./welcomeHost').then(({ welcomeHost }) => welcomeHost(() => !session.ended));
  const { chatList } = await unaryCall(AnchorWorkerApi.method.getAnchorWorkerChatList, {}, { silent: true });
  missionPeers.value = chatList.map(({ uid }) => uid);
}

/** Follows whether the person is a host, and with whom they can earn something by talking. */
export function keepMissions(session: Scope): void {
  const look = whenHeard(() => refresh(session), session);
  subscribePush(AnchorWorkerActionMessageSchema, look, session);
  session.own(() => {
    missionPeers.value = undefined;
  });
}
