/*
 * Stores which notices a person wants and answers other code that asks before sending one. The
 * setting is a packed protobuf message in notice_setting, while friends_only is a column of its
 * own beside it. Both the push calls and the game invite calls write that row through keep, so
 * each must leave alone what belongs to the other.
 */
import { create, fromBinary } from '@bufbuild/protobuf';
import { GameInvite } from '#proto/game/invite/invite_pb';
import { Push, type PushSetting, PushSettingSchema, PushType } from '#proto/offline_push/offline_push_pb';
import { callerOf } from '#server/base/caller';
import { packed } from '#server/base/records';
import type { Router, Service } from '#server/base/service';
import { follows } from '#server/contacts/follows';
import { isKnown } from '#server/contacts/gate';

const interactions: readonly PushType[] = [
  PushType.PUSH_TYPE_FOLLOW,
  PushType.PUSH_TYPE_INTERACTIVE_ATTITUDE,
  PushType.PUSH_TYPE_INTERACTIVE_COMMENT,
  PushType.PUSH_TYPE_INTERACTIVE_AT,
];

/**
 * Who has never saved anything gets an empty message, in which every switch is false. As the
 * switches turn things off, such a person wants all notices.
 */
function settingOf({ database }: Service, uid: bigint): PushSetting {
  const row = database.get<{ setting: Uint8Array }>('SELECT setting FROM notice_setting WHERE uid = ?', [uid]);
  return row ? fromBinary(PushSettingSchema, row.setting) : create(PushSettingSchema);
}

/** Whether somebody wants to be told of what others do. */
export function wantsNotice(service: Service, uid: bigint, type: PushType): boolean {
  const { newMsgAlertDisable, greetFollowMsgAlertDisable, interactMsgAlertDisable } = settingOf(service, uid);
  // The first switch silences every type, the other two only their own. With
  // interactMsgAlertDisable alone, a new follower isn't told of, but a close friend's coming still
  // is.
  const isOff =
    newMsgAlertDisable ||
    (greetFollowMsgAlertDisable && type === PushType.PUSH_TYPE_CLOSE_FRIEND_NEW_USER_COMING) ||
    (interactMsgAlertDisable && interactions.includes(type));
  return !isOff;
}

/** Whether somebody wants to be told when another writes to them, or calls. */
export function wantsToHearFrom(service: Service, uid: bigint, from: bigint): boolean {
  const { newMsgAlertDisable, strangerMsgAlertDisable, greetFollowMsgAlertDisable } = settingOf(service, uid);
  if (newMsgAlertDisable) return false;
  if (strangerMsgAlertDisable && !follows(service, uid, from)) return false;
  return !greetFollowMsgAlertDisable || isKnown(service, from, uid);
}

const takesFriendsOnly = ({ database }: Service, uid: bigint): boolean =>
  Boolean(database.get('SELECT 1 FROM notice_setting WHERE uid = ? AND friends_only', [uid]));

/** Whether somebody wants to be told when another would like to play with them: a friend, or else whom they follow. */
export function wantsInvitation(service: Service, uid: bigint, from: bigint): boolean {
  // Whoever the person doesn't follow can't invite them, whatever friends_only says. If they
  // follow the other but aren't followed back, the invitation is wanted with friends_only at 0 and
  // not at 1.
  if (settingOf(service, uid).teamGameInviteMsgAlertDisable || !follows(service, uid, from)) return false;
  return !takesFriendsOnly(service, uid) || follows(service, from, uid);
}

export function routes(router: Router, service: Service) {
  router.rpc(Push.method.getPushSetting, (_request, context) => ({ setting: settingOf(service, callerOf(context)) }));

  // On conflict only the setting column changes, so friends_only outlives every save.
  const keep = (uid: bigint, setting: PushSetting) =>
    service.database.run('INSERT INTO notice_setting (uid, setting) VALUES (?1, ?2) ON CONFLICT DO UPDATE SET setting = ?2', [
      uid,
      packed(PushSettingSchema, setting),
    ]);

  router.rpc(GameInvite.method.getInviteSetting, (_request, context) => {
    const uid = callerOf(context);
    const friend = takesFriendsOnly(service, uid);
    const disable = settingOf(service, uid).teamGameInviteMsgAlertDisable;
    return { setting: { disable, option: { friend, friendAndFocusOn: !friend } } };
  });
  router.rpc(GameInvite.method.inviteSetting, ({ setting }, context) => {
    const uid = callerOf(context);
    // The rest of the setting is read and written back, since keep replaces the whole message. It
    // also has to run first: it creates a missing row, without which the UPDATE below would change
    // nothing and lose friends_only.
    keep(uid, { ...settingOf(service, uid), teamGameInviteMsgAlertDisable: setting?.disable ?? false });
    service.database.run('UPDATE notice_setting SET friends_only = ? WHERE uid = ?', [Number(setting?.option?.friend ?? false), uid]);
    return {};
  });

  router.rpc(Push.method.pushSetting, ({ setting = create(PushSettingSchema) }, context) => {
    keep(callerOf(context), setting);
    return { setting };
  });
}
