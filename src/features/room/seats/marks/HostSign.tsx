import { IdentityTagType, type UserInfo } from '#proto/core/user_pb';
import type { Room } from '../../room';

/** Before the name of somebody who hosts rooms of this kind. */
export function HostSign({ room, user }: { room: Room; user: UserInfo | undefined }) {
  const sign = user?.identityTags.findLast(
    ({ type, tabId }) => type === IdentityTagType.HOST && (!tabId || tabId === room.info.tabId.value),
  )?.micIconUrl;
  return sign ? <img src={sign} alt="" draggable={false} class="size-3 shrink-0" /> : null;
}
