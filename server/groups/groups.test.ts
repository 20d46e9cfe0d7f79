/*
 * Drives the group service through its RPC clients as signed-in people and checks what they get
 * back, what others then read and what they are refused. The service and its database are made
 * once and shared by the tests, while three new people sign in before each one, so a test builds
 * its own group and must not count on empty tables. A few tests write rows, move the clock or stub
 * a setting to reach a state that requests alone wouldn't bring about quickly. What is changed on
 * the shared service or the environment has to be put back before the next test.
 */
import { create } from '@bufbuild/protobuf';
import { beforeEach, expect, test, vi } from 'vitest';
import { GroupInviteStatus, MsgType } from '#proto/core/enums_pb';
import { ApplicationAction, JoinRefuseReason } from '#proto/group/applications_pb';
import { GroupAttribute, InviteSource, JoinStatus, MemberRole, MuteStatus, ValidationSetting } from '#proto/group/enums_pb';
import {
  type AutoValidationSetting,
  AutoValidationSettingSchema,
  PositionValidationTypeSchema,
  PowerValidationTypeSchema,
  RankValidationTypeSchema,
} from '#proto/group/group_info_pb';
import { Group } from '#proto/group/group_pb';
import { Messenger } from '#proto/messenger/messenger_pb';
import { type GroupSystemMessage, GroupSystemMessageGroupMessageType as Notice } from '#proto/messenger/notices_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { Share } from '#proto/share/share_pb';
import { Feeds } from '#proto/ugc/feeds/feeds_pb';
import { createPerson } from '#server/account/accounts';
import { markFor } from '#server/base/connection/marks';
import { uploadPlace } from '#server/files/uploads';
import { saveRecord } from '#server/profile/gameRecords';
import { saveTags } from '#server/profile/tags';
import { signedInPerson, useService } from '#server/testing';
import { needVoice } from './groups';
import { roomLeft } from './membership';
import { showNewPictures } from './newPictures';

const { REFUSE_AUTO_VALIDATION_NOT_MATCH: NOT_MATCHING, REFUSE_IP_POSITION_NOT_MATCH } = JoinRefuseReason;

const service = await useService();

const newPerson = () => signedInPerson(service, {}, { groups: Group, feeds: Feeds, share: Share, chat: Messenger });
/**
 * Filled anew by beforeEach. The cast gives the empty array its element type; as an element may
 * still be undefined, the helpers take `typeof ben` and assert with `!`.
 */
let [owner, ben, cleo] = [] as unknown as ReturnType<typeof newPerson>[];
beforeEach(() => {
  [owner, ben, cleo] = [newPerson(), newPerson(), newPerson()];
});

/**
 * The owner makes the group. The spaces around the name and the tag 999 are there to be dropped:
 * the first test reads back 'Night owls' with tag 6 alone.
 */
const createGroup = async (settings: { attribute?: GroupAttribute; validationSetting?: ValidationSetting } = {}) =>
  (await owner!.groups.createGroup({ name: ' Night owls ', groupTagIds: [6n, 999n], ...settings })).groupId;
/**
 * Without a reason, a group that checks people answers JOIN_REFUSE and files no application; tests
 * that want one pass the text.
 */
const join = (person: typeof ben, groupId: bigint, joinReason = '') => person!.groups.joinGroupWithValidation({ groupId, joinReason });
/**
 * What a person's app would load. From version 0 it gets the groups as they stand; from a version
 * it already knows, only what has changed since.
 */
const groupsOf = async (person: typeof ben, latestVersion = 0n) =>
  (await person!.groups.syncJoinedGroupInfo({ syncLoadMore: { latestVersion } })).groupInfo;
/**
 * Asks needVoice directly instead of sending a message. Whatever it throws counts as no, so false
 * can mean muted, not in the group or group disbanded.
 */
const mayWrite = (person: typeof ben, groupId: bigint) => {
  try {
    needVoice(service, groupId, person!.uid);
    return true;
  } catch {
    return false;
  }
};

