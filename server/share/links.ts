import { Code } from '@connectrpc/connect';
import { Share } from '#proto/share/share_pb';
import { callerOf } from '#server/caller';
import { addressOfGroup } from '#server/groups/links';
import { refusal } from '#server/refusal';
import type { Router, Service } from '#server/service';

const pages = {
  uid: 'myHome?uid',
  channelId: 'channel_live?channel_id',
  postId: 'ugcPost?postId',
} as const;

/** Links begin with "/", so they hold under whatever name the person reached this service. */
export function routes(router: Router, service: Service) {
  router.rpc(Share.method.getShareLink, ({ shareOrigin }, context) => {
    const uid = callerOf(context);
    const origin = shareOrigin?.origin;
    if (!origin?.case) throw refusal(Code.InvalidArgument, 'NOTHING_SHARED', 'There is nothing to share');
    if (origin.case === 'groupId') return { link: `/#/${addressOfGroup(service, origin.value, uid)}` };
    return { link: `/#/${pages[origin.case]}=${origin.value}` };
  });
}
