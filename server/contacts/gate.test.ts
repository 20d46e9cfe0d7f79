/*
 * Runs the rules of contact between two people from end to end: real calls through signed-in
 * clients, with the database read or written directly where no call is at hand. All tests share
 * one service, and each makes new people, so the messages, blocks and follows of one test don't
 * count in another. The first two tests are about how much of a stranger's doing reaches a person,
 * the last two about what somebody who is blocked can still read.
 */
import { expect, test } from 'vitest';
import { Friendship } from '#proto/friendship/friendship_pb';
import { Online } from '#proto/friendship/online_pb';
import { RelationShipType } from '#proto/friendship/relations_pb';
import { Order } from '#proto/gameaccompany/order_pb';
import { OnlineStatus } from '#proto/group/enums_pb';
import { Group } from '#proto/group/group_pb';
import { Messenger } from '#proto/messenger/messenger_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { ChoiceValueVal as Choice, PrivacyTypeTyp } from '#proto/profile/privacy_pb';
import { Profile } from '#proto/profile/profile_pb';
import { letIn } from '#server/groups/membership';
import { signedInPerson, useService } from '#server/testing';
import { setFollow } from './follows';

const service = await useService();
const apis = { chat: Messenger, group: Group, order: Order, people: Friendship, online: Online, profile: Profile };
/**
 * Each call signs in somebody new, with one client for each key of `apis`, so `ana.chat` and
 * `ana.order` act as the same person.
 */
const person = () => signedInPerson(service, {}, apis);
type Person = ReturnType<typeof person>;

/**
 * Takes a message number from the caller because every try has to be a message of its own. The
 * doors pass `time + 1`, so the first one is 1 and not 0.
 */
const write = ({ chat }: Person, to: bigint, clientMessageId: number) =>
  chat.sendMessage({
    receiver: { id: to, type: PeerType.USER },
    payload: { content: { case: 'textMessage', value: { content: 'Hi' } } },
    clientMessageId: BigInt(clientMessageId),
  });

/** What a stranger can do again and again, and what of it reaches the other */
const doors: [string, (by: Person, to: Person) => Promise<(time: number) => Promise<unknown>>][] = [
  ['words', async (by, to) => (time) => write(by, to.uid, time + 1)],
  [
    'words after following',
    async (by, to) => {
      // Done once, before the tries begin. `isKnown` asks whether the receiver follows the sender,
      // so this follow in the other direction must not lift the limit.
      await by.people.follow({ toUid: to.uid });
      return (time) => write(by, to.uid, time + 1);
    },
  ],
  [
    'orders that nobody pays',
    async (by, to) => {
      // The other has to offer something before it can be ordered. The price of 60 is also the
      // `totalPrice` below, as one time 60 is 60.
      service.database.run("INSERT INTO companion_skill (uid, collection, price) VALUES (?, 'mobile_legends', 60)", [to.uid]);
      return async () => {
        const order = { companionUid: to.uid, skillId: `${to.uid}_mobile_legends`, times: 1, totalPrice: 60 };
        const { gameAccompanyOrderInfo } = await by.order.create(order);
        // Taken back before anybody pays, so `paid_at` stays empty and the order doesn't make the
        // two known to each other.
        await by.order.cancel({ orderId: gameAccompanyOrderInfo!.order!.orderId });
      };
    },
  ],
  [
    'offers to be a couple',
    async (by, to) => async () => {
      // Both steps are the inviter's own. The one who is asked agrees to nothing, and so remains
      // somebody who hasn't answered.
      const { inviteId } = await by.people.inviteRelation({ targetUid: to.uid, type: RelationShipType.RelationType_CP });
      await by.people.confirmCoupleInvitation({ invitationId: inviteId });
    },
  ],
  [
    'invitations into a group',
    async (by, to) => {
      // One group serves all the tries, so the same person is called into the same group over and
      // over.
      const { groupId } = await by.group.createGroup({ name: 'Come in' });
      return () => by.group.inviteJoinGroup({ groupId, inviteUidList: [to.uid] });
    },
  ],
];

// Every door is tried 25 times, against the limit of 10 in `gate.ts`. A door first prepares what
// it needs and returns the step to repeat, which keeps the preparation out of the repeats.
test.each(doors)('%s of a stranger reach somebody ten times a day, also when they delete them', async (_name, open) => {
  const [ana, ben] = [person(), person()];
  const turnTo = await open(ana, ben);
  // Counts the rows from the stranger to the other, whatever kind of message a door makes.
  // SQLite's count arrives as a bigint, so it is compared with `0n` and `11n`.
  const reached = () =>
    service.database.get<{ count: bigint }>('SELECT count(*) AS count FROM message WHERE sender = ? AND receiver = ?', [ana.uid, ben.uid])!
      .count;
  // A refusal is an expected outcome here, so it is swallowed and the loop goes on. What matters
  // is the number of messages that came through.
  for (let time = 0; time < 5; time++) await turnTo(time).catch(() => undefined);
  // Without this, a door that fails at every try would pass the upper bound below with a count of
  // zero.
  expect(reached()).toBeGreaterThan(0n);
  // Deleting must not start the count anew. If the first 5 were forgotten, 10 more could follow,
  // and 15 would be over the bound.
  await ben.chat.deleteMessage({ target: { target: { case: 'uid', value: ana.uid } } });
  // Goes on from 5, so that the written messages get the numbers 6 to 25 and none repeats a number
  // of the first round.
  for (let time = 5; time < 25; time++) await turnTo(time).catch(() => undefined);
  expect(reached()).toBeLessThanOrEqual(11n); // an order that is taken back is told as well
});

