/*
 * Gives Emily a past in a running service, mostly through the server's own functions and here and
 * there by writing to the database. People, posts and rooms are looked up, not made, so the world
 * has to be filled before. The order counts: friends, letters and likes come first, then the world
 * lives through 500 moments, and only after that are the fullest rooms, the packet, the order and
 * the application chosen. The ids returned tell tests which pages they can open.
 */
import { mentionTag } from '#core/mentions';
import type { Service } from '#server/base/service';
import { sendMessage } from '#server/chat/messages';
import { place } from '#server/companions/ordering';
import { skillOf } from '#server/companions/skills';
import { setFollow } from '#server/contacts/follows';
import { apply } from '#server/groups/applications';
import { writeComment } from '#server/posts/comments';
import { like } from '#server/posts/likes';
import { visit } from '#server/profile/visits';
import { openPacket, throwPacket } from '#server/room/packets/packets';
import { leaveRoom } from '#server/room/presence';
import { moveCoins } from '#server/wallet/wallet';
import { liveMoment } from '#server/world/life';

/**
 * The keys are nicknames that have to exist in the world. The texts are sent in this order, so the
 * last one is the newest in its conversation.
 */
const letters: Readonly<Record<string, readonly string[]>> = {
  Olivia: ['Are you coming to tea and talk tonight?', 'I saved you a seat next to Jack', 'And bring that terrible cake of yours 🍰'],
  Marcus: ['Open mic at nine! You sing, I play bass.'],
  Amara: ['Happy birthday again!! Did you like the gift?', '🎉🎉🎉'],
  Jack: ['One more round?'],
  Thandi: ['That match was so close, we almost had them. Tomorrow we practise the last push again, deal?'],
  Noah: ['Ranked at nine, don’t be late'],
  Wanjiru: ['Thanks for the book tip'],
  Priya: ['Hi Emily, nice to meet you'],
};

/** Emily of the world has been here for a while: she has friends, letters, coins and a room of her own. Returns whom and what she knows. */
export function prepareEmily(service: Service) {
  const { database } = service;
  // The first column of the first row. A query given to it should select one value and has to find
  // a row, as nothing here checks for an empty result.
  const one = <Value = bigint>(sql: string, values: (string | bigint | number)[] = []) =>
    Object.values(database.get<Record<string, Value>>(sql, values) ?? {})[0]!;
  const named = (name: string) => one('SELECT uid FROM profile WHERE nickname = ?', [name]);
  const me = named('Emily');
  database.run('DELETE FROM world_person WHERE uid = ?', [me]); // nobody moves her but the browser

  const write = (from: bigint, to: bigint, content: string) =>
    sendMessage(service, {
      sender: { type: 1, id: from },
      receiver: { type: 1, id: to },
      payload: { content: { case: 'textMessage', value: { content } } },
    });
  for (const [name, texts] of Object.entries(letters)) {
    const uid = named(name);
    setFollow(service, me, uid);
    // Priya is the one whom Emily follows without being followed back.
    if (name !== 'Priya') setFollow(service, uid, me);
    visit(service, uid, me);
    // These come before the letters, so Olivia's conversation holds six messages and ends with the
    // one about the cake.
    if (name === 'Olivia') {
      write(me, uid, 'Long day. My class discovered paper planes.');
      write(uid, me, 'Ha! Who won?');
      write(me, uid, 'Physics, as always');
    }
    for (const text of texts) write(uid, me, text);
  }
  const mine = one('SELECT id FROM post WHERE uid = ?', [me]);
  // Given before the most liked post is looked up below, so these three likes already count there.
  for (const name of ['Jack', 'Amara', 'Noah']) like(service, named(name), mine);
  writeComment(service, { uid: named('Olivia'), postId: mine, content: 'Proudest teacher ever' });
  const best = one('SELECT id FROM post ORDER BY (SELECT count(*) FROM post_like WHERE post_id = post.id) DESC LIMIT 1');
  writeComment(service, { uid: me, postId: best, content: 'Save me a seat!' });
  writeComment(service, { uid: named('Marcus'), postId: best, content: `${mentionTag(me, 'Emily')} sings first` });
  // Whoever hasn't followed her back by now never will: else they all would while the pictures are taken.
  database.run(
    'INSERT OR IGNORE INTO follow (uid, target, sequence, ended, since) SELECT target, uid, 0, 1, since FROM follow WHERE uid = ?',
    [me],
  );
  moveCoins(service, { requestId: 'for Emily', to: me, amount: 12_480, reason: 'top up' });
  leaveRoom(service, me);
  // Has to come before fullest is asked, as people may change rooms meanwhile and the choice
  // should fit what the browser will find.
  for (let moment = 0; moment < 500; moment++) liveMoment(service);

  // The left join keeps rooms without anybody, so a tab whose rooms are all empty still yields
  // one.
  const fullest = (tab: number) =>
    one(
      'SELECT room.id FROM room LEFT JOIN presence ON room_id = room.id WHERE tab_id = ? GROUP BY room.id ORDER BY count(*) DESC LIMIT 1',
      [tab],
    );
  const talk = fullest(101);
  // Thrown into the very room returned as talk, so that whoever opens that page can meet it.
  const { id: bag } = throwPacket(service, { roomId: talk, sender: named('Olivia'), amount: 520, count: 8 });
  // Three of the eight shares are taken, none of them by Emily, so she can still open one. Each
  // opening has a transaction of its own.
  for (const name of ['Jack', 'Amara', 'Noah']) service.database.transaction(() => openPacket(service, bag, talk, named(name)));
  const companion = one("SELECT uid FROM companion_skill WHERE collection = 'mobile_legends' LIMIT 1");
  // A skill is named by its owner and its kind: for uid 7 this asks for 7_mobile_legends.
  const skill = skillOf(service, `${companion}_mobile_legends`);
  // The total has to be worked out by the caller: at a price of 30, two times make 60.
  const order = place(service, me, { skill, times: 2, discount: 100, total: Number(skill.price) * 2 });
  const group = one("SELECT id FROM chat_group WHERE name = 'Night owls'");
  // Left unanswered, so there is an open application to show.
  apply(service, group, named('Priya'), 'I never sleep before two');
  return {
    me,
    bag,
    friend: named('Olivia'),
    companion,
    ordered: order.id,
    group,
    post: best,
    topic: one('SELECT id FROM topic LIMIT 1'),
    topicName: one<string>('SELECT name FROM topic LIMIT 1'),
    rooms: {
      own: one('SELECT id FROM room WHERE owner_uid = ?', [me]),
      talk,
      karaoke: fullest(103),
      birthday: fullest(105),
      stage: fullest(106),
      order: fullest(107),
      team: fullest(201),
      ludo: fullest(301),
      draw: fullest(302),
      wheel: fullest(303),
    },
  };
}

/**
 * Taken from what the function returns, so a new field there is known to users of the type without
 * a second list.
 */
export type EmilysWorld = ReturnType<typeof prepareEmily>;
