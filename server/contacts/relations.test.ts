/*
 * These tests drive couples, friendships, couple gifts and blocks through the same calls that an
 * app makes, and reach for bind, takeSeat or bringCloser where a state is only needed as a start.
 * One service with one database serves them all, so each test makes its own newcomers and rooms
 * and looks only at those. Refusals are recognised by a piece of their text, so a reworded message
 * breaks a test here.
 */
import { expect, test, vi } from 'vitest';
import { Channel } from '#proto/channel/channel_pb';
import { CoupleConfirm } from '#proto/friendship/couples_pb';
import { Friendship } from '#proto/friendship/friendship_pb';
import { RelationShipType } from '#proto/friendship/relations_pb';
import { GiftSrv } from '#proto/gift/gift_srv_pb';
import { enterRoom } from '#server/room/presence';
import { createRoom, roomOf } from '#server/room/rooms';
import { takeSeat } from '#server/room/seats';
import { callAs, signedInPerson, useService } from '#server/testing';
import { balanceOf, moveCoins } from '#server/wallet/wallet';
import { partnerOf } from './couples';
import { bringCloser } from './intimacy';
import { bind } from './relations';

const service = await useService();
const { RelationType_CP: CP, RelationType_FRIEND: FRIEND } = RelationShipType;

const newcomer = () => signedInPerson(service, {}, { friendship: Friendship });

test('two become a couple when the one who was asked says yes, and only one of each has a place', async () => {
  const [ana, ben, carl] = [newcomer(), newcomer(), newcomer()];
  const { inviteId } = await ana.friendship.inviteRelation({ targetUid: ben.uid, type: CP });
  // A second invitation to the same person is refused while the first waits, but one to somebody
  // else is not: both Ben and Carl hold one from Ana now.
  await expect(ana.friendship.inviteRelation({ targetUid: ben.uid, type: CP })).rejects.toThrow('one invitation');
  const late = await ana.friendship.inviteRelation({ targetUid: carl.uid, type: CP });
  await expect(ana.friendship.respondRelationInvite({ inviteId, accept: true })).rejects.toThrow('somebody else');
  // To a third person an invitation looks as if it didn't exist, while its own inviter is told
  // above that the answer is somebody else's.
  await expect(carl.friendship.getInviteDetail({ inviteId })).rejects.toThrow('isn’t there');
  expect((await ben.friendship.getCoupleInvitations({})).list).toMatchObject([{ invitationId: inviteId, sender: { uid: ana.uid } }]);
  await ben.friendship.respondRelationInvite({ inviteId, accept: true });
  expect((await ben.friendship.getCoupleInvitations({})).list).toEqual([]);
  expect([partnerOf(service, ana.uid), partnerOf(service, ben.uid)]).toEqual([ben.uid, ana.uid]);
  await expect(ben.friendship.respondRelationInvite({ inviteId, accept: true })).rejects.toThrow('run out');
  // Carl's invitation was valid when it was sent. It fails because the place is looked at again on
  // accepting, and by now Ana has Ben.
  await expect(carl.friendship.respondRelationInvite({ inviteId: late.inviteId, accept: true })).rejects.toThrow('no place');
  // Two people can have one relation only, of whichever type, so a couple can't become friends on
  // top.
  await expect(ben.friendship.inviteRelation({ targetUid: ana.uid, type: FRIEND })).rejects.toThrow('bound already');

  // The first day counts as 1, not 0, and so does the level of two who have shared nothing yet.
  expect((await carl.friendship.getRelationInfo({ uid: ana.uid })).infos).toMatchObject([{ uid: ben.uid, day: 1n, type: CP, cpLevel: 1n }]);
  // Either of the two can end it, not only the one who asked, and it is gone for both.
  await ben.friendship.unbindRelation({ targetUid: ana.uid });
  expect((await ana.friendship.getRelationInfo({})).infos).toEqual([]);
});

