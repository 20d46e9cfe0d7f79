/*
 * Settles how people come into a group: by making one, joining it, applying to it or being
 * invited. The handlers find out who calls and what the request brings, then hand over to
 * joinGroup or invite. The two meet in the group_invitation table: invite writes who called whom,
 * and joinGroup reads it to open a private group and, if the inviter looks after the group, to
 * skip the checks and the time that a removed person must wait. Both first look at whether an
 * application or membership already settles the matter.
 */
import { Code } from '@connectrpc/connect';
import { DAY_MS } from '#core/clock';
import type { PlaceMark } from '#proto/core/place_pb';
import { GroupAttribute, InviteSource, JoinStatus, ValidationSetting } from '#proto/group/enums_pb';
import { Group } from '#proto/group/group_pb';
import { PushMessageSchema } from '#proto/group/pushes_pb';
import { GroupInviteMessageStatus } from '#proto/messenger/invitations_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { callerOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { sendMessage } from '#server/chat/messages';
import { needNoBlock } from '#server/contacts/follows';
import { needWay } from '#server/contacts/gate';
import { keepInvitation } from '#server/posts/interactions';
import { apply, joinStatusOf, letInWaiting } from './applications';
import { unmetCondition } from './automaticApproval';
import { soundAvatar, soundLabels, soundTags } from './choices';
import { autoValidationBytes, placeMarkBytes, shownAvatarOf } from './groupInfo';
import { type ChatGroup, livingGroupOf, looksAfter, MOST_GROUPS, memberOf, membersOf, needGroupManager, needMember } from './groups';
import { opensGroup } from './links';
import { createGroup, hasOtherFamily, letIn } from './membership';

/** The app lets so many be chosen at once, see `shareAmountLimit`. */
const MOST_INVITED = 99;
/**
 * The refusal in joinGroup says "3 days" in plain text, so the two must change together.
 */
const OUT_MS = 3 * DAY_MS;

/**
 * Gives the inviter but not their standing. Callers ask looksAfter at that moment, so an
 * invitation loses weight once its inviter leaves or is an ordinary member again.
 */
const invitationOf = ({ database }: Service, groupId: bigint, uid: bigint) =>
  database.get<{ inviter: bigint }>('SELECT inviter FROM group_invitation WHERE group_id = ? AND uid = ?', [groupId, uid]);

/** Whoever was removed stays out for a while. */
const isKeptOut = (service: Service, groupId: bigint, uid: bigint): boolean =>
  Number(memberOf(service, groupId, uid)?.removed_at ?? 0n) > service.now() - OUT_MS;

interface Wish {
  /** What they write to those who decide; without it they read first what is asked of them. */
  reason: string;
  /** Came by a link that opens the group */
  hasLink?: boolean;
  /**
   * Handed on to unmetCondition, so it matters only where people are checked.
   */
  location?: PlaceMark;
}

/** Lets somebody in, asks those who decide, or refuses them. Who was called by one of those who decide needs nothing else. */
export function joinGroup(service: Service, groupId: bigint, uid: bigint, { reason, hasLink, location }: Wish) {
  const group = livingGroupOf(service, groupId);
  // One transaction, so that the checks and the entry or application that follows rest on the same
  // state.
  return service.database.transaction(() => {
    const joinStatus = joinStatusOf(service, groupId, uid);
    // Whoever is in already or has an application waiting just reads that again, so a repeated
    // request files nothing twice.
    if (joinStatus !== JoinStatus.JOIN_UNDEFINED) return { joinStatus };
    if (hasOtherFamily(service, groupId, uid)) throw refusal(Code.FailedPrecondition, 'HAS_FAMILY', 'You can only be in one family group');
    const invitation = invitationOf(service, groupId, uid);
    // Any invitation opens a private group, also one whose inviter no longer looks after it. That
    // difference counts only from the next step on.
    if (!invitation && !hasLink && Number(group.attribute) === GroupAttribute.PRIVATE)
      throw refusal(Code.PermissionDenied, 'PRIVATE_GROUP', 'Private group, users can only join by invitation');
    const isVouchedFor = invitation && looksAfter(service, groupId, invitation.inviter);
    // Neither a link nor an ordinary member's invitation shortens the wait. Somebody removed 2
    // days ago is refused, 4 days ago not; a removed_at of 0, as removeInactive leaves it, never
    // holds anybody back.
    if (isKeptOut(service, groupId, uid) && !isVouchedFor)
      throw refusal(Code.PermissionDenied, 'REMOVED_MEMBER', 'Cannot join this group within 3 days after removal');
    const isChecked = !isVouchedFor && Number(group.validation) === ValidationSetting.SETTING_ON;
    // Undefined means that nothing stands in the way, either because nobody checks or because the
    // condition is met. A group that checks without naming a condition therefore has to get a
    // reason from unmetCondition, or it would let in everybody.
    const refuseReason = isChecked ? unmetCondition(service, group, uid, location) : undefined;
    if (refuseReason === undefined) {
      letIn(service, groupId, uid, invitation?.inviter);
      return { joinStatus: JoinStatus.JOIN_PASS };
    }
    if (!reason) return { joinStatus: JoinStatus.JOIN_REFUSE, refuseReason };
    apply(service, groupId, uid, reason.trim());
    return { joinStatus: JoinStatus.JOIN_VALIDATION };
  });
}

