import { openPage, type PageParameters, topPage } from '#core/pages';
import { showLocalizedToast } from '#ui/overlay';
import { sparkFlag } from './spark/missions';
import { type ChatPeer, peerOfPage, sessionIdOf } from './store/session';

type Way = Pick<PageParameters<'chat'>, 'name' | 'scene' | 'from_function'>;

/** Opens the conversation with a person. `from_function` says where it was asked for. */
export async function toChatByUid(uid: bigint, way: Way = {}): Promise<unknown> {
  if (uid) return openPage('chat', { uid, type: 1, is_spark_user: sparkFlag(uid), ...way });
  showLocalizedToast('chat_group_member_search_null');
  return undefined;
}

/** Whether the page that the person looks at is the conversation with somebody, or of a group. */
export function isReading(peer: ChatPeer): boolean {
  const { name, parameters } = topPage.value ?? {};
  return name === 'chat' && sessionIdOf(peerOfPage(parameters as PageParameters<'chat'>)) === sessionIdOf(peer);
}

/** Opens the conversations over the room that the person is in, at this one if it is given. */
export const openChatsInRoom = async (sessionId?: string): Promise<void> =>
  (await import('./floating/FloatingChat')).openFloatingChat(sessionId);
