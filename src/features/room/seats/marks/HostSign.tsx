import type { UserInfo } from '#proto/core/user_pb';
import type { Room } from '../../room';

/** Before the name of somebody who hosts rooms of this kind. */
export function HostSign({ room, user }: { room: Room; user: UserInfo | undefined }) {
  const sign = user?.identityTags.find(({ micIconUrl, tabId }) => micIconUrl && (!tabId || tabId === room.info.tabId.value))?.micIconUrl;
  return sign ? <img src={sign} alt="" draggable={false} class="size-3 shrink-0" /> : null;
}
