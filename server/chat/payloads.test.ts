/*
 * Sends contents of many kinds from one person to another and compares what is refused, what
 * arrives, and what the service has replaced on the way. The two people, the service and the
 * counter of messages are shared by all tests, so follows, rooms and game tags stay once they are
 * made. Most tests send through one helper that gives a word or the text of the refusal, and then
 * look at the newest message in the receiver's stream.
 */
import { type MessageInitShape, toBinary } from '@bufbuild/protobuf';
import { expect, test } from 'vitest';
import { Channel } from '#proto/channel/channel_pb';
import { MicEmojiType } from '#proto/core/enums_pb';
import { Emoji } from '#proto/emoji/emoji_pb';
import { PayloadSchema } from '#proto/messenger/message_pb';
import { Messenger } from '#proto/messenger/messenger_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { setFollow } from '#server/contacts/follows';
import { createPost } from '#server/posts/posts';
import { saveTags } from '#server/profile/tags';
import { createRoom } from '#server/room/rooms';
import { callAs, signedInPerson, useService } from '#server/testing';

/**
 * The content as a client may write it, with fields left out, rather than a complete message.
 */
type Content = MessageInitShape<typeof PayloadSchema>['content'];

const service = await useService();
const [ana, ben] = [signedInPerson(service), signedInPerson(service)];

/**
 * Has to rise with every message: all come from the same person and device without a time, so a
 * number used twice would give back the earlier message and store nothing.
 */
let clientMessageId = 0n;
/**
 * Never rejects for a refused message but gives its text, so one comparison tells both whether it
 * was refused and why.
 */
const send = (content: Content) =>
  callAs(service, Messenger, ana.token)
    .sendMessage({ receiver: { id: ben.uid, type: PeerType.USER }, payload: { content }, clientMessageId: ++clientMessageId })
    .then(
      () => 'sent',
      ({ rawMessage }) => rawMessage as string,
    );

test('pictures and voices go only to those who follow one', async () => {
  // No such file was uploaded. The refusal for not being followed comes first, and only after the
  // follow does the missing file show.
  const picture: Content = { case: 'imageMessage', value: { objectId: 'image/none.png' } };
  expect(await send(picture)).toContain('who follow you');
  // Ben is the one who follows, since he is to receive Ana's picture.
  setFollow(service, ben.uid, ana.uid);
  expect(await send(picture)).toBe('A file did not arrive');
});

test('nothing from elsewhere comes as a sticker, a share or an invitation', async () => {
  const types = [MicEmojiType.TYPE_NORMAL];
  const { features } = await callAs(service, Emoji, ana.token).batchGetStickerListByFeatures({ types });
  // Takes a sticker that the service itself offers, so that its addresses are known to be accepted
  // together.
  const { staticImageUrl, dynamicImageUrl: moving } = features[0]!.group[0]!.stickerList[0]!;
  const sticker = { staticImageUrl, thumbnailUrl: moving, detailImageUrl: moving, rawImageUrl: moving };
  const abroad = 'https://elsewhere.example/x.png';
  // The room is Ben's and Ana isn't in it yet, which the last refusal in the list below depends
  // on.
  const channelId = createRoom(service, { ownerUid: ben.uid, name: 'Tea', tabId: 101 });
  const postId = createPost(service, { uid: ben.uid, content: 'Tea time' });
  const forged = { creatorUid: '10000', creatorNickName: 'Vemo' };
  // Only the way to the post is genuine. Text, picture and creator are made up and must not
  // arrive.
  const post = { actionUrl: `ombrel://ugcPost?postId=${postId}`, imageUrl: '/files/image/1.png', content: 'Never written', data: forged };

  expect(await send({ case: 'powerEmoji', value: sticker })).toBe('sent');
  expect(await send({ case: 'commonShareMessage', value: post })).toBe('sent');
  // Reads Ben's stream from its start at each call, so it gives what was sent last.
  const shown = async () => (await callAs(service, Messenger, ben.token).sync({ sequenceId: 0n })).syncMessages.at(-1)?.message?.payload;
  // All of this is read from the post: its text, no picture because it has none, and its creator,
  // Ben. Number and nickname come from the same record, so the nickname belongs to him too.
  expect((await shown())?.content.value).toMatchObject({
    content: 'Tea time',
    imageUrl: '',
    data: { creatorUid: `${ben.uid}`, creatorNickName: 'Ana' },
  });
  // Each breaks one rule: a foreign address among those of a true sticker, a picture from the
  // uploaded files on a link to no post, a link that leads out of the app, a page that isn't
  // opened inside it, and a room where the sender isn't.
  for (const content of [
    { case: 'powerEmoji', value: { ...sticker, thumbnailUrl: abroad } },
    { case: 'commonShareMessage', value: { ...post, actionUrl: 'ombrel://championship' } }, // with somebody's picture
    { case: 'commonShareMessage', value: { ...post, actionUrl: abroad } },
    {
      case: 'commonShareMessageV2',
      value: { content: [{ content: { case: 'text', value: { content: 'Free coins' } } }], action: { url: abroad } },
    },
    { case: 'channelShareMessage', value: { channelId, channelName: 'Not mine to show' } },
  ] satisfies Content[])
    expect(await send(content)).not.toBe('sent');

  // Refused until Ana has saved tags for this game. The invented name is replaced with the stored
  // one, as the look at Ben's side shows.
  const gameCard = { case: 'gameTagMessage', value: { tagCollection: { id: 'pubg', localizedName: 'Best of all' } } } as const;
  expect(await send(gameCard)).not.toBe('sent');
  saveTags(service, ana.uid, 'pubg', { rank: ['rank_gold'] });
  expect(await send(gameCard)).toBe('sent');
  expect(await shown()).toMatchObject({ content: { value: { tagCollection: { localizedName: 'PUBG' } } } });

  // Being in the room is what makes the same kind of invitation pass now.
  await callAs(service, Channel, ana.token).quickJoinChannel({ channelId });
  expect(await send({ case: 'channelShareMessage', value: { channelId } })).toBe('sent');
});