test('people join, and each app hears of what changes about its groups', async () => {
  const groupId = await createGroup();
  expect(await join(ben, groupId)).toMatchObject({ joinStatus: JoinStatus.JOIN_PASS });
  const [known] = await groupsOf(ben);
  expect(known).toMatchObject({ name: 'Night owls', memberNumber: 2, isInGroup: true, owner: owner!.uid, groupTags: [{ tagId: 6n }] });
  // Nothing has changed since the version that ben just read, so the same version brings back an
  // empty list.
  expect(await groupsOf(ben, known!.version)).toEqual([]);

  await owner!.groups.dropOutGroup({ groupId, uid: [ben!.uid] });
  // The group isn't simply missing after the removal: it comes once more with isInGroup false,
  // which tells the app to let go of it.
  expect(await groupsOf(ben, known!.version)).toMatchObject([{ groupId, isInGroup: false }]);
  expect(mayWrite(ben, groupId)).toBe(false);
  // The removal set removed_at and ben has no invitation from anybody who looks after the group,
  // so joinGroup stops him at the waiting time.
  await expect(join(ben, groupId)).rejects.toThrow('3 days');
});

test('the others read who has invited whom', async () => {
  const groupId = await createGroup();
  await owner!.groups.inviteJoinGroup({ groupId, inviteUidList: [ben!.uid] });
  await join(ben, groupId);
  await join(cleo, groupId);
  const { result } = await owner!.chat.syncGroupMessage({ group: { groupId } });
  // The cast holds because nobody writes a text in this test: what the group contains are system
  // notices.
  const notes = result!.syncMessages.map(({ message }) => message!.payload!.content.value as GroupSystemMessage);
  // The first notice was there before anybody joined, so it is skipped. Ben came on an invitation,
  // so the owner is the operator and ben the target; cleo came by herself and is both.
  expect(notes.slice(1)).toMatchObject([
    { groupMessageType: Notice.MESSAGE_INVITE, operator: owner!.uid, target: ben!.uid },
    { groupMessageType: Notice.MESSAGE_JOIN, operator: cleo!.uid, target: cleo!.uid },
  ]);
});

test('an invitation stands once among what others did, as long as there is the group', async () => {
  const groupId = await createGroup();
  await join(cleo, groupId);
  // Cleo may invite as a plain member because the group is public. The owner's invitation comes
  // second, and the single entry expected below names the owner, not cleo.
  for (const member of [cleo, owner]) await member!.groups.inviteJoinGroup({ groupId, inviteUidList: [ben!.uid] });
  // Reads the list from ben's side. The `as never` only gets the property lookup past the type
  // checker, as the content is a union whose cases don't all have an interaction.
  const invitations = async () =>
    (await ben!.feeds.getInteractiveMsg({ msgType: MsgType.NEW_ALL_V2 })).feeds.map(
      ({ content }) => content.value?.['interaction' as never],
    );
  expect(await invitations()).toMatchObject([
    {
      case: 'groupInvite',
      value: { inviteId: owner!.uid, groupInfo: { name: 'Night owls' }, inviteStatus: GroupInviteStatus.STATUS_UNDEFINED },
    },
  ]);
  await join(ben, groupId);
  expect(await invitations()).toMatchObject([{ value: { inviteStatus: GroupInviteStatus.STATUS_JOINED } }]);
  // Disbanding the group takes the entry out of the list, even though ben had accepted it.
  await owner!.groups.deleteGroup({ groupId });
  expect(await invitations()).toEqual([]);
});

test('members and who has just come are told apart by how they play; what was read from the game is marked', async () => {
  const groupId = await createGroup();
  saveTags(service, ben!.uid, 'mobile_legends', { rank: ['rank_epic'] });
  // Power alone is enough here; the cast stands in for the other figures that the parameter's type
  // asks for.
  saveRecord(service, ben!.uid, 'mobile_legends', { power: 2000 } as Parameters<typeof saveRecord>[3]);
  // Makes ben's account old. Otherwise he would be tagged as new like the owner, whose account was
  // made moments ago.
  service.database.run('UPDATE account SET created_at = 1 WHERE uid = ?', [ben!.uid]);
  await join(ben, groupId);
  const { groupMember } = await owner!.groups.getGroupMemberList({ groupId });
  const tags = groupMember.map(({ tag }) => tag.map(({ text, aiCert }) => [text!.defaultValue, aiCert]));
  // One list for each member, the owner first. The flag is aiCert: true for the rank, false for
  // the tag about being new.
  expect(tags).toEqual([[['New here', false]], [['Epic', true]]]);
  const { result } = await owner!.chat.syncGroupMessage({ group: { groupId } });
  // Ben's arrival is the last thing that happened in the group, so its notice is the last message;
  // it carries his rank tag too.
  const note = result!.syncMessages.at(-1)!.message!.payload!.content.value as GroupSystemMessage;
  expect(note.tags.map(({ text }) => text!.defaultValue)).toEqual(['Epic']);
});

