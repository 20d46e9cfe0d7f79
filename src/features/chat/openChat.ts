import { openPage, type PageParameters } from '#core/pages';
import { showLocalizedToast } from '#ui/overlay';

type Way = Pick<PageParameters<'chat'>, 'name' | 'scene' | 'from_function'>;

/** Opens the conversation with a person. `from_function` says where it was asked for. */
export async function toChatByUid(uid: bigint, way: Way = {}): Promise<unknown> {
  if (uid) return openPage('chat', { uid, type: 1, ...way });
  showLocalizedToast('chat_group_member_search_null');
  return undefined;
}

/** Opens the conversations over the room that the person is in, at this one if it is given. */
export const openChatsInRoom = async (sessionId?: string): Promise<void> =>
  (await import('./floating/FloatingChat')).openFloatingChat(sessionId);
