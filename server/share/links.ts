import { Code } from '@connectrpc/connect';
import { type SharedKind, sharedPath } from '#core/sharedLinks';
import { Share } from '#proto/share/share_pb';
import { callerOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { invitationInLink } from '#server/groups/links';
import { expectFriends } from '#server/room/life/visits';
import { isInRoom } from '#server/room/rights';

const kinds = { uid: 'person', channelId: 'room', postId: 'post', groupId: 'group' } as const satisfies Record<string, SharedKind>;

/** Links begin with "/", so they hold under whatever name the person reached this service. */
export function routes(router: Router, service: Service) {
  router.rpc(Share.method.getShareLink, ({ shareOrigin, shareDesc }, context) => {
    const uid = callerOf(context);
    const origin = shareOrigin?.origin;
    if (!origin?.case) throw refusal(Code.InvalidArgument, 'NOTHING_SHARED', 'There is nothing to share');
    // The app asks for a link as soon as it could be needed; words come with it when it has gone to somebody.
    if (origin.case === 'channelId' && shareDesc && isInRoom(service, uid, origin.value)) expectFriends(service, origin.value);
    const invitation = origin.case === 'groupId' ? invitationInLink(service, origin.value, uid) : undefined;
    return { link: sharedPath(kinds[origin.case], origin.value, { invitation, by: uid }) };
  });
}