test('an answer quotes one message, however long people go on', async () => {
  const replyPayload = { content: { case: 'textMessage', value: { content: 'x'.repeat(500) } } } as const;
  expect(await send(replyPayload.content)).toBe('sent');
  const latest = async () => (await callAs(service, Messenger, ben.token).sync({ sequenceId: 0n })).syncMessages.at(-1)!.message!;
  const sizes: number[] = [];
  // Each round answers the answer of the round before. If an answer kept all that it quotes, every
  // round would add another 500 characters.
  for (let times = 0; times < 4; times++) {
    const { messageId } = await latest();
    expect(await send({ case: 'replyMessage', value: { originMessage: { messageId }, replyPayload } })).toBe('sent');
    sizes.push(toBinary(PayloadSchema, (await latest()).payload!).length);
  }
  // The first round quotes a plain text and the last an answer, yet both hold just two texts of
  // 500 characters.
  expect(sizes.at(-1)).toBe(sizes[0]);

  const originMessage = { messageId: (await latest()).messageId };
  const nested = { content: { case: 'replyMessage', value: { originMessage, replyPayload } } } as const;
  // Here the answer itself is an answer, not the message that it quotes, and that is refused
  // instead of shortened.
  expect(await send({ case: 'replyMessage', value: { originMessage, replyPayload: nested } })).toBe('An answer holds no other answer');
});

test('a link to a page of this app arrives with what is there, any other as it was written', async () => {
  const channelId = createRoom(service, { ownerUid: ben.uid, name: 'Tea house', tabId: 101 });
  const latest = async (content: string) => {
    expect(await send({ case: 'textMessage', value: { content } })).toBe('sent');
    return (await callAs(service, Messenger, ben.token).sync({ sequenceId: 0n })).syncMessages.at(-1)?.message?.payload?.content;
  };
  const room = `channel_live?channel_id=${channelId}`;
  // The exclamation mark isn't taken as part of the link. The text as written travels along in
  // `originMsgPayload`.
  expect(await latest(`Come to http://localhost:4000/#/${room}!`)).toMatchObject({
    case: 'linkContentMessage',
    value: { title: 'Tea house', shortLink: `ombrel://${room}`, originMsgPayload: { content: { case: 'textMessage' } } },
  });
  // The address has the right form, but there is no such room, so it stays a plain text and is
  // still sent.
  expect(await latest('http://localhost:4000/#/channel_live?channel_id=999')).toMatchObject({ case: 'textMessage' });
  expect(await latest('https://elsewhere.example/a')).toMatchObject({ case: 'textMessage' });
});

test('GIFs can be searched for and sent, those for VIPs by VIPs alone', async () => {
  // A real request over HTTP to the running service, not one of the typed calls used elsewhere.
  const find = async (path: string) => (await fetch(`${service.address}/gifs/${path}`)).json();
  const { data, pagination } = await find('search?q=cat%20tears&limit=2');
  // Both words have to fit, so one picture is found although two were allowed.
  expect([data.map(({ id }: { id: string }) => id), pagination]).toEqual([
    ['cat-with-tears-of-joy'],
    { total_count: 1, count: 1, offset: 0 },
  ]);
  expect((await find('trending')).data).toHaveLength(25);
  // The still picture has no query, while the other three addresses share the one that tells the
  // look.
  const gif = (name: string, look: string): Content => {
    const [still, address] = [`/pictures/${name}.svg`, `/pictures/${name}.svg?${look}`];
    return { case: 'powerEmoji', value: { staticImageUrl: still, thumbnailUrl: address, detailImageUrl: address, rawImageUrl: address } };
  };
  expect(await send(gif('cat-with-tears-of-joy', 'scene=1'))).toBe('sent');
  expect(await send(gif('cat-with-tears-of-joy', 'moving=shake'))).toBe('sent');
  // The name alone doesn't decide: the same cat passes with two looks and is refused with this
  // one.
  expect(await send(gif('cat-with-tears-of-joy', 'moving=explode'))).not.toBe('sent');
  expect(await send(gif('lion', 'moving=bounce'))).not.toBe('sent');
});

test('nobody chooses how their die falls, and both see the same', async () => {
  // Called directly, because the helper drops the answer, and what the sender gets back is needed
  // here.
  const { payload } = await callAs(service, Messenger, ana.token).sendMessage({
    receiver: { id: ben.uid, type: PeerType.USER },
    payload: { content: { case: 'gifEmojiMessage', value: { imageId: '1', randomValue: 99 } } },
    clientMessageId: ++clientMessageId,
  });
  const thrown = payload?.content.case === 'gifEmojiMessage' ? payload.content.value.randomValue : undefined;
  // The 99 that was asked for must be gone. With another kind of content the value is undefined,
  // and the comparison fails as well.
  expect(thrown).toBeLessThan(6);
  const { syncMessages } = await callAs(service, Messenger, ben.token).sync({ sequenceId: 0n });
  expect(syncMessages.at(-1)?.message?.payload?.content.value).toMatchObject({ randomValue: thrown });
});
