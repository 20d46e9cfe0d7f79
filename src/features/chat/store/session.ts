import type { PageParameters } from '#core/pages';
import { isReservedUid } from '#features/contacts/contacts';
import type { Peer } from '#proto/messenger/peer_pb';
import { PeerType } from '#proto/messenger/peer_pb';

/** The other side of a conversation: a person, a system account or a group. */
export type ChatPeer = Pick<Peer, 'id' | 'type'> & { readonly name?: string };

export const userPeer = (id: bigint, name = ''): ChatPeer => ({ id, type: PeerType.USER, name });
export const groupPeer = (id: bigint, name = ''): ChatPeer => ({ id, type: PeerType.GROUP, name });

/** What a conversation is stored under: "12345_1" is the one with user 12345, "88_3" the one of group 88. */
export const sessionIdOf = ({ id, type }: ChatPeer): string => `${id}_${type}`;

/** The peer that a session id names. An id that names nobody gives 0n, and a missing kind `UNDEFINED`. */
export function peerOfSession(sessionId: string): ChatPeer {
  const [, id = '0', kind = '0'] = /^(\d+)?.*?(?:_(\d+))?$/.exec(sessionId) ?? [];
  return { id: BigInt(id), type: Number(kind) };
}

/** Whose conversation a page shows. */
export function peerOfPage({ session, uid = 0n, type = PeerType.USER, name }: PageParameters<'chat'>): ChatPeer {
  const peer = session ? peerOfSession(session) : { id: uid, type };
  // The app's own accounts are no people, whatever a link says.
  const isOfApp = peer.type === PeerType.USER && isReservedUid(peer.id);
  return { id: peer.id, type: isOfApp ? PeerType.SYSTEM : peer.type, name };
}
