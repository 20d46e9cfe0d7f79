/*
 * Plays one deletion from the view of somebody who stays. Ana and Ben first share follows, groups,
 * a room, posts and a comment; `meetings` then counts what Ana comes across, before and after Ben
 * cancels his account. What has to outlive him is checked next, and last of all the whole database
 * is searched for his nickname.
 */
import { expect, test } from 'vitest';
import { Auth } from '#proto/auth/auth_pb';
import { Friendship } from '#proto/friendship/friendship_pb';
import { GameAccompany } from '#proto/game_accompany/game_accompany_pb';
import { Group } from '#proto/group/group_pb';
import { Messenger } from '#proto/messenger/messenger_pb';
import { Push } from '#proto/offline_push/offline_push_pb';
import { Feeds } from '#proto/ugc/feeds/feeds_pb';
import { Ugc } from '#proto/ugc/ugc_pb';
import { hire } from '#server/companions/testing';
import { setFollow } from '#server/contacts/follows';
import { groupOf } from '#server/groups/groups';
import { createGroup } from '#server/groups/membership';
import { createPost } from '#server/posts/posts';
import { enterRoom } from '#server/room/presence';
import { isInRoom } from '#server/room/rights';
import { createRoom, roomOf } from '#server/room/rooms';
import { postWanted } from '#server/teams/wall';
import { signedInPerson, useService } from '#server/testing';

const service = await useService();
const newPerson = (nickname: string) =>
  signedInPerson(
    service,
    { nickname },
    { auth: Auth, friends: Friendship, groups: Group, skills: GameAccompany, feeds: Feeds, posts: Ugc, notices: Push, chat: Messenger },
  );

test('who deletes their account is gone wherever others would meet them', async () => {
  // No other text in this test contains "Benno", so the search at the end finds only copies of his
  // name.
  const [ana, ben] = [newPerson('Ana'), newPerson('Benno')];
  setFollow(service, ana.uid, ben.uid);
  setFollow(service, ben.uid, ana.uid);
  // One group of each owner: Ben's has to pass to Ana, while hers only loses a member.
  const group = createGroup(service, { owner: ben.uid, name: 'Owls' }, [ana.uid]);
  const ofAna = createGroup(service, { owner: ana.uid, name: 'Larks' }, [ben.uid]);
  const room = createRoom(service, { ownerUid: ben.uid, name: 'Tea', tabId: 101 });
  for (const { uid } of [ben, ana]) enterRoom(service, roomOf(service, room), uid);
  hire(service, ben.uid);
  postWanted(service, { uid: ben.uid, collection: 'mobile_legends', content: 'Who plays?' });
  createPost(service, { uid: ben.uid, content: 'Good morning' });
  // The post is Ana's, so it outlives Ben and shows whether his comment under it goes.
  const postId = createPost(service, { uid: ana.uid, content: 'Hello' });
  await ben.posts.createComment({ postId, content: 'Hi Ana' });
  await ben.notices.pushSetting({ setting: { newMsgAlertDisable: true } });

  // A function, so that the same questions can be asked twice, each time afresh.
  const meetings = async () => ({
    wall: (await ana.friends.getPlaymateWantedList({})).list.length,
    feed: (await ana.feeds.getRecommend({})).feeds.length,
    comments: (await ana.posts.batchGetCommentByPostId({ postId })).comments.length,
    companions: (await ana.skills.getSkillList({})).skillCover.length,
    friends: (await ana.friends.getFollowUserList({ list: { case: 'followingListByUid', value: ana.uid } })).followUserList.length,
    members: (await ana.groups.getGroupMemberList({ groupId: ofAna })).groupMember.length,
    isInRoom: isInRoom(service, ana.uid, room),
  });
  // Without this first count, the zeros further down could also mean that Ben had never been
  // there.
  expect(await meetings()).toEqual({ wall: 1, feed: 2, comments: 1, companions: 1, friends: 1, members: 2, isInRoom: true });
  await ben.auth.cancelAccount({});
  // The feed keeps Ana's own post and the group keeps Ana herself, hence 1 and not 0. She is out
  // of the room too, because it was Ben's and closed with him.
  expect(await meetings()).toEqual({ wall: 0, feed: 1, comments: 0, companions: 0, friends: 0, members: 1, isInRoom: false });
  expect(() => roomOf(service, room)).toThrow('closed');
  // What others share with them goes on.
  expect(groupOf(service, group)).toMatchObject({ owner: ana.uid, ended: 0n });
  // The newest message in the group has to be the notice that names Ana, its new owner.
  const { result } = await ana.chat.syncGroupMessage({ group: { groupId: group } });
  expect(result?.syncMessages.at(-1)?.message?.payload?.content.value).toMatchObject({
    otherMembersPerspective: { id: 'group_notice_owner', arguments: { value: { args: { name: 'Ana' } } } },
  });

  // Nor do texts name them, but in what others got: `everyTable.test.ts` looks for their number.
  const columns = service.database.all<{ table: string; name: string }>(
    "SELECT tables.name AS 'table', columns.name FROM sqlite_master AS tables JOIN pragma_table_info(tables.name) AS columns WHERE tables.type = 'table'",
  );
  // Names of tables and columns can't be bound as values, so they are put into the query; they
  // come from the schema itself. A null gives no match.
  const naming = columns.filter(({ table, name }) => service.database.get(`SELECT 1 FROM ${table} WHERE instr(${name}, 'Benno')`));
  // A column is listed once, however many of its rows have the name.
  expect(naming).toEqual([{ table: 'message', name: 'payload' }]);
});