/** Calls somebody into a group by a message, which opens it to them. */
export function invite(service: Service, group: ChatGroup, by: bigint, invited: bigint, inviteType: InviteSource): void {
  // Somebody who had applied may be let in right here; then no invitation is kept and no message
  // sent.
  if (letInWaiting(service, group.id, invited, by)) return;
  // An invitation by who looks after the group opens more than that of a member: it stays.
  const before = invitationOf(service, group.id, invited);
  // The one case that leaves the old row is an ordinary member inviting after somebody who still
  // looks after the group. Without this, that later invitation would take away the right to skip
  // the checks.
  if (!before || looksAfter(service, group.id, by) || !looksAfter(service, group.id, before.inviter))
    service.database.run('INSERT OR REPLACE INTO group_invitation VALUES (?, ?, ?)', [group.id, invited, by]);
  // Comes before the push below, which carries the messageId that this returns.
  const { messageId } = sendMessage(service, {
    sender: { type: PeerType.USER, id: by },
    receiver: { type: PeerType.USER, id: invited },
    payload: {
      content: {
        case: 'groupInviteMessage',
        value: {
          groupId: group.id,
          inviteId: by,
          groupName: group.name,
          text: group.introduction,
          groupMemberNum: membersOf(service, group.id).length,
          avatarKey: shownAvatarOf(group),
          sourceId: group.source_id,
          sourceType: Number(group.source_type),
          status: GroupInviteMessageStatus.STATUS_NORMAL,
        },
      },
    },
  });
  keepInvitation(service, invited, { actor: by, groupId: group.id });
  const value = { sender: by, receiver: invited, groupId: group.id, messageId, inviteType };
  service.pushToUser(invited, PushMessageSchema, { event: { case: 'groupInviteUpdate', value } });
}

export function routes(router: Router, service: Service) {
  const { database } = service;

  router.rpc(Group.method.createGroup, (request, context) => {
    const owner = callerOf(context);
    // Disbanded groups don't count. With 19 groups a person may make one more, with 20 they are
    // refused.
    const { owned } = database.get<{ owned: bigint }>('SELECT count(*) AS owned FROM chat_group WHERE owner = ? AND NOT ended', [owner])!;
    if (owned >= MOST_GROUPS) throw refusal(Code.ResourceExhausted, 'TOO_MANY_GROUPS', `You can have ${MOST_GROUPS} groups of your own`);
    return {
      groupId: createGroup(service, {
        owner,
        name: request.name,
        source_type: BigInt(request.source),
        source_id: request.sourceId,
        avatar_key: soundAvatar(service, owner, request.avatarKey),
        new_picture_at: BigInt(request.avatarKey ? service.now() : 0),
        tag_ids: soundTags(request.groupTagIds),
        labels: soundLabels(request.groupLabels),
        attribute: BigInt(request.attribute || GroupAttribute.PUBLIC),
        validation: BigInt(request.validationSetting || ValidationSetting.SETTING_OFF),
        auto_validation: autoValidationBytes(request.autoValidationSetting),
        place_id: request.placeId,
        place_mark: placeMarkBytes(request.placeMark),
      }),
    };
  });

  router.rpc(Group.method.joinGroupWithValidation, ({ groupId, joinReason, location, joinSource }, context) => {
    const uid = callerOf(context);
    // What inviteId holds depends on the source: here it is the uid of who sent the invitation,
    // below it is the code of a link, which opensGroup has to confirm.
    if (joinSource?.inviteSource === InviteSource.INVITE_SOURCE_IM) needNoBlock(service, uid, joinSource.inviteId);
    const hasLink = joinSource?.inviteSource === InviteSource.INVITE_SOURCE_DEEP_LINK && opensGroup(service, groupId, joinSource.inviteId);
    return joinGroup(service, groupId, uid, { reason: joinReason, location, hasLink });
  });

  router.rpc(Group.method.inviteJoinGroup, ({ groupId, inviteUidList, inviteSource }, context) => {
    const uid = callerOf(context);
    const group = livingGroupOf(service, groupId);
    // Any member may invite to a public group, but a private one asks for the owner or an
    // administrator, since an invitation there opens the door.
    (Number(group.attribute) === GroupAttribute.PRIVATE ? needGroupManager : needMember)(service, groupId, uid);
    // Counts the list as it was sent, before duplicates are dropped: 99 entries pass, 100 don't.
    if (inviteUidList.length > MOST_INVITED)
      throw refusal(Code.InvalidArgument, 'TOO_MANY_INVITED', `You can invite up to ${MOST_INVITED} users at a time`);
    // Who can't be reached is left out; the person reads why when nobody is left.
    let refused: unknown;
    // The Set keeps somebody who is named twice from being invited twice. Those already in the
    // group are skipped without an error.
    const people = [...new Set(inviteUidList)].filter((invited) => {
      if (joinStatusOf(service, groupId, invited) === JoinStatus.JOIN_PASS) return false;
      try {
        needWay(service, uid, invited);
        return true;
      } catch (error) {
        // Keeps the latest reason only. If one person is in the group and another can't be
        // reached, nobody is left and the caller reads why the second was refused.
        refused = error;
        return false;
      }
    });
    if (!people.length) throw refused ?? refusal(Code.AlreadyExists, 'IN_GROUP', 'They are in this group already');
    // The invitations are written together, so a failure halfway doesn't leave part of the list
    // invited in the database.
    database.transaction(() => {
      for (const invited of people) invite(service, group, uid, invited, inviteSource);
    });
    return {};
  });
}
