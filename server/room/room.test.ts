/*
 * Plays through what people do together in a room, by calling the service as owner and guest and
 * reading both the answers and the events the room was told. The service, the two people and most
 * often the room come from the shared test set-up; some tests create rooms of their own. Many
 * tests first choose with become what the room is for, then let people join, since the calls under
 * test depend on both. Refusals are compared by their reason, with 'allowed' for a call that went
 * through.
 */
import { expect, test } from 'vitest';
import { App } from '#proto/app/app_pb';
import type { ChannelGangUpBooking } from '#proto/channel/chat_pb';
import { MicStatus } from '#proto/channel/enums_pb';
import { OperateAdminOp } from '#proto/channel/settings_pb';
import { ActiveState, ChannelAdminRole } from '#proto/core/enums_pb';
import { Friendship } from '#proto/friendship/friendship_pb';
import { Media } from '#proto/media/media_pb';
import { Profile } from '#proto/profile/profile_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { roomItemsOf } from '#server/home/roomItems';
import { callAs } from '#server/testing';
import { enterRoom } from './presence';
import { createRoom, roomOf } from './rooms';
import { leaveSeat, takeSeat } from './seats';
import { become, channelId, guest, newPerson, owner, reasonOf, service, told } from './testing';

test('who is on a seat can be invited to play later, and answers in their own name', async () => {
  become(202n);
  for (const { room } of [owner, guest]) {
    await room.quickJoinChannel({ channelId, password: 'milk' });
    // The owner gets seat 1 and the guest seat 2: an invitation needs somebody on a seat to
    // receive it.
    await room.operateMic({ channelId, operation: { case: 'holdMicReq', value: { micId: room === owner.room ? 1 : 2 } } });
  }
  // The message names the owner as its sender whoever sends it, so that an answer from the guest
  // carries a false name.
  const book = (by: typeof owner, step: ChannelGangUpBooking['step']) =>
    reasonOf(
      by.room.sendImMessage({
        channelId,
        message: { content: { case: 'gangupBooking', value: { inviteTime: 9n, senderUid: owner.uid, step } } },
      }),
    );
  const invite = (receiverList: bigint[]) => ({ case: 'invite', value: { receiverList } }) as ChannelGangUpBooking['step'];
  // The owner can't be their own guest, and the new person never came in, so nobody is left to
  // invite.
  expect(await book(owner, invite([owner.uid, newPerson().uid]))).toBe('NOBODY_ON_MIC');
  expect(await book(owner, invite([guest.uid]))).toBe('allowed');
  // The guest claims to be the owner here, under another nickname.
  const accept = { case: 'accept', value: { uid: owner.uid, nickname: 'Olga' } } as ChannelGangUpBooking['step'];
  // The first answer uses the invitation up, so the same answer again finds none. The calls are
  // awaited one after the other, which makes it certain which comes first.
  expect([await book(guest, accept), await book(guest, accept)]).toEqual(['allowed', 'INVITATION_NOT_FOUND']);
  // The last event is still the accepted answer, as the refused one told nothing. It carries the
  // guest's own uid and nickname, not those they sent.
  expect(told().at(-1)?.value).toMatchObject({ message: { content: { value: { step: { value: { uid: guest.uid, nickname: 'Ana' } } } } } });
});

test('who looks after the room tells all where they meet in the game, until the room is for another one', async () => {
  become(202n);
  // The spaces around the text are there to be cut off: the room is told 'ABCDEF'.
  const tell = ({ room }: typeof owner) => reasonOf(room.setTabRelevantTopic({ channelId, topic: ' ABCDEF ' }));
  expect([await tell(guest), await tell(owner)]).toEqual(['NO_PERMISSION', 'allowed']);
  expect(told().at(-1)).toMatchObject({ case: 'channelTopicRelevant', value: { tabRelevantTopic: 'ABCDEF' } });
  // Whoever joins after it was told gets it with the answer to joining.
  expect((await owner.room.quickJoinChannel({ channelId })).teamGameTabFeature?.tabRelevantTopic).toBe('ABCDEF');
  // With another game the old meeting place means nothing, so it has to be empty for the next who
  // joins.
  become(205n);
  expect((await owner.room.quickJoinChannel({ channelId })).teamGameTabFeature?.tabRelevantTopic).toBe('');
});