test('a couple gift asks whoever gets it, costs nothing when it can’t, and can be taken back', async () => {
  const [ana, ben, carl] = [newcomer(), newcomer(), newcomer()];
  const channelId = createRoom(service, { ownerUid: ana.uid, name: 'Tea', tabId: 101 });
  for (const { uid } of [ana, ben, carl]) enterRoom(service, roomOf(service, channelId), uid);
  moveCoins(service, { requestId: 'couple', to: ana.uid, amount: 300, reason: 'top up' });
  const give = (receivers: bigint[]) => callAs(service, GiftSrv, ana.token).givingGiftV2({ receivers, giftId: 51n, amount: 1, channelId });
  const asked = async (one: typeof ben) => (await one.friendship.getCoupleInvitations({})).list.map(({ invitationId }) => invitationId);
  // A couple gift asks one person, so two receivers are refused before anything is paid.
  await expect(give([ben.uid, carl.uid])).rejects.toThrow('choose who');

  await give([ben.uid]);
  const [first] = await asked(ben);
  // The giver rejects their own invitation here, which takes it back: it vanishes from Ben's list.
  await ana.friendship.confirmCoupleInvitation({ invitationId: first, confirm: CoupleConfirm.COUPLE_CONFIRM_REJECT });
  expect(await asked(ben)).toEqual([]);

  await give([carl.uid]);
  const [second] = await asked(carl);
  // The giver may confirm as well as the receiver, and neither call may fail.
  for (const one of [ana, carl]) {
    await one.friendship.confirmCoupleInvitation({ invitationId: second, confirm: CoupleConfirm.COUPLE_CONFIRM_ACCEPT });
  }
  await expect(
    ana.friendship.confirmCoupleInvitation({ invitationId: second, confirm: CoupleConfirm.COUPLE_CONFIRM_REJECT }),
  ).rejects.toThrow('run out');
  expect(partnerOf(service, ana.uid)).toBe(carl.uid);
  await expect(give([ben.uid])).rejects.toThrow('no place');
  // Two gifts went through and two were refused: 300 - 102 = 198 coins are gone, and the refused
  // ones took no part of that.
  expect(balanceOf(service, ana.uid)).toBe(102n);
});

test('a room shows partners who sit side by side, and no others', async () => {
  const [ana, ben, carl] = [newcomer(), newcomer(), newcomer()];
  bind(service, ana.uid, ben.uid, CP);
  const channelId = createRoom(service, { ownerUid: ana.uid, name: 'Tea', tabId: 101 });
  for (const { uid } of [ana, ben, carl]) enterRoom(service, roomOf(service, channelId), uid);
  const sit = (one: typeof ana, number: number) => takeSeat(service, channelId, one.uid, { number });
  const shown = async () => (await callAs(service, Channel, carl.token).getMicList({ channelId })).Infos.map(({ cpUserMic }) => cpUserMic);
  // Ana on 2 and Ben on 4 have Carl between them, so no pair is shown.
  sit(ana, 2);
  sit(carl, 3);
  sit(ben, 4);
  expect(await shown()).toEqual([]);
  // Carl has to leave seat 3 before Ben can take it. Then 2 and 3 are neighbours, and the answer
  // maps each partner's uid to their seat.
  sit(carl, 5);
  sit(ben, 3);
  expect(await shown()).toEqual([{ [`${ana.uid}`]: 2, [`${ben.uid}`]: 3 }]);
});

test('who blocks somebody is bound to them no more', async () => {
  const [ana, ben] = [newcomer(), newcomer()];
  bind(service, ana.uid, ben.uid, FRIEND);
  await ana.friendship.block({ uid: ben.uid });
  expect((await ben.friendship.getRelationInfo({})).infos).toEqual([]);
});

test('partners hear how close they have come', async () => {
  const [ana, ben] = [newcomer(), newcomer()];
  bind(service, ana.uid, ben.uid, CP);
  const told: unknown[] = [];
  // The spy starts after bind, so the push about the binding isn't among those told. It sends
  // nothing on and keeps what is meant for Ana.
  const push = vi.spyOn(service, 'pushToUser').mockImplementation((uid, _, message) => void (uid === ana.uid && told.push(message)));
  bringCloser(service, ana.uid, ben.uid, 400);
  // The uids are swapped on purpose: both calls must add to one score, 400 + 200 = 600.
  bringCloser(service, ben.uid, ana.uid, 200);
  // The service is shared, so the real push comes back before an expectation can fail.
  push.mockRestore();
  expect(told).toMatchObject([
    { event: { case: 'coupleChangePush', value: { intimacy: 400n, currentLevel: { level: 1 } } } },
    { info: { peerUid: ben.uid } },
    { event: { case: 'levelUpgrade', value: { intimacy: 600n, fromLevel: { level: 2 }, toLevel: { level: 3 } } } },
    { notice: { value: { message: { payload: { content: { case: 'coupleMessage' } } } } } },
    { info: { peerUid: ben.uid } },
  ]);
});
