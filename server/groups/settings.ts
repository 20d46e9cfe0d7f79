/*
 * Changes what a group says about itself and how it takes people in, and lets members choose how
 * loudly it reaches them. Changes to the group need an administrator, a few of them the owner, and
 * pass through changeGroup inside a transaction. The notification setting belongs to one member,
 * so it is written to their own row and pushed to nobody else. Texts, labels and tags are brought
 * into shape on the way in, mostly by the helpers from choices.
 */
import { ValidationSetting } from '#proto/group/enums_pb';
import { Group } from '#proto/group/group_pb';
import { PushMessageSchema } from '#proto/group/pushes_pb';
import { callerOf } from '#server/base/caller';
import type { Router, Service } from '#server/base/service';
import { answerApplications } from './applications';
import { groupConfig, soundAvatar, soundLabels, soundName, soundTags } from './choices';
import { autoValidationBytes, changeGroup, groupInfoOf, placeMarkBytes } from './groupInfo';
import { type ChatGroup, groupOf, needGroupManager, needGroupOwner, needMember } from './groups';
import { roomLeft } from './membership';

/**
 * Longer texts are cut and not refused. The length counts UTF-16 units, so many emoji take two.
 */
const INTRODUCTION_LENGTH = 200;
const ANNOUNCEMENT_LENGTH = 1000;

interface Announcement {
  id: bigint;
  text: string;
  editor: bigint;
  created_at: bigint;
  updated_at: bigint;
}

export function routes(router: Router, service: Service) {
  const { database, now } = service;
  // Called from here on without its object, so transaction must not depend on `this`.
  const inOneGo = database.transaction;

  router.rpc(Group.method.getGroupConfig, () => groupConfig);

  router.rpc(Group.method.updateGroup, (request, context) => {
    const { groupId } = request;
    const uid = callerOf(context);
    needGroupManager(service, groupId, uid);
    // Who may remove members and what the picture is are for the owner alone, even if the rest of
    // the request is open to administrators.
    if (request.removeMemberSetting || request.avatarKey) needGroupOwner(service, groupId, uid);
    // Only what was sent gets into the change. An empty name, a 0 or an empty tag list counts as
    // not sent, so tags can't be emptied here. The introduction is compared with undefined
    // instead, so an empty one clears the old text.
    const change: Partial<ChatGroup> = {
      ...(request.name && { name: soundName(request.name) }),
      ...(request.avatarKey && { avatar_key: soundAvatar(service, uid, request.avatarKey), new_picture_at: BigInt(now()) }),
      ...(request.introduction !== undefined && { introduction: request.introduction.slice(0, INTRODUCTION_LENGTH) }),
      ...(request.attribute && { attribute: BigInt(request.attribute) }),
      ...(request.validationSetting && { validation: BigInt(request.validationSetting) }),
      ...(request.removeMemberSetting && { remove_member: BigInt(request.removeMemberSetting) }),
      ...(request.groupTagIds.length && { tag_ids: soundTags(request.groupTagIds) }),
      ...(request.autoValidationSetting && { auto_validation: autoValidationBytes(request.autoValidationSetting) }),
    };
    // The setting is stored before the waiting applications are answered, and both stand or fall
    // together. A group that is already full keeps them waiting.
    inOneGo(() => {
      changeGroup(service, groupId, change);
      // It is open now, also to who has asked before.
      if (request.validationSetting === ValidationSetting.SETTING_OFF && roomLeft(service, groupId) > 0)
        answerApplications(service, groupId, uid, true);
    });
    return {};
  });

  router.rpc(Group.method.updateGroupLabels, ({ groupId, labels }, context) => {
    needGroupManager(service, groupId, callerOf(context));
    // The labels are replaced as a whole; unlike the tags in updateGroup, an empty list is passed
    // on too.
    inOneGo(() => changeGroup(service, groupId, { labels: soundLabels(labels) }));
    return {};
  });

  router.rpc(Group.method.updateGroupPlaceMark, ({ groupId, placeId, placeMark }, context) => {
    needGroupManager(service, groupId, callerOf(context));
    inOneGo(() => changeGroup(service, groupId, { place_id: placeId, place_mark: placeMarkBytes(placeMark) }));
    return {};
  });

  router.rpc(Group.method.updateGroupAnnouncement, ({ groupId, announcementInfo }, context) => {
    const uid = callerOf(context);
    needGroupManager(service, groupId, uid);
    // Spaces at the ends are removed before the cut, so they don't use up the length. Without
    // announcementInfo the text is empty.
    const text = announcementInfo?.text.trim().slice(0, ANNOUNCEMENT_LENGTH) ?? '';
    // Changes the announcement if this group has one with that id, and otherwise adds a new one. A
    // missing id becomes 0, which no row gets by itself, so it leads to the INSERT. So does the id
    // of another group's announcement, whose text stays untouched because group_id is part of the
    // condition.
    const stored = inOneGo(() => {
      const row =
        database.get<Announcement>(
          'UPDATE group_announcement SET text = ?, editor = ?, updated_at = ? WHERE id = ? AND group_id = ? RETURNING *',
          [text, uid, now(), announcementInfo?.id ?? 0n, groupId],
        ) ??
        database.get<Announcement>(
          'INSERT INTO group_announcement (group_id, text, editor, created_at, updated_at) VALUES (?1, ?2, ?3, ?4, ?4) RETURNING *',
          [groupId, text, uid, now()],
        )!;
      // No column of the group changes, but the call lets its members hear of the announcement.
      changeGroup(service, groupId);
      return row;
    });
    const { id, editor, created_at, updated_at } = stored;
    return { announcementInfo: { id, text, editorId: editor, createAt: created_at, updateAt: updated_at } };
  });

  router.rpc(Group.method.notificationSetting, ({ groupId, setting }, context) => {
    const uid = callerOf(context);
    needMember(service, groupId, uid);
    database.run('UPDATE group_member SET notification = ? WHERE group_id = ? AND uid = ?', [setting, groupId, uid]);
    // Their other devices are silent too, or not any more.
    const value = groupInfoOf(service, groupOf(service, groupId), uid);
    // The info was read after the UPDATE, so it carries the new setting.
    service.pushToUser(uid, PushMessageSchema, { event: { case: 'groupInfoUpdate', value } });
    return {};
  });
  router.rpc(Group.method.getGroupNotificationSetting, (_request, context) => {
    const rows = database.all<{ group_id: bigint; notification: bigint }>(
      'SELECT group_id, notification FROM group_member WHERE uid = ? AND NOT gone',
      [callerOf(context)],
    );
    // Keys are the group ids as text, since an object can't have bigint keys. Groups that somebody
    // has left don't appear.
    return { settingMap: Object.fromEntries(rows.map((row) => [`${row.group_id}`, Number(row.notification)])) };
  });
}