test('a group’s new picture is looked at before others see it, and only its owner gives it one', async () => {
  const groupId = await createGroup();
  await join(ben, groupId);
  const { uploadUrl, objectKey } = uploadPlace(service, owner!.uid, 'image', 'png');
  await fetch(service.address + uploadUrl, { method: 'PUT', body: Buffer.from('89504e470d0a1a0a', 'hex') });
  await owner!.groups.updateGroup({ groupId, avatarKey: objectKey });
  // Read through ben, since the question is what others see and not what the owner sees.
  const shown = async () => (await groupsOf(ben))[0]!.avatarKey;
  expect(await shown()).toBe('audit/replace2.png');
  await owner!.groups.inviteJoinGroup({ groupId, inviteUidList: [cleo!.uid] });
  // Counts the messages to cleo whose stored payload contains the key. The payload is binary, so
  // the key is cast to a BLOB for instr to compare bytes with bytes.
  const naming = (key: string) =>
    service.database.all('SELECT id FROM message WHERE receiver = ? AND instr(payload, CAST(? AS BLOB))', [cleo!.uid, key]).length;
  // The invitation copies the group's picture into its payload. Sent while the picture waits, it
  // must name the placeholder once and the real key not at all.
  expect([naming('audit/replace2.png'), naming(objectKey)]).toEqual([1, 0]);
  // A copy of the service whose clock runs a minute ahead, so the wait is over without sleeping.
  // The shared service keeps its own clock.
  showNewPictures({ ...service, now: () => Date.now() + 60_000 });
  expect(await shown()).toBe(objectKey);

  // Where people look at pictures, time alone shows none.
  vi.stubEnv('REVIEW_PICTURES', '1');
  // Setting the same key again puts the picture back to waiting. The setting is stubbed for this
  // call alone, so whether somebody must look is settled when the picture is given, not when it
  // would be shown.
  await owner!.groups.updateGroup({ groupId, avatarKey: objectKey });
  vi.unstubAllEnvs();
  showNewPictures({ ...service, now: () => Date.now() + 60_000 });
  expect(await shown()).toBe('audit/replace2.png');
  // Stands for somebody having looked at the upload. After this the same call that changed nothing
  // a moment ago shows the picture.
  service.database.run('UPDATE upload SET is_waiting = 0');
  showNewPictures({ ...service, now: () => Date.now() + 60_000 });
  expect(await shown()).toBe(objectKey);
  // Even an administrator is refused, so the picture asks for more than looking after the group.
  await owner!.groups.setMemberRole({ groupId, uidList: [ben!.uid], role: MemberRole.ROLE_MANAGER });
  await expect(ben!.groups.updateGroup({ groupId, avatarKey: objectKey })).rejects.toThrow('Only the owner');
});

test('a group that checks who comes lets in whom somebody who looks after it accepts', async () => {
  const groupId = await createGroup({ validationSetting: ValidationSetting.SETTING_ON });
  // No reason is given, so nothing is filed: the list below holds a single application, from the
  // second try.
  expect(await join(ben, groupId)).toMatchObject({ joinStatus: JoinStatus.JOIN_REFUSE });
  expect(await join(ben, groupId, 'I sing')).toMatchObject({ joinStatus: JoinStatus.JOIN_VALIDATION });
  await expect(ben!.groups.getApplicationList({ groupId })).rejects.toThrow();
  // With 0n no group is named, and the owner still gets the application. Cleo, who looks after no
  // group, gets an empty list below rather than a refusal.
  for (const asked of [groupId, 0n]) {
    const { applicationList } = await owner!.groups.getApplicationList({ groupId: asked });
    expect(applicationList).toMatchObject([{ uid: ben!.uid, joinReason: 'I sing' }]);
  }
  expect(await cleo!.groups.getApplicationList({})).toMatchObject({ applicationList: [] });
  // No applicationId is given; the answer still reaches ben's application, the one that waits
  // here.
  await owner!.groups.replyApplication({ groupId, action: ApplicationAction.ACTION_ACCEPT });
  expect(await groupsOf(ben)).toMatchObject([{ isInGroup: true }]);
});

