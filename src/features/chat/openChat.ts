import { openPage, type PageParameters } from '#core/pages';
import { showLocalizedToast } from '#ui/overlay';

type Way = Pick<PageParameters<'chat'>, 'name' | 'scene' | 'from_function'>;

/** Opens the conversation with a person. `from_function` says where it was asked for. */
export async function toChatByUid(uid: bigint, way: Way = {}): Promise<unknown> {
  if (uid) return openPage('chat', { uid, type: 1, ...way });
  showLocalizedToast('chat_group_member_search_null');
  return undefined;
}