test('the owner names those who help, and they rule only below them', async () => {
  const helper = newPerson();
  for (const { room } of [owner, helper, guest]) await room.quickJoinChannel({ channelId, password: 'milk' });
  // Names somebody unless told otherwise; the dismissals further down pass REMOVE.
  const name = (by: typeof owner, target: typeof owner, role: ChannelAdminRole, op = OperateAdminOp.ADD) =>
    reasonOf(by.room.operateAdmin({ channelId, targetUid: target.uid, op, role }));
  const { ADMIN, SUPER_ADMIN } = ChannelAdminRole;
  // The helper has no role yet, so the same call that succeeds three lines on is refused here.
  expect(await name(helper, guest, ADMIN)).toBe('NO_PERMISSION');
  expect(await name(owner, helper, SUPER_ADMIN)).toBe('allowed');
  expect(await name(helper, guest, SUPER_ADMIN)).toBe('NO_PERMISSION');
  expect(await name(helper, guest, ADMIN)).toBe('allowed');
  const { channelMemberList } = await guest.room.getChannelMemberList({ channelId, selection: { case: 'adminReq', value: {} } });
  // The owner isn't in this list, and the order counts: the guest comes first, although they were
  // named after the helper.
  expect(channelMemberList.map(({ uid, adminRole }) => [uid, adminRole])).toEqual([
    [guest.uid, ADMIN],
    [helper.uid, SUPER_ADMIN],
  ]);
  // An administrator can't throw out a super administrator: in ranksOver that is 2 < 1.
  expect(await reasonOf(guest.room.leaveChannel({ channelId, kickOut: { targetUid: helper.uid } }))).toBe('NO_PERMISSION');
  // Seats the owner directly, without a call, to have a seat whose holder ranks above the guest.
  const { micId } = takeSeat(service, channelId, owner.uid);
  const mute = { case: 'setMicStatusReq' as const, value: { micSpace: { micId }, newStatus: MicStatus.MUTE } };
  // Looking after the room isn't enough to mute a seat: it also matters who sits on it.
  expect(await reasonOf(guest.room.operateMic({ channelId, operation: mute }))).toBe('NO_PERMISSION');
  expect(await name(guest, helper, SUPER_ADMIN, OperateAdminOp.REMOVE)).toBe('NO_PERMISSION');
  // Has to come before the helper loses their own role, or they would no longer have the right to
  // do it.
  expect(await name(helper, guest, ADMIN, OperateAdminOp.REMOVE)).toBe('allowed');
  expect(await name(owner, helper, SUPER_ADMIN, OperateAdminOp.REMOVE)).toBe('allowed');
  // Two namings and two dismissals went through. The refused attempts must not have told the room
  // anything.
  expect(told().filter(({ case: kind }) => kind === 'channelOperateAdmin')).toHaveLength(4);
});

test('managers see who is no companion, and who of them has an order', async () => {
  become(107n);
  const companion = newPerson();
  for (const { room } of [owner, guest, companion]) await room.quickJoinChannel({ channelId, password: 'milk' });
  // This row is what makes the person a companion, and so keeps them out of the list below.
  service.database.run("INSERT INTO companion_skill (uid, collection, price) VALUES (?, 'mobile_legends', 10)", [companion.uid]);
  // Written straight into the table, so that the guest has an order without going through the
  // calls for placing one.
  service.database.run("INSERT INTO quick_order (uid, wishes, state, created_at) VALUES (?, x'', 100, ?)", [guest.uid, service.now()]);
  // The guest is in the room but has no role there.
  expect(await reasonOf(guest.room.getChannelNonAccompanyMember({ channelId }))).toBe('NO_PERMISSION');
  const { members } = await owner.room.getChannelNonAccompanyMember({ channelId });
  expect(members.map(({ uid, hasOrder }) => [uid, hasOrder])).toEqual([
    [owner.uid, false],
    [guest.uid, true],
  ]);
  // The number has to agree with the list: owner and guest, without the companion.
  expect((await owner.room.getChannelNonAccompanyMemberCount({ channelId })).count).toBe(2);

  await owner.room.operateAdmin({ channelId, targetUid: companion.uid, op: OperateAdminOp.ADD, role: ChannelAdminRole.ADMIN });
  // Anyone in the room may read this, here the guest. The uid is turned into a string because it
  // is the key of an object.
  expect((await guest.room.getChannelDetails({ channelId })).channelAccompany).toEqual({ [String(companion.uid)]: 1 });
});