test('who hears from friends alone gets no invitations and offers of strangers', async () => {
  const [ana, ben] = [person(), person()];
  // `as const` keeps the literal 'singleChoice', by which the type of the message tells which kind
  // of choice it holds.
  const choice = { case: 'singleChoice', value: { selectedChoice: Choice.IM_ALLOW_FRIENDS_TO_CHAT } } as const;
  await ben.profile.setPrivacySetting({ privacySettingList: [{ privacyType: { typ: PrivacyTypeTyp.IM }, choice }] });
  const { groupId } = await ana.group.createGroup({ name: 'Come in' });
  // These words stand in the refusal for `FRIENDS_PRIVACY_LIMIT`. Matching them makes sure that it
  // is the privacy setting that refuses, and not a block or the daily limit.
  await expect(ana.group.inviteJoinGroup({ groupId, inviteUidList: [ben.uid] })).rejects.toThrow('from friends');
  await expect(ana.people.inviteRelation({ targetUid: ben.uid, type: RelationShipType.RelationType_CP })).rejects.toThrow('from friends');
});

test('nobody learns whether somebody who has blocked them is there', async () => {
  const [ana, ben, carl] = [person(), person(), person()];
  const { groupId } = await carl.group.createGroup({ name: 'Tea' });
  // Puts both into the group directly, without an invitation, so that the lists of members have
  // somebody to tell about.
  for (const { uid } of [ana, ben]) letIn(service, groupId, uid);
  // Makes the tie from before the block: the one who looks is a follower as well as a fellow
  // member.
  setFollow(service, ana.uid, ben.uid);
  await ben.people.block({ uid: ana.uid });

  // Sets whether Ben is there and then reads every place that could give it away. Nobody else
  // counts as connected in either case, so a difference in the answers can only come from Ben.
  async function whatAnaSees(isThere: boolean) {
    service.isConnected = (uid) => isThere && uid === ben.uid;
    // The time of the last visit changes too, 2 against 1, so an answer that carries it would
    // differ even if the online flag were hidden.
    service.database.run('UPDATE profile SET last_online_at = ? WHERE uid = ?', [isThere ? 2 : 1, ben.uid]);
    const { groupMember } = await ana.group.getGroupMemberList({ groupId });
    return {
      online: (await ana.online.getOnlineInfo({ uid: ben.uid })).online,
      profile: (await ana.profile.getProfile({ user: { case: 'uid', value: ben.uid }, requestOnlineStatus: true })).onlineStatus,
      members: groupMember.map(({ userInfo, onlineStatus }) => [userInfo?.uid, onlineStatus === OnlineStatus.ONLINE]),
      count: (await ana.group.getGroupOnlineNumber({ groupId })).onlineMemberNum,
      listed: (await ana.group.getGroupOnlineMembers({ groupId })).members,
    };
  }
  // Compares the two answers with each other instead of with fixed values: hidden means that
  // nothing changes. The first call is awaited before the second begins, which is needed because
  // both change the same service.
  expect(await whatAnaSees(true)).toEqual(await whatAnaSees(false));
});

test('between two of whom one has blocked the other, profiles tell neither words nor voice nor place', async () => {
  const [ana, ben] = [person(), person()];
  await ben.profile.updateProfile({ signature: 'Ask me about bees' });
  service.database.run("UPDATE profile SET city = 'Hanoi' WHERE uid = ?", [ben.uid]);
  service.database.run("INSERT INTO voice_card VALUES (?, 'audio/bees.mp3', 9)", [ben.uid]);
  // Reads the four facts as the other person sees them, the uid among them to show that the
  // profile itself is still found.
  const read = async () => {
    const { userInfo, personalAudio } = await ana.profile.getProfile({ user: { case: 'uid', value: ben.uid } });
    return [userInfo?.uid, userInfo?.signature, userInfo?.placeInfo?.placeName, personalAudio?.audioDuration];
  };
  // The state before the block, which proves that the values are there to be hidden. Without it
  // the last check could pass on an empty profile.
  expect(await read()).toEqual([ben.uid, 'Ask me about bees', 'Hanoi', 9]);
  await ben.people.block({ uid: ana.uid });
  // After the block the uid remains, the signature is an empty string, and place and voice are
  // missing altogether. The reader here is the one who was blocked.
  expect(await read()).toEqual([ben.uid, '', undefined, undefined]);
});