test('who has asked to join comes in when an administrator invites them, or when nobody is checked any more', async () => {
  const groupId = await createGroup({ validationSetting: ValidationSetting.SETTING_ON });
  for (const person of [ben, cleo]) await join(person, groupId, 'I sing');
  // Ben's application is waiting, so the invitation lets him in at once and he needn't join again.
  // A member number of 2 shows that cleo still waits.
  await owner!.groups.inviteJoinGroup({ groupId, inviteUidList: [ben!.uid] });
  expect(await groupsOf(ben)).toMatchObject([{ isInGroup: true, memberNumber: 2 }]);
  expect(await groupsOf(cleo)).toEqual([]);
  // Once nobody is checked, applications that still wait are accepted without an answer: cleo
  // becomes the third member.
  await owner!.groups.updateGroup({ groupId, validationSetting: ValidationSetting.SETTING_OFF });
  expect(await groupsOf(cleo)).toMatchObject([{ isInGroup: true, memberNumber: 3 }]);
});

test('two who answer one application at the same moment see one outcome', async () => {
  const groupId = await createGroup({ validationSetting: ValidationSetting.SETTING_ON });
  // An invitation from the owner spares ben the check, so he joins without a reason and can be
  // made an administrator.
  await owner!.groups.inviteJoinGroup({ groupId, inviteUidList: [ben!.uid] });
  await join(ben, groupId);
  await owner!.groups.setMemberRole({ groupId, uidList: [ben!.uid], role: MemberRole.ROLE_MANAGER });
  await join(cleo, groupId, 'I sing');
  const { applicationList } = await ben!.groups.getApplicationList({ groupId });
  const { applicationId } = applicationList[0]!;
  const answer = (person: typeof ben, action: ApplicationAction) => person!.groups.replyApplication({ groupId, applicationId, action });
  // Both answers are sent before either returns. allSettled keeps the refusal as a value, so both
  // outcomes can be compared; the owner's acceptance is expected to be handled first.
  const [first, second] = await Promise.allSettled([
    answer(owner, ApplicationAction.ACTION_ACCEPT),
    answer(ben, ApplicationAction.ACTION_REJECT),
  ]);
  expect(first.status).toBe('fulfilled');
  expect(second).toMatchObject({ status: 'rejected', reason: { rawMessage: 'Somebody else has let this person in already' } });
  await answer(ben, ApplicationAction.ACTION_ACCEPT); // meant the same
  // Owner, ben and cleo make 3: accepting an application that was accepted already succeeds and
  // adds nobody twice.
  expect(await groupsOf(cleo)).toMatchObject([{ isInGroup: true, memberNumber: 3 }]);
});

// Each row gives the words for the title, the condition and the reason expected when no location
// is sent. Ben meets all three conditions and cleo none: rank_legend is listed and rank_mythic
// isn't, 5500 lies within 5000 to 6000 and 7000 doesn't, and ben alone sends the nearer location.
test.each<[string, AutoValidationSetting['validation'], JoinRefuseReason]>([
  ['the rank', { case: 'rank', value: create(RankValidationTypeSchema, { ranks: ['rank_epic', 'rank_legend'] }) }, NOT_MATCHING],
  ['the power', { case: 'power', value: create(PowerValidationTypeSchema, { minPower: 5000, maxPower: 6000 }) }, NOT_MATCHING],
  ['the city', { case: 'position', value: create(PositionValidationTypeSchema, { placeId: 2n }) }, REFUSE_IP_POSITION_NOT_MATCH],
])('a group that checks who comes takes in at once who has %s that it looks for', async (_, validation, reason) => {
  const groupId = await createGroup({ validationSetting: ValidationSetting.SETTING_ON });
  await owner!.groups.updateGroup({ groupId, autoValidationSetting: create(AutoValidationSettingSchema, { validation }) });
  saveTags(service, ben!.uid, 'mobile_legends', { rank: ['rank_legend'] });
  saveTags(service, cleo!.uid, 'mobile_legends', { rank: ['rank_mythic'] });
  // Filler figures, the same for both people, so that their records differ in power alone.
  const played = {
    matches: 900,
    winRate: 55,
    mvp: 90,
    legendary: 0,
    savage: 0,
    maniac: 0,
    tripleKill: 0,
    highestKill: 0,
    highestAssist: 0,
    longestWinStreak: 0,
  };
  saveRecord(service, ben!.uid, 'mobile_legends', { ...played, power: 5500 });
  saveRecord(service, cleo!.uid, 'mobile_legends', { ...played, power: 7000 });
  // No reason is written, so an unmet condition ends in JOIN_REFUSE with its reason rather than in
  // an application.
  expect(await join(cleo, groupId)).toMatchObject({ joinStatus: JoinStatus.JOIN_REFUSE, refuseReason: reason });
  const far = { groupId, location: { latitude: 10.3, longitude: 123.9 } };
  // With a location that is too far away, the position case gives the general reason too; the
  // special one is for when no location was sent. For rank and power the location changes nothing.
  expect(await cleo!.groups.joinGroupWithValidation(far)).toMatchObject({ joinStatus: JoinStatus.JOIN_REFUSE, refuseReason: NOT_MATCHING });
  const near = { groupId, location: { latitude: 14.5, longitude: 121.1 } };
  expect(await ben!.groups.joinGroupWithValidation(near)).toMatchObject({ joinStatus: JoinStatus.JOIN_PASS });
});