test('who has played together praises each other once a day, for the room to read', async () => {
  become(201n);
  const [mine, theirs] = [owner, guest].map(({ token }) => callAs(service, Friendship, token));
  const praise = (commentId: string[]) => reasonOf(mine!.batchCommentPlaymate({ comments: [{ toUid: guest.uid, channelId, commentId }] }));
  // Nobody has joined yet, and praise needs both to be there, which is why this comes before the
  // loop.
  expect(await praise(['calm'])).toBe('NOT_IN_CHANNEL');
  for (const { room } of [owner, guest]) await room.quickJoinChannel({ channelId, password: 'milk' });
  // Four phrases at once are refused, while two and then one are accepted below.
  expect(await praise(['calm', 'voice', 'aim', 'carry'])).toBe('INVALID_COMMENT');
  // Every plain object has a toString, so looking a phrase up carelessly would find one that
  // doesn't exist.
  expect(await praise(['toString'])).toBe('INVALID_COMMENT');
  // The second praise on the same day is answered like the first but isn't counted, as the numbers
  // below show.
  for (const phrases of [['calm', 'voice'], ['aim']]) expect(await praise(phrases)).toBe('allowed');
  const read = async (reader = theirs) => (await reader!.getUserCommentSummery({ uid: guest.uid })).commentSummery!;
  // One praise with two phrases: 'aim' from the second would make a third entry, and the lengths
  // have to match. The guest reads it here and hasn't praised themselves, so isCommented is false.
  expect(await read()).toMatchObject({ commentCount: 1n, summery: [{ commentId: 'calm', counter: 1n, isCommented: false }, {}] });
  // The same phrases read by the owner, who gave them.
  expect((await read(mine)).summery.every(({ isCommented }) => isCommented)).toBe(true);
  const inGame = async (collectionId: string) =>
    (await theirs!.getUserCommentSummery({ uid: guest.uid, collectionId })).commentSummery!.summery.length;
  // Praise belongs to the game that the room was for when it was given: both phrases are found
  // there and none in the other game.
  expect([await inGame('mobile_legends'), await inGame('roblox')]).toEqual([2, 0]);
  // The room reads the praise that counted; the repeated one adds no message.
  expect(told().filter((event) => event.case === 'channelImMessage')).toHaveLength(1);
});

test('who has played from a room before is known for it, wherever they sign in', async () => {
  const app = callAs(service, App, guest.token);
  const known = async () => (await app.getOnceRecord({})).onceRecord;
  // Two rooms for the same game, so that the second visit differs from the first in nothing but
  // being later.
  const [one, other] = ['One', 'Other'].map((name) => createRoom(service, { ownerUid: owner.uid, name, tabId: 202 }));
  await guest.room.quickJoinChannel({ channelId: one });
  await guest.room.operateMic({ channelId: one, operation: { case: 'holdMicReq', value: { micId: 2 } } });
  expect(await known()).toMatchObject({ enterGameChannel: false, onMicInGameChannel: false }); // it is their first time
  // Going on to the other room turns the first visit into an earlier one. The seat counts as well,
  // though the guest has taken none in the second room.
  await guest.room.quickJoinChannel({ channelId: other });
  expect(await known()).toMatchObject({ enterGameChannel: true, onMicInGameChannel: true });
});

