/*
 * Lets a room's managers change its settings and shows a room's details to clients. An update
 * names the settings it means through bits in a flag; changeSettings goes through these bits in
 * order, checks or cuts each value, writes it to the room's row and tells the people present. The
 * route around it settles the caller's rights first and runs the whole change in one transaction.
 * A new picture takes two calls: one for a place to upload it to, then an update that names the
 * uploaded key.
 */
import { Code } from '@connectrpc/connect';
import { Channel } from '#proto/channel/channel_pb';
import { ChannelAccompany } from '#proto/channel/enums_pb';
import type { ChannelInfo } from '#proto/core/channel_pb';
import { ChannelAdminRole, CloseToTalk } from '#proto/core/enums_pb';
import { callerOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { isCompanion } from '#server/companions/skills';
import { tellWhereabouts } from '#server/contacts/online';
import { isUploaded, uploadPlace } from '#server/files/uploads';
import { endPublication } from '#server/home/publication';
import { userInfosOf } from '#server/profile/people';
import { rankInfoOf } from './battles/ranks';
import { proposePicture } from './newPicture';
import { HIDDEN_PASSWORD, tellPresence } from './presence';
import { needManager, roleOf } from './rights';
import { nameFrom, type Room, roomOf } from './rooms';

/** The bits of a change's flag: which settings it names. */
export const Named = { name: 1, picture: 2, password: 4, welcome: 8, topicContent: 16, topic: 32, figures: 64, talk: 128 } as const;

/**
 * Longer texts are cut to this length, not refused; the same goes for topics.
 */
const LONGEST_WELCOME = 200;
const LONGEST_TOPIC = 1000;
/**
 * Exactly four characters, none of them whitespace. The empty string doesn't match, which is why
 * changeSettings tests a password only when there is one.
 */
export const PASSWORD = /^[^\s]{4}$/;

/**
 * Only settings whose bit is set are touched: a flag of 5 is 1 + 4, so name and password change
 * and all else in info is ignored. The caller must have checked the rights and opened a
 * transaction, because a later setting can be refused after earlier ones were written, such as a
 * bad password after a good name. The room is the row as it was read before the change, and set
 * doesn't update it, so room.password below is still the old password.
 */
export function changeSettings(service: Service, room: Room, opUid: bigint, flag: number, info: ChannelInfo): void {
  // A column name can't be bound as a parameter, so it goes into the statement's text. It has to
  // stay a name written in the code, never one that came with a request; the value is bound.
  const set = (column: keyof Room, value: string | number | boolean) =>
    service.database.run(`UPDATE room SET ${column} = ? WHERE id = ?`, [value, room.id]);

  // The name that people are told is the one nameFrom returned, the same that is stored, not the
  // raw input.
  if (flag & Named.name) {
    const name = nameFrom(info.name);
    if (!name) throw refusal(Code.InvalidArgument, 'INVALID_NAME', 'Please give the room a name');
    set('name', name);
    tellPresence(service, room.id, { case: 'updateName', value: { opUid, name } });
  }
  if (flag & Named.picture) {
    const { roomPictureUrl: objectKey } = info;
    // An empty key skips the test for an upload and still goes on to proposePicture.
    if (objectKey && !isUploaded(service, 'image', objectKey))
      throw refusal(Code.FailedPrecondition, 'FILE_MISSING', 'The picture didn’t arrive, please try again');
    // The avatar_key column isn't written here; the key is handed to proposePicture along with who
    // asked for it.
    proposePicture(service, room, opUid, objectKey);
  }
  if (flag & Named.password) {
    const { password } = info;
    // An empty password is valid and unlocks the room.
    if (password && !PASSWORD.test(password)) throw refusal(Code.InvalidArgument, 'INVALID_PASSWORD', 'Please enter a 4-digit password');
    set('password', password);
    // Moves only when the password really differs from the old one. Sending the same one again
    // leaves the time alone, while taking the password away counts as a change.
    if (password !== room.password) set('password_at', service.now());
    if (password) endPublication(service, room.id);
    // People in the room learn that it was locked and by whom, but get a placeholder instead of
    // the password.
    const locked = { opUid, password: HIDDEN_PASSWORD };
    tellPresence(service, room.id, password ? { case: 'lock', value: locked } : { case: 'unlock', value: { opUid } });
    // Who is in a locked room is nobody else's business.
    const people = service.database.all<{ uid: bigint }>('SELECT uid FROM presence WHERE room_id = ?', [room.id]);
    // Runs only when the room goes from open to locked or back. From "" to "ab12" everybody
    // present is gone through; from "ab12" to "cd34" nobody is, as the room was locked before and
    // stays so.
    if (Boolean(password) !== Boolean(room.password)) for (const { uid } of people) tellWhereabouts(service, uid);
  }
  if (flag & Named.welcome) {
    // Cut once and used for both, so that the event carries the same text as the row.
    const welcomeMessage = info.welcomeMessage.slice(0, LONGEST_WELCOME);
    set('welcome', welcomeMessage);
    tellPresence(service, room.id, { case: 'updateWelcome', value: { opUid, welcomeMessage } });
  }
  if (flag & Named.topicContent) set('topic_content', info.topicContent.slice(0, LONGEST_TOPIC));
  if (flag & Named.topic) set('topic', info.topic.slice(0, LONGEST_TOPIC));
  // One event serves both topic settings, so it is sent once even when both bits are set.
  if (flag & (Named.topic | Named.topicContent)) {
    // Read again after the writes, since room still holds the old texts. When only one of the two
    // was changed, this also brings the other one along, which the event needs.
    const { topic, topic_content: topicContent } = roomOf(service, room.id);
    tellPresence(service, room.id, { case: 'updateTopic', value: { opUid, topic, topicContent } });
  }
  if (flag & Named.figures) {
    const { prohibitionOfFigure } = info;
    set('prohibition_of_figure', prohibitionOfFigure);
    tellPresence(service, room.id, { case: 'prohibitionOfFigure', value: { opUid, prohibitionOfFigure } });
  }
  if (flag & Named.talk) {
    // Anything but NOT_ALLOWED is stored as ALL_ALLOWED, so an unset or unknown value opens the
    // chat.
    const closeToTalk = info.closeToTalk === CloseToTalk.NOT_ALLOWED ? CloseToTalk.NOT_ALLOWED : CloseToTalk.ALL_ALLOWED;
    set('close_to_talk', closeToTalk);
    tellPresence(service, room.id, { case: 'closeToTalk', value: { opUid, closeToTalk } });
  }
}

export function routes(router: Router, service: Service) {
  router.rpc(Channel.method.updateChannel, ({ channelId, info, flag }, context) => {
    const uid = callerOf(context);
    const room = roomOf(service, channelId);
    // Stands before the transaction, as changeSettings doesn't ask for rights itself.
    needManager(service, room, uid);
    // Without info nothing changes and the call still succeeds. Number() is needed because a
    // bigint flag can't be combined with the plain numbers in Named; mixing the two with & throws.
    if (info) service.database.transaction(() => changeSettings(service, room, uid, Number(flag), info));
    return {};
  });

  // Only hands out a place for a jpg; the room stays as it is. The client uploads there and then
  // calls updateChannel with this objectKey as roomPictureUrl and the picture bit set.
  router.rpc(Channel.method.uploadChannelAvatar, ({ channelId }, context) => {
    const uid = callerOf(context);
    needManager(service, roomOf(service, channelId), uid);
    const { uploadUrl: url, objectKey, expiresAt } = uploadPlace(service, uid, 'image', 'jpg');
    return { uploadUrl: { url, objectKey, expireAt: BigInt(expiresAt) } };
  });

  // Gathers the answer from the room's row, its roles and its favourites. The rank is left out for
  // a room without stars.
  router.rpc(Channel.method.getChannelDetails, ({ channelId }) => {
    const room = roomOf(service, channelId);
    // The owner isn't among these, since ownership stands in the room's own row; that is why the
    // owner is added by hand for owners and companions below.
    const helpers = service.database.all<{ uid: bigint }>('SELECT uid FROM room_role WHERE room_id = ?', [channelId]);
    // Sorts the helpers by what roleOf says about each of them, so the same list serves for admins
    // and super admins.
    const withRole = (role: ChannelAdminRole) =>
      userInfosOf(
        service,
        helpers.map(({ uid }) => uid).filter((uid) => roleOf(service, room, uid) === role),
      );
    // A count without grouping gives one row even when nobody has collected the room, so the
    // result is never missing, only 0.
    const collected = service.database.get<{ times: bigint }>('SELECT count(*) AS times FROM room_favourite WHERE room_id = ?', [
      channelId,
    ])!;
    const owners = userInfosOf(service, [room.owner_uid]);
    const admins = withRole(ChannelAdminRole.ADMIN);
    const superAdmins = withRole(ChannelAdminRole.SUPER_ADMIN);
    // Owner and helpers alike are looked at; those who aren't companions don't appear in the map
    // at all, rather than with another value.
    const companions = [room.owner_uid, ...helpers.map(({ uid }) => uid)].filter((uid) => isCompanion(service, uid));
    // A missing nickname becomes an empty string instead of being dropped, so each name stays at
    // the same index as its person.
    const names = (people: typeof owners) => people.map(({ nickname = '' }) => nickname);
    return {
      channelId,
      displayId: room.display_id,
      channelName: room.name,
      numOfCollection: collected.times,
      avatarObjectKey: room.avatar_key,
      pkRankInfo: room.pk_stars ? rankInfoOf(room.pk_stars) : undefined,
      channelOwners: owners,
      channelOwnersName: names(owners),
      channelAdmins: admins,
      channelAdminsName: names(admins),
      channelSuperAdmins: superAdmins,
      channelSuperAdminsName: names(superAdmins),
      channelAccompany: Object.fromEntries(companions.map((uid) => [String(uid), ChannelAccompany.ACCOMPANY])),
    };
  });
}