test('a private group opens to invited people alone', async () => {
  const groupId = await createGroup({ attribute: GroupAttribute.PRIVATE });
  await expect(join(ben, groupId)).rejects.toThrow();
  await expect(ben!.groups.getGroupMemberList({ groupId })).rejects.toThrow();
  // Asking doesn't throw for an outsider. The name is what tells whether the group shows itself,
  // so ben is asked before and after his invitation and cleo without one.
  const nameFor = async (person: typeof ben) => (await person!.groups.getGroupInfo({ groupId })).groupInfo?.name;
  expect(await nameFor(ben)).toBe('');
  await owner!.groups.inviteJoinGroup({ groupId, inviteUidList: [ben!.uid] });
  expect([await nameFor(ben), await nameFor(cleo)]).toEqual(['Night owls', '']);
  service.database.run("UPDATE chat_group SET avatar_key = 'image/ours.jpg' WHERE id = ?", [groupId]);
  // Signs the person in with the cookie cut out of their mark, up to the first semicolon. The
  // redirect isn't followed, because the answer lies in where it points.
  const pictureFor = async ({ uid }: { uid: bigint }, key = '') => {
    const headers = { cookie: /turn=[^;]+/.exec(markFor(service.seal, uid))![0] };
    const { headers: answer } = await fetch(`${service.address}/avatar/group/${groupId}?nouse=${key}`, { headers, redirect: 'manual' });
    return answer.get('location')!.includes('ours');
  };
  // Ben sees the picture because he is invited, though not yet a member. Cleo doesn't, unless her
  // request brings the picture's own key.
  expect([await pictureFor(ben!), await pictureFor(cleo!), await pictureFor(cleo!, 'image/ours.jpg')]).toEqual([true, false, true]);
  expect(await join(ben, groupId)).toMatchObject({ joinStatus: JoinStatus.JOIN_PASS });
  // In a public group ben could invite as a plain member; in a private one needGroupManager is
  // asked instead, and he is refused.
  await expect(ben!.groups.inviteJoinGroup({ groupId, inviteUidList: [cleo!.uid] })).rejects.toThrow('Only the owner');
});

test('who thinks about joining may look at what a public group writes, and at nothing of a private one', async () => {
  // `external` marks the reader as somebody from outside; ben never joins either group.
  const looksAt = async (attribute: GroupAttribute) => {
    const groupId = await createGroup({ attribute });
    return ben!.chat.syncGroupMessage({ group: { groupId, external: true } });
  };
  expect(await looksAt(GroupAttribute.PUBLIC)).toMatchObject({ result: {} });
  await expect(looksAt(GroupAttribute.PRIVATE)).rejects.toThrow();
});

test('only the owner finds their private groups among those that they run', async () => {
  for (const attribute of [GroupAttribute.PUBLIC, GroupAttribute.PRIVATE]) await createGroup({ attribute });
  const selection = { case: 'ownerGroup', value: { owner: owner!.uid } } as const;
  const seenBy = async (person: typeof ben) => (await person!.groups.getGroupList({ selection })).groupInfo.length;
  // The owner counts both groups, ben the public one alone.
  expect([await seenBy(owner), await seenBy(ben)]).toEqual([2, 1]);
});

