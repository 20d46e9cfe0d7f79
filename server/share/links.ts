import { Code } from '@connectrpc/connect';
import { Share } from '#proto/share/share_pb';
import { callerOf } from '#server/caller';
import { refusal } from '#server/refusal';
import type { Router } from '#server/service';

const pages = {
  uid: 'myHome?uid',
  channelId: 'channel_live?channel_id',
  groupId: 'group_info_page?groupId',
  postId: 'ugcPost?postId',
} as const;

/** Links begin with "/", so they hold under whatever name the person reached this service. */
export function routes(router: Router) {
  router.rpc(Share.method.getShareLink, ({ shareOrigin }, context) => {
    callerOf(context);
    const origin = shareOrigin?.origin;
    if (!origin?.case) throw refusal(Code.InvalidArgument, 'NOTHING_SHARED', 'There is nothing to share');
    return { link: `/#/${pages[origin.case]}=${origin.value}` };
  });
}
