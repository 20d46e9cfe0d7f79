/*
 * Silences single members or a whole group, and tells who is silenced. One request serves both:
 * with members named it goes through muteMember for each, without any it goes to muteAll. Either
 * way the flags, the notes and the call of changeGroup share one transaction. The two kinds of
 * muting are stored apart, in group_member and chat_group, so lifting one leaves the other as it
 * was.
 */
import { Code } from '@connectrpc/connect';
import { MuteStatus } from '#proto/group/enums_pb';
import { Group } from '#proto/group/group_pb';
import { GroupSystemMessageGroupMessageType as Notice } from '#proto/messenger/notices_pb';
import { PushType } from '#proto/offline_push/offline_push_pb';
import { callerOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { changeGroup } from './groupInfo';
import { groupOf, needGroupManager, needMember, standsAbove } from './groups';
import { noteInGroup, tellDecision } from './notes';

/** Who looks after a group decides who may write there. */
export function routes(router: Router, service: Service) {
  const { database } = service;

  function muteMember(groupId: bigint, target: bigint, by: bigint, isMuted: boolean): void {
    // The row matches only if its flag differs and the member hasn't left, so asking twice writes
    // no second note and sends no second notice.
    const isNews = database.run('UPDATE group_member SET muted = ?1 WHERE group_id = ?2 AND uid = ?3 AND muted <> ?1 AND NOT gone', [
      isMuted,
      groupId,
      target,
    ]);
    if (!isNews) return;
    noteInGroup(service, groupId, {
      type: isMuted ? Notice.MESSAGE_GROUP_MEMBER_MUTE : Notice.MESSAGE_GROUP_MEMBER_MUTE_CANCEL,
      operator: by,
      target,
      text: isMuted ? 'group_notice_muted' : 'group_notice_unmuted',
    });
    // Being muted is also told outside of the group; being unmuted is only noted within it.
    if (isMuted) tellDecision(service, groupId, target, { type: PushType.PUSH_TYPE_SYSTEM, by, text: 'You have been muted' });
  }

  /** All but those who look after the group */
  function muteAll(groupId: bigint, by: bigint, isMuted: boolean): void {
    // Nothing changes if the group is in that state already, so its version and its messages stay
    // as they are.
    if (Boolean(groupOf(service, groupId).muted) === isMuted) return;
    changeGroup(service, groupId, { muted: isMuted ? 1n : 0n });
    noteInGroup(service, groupId, {
      type: isMuted ? Notice.MESSAGE_GROUP_MUTE : Notice.MESSAGE_GROUP_MUTE_CANCEL,
      operator: by,
      text: isMuted ? 'group_notice_muted_all' : 'group_notice_unmuted_all',
    });
  }

  router.rpc(Group.method.setMute, ({ groupId, status, members }, context) => {
    const by = callerOf(context);
    needGroupManager(service, groupId, by);
    // All are checked before anybody is muted, so one who can't be muted stops the whole request.
    // An empty list passes, which leaves needGroupManager as the only condition for muting
    // everybody.
    if (!members.every((member) => standsAbove(service, groupId, by, member)))
      throw refusal(Code.PermissionDenied, 'NO_PERMISSION', 'This person looks after the group as well');
    // Any other status lifts the muting.
    const isMuted = status === MuteStatus.BANNING || status === MuteStatus.GROUP_BANNING;
    database.transaction(() => {
      // muteAll calls changeGroup itself, so it returns before the call below, which serves all
      // the named members at once.
      if (!members.length) return muteAll(groupId, by, isMuted);
      for (const member of members) muteMember(groupId, member, by, isMuted);
      changeGroup(service, groupId);
    });
    return {};
  });

  router.rpc(Group.method.getMute, ({ groupId }, context) => {
    needMember(service, groupId, callerOf(context));
    // Lists those who were muted one by one; muting the whole group adds nobody here and shows
    // only in groupMuteStatus.
    const muted = database.all<{ uid: bigint }>('SELECT uid FROM group_member WHERE group_id = ? AND muted AND NOT gone', [groupId]);
    return {
      groupMuteStatus: groupOf(service, groupId).muted ? MuteStatus.GROUP_BANNING : MuteStatus.UNBANNING,
      muteMemberList: muted.map((row) => row.uid),
    };
  });
}
