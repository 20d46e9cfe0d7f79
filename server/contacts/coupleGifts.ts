/*
 * Turns a certain type of gift into an invitation to be a couple, and takes the answer.
 * proposeByGift records the invitation and pushes it to giver and receiver with the same id; both
 * come back with that id through confirmCoupleInvitation. There the inviter of the row decides
 * what an answer means: from the person asked it settles the matter, from the giver it can only
 * take the question back.
 */
import { create } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { CoupleInvitationSchema, CouplePeerSchema } from '#proto/channel/couple_pb';
import { ChannelNotifyMessageSchema } from '#proto/channel/notify_pb';
import { CoupleConfirm } from '#proto/friendship/couples_pb';
import { Friendship } from '#proto/friendship/friendship_pb';
import { RelationInviteStatus, RelationShipType } from '#proto/friendship/relations_pb';
import { GiftType } from '#proto/gift/gift_pb';
import { callerOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import type { Gift } from '#server/gifts/giving';
import { pictureUrl } from '#server/pictures/pictures';
import { userInfoOf } from '#server/profile/people';
import { answerRelation, inviteTo } from './relationInvites';

/** Some gifts ask whoever gets them to be a couple with the giver: both are asked whether they mean it. */
export function proposeByGift(service: Service, { data, sender, receivers }: Gift): void {
  // Gifts of other types pass through without any effect, so this can be called for whatever is
  // given.
  if (data.type !== GiftType.GIFT_TYPE_CP) return;
  const [receiver] = receivers;
  // A couple has two people, so the gift needs exactly one receiver. None and several are refused
  // alike, before anything is stored.
  if (!receiver || receivers.length > 1) throw refusal(Code.InvalidArgument, 'INVALID_GIFT', 'Please choose who gets how many');
  // Recorded before anything is pushed, since both people need the id to answer.
  const invitationId = inviteTo(service, sender, receiver.uid, RelationShipType.RelationType_CP);
  const peerOf = (uid: bigint) => {
    const { nickname, gender } = userInfoOf(service, uid);
    return create(CouplePeerSchema, { uid, nickname, gender: Number(gender) });
  };
  const pair = { sender: peerOf(sender), receiver: peerOf(receiver.uid) };
  // One object for both, so each sees the same two people in the same roles. The line between them
  // shows the picture of the gift.
  const invitation = create(CoupleInvitationSchema, { invitationId, ...pair, heartLineUrl: pictureUrl(data.icon) });
  for (const uid of [sender, receiver.uid]) {
    service.pushToUser(uid, ChannelNotifyMessageSchema, { event: { case: 'coupleInvitations', value: { invitations: [invitation] } } });
  }
}

function takeBack({ database }: Service, invitationId: bigint): void {
  // The status is checked in the same statement that deletes, so an invitation that has been
  // answered can't be removed. No row gone means that there is nothing pending under this id, and
  // the giver is told so.
  const gone = database.run('DELETE FROM relation_invite WHERE id = ? AND status = ?', [invitationId, RelationInviteStatus.IS_PENDING]);
  if (!gone) throw refusal(Code.FailedPrecondition, 'INVITE_EXPIRED', 'This invitation has run out');
}

export function routes(router: Router, service: Service) {
  // Who was asked decides. Who has asked can take it back until then.
  router.rpc(Friendship.method.confirmCoupleInvitation, ({ invitationId, confirm }, context) => {
    const uid = callerOf(context);
    // Whatever isn't a clear acceptance counts as a no.
    const isYes = confirm === CoupleConfirm.COUPLE_CONFIRM_ACCEPT;
    // Finds out whether the caller is the one who asked. Anybody else, also with an id that
    // doesn't exist, goes on to answerRelation together with their uid.
    const own = service.database.get('SELECT 1 FROM relation_invite WHERE id = ? AND inviter = ?', [invitationId, uid]);
    // A yes from the giver changes nothing, because the other still has to decide; a no removes
    // the invitation while it is pending.
    if (!own) answerRelation(service, uid, invitationId, isYes);
    else if (!isYes) takeBack(service, invitationId);
    return {};
  });
}
