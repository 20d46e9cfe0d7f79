/*
 * Fills the conversation of two people with messages by using the running service as they would.
 * Messages go three ways: `say` sends through the Messenger API with a person's token, `tell`
 * calls `sendMessage` directly, and the rest come from actions such as gifts, orders, invitations
 * and calls. Pictures and recordings are uploaded over HTTP first, because messages carry only
 * their keys. The steps run one after another and share accounts, money, a room and a team, so
 * many of them rely on what an earlier one has set up.
 */
import { crc32, deflateSync } from 'node:zlib';
import type { DescService, MessageInitShape } from '@bufbuild/protobuf';
import { DAY_MS } from '#core/clock';
import { mentionTag } from '#core/mentions';
import { Channel } from '#proto/channel/channel_pb';
import { CloseFriend } from '#proto/closefriend/closefriend_pb';
import { MicEmojiType } from '#proto/core/enums_pb';
import { Emoji } from '#proto/emoji/emoji_pb';
import { Friendship } from '#proto/friendship/friendship_pb';
import { RelationShipType } from '#proto/friendship/relations_pb';
import { GameInvite, ImBaseSource } from '#proto/game/invite/invite_pb';
import { GameAccompany } from '#proto/game_accompany/game_accompany_pb';
import { Order } from '#proto/gameaccompany/order_pb';
import { GiftSrv } from '#proto/gift/gift_srv_pb';
import { Group } from '#proto/group/group_pb';
import type { PayloadSchema } from '#proto/messenger/message_pb';
import { Messenger } from '#proto/messenger/messenger_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { openSession } from '#server/account/sessions';
import type { RunningService } from '#server/base/service';
import { answer, callOf, end, invite } from '#server/calls/calls';
import { createTeam } from '#server/championship/membership';
import { teamOf } from '#server/championship/records';
import { gamesAhead, modes } from '#server/championship/schedule';
import { hire } from '#server/companions/testing';
import { bringCloser } from '#server/contacts/intimacy';
import { bind } from '#server/contacts/relations';
import { type UploadKind, uploadPlace } from '#server/files/uploads';
import { createPost } from '#server/posts/posts';
import { saveTags } from '#server/profile/tags';
import { createRoom } from '#server/room/rooms';
import { callAs } from '#server/testing';
import { moveCoins } from '#server/wallet/wallet';
import { sendMessage } from './messages';

/**
 * The init shape lets the calls below pass plain object literals, without creating each payload
 * from its schema first.
 */
type Content = MessageInitShape<typeof PayloadSchema>['content'];
interface Person {
  uid: bigint;
  token: string;
}

/** A picture that browsers can show */
function drawnPicture(): Buffer {
  const [width, height] = [240, 180];
  // One PNG row is a filter byte followed by three bytes per pixel: 1 + 3 * 240 = 721 bytes, so
  // 129780 for 180 rows. The buffer starts as zeros, which leaves each row's filter byte at 0,
  // meaning unfiltered.
  const rows = Buffer.alloc(height * (1 + 3 * width));
  // The + 1 skips the filter byte: the pixel at x = 2, y = 1 starts at 721 + 1 + 6 = 728. Red and
  // green grow with x and y but end at 209, so no value runs over a byte.
  for (let y = 0; y < height; y++)
    for (let x = 0; x < width; x++) rows.set([90 + x / 2, 120 + y / 2, 240], y * (1 + 3 * width) + 1 + 3 * x);
  // A PNG chunk is length, type, data and checksum. The length counts the data alone, whereas the
  // checksum covers the type as well; mixing the two up makes the picture unreadable.
  const part = (type: string, data: Buffer) => {
    const named = Buffer.concat([Buffer.from(type), data]);
    const [size, sum] = [Buffer.alloc(4), Buffer.alloc(4)];
    size.writeUInt32BE(data.length);
    sum.writeUInt32BE(crc32(named));
    return Buffer.concat([size, named, sum]);
  };
  const head = Buffer.alloc(13);
  head.writeUInt32BE(width);
  head.writeUInt32BE(height, 4);
  // 8 bits per channel and colour type 2, which is RGB without alpha, matching the three bytes per
  // pixel above. The last three header bytes stay 0: the standard compression and filtering, and
  // no interlacing.
  head.set([8, 2], 8);
  const signature = Buffer.from('89504e470d0a1a0a', 'hex');
  // IHDR has to come first and IEND last. IEND has no data, yet still gets its length of 0 and a
  // checksum.
  return Buffer.concat([signature, part('IHDR', head), part('IDAT', deflateSync(rows)), part('IEND', Buffer.alloc(0))]);
}

/**
 * Asks the service for a place, sends the bytes there with a real PUT, and returns the key that a
 * message refers to. The service must therefore be listening at its address. A refused upload
 * throws here, before any message could name a file that isn't there.
 */
async function put(service: RunningService, uid: bigint, kind: UploadKind, type: string, body: Buffer): Promise<string> {
  const { uploadUrl, objectKey } = uploadPlace(service, uid, kind, type);
  const { ok, status } = await fetch(service.address + uploadUrl, { method: 'PUT', body: new Uint8Array(body) });
  if (!ok) throw new Error(`the ${kind} was refused: ${status}`);
  return objectKey;
}