test('what players tell about themselves is seen at once, and lists tell who has gone on to the game', async () => {
  const team = createRoom(service, { ownerUid: owner.uid, name: 'Squad', tabId: 202 });
  for (const { room } of [owner, guest]) await room.quickJoinChannel({ channelId: team });
  // Only the owner sits down. The guest stays without a seat on purpose, for the cards and for
  // starting the game below.
  await owner.room.operateMic({ channelId: team, operation: { case: 'holdMicReq', value: { micId: 1 } } });
  const profile = callAs(service, Profile, owner.token);
  const { tagCollection: tags } = await profile.getMyTags({ collectionId: 'free_fire' });
  // Changes the received tags in place; the guest sends the same object further down.
  tags!.sections.find(({ id }) => id === 'game_id')!.textInput!.value = '4711';
  await profile.operateTags({ operation: { case: 'updateTags', value: { tags } } });
  // Picks from all events those about a seat that carry tags, and flattens them into one list of
  // people.
  const seen = told().flatMap(({ case: name, value }) =>
    name === 'channelMicInfo' && value.info.case === 'tagsInfo' ? value.info.value : [],
  );
  expect(seen[0]).toMatchObject({ uid: owner.uid, tagCollections: [{ id: 'free_fire' }] });
  // Who has no seat shows it in the chat.
  await callAs(service, Profile, guest.token).operateTags({ operation: { case: 'updateTags', value: { tags } } });
  // The list has to hold exactly one card, the guest's: the owner's change showed on their seat
  // and must not appear in the chat too.
  const cards = told().flatMap(({ case: name, value }) => (name === 'channelGameCard' ? value : []));
  expect(cards).toMatchObject([{ uid: guest.uid, tagCollection: [{ id: 'free_fire' }] }]);

  const link = (teamLink: string) =>
    reasonOf(guest.room.sendImMessage({ channelId: team, message: { content: { case: 'teamLink', value: { teamLink } } } }));
  // A link that would run a script is refused, and a web address is accepted even with spaces
  // around it.
  expect([await link('javascript:alert(1)'), await link(' https://ff.garena.com/team/1 ')]).toEqual(['NO_TEAM_LINK', 'allowed']);

  // Reads the state from the list of rooms as the guest would see it, not from the room itself. If
  // the room were missing from the list this would be undefined, and the checks for false would
  // fail too.
  const isPlaying = () =>
    roomItemsOf(service, [team], guest.uid, 'en')[0]?.channelInfo?.activeStateList?.includes(ActiveState.ACTIVE_STATE_PLAYING);
  await guest.room.startGame({ channelId: team }); // has no seat, so isn't in the team
  expect(isPlaying()).toBe(false);
  // The same call as the guest's, but from somebody on a seat, and now the team counts as playing.
  await owner.room.startGame({ channelId: team });
  expect(isPlaying()).toBe(true);
  // What the room is now, nobody has begun to play there.
  await callAs(service, TopicChannel, owner.token).switchTab({ channelId: team, tabId: 201 });
  expect(isPlaying()).toBe(false);
});

test('who has sat together for long has that in common', async () => {
  const id = createRoom(service, { ownerUid: owner.uid, name: 'Long talk', tabId: 101 });
  for (const { uid } of [owner, guest]) {
    enterRoom(service, roomOf(service, id), uid);
    takeSeat(service, id, uid);
  }
  // Only this call sees a clock 25 minutes ahead (25 × 60,000 ms); the copy leaves the shared
  // service as it is. The time together is worked out when the guest gets up, while the owner is
  // still sitting.
  leaveSeat({ ...service, now: () => Date.now() + 25 * 60_000 }, guest.uid);
  const friends = callAs(service, Friendship, owner.token);
  // Asked by the owner about the guest, so it has to be kept for both of them, not just for the
  // one who left.
  const { recommendReason } = await friends.getPeerRecommendReason({ peerUid: guest.uid });
  expect(recommendReason[0]?.reason?.value).toBe('Talked together: 25 min');
});

test('a party has no stage and no films that somebody could take it over with', async () => {
  // Both are in the room, so that not being there can't be the reason for the refusals.
  for (const { room } of [owner, guest]) await room.quickJoinChannel({ channelId, password: 'milk' });
  const wish = { case: 'music', value: { songId: 1n } } as const;
  const [films, stage] = [callAs(service, Media, owner.token), callAs(service, TopicChannel, guest.token)];
  const film = { operation: { case: 'play', value: { video: { id: 'x', duration: '0.0004' } } } } as const;
  // Waiting for the stage, starting it and playing a film are refused for the kind of room, even
  // when the owner asks for the film.
  expect([
    await reasonOf(guest.room.joinWaitMicList({ channelId, info: wish })),
    await reasonOf(stage.ktvOperate({ operation: { case: 'start', value: { channelId } } })),
    await reasonOf(films.operateVideoPlayer({ channelId, ...film })),
  ]).toEqual(Array(3).fill('OTHER_KIND_OF_ROOM'));
});
