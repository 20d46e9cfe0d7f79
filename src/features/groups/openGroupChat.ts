import { openPage, type PageParameters } from '#core/pages';
import { groupPeer, sessionIdOf } from '#features/chat';
import type { GroupInfo } from '#proto/group/group_info_pb';

type Way = Pick<PageParameters<'chat'>, 'from_function'>;

/** Opens the conversation of a group, also for who isn't in it yet. `from_function` says where it was asked for. */
export const openGroupChat = ({ groupId, name }: Pick<GroupInfo, 'groupId' | 'name'>, way: Way = {}): Promise<unknown> =>
  openPage('chat', { session: sessionIdOf(groupPeer(groupId)), name, ...way });