/**
 * Two people who know each other, and `from` lets the other see one of every kind of message that can arrive: what people
 * say, show and propose, and what the service tells of them. `from` speaks in a group as well, which it returns.
 */
export async function sendEveryKind(service: RunningService, fromUid: bigint, toUid: bigint): Promise<{ groupId: bigint }> {
  // Each of the two gets a session of their own, since the API calls below act as whoever the
  // token belongs to. The cast is needed because `map` gives an array of any length, not a pair.
  const [from, to] = [fromUid, toUid].map((uid) => ({ uid, token: openSession(service, uid, 'every kind').accessToken })) as [
    Person,
    Person,
  ];
  const { database, now } = service;
  const as = <D extends DescService>(api: D, { token }: Person = from) => callAs(service, api, token);
  // Starts from the clock and is raised before each use, so every message that `say` sends within
  // one run has an id of its own, whoever writes it.
  let clientMessageId = BigInt(now());
  // By default `from` writes to `to`. The receiver doesn't follow the writer: when `to` speaks,
  // the receiver has to be given too, or they would be writing to themselves.
  const say = (content: Content, { token }: Person = from, receiver = { id: to.uid, type: PeerType.USER }) =>
    callAs(service, Messenger, token).sendMessage({ receiver, payload: { content }, clientMessageId: ++clientMessageId });
  /** What nobody can send by themselves: the service tells it in their name. */
  const tell = (content: Content, receiver = { id: to.uid, type: PeerType.USER }) =>
    sendMessage(service, { sender: { id: from.uid, type: PeerType.USER }, receiver, payload: { content } });
  // The request id contains the person and the currency, so the two payments below don't share
  // one. Without a currency it simply ends in "undefined".
  const coins = (uid: bigint, currency?: 'amethyst') =>
    moveCoins(service, { requestId: `every kind ${uid} ${currency}`, to: uid, amount: 5000, currency, reason: 'test' });
  coins(from.uid);
  coins(from.uid, 'amethyst');
  // Makes the account thirty days old for whatever reads `created_at` from here on.
  database.run('UPDATE account SET created_at = ? WHERE uid = ?', [now() - 30 * DAY_MS, from.uid]);

  await say({ case: 'textMessage', value: { content: 'Hi! See https://example.com' } });
  await say({ case: 'textMessage', value: { content: 'Hello' } }, to, { id: from.uid, type: PeerType.USER });
  await as(Friendship).follow({ toUid: to.uid });
  await as(Friendship, to).follow({ toUid: from.uid });

  // The room is needed three times: in the link of the next message, when `from` joins it, and
  // when it is shared.
  const channelId = createRoom(service, { ownerUid: from.uid, name: 'Tea house', tabId: 101 });
  await say({ case: 'textMessage', value: { content: `Come! http://localhost:4000/#/channel_live?channel_id=${channelId}` } });
  // Uploaded once and used twice, as the picture message and as the still image of the video.
  const picture = await put(service, from.uid, 'image', 'png', drawnPicture());
  await say({ case: 'imageMessage', value: { objectId: picture } });
  await say({
    case: 'audioMessage',
    value: { objectId: await put(service, from.uid, 'audio', 'ogg', Buffer.from('OggS voice')), duration: 3 },
  });
  const film = await put(service, from.uid, 'video', 'webm', Buffer.from('1a45dfa300', 'hex'));
  await say({ case: 'videoMessage', value: { imageObjectId: picture, videoObjectId: film, duration: 7 } });
  const { features } = await as(Emoji).batchGetStickerListByFeatures({ types: [MicEmojiType.TYPE_NORMAL] });
  // The addresses come from the service's own sticker list instead of being written here. The
  // first sticker of the first group has to exist; an empty list ends the run with a TypeError.
  const { staticImageUrl, dynamicImageUrl: moving } = features[0]!.group[0]!.stickerList[0]!;
  await say({ case: 'powerEmoji', value: { staticImageUrl, thumbnailUrl: moving, detailImageUrl: moving, rawImageUrl: moving } });
  await say({ case: 'gifEmojiMessage', value: { imageId: '1', randomValue: 4 } });
  await say({ case: 'question', value: {} });

  const postId = createPost(service, { uid: from.uid, content: 'Tea time' });
  await say({ case: 'commonShareMessage', value: { content: 'Tea time', actionUrl: `ombrel://ugcPost?postId=${postId}` } });
  // `as const` keeps 'text' a literal type, which the union of contents needs. It also makes the
  // list read-only, so it is spread into a new array below.
  const ranking = [{ content: { case: 'text', value: { content: 'Ranking of the week' } } }] as const;
  await say({ case: 'commonShareMessageV2', value: { content: [...ranking], action: { url: 'ombrel://webview?url=L2E' } } });
  // The message below names only the game, so the rank is saved on the sender's profile
  // beforehand.
  saveTags(service, from.uid, 'mobile_legends', { rank: ['rank_epic'] });
  await say({ case: 'gameTagMessage', value: { tagCollection: { id: 'mobile_legends' } } });
  // Somebody who already has a team keeps it. Otherwise they get one for the first game ahead,
  // before the invitation, whose payload names no team.
  if (!teamOf(service, from.uid)) createTeam(service, gamesAhead(modes[0]!, now())[0]!, from.uid);
  await say({ case: 'championGameInvite', value: {} });
  tell({ case: 'championTeamApply', value: { uid: from.uid } });
  tell({ case: 'championMatch', value: { side: [{ leaderUid: from.uid }] } });
  tell({ case: 'imageText', value: { localizableTitle: { defaultValue: 'Tea festival' }, url: 'ombrel://main' } });
  tell({ case: 'imageTextV2', value: { localizableContent: { defaultValue: 'Tea for everybody' }, jumpUrl: 'ombrel://main' } });
  tell({ case: 'localizableMessage', value: { defaultValue: 'The festival begins' } });
  tell({ case: 'localizableHtmlMessage', value: { defaultValue: 'The <b>festival</b> is over' } });
  await as(Channel).quickJoinChannel({ channelId });
  await say({ case: 'channelShareMessage', value: { channelId } });
  // The id in the answer is what the reply points to; the reply carries no copy of the original
  // text.
  const { messageId } = await say({ case: 'textMessage', value: { content: 'Who comes?' } });
  const replyPayload = { content: { case: 'textMessage', value: { content: 'I do' } } } as const;
  await say({ case: 'replyMessage', value: { originMessage: { messageId }, replyPayload } });

  for (const source of [ImBaseSource.SOURCE_FROM_IM, ImBaseSource.SOURCE_FROM_IM_V2])
    await as(GameInvite).createInvite({ place: { case: 'imBase', value: { targetUid: to.uid, tabId: 301n, source } } });
  await as(CloseFriend).sendInvitation({ receiverUid: to.uid });
  await as(Friendship).inviteRelation({ targetUid: to.uid, type: RelationShipType.RelationType_FRIEND });
  await as(GiftSrv).givingImGift({ receiver: to.uid, giftId: 11n, amount: 1 });

  // Here `to` puts up the card and `from` answers it. The card has to be there before the list is
  // read, as its id is only learned from that list.
  await as(Friendship, to).operatePlaymateWanted({
    operation: { case: 'postPlaymateWanted', value: { connectionId: 'mobile_legends', content: 'Mid lane wanted' } },
  });
  const { list } = await as(Friendship).getPlaymateWantedList({ queryTags: { id: 'mobile_legends' } });
  const { words } = await as(Friendship).getWantedTapWords({});
  // Other people's cards may be in the list as well, so it is picked by its text and not by its
  // position.
  const card = list.find(({ content }) => content === 'Mid lane wanted')!;
  await as(Friendship).tapWantedPost({ postId: card.postId, imContentKey: words[0]!.imContentKey });

  // Has to come before the order: the skill that is ordered is read from what `to` offers.
  hire(service, to.uid);
  const { skillIntroduction } = await as(GameAccompany).getSkillIntroduction({ uid: to.uid });
  const { gameAccompanyOrderInfo } = await as(Order).create({
    companionUid: to.uid,
    times: 1,
    skillId: skillIntroduction[0]!.skillId,
    totalPrice: 60,
  });
  // The price paid repeats the `totalPrice` of the order, 60 for one time; change both together.
  await as(Order).pay({ orderId: gameAccompanyOrderInfo!.order!.orderId, price: 60 });

  const call = invite(service, { caller: from.uid, callee: to.uid, hasPictures: true, price: 0 });
  answer(service, call);
  // Nobody really talks, so the length is written by hand: 65000 ms is a minute and five seconds.
  // `call` was read before this, which is why the next line fetches the row again before ending
  // it.
  database.run('UPDATE call SET talked_ms = 65000 WHERE id = ?', [call.id]);
  end(service, callOf(service, call.id), 2);

  bind(service, from.uid, to.uid, RelationShipType.RelationType_CP);
  bringCloser(service, from.uid, to.uid, 2000);

  // `to` is invited and joins before anything is said in the group, with `from` named as the one
  // who invited them. From here on `inGroup` replaces the default receiver, which would be the
  // private conversation.
  const { groupId } = await as(Group).createGroup({ name: 'Tea friends' });
  await as(Group).inviteJoinGroup({ groupId, inviteUidList: [to.uid] });
  await as(Group, to).joinGroupWithValidation({ groupId, joinSource: { inviteId: from.uid } });
  await as(GameInvite).shareGameInviteToGroup({ targetGroupList: [groupId] });
  const inGroup = { id: groupId, type: PeerType.GROUP };
  tell({ case: 'groupClubMessage', value: { allPerspective: { defaultValue: 'Tea friends are a club now' } } }, inGroup);
  await say({ case: 'atMessage', value: { content: `${mentionTag(to.uid, 'Ben')} are you there?` } }, from, inGroup);
  return { groupId };
}