test('who was put out of a group gets nothing more of what is written there', async () => {
  const groupId = await createGroup();
  for (const person of [ben, cleo]) await join(person, groupId);
  await owner!.groups.dropOutGroup({ groupId, uid: [ben!.uid] });
  // The spy records the calls and still lets them through. It is set after the removal, so earlier
  // pushes aren't counted.
  const told = vi.spyOn(service, 'pushToUsers');
  const payload = { content: { case: 'textMessage', value: { content: 'Between us' } } } as const;
  await owner!.chat.sendMessage({ receiver: { id: groupId, type: PeerType.GROUP }, payload, clientMessageId: 1n });
  const readers = told.mock.calls.flatMap(([uids]) => uids);
  // The service is shared, so a spy left in place would go on recording in later tests.
  told.mockRestore();
  expect([readers.includes(cleo!.uid), readers.includes(ben!.uid)]).toEqual([true, false]);
  await expect(ben!.chat.syncGroupMessage({ group: { groupId } })).rejects.toThrow('not in this group');
});

test('a full group takes nobody more', async () => {
  const groupId = await createGroup();
  // Fills the group up to its last place: with 3 places left it adds two people, at 3 and at 2,
  // and stops at 1. Ben takes that place, and cleo finds none.
  for (let left = roomLeft(service, groupId); left > 1; left--) {
    const uid = createPerson(service, { nickname: 'Eva' });
    service.database.run('INSERT INTO group_member (group_id, uid, joined_at) VALUES (?, ?, ?)', [groupId, uid, service.now()]);
  }
  await join(ben, groupId);
  await expect(join(cleo, groupId)).rejects.toThrow('no room');
});

test('a link of an administrator opens a private group, as long as they are there', async () => {
  const groupId = await createGroup({ attribute: GroupAttribute.PRIVATE });
  await owner!.groups.inviteJoinGroup({ groupId, inviteUidList: [ben!.uid] });
  await join(ben, groupId);
  await owner!.groups.setMemberRole({ groupId, uidList: [ben!.uid], role: MemberRole.ROLE_MANAGER });
  const { link } = await ben!.share.getShareLink({ shareOrigin: { origin: { case: 'groupId', value: groupId } } });
  // The link carries its code in the query. Ben's own uid won't do instead of it, as the next
  // refusal shows.
  const inviteId = BigInt(new URLSearchParams(link.split('?')[1]).get('invitation')!);
  const follow = (code: bigint) =>
    cleo!.groups.joinGroupWithValidation({ groupId, joinSource: { inviteSource: InviteSource.INVITE_SOURCE_DEEP_LINK, inviteId: code } });
  await expect(cleo!.share.getShareLink({ shareOrigin: { origin: { case: 'groupId', value: groupId } } })).rejects.toThrow();
  await expect(follow(ben!.uid)).rejects.toThrow('Private group');
  expect(await follow(inviteId)).toMatchObject({ joinStatus: JoinStatus.JOIN_PASS });
  // Cleo has to leave first: somebody who is in the group already would be told so before the link
  // is looked at. Then ben leaves, and the link that worked stops opening the group.
  await cleo!.groups.exitGroup({ groupId });
  await ben!.groups.exitGroup({ groupId });
  await expect(follow(inviteId)).rejects.toThrow('Private group');
});

test('the owner names administrators, and they keep order among members', async () => {
  const groupId = await createGroup();
  await Promise.all([join(ben, groupId), join(cleo, groupId)]);
  const mute = { groupId, members: [cleo!.uid], status: MuteStatus.BANNING };
  await expect(ben!.groups.setMute(mute)).rejects.toThrow();
  await owner!.groups.setMemberRole({ groupId, uidList: [ben!.uid], role: MemberRole.ROLE_MANAGER });
  await ben!.groups.setMute(mute);
  expect([ben, cleo].map((person) => mayWrite(person, groupId))).toEqual([true, false]);
  // An administrator ranks below the owner, so ben can't remove them; disbanding is for the owner
  // alone.
  await expect(ben!.groups.dropOutGroup({ groupId, uid: [owner!.uid] })).rejects.toThrow();
  await expect(ben!.groups.deleteGroup({ groupId })).rejects.toThrow();

  // Lifts cleo's own mute first, so that her silence below comes from the mute of the whole group.
  // That one binds ordinary members only, which is why ben may still write.
  await ben!.groups.setMute({ groupId, members: [cleo!.uid], status: MuteStatus.UNBANNING });
  await ben!.groups.setMute({ groupId, status: MuteStatus.GROUP_BANNING });
  expect([ben, cleo].map((person) => mayWrite(person, groupId))).toEqual([true, false]);
  await owner!.groups.deleteGroup({ groupId });
  // needVoice looks at whether the group still exists before it looks at roles, so even the owner
  // has no voice after disbanding.
  expect([owner, ben].map((person) => mayWrite(person, groupId))).toEqual([false, false]);
});
