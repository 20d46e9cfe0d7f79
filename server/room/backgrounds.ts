/*
 * Decides which picture lies behind a room, and sells room managers a place for their own. The
 * room's row keeps the address in `background`, empty for the picture of its tab, and `ground`
 * with `ground_uid` if it comes from somebody's wardrobe. A choice is written and told to the room
 * by `show`. The lists of uploaded pictures don't look at `ends_at`, so `endBackgrounds` has to
 * run regularly to take down what is over.
 */
import { Code } from '@connectrpc/connect';
import { DAY_MS } from '#core/clock';
import { DecorationType } from '#proto/core/enums_pb';
import { PriceType } from '#proto/topic_channel/background_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { callerOf, requestOf } from '#server/base/caller';
import { each } from '#server/base/failures';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { roomTabOf } from '#server/configuration/tabs';
import { downloadUrl, isUploaded, releaseUpload, uploadPlace } from '#server/files/uploads';
import { skyEffectUrl } from '#server/pictures/effects';
import { coverUrl } from '#server/pictures/pictures';
import { decorationOf } from '#server/profile/decorations';
import { moveCoins } from '#server/wallet/wallet';
import { gradients } from '#ui/pictures/plugin/colours';
import { tellRoom } from './news';
import { needManager } from './rights';
import { backgroundOf, hasFixedBackground, type Room, roomOf } from './rooms';

const STORE = `/omcCommonality/store/?fullScreen=0&type=${DecorationType.CHANNEL_BACKGROUND}`;

/** Pictures for the back of any room; a room has that of its tab until it chooses one. */
const choices: readonly (readonly [string, readonly [string, string]])[] = [
  ['rose', gradients.party],
  ['crescent-moon', ['4D88FF', '1D2D46']],
  ['cherry-blossom', ['FF9ECF', '9770FF']],
  ['tropical-drink', gradients.brand],
  ['fire', gradients.warm],
  ['musical-notes', gradients.play],
  ['glowing-star', gradients.warm],
];

/** Some move. */
const moving: typeof choices = [
  ['glowing-star', gradients.play],
  ['red-heart', ['FF3C8C', '7E2A6B']],
];

/** What it costs to see a picture of one's own behind the room: the first time, and to keep it. */
const prices = [
  { days: 7, buy: 300, renew: 200 },
  { days: 30, buy: 1000, renew: 700 },
  { days: 90, buy: 2500, renew: 1800 },
] as const;

/**
 * A picture that was uploaded for one room. `uid` is the manager who paid, not necessarily the
 * owner, and is needed to release the file. Both times are in milliseconds.
 */
interface OwnBackground {
  id: bigint;
  room_id: bigint;
  uid: bigint;
  object_key: string;
  starts_at: bigint;
  ends_at: bigint;
}

/**
 * The built-in pictures, numbered by their place: 1 is that of the tab, 2 to 8 stand still, 9 and
 * 10 move. A new one in the middle would change what the later numbers mean to clients. `selected`
 * compares with what is really seen, so a room that has chosen nothing has the first one selected.
 */
function basicOf(room: Room) {
  const tab = roomTabOf(room.tab_id);
  const own = tab && coverUrl(tab.icon, tab.colours, 'tall');
  const still = choices.map(([icon, colours]) => coverUrl(icon, colours, 'tall'));
  const pictures = [own ?? '', ...still, ...moving.map(([icon, colours]) => skyEffectUrl(icon, colours))];
  return pictures.map((imgUrl, index) => ({
    decorationId: BigInt(index + 1),
    imgUrl,
    isDefault: index === 0,
    selected: backgroundOf(room) === imgUrl,
  }));
}

/**
 * Clients get whole seconds, and the rest is dropped: 1_999n becomes 1n.
 */
const seconds = (ms: bigint) => ms / 1000n;

interface Owned {
  decoration: bigint;
  ends_at: bigint;
}

/** What the person has bought in the store for their rooms. */
function boughtBy(service: Service, uid: bigint, room: Room) {
  // Uses the same limit as `endBackgrounds`, so that a decoration can't be chosen once it is due
  // to be taken down.
  const owned = service.database.all<Owned>('SELECT decoration, ends_at FROM wardrobe WHERE uid = ? AND type = ? AND ends_at > ?', [
    uid,
    DecorationType.CHANNEL_BACKGROUND,
    service.now(),
  ]);
  return owned.map(({ decoration, ends_at }) => {
    const imgUrl = decorationOf(decoration)?.animation ?? '';
    return {
      decorationId: decoration,
      imgUrl,
      isDefault: false,
      selected: backgroundOf(room) === imgUrl,
      end: seconds(ends_at),
      renewable: true,
      buyLink: STORE,
    };
  });
}

/**
 * Newest first. A picture whose days are over stays in the list until `endBackgrounds` has removed
 * it.
 */
const ownOf = ({ database }: Service, roomId: bigint) =>
  database.all<OwnBackground>('SELECT * FROM room_background WHERE room_id = ? ORDER BY id DESC', [roomId]);

/** Puts it behind the room; `ground` is one from the store, and lies there as long as it is this person's. */
function show(service: Service, channelId: bigint, background: string, ground = 0n, uid = 0n): string {
  // The three columns change together. If `ground` kept its old value when another kind of picture
  // is chosen, that picture would be taken down as soon as the old decoration lapsed.
  service.database.run('UPDATE room SET background = ?, ground = ?, ground_uid = ? WHERE id = ?', [background, ground, uid, channelId]);
  // Read again after the change, because an empty `background` has to reach the room as the
  // picture of its tab.
  const backgroundUri = backgroundOf(roomOf(service, channelId));
  tellRoom(service, channelId, { case: 'channelBackground', value: { channelId, backgroundUri } });
  return backgroundUri;
}

function remove(service: Service, { id, room_id, uid, object_key }: OwnBackground): void {
  // The row, the file and the room's choice go together, so that no room is left showing a picture
  // that was released.
  service.database.transaction(() => {
    service.database.run('DELETE FROM room_background WHERE id = ?', [id]);
    releaseUpload(service, uid, object_key);
    // The room keeps the address and not the id, so that is what is compared. If something else
    // was chosen in the meantime, it stays.
    if (roomOf(service, room_id).background === downloadUrl(object_key)) show(service, room_id, '');
  });
}

/** Pictures whose days are over go, and the room has that of its kind again. */
export function endBackgrounds(service: Service): void {
  const over = service.database.all<OwnBackground>('SELECT * FROM room_background WHERE ends_at <= ?', [service.now()]);
  each(service, over, (background) => remove(service, background));
  // The end isn't copied into the room but looked up in the wardrobe of whoever put the picture
  // up, so a decoration that was prolonged stays where it is.
  const lapsed = service.database.all<{ id: bigint }>(
    'SELECT id FROM room WHERE ground > 0 AND NOT EXISTS (SELECT 1 FROM wardrobe WHERE uid = ground_uid AND decoration = ground AND ends_at > ?)',
    [service.now()],
  );
  // This also sets `ground` back to 0, so the next run doesn't find the room again.
  each(service, lapsed, ({ id }) => void show(service, id, ''));
}

/**
 * Removes what the person paid for in any room, however many days are left. Pictures from their
 * wardrobe are not touched here; `endBackgrounds` takes those down once the wardrobe no longer has
 * them.
 */
export function forgetPerson(service: Service, uid: bigint): void {
  const theirs = service.database.all<OwnBackground>('SELECT * FROM room_background WHERE uid = ?', [uid]);
  for (const background of theirs) remove(service, background);
}

export function routes(router: Router, service: Service) {
  const { database, now } = service;

  // The three calls that choose, upload or pay begin here, before anything is changed. Reading the
  // list doesn't, so it also works for those who don't manage the room, and in rooms with a fixed
  // picture.
  function managedRoom(channelId: bigint, uid: bigint): Room {
    const room = roomOf(service, channelId);
    needManager(service, room, uid);
    if (hasFixedBackground(room))
      throw refusal(Code.FailedPrecondition, 'BACKGROUND_FIXED', 'The background of this room belongs to its game');
    return room;
  }
  router.rpc(TopicChannel.method.getChannelBackground, ({ channelId }, context) => {
    const room = roomOf(service, channelId);
    const backgroundList = ownOf(service, channelId).map(({ id: bgId, object_key, starts_at, ends_at }) => {
      const imgUrl = downloadUrl(object_key);
      return { bgId, imgUrl, selected: room.background === imgUrl, start: seconds(starts_at), end: seconds(ends_at) };
    });
    // Each span gives two entries that differ in `priceType`: 7 days cost 300 to buy and 200 to
    // renew.
    const priceList = prices.flatMap(({ days, buy, renew }) => [
      { days: BigInt(days), price: BigInt(buy), priceType: PriceType.PRICE_TYPE_BUY },
      { days: BigInt(days), price: BigInt(renew), priceType: PriceType.PRICE_TYPE_RENEW },
    ]);
    const bought = boughtBy(service, callerOf(context), room);
    return {
      enableSetting: !hasFixedBackground(room),
      displayMall: true,
      mallLink: STORE,
      backgroundList: [...bought, ...basicOf(room)],
      customBackground: { backgroundList, priceList },
    };
  });

  // A `bgId` stands for an uploaded picture and goes before `decorationId`, which is looked for
  // first among what the caller has bought and then among the built-in ones.
  router.rpc(TopicChannel.method.setChannelBackground, ({ channelId, decorationId, bgId }, context) => {
    const uid = callerOf(context);
    const room = managedRoom(channelId, uid);
    const bought = !bgId && boughtBy(service, uid, room).find((one) => one.decorationId === decorationId);
    if (bought) return { imgUrl: show(service, channelId, bought.imgUrl, decorationId, uid) };
    // Searched only among the pictures of this room, so the id of another room's picture isn't
    // found.
    const own = ownOf(service, channelId).find(({ id }) => id === bgId);
    const basic = basicOf(room).find((background) => !bgId && background.decorationId === decorationId);
    if (!own && !basic) throw refusal(Code.NotFound, 'BACKGROUND_NOT_FOUND', 'This background isn’t there any more');
    // The picture of the tab is kept as an empty text and not as its address, so that the room
    // follows when its tab changes.
    const background = own ? downloadUrl(own.object_key) : basic!.isDefault ? '' : basic!.imgUrl;
    return { imgUrl: show(service, channelId, background) };
  });

  router.rpc(TopicChannel.method.customChannelBackgroundUploadUrl, ({ channelId }, context) => {
    const uid = callerOf(context);
    managedRoom(channelId, uid);
    const { uploadUrl, objectKey, expiresAt } = uploadPlace(service, uid, 'image', 'jpg');
    return { uploadUrl, objectKey, uploadExpire: BigInt(expiresAt) };
  });

  router.rpc(TopicChannel.method.payChannelBackground, ({ channelId, bgId, imgUrl, days, price }, context) => {
    const uid = callerOf(context);
    managedRoom(channelId, uid);
    const offer = prices.find((one) => BigInt(one.days) === days);
    // A span that isn't offered, such as 8 days, leaves this undefined and is refused like a wrong
    // price. So is 200 for a new week, since that is the price of renewing.
    const amount = bgId ? offer?.renew : offer?.buy;
    if (!amount || BigInt(amount) !== price)
      throw refusal(Code.FailedPrecondition, 'PRICE_CHANGED', 'The price has changed. Please look again');
    // What is bought and the payment belong together: if `moveCoins` throws, the new row or the
    // added days are undone.
    database.transaction(() => {
      if (bgId) {
        // Counts from the old end and not from now, so renewing early loses no days. The room is
        // part of the condition, so only a picture of the room checked above can be prolonged.
        const change = 'UPDATE room_background SET ends_at = ends_at + ? WHERE id = ? AND room_id = ?';
        if (!database.run(change, [days * BigInt(DAY_MS), bgId, channelId]))
          throw refusal(Code.NotFound, 'BACKGROUND_NOT_FOUND', 'This background isn’t there any more');
      } else {
        if (!isUploaded(service, 'image', imgUrl))
          throw refusal(Code.FailedPrecondition, 'FILE_MISSING', 'The picture didn’t arrive, please try again');
        // Paying only makes the picture available; it lies behind the room after
        // `setChannelBackground`.
        const values = [channelId, uid, imgUrl, now(), now() + Number(days) * DAY_MS];
        database.run('INSERT INTO room_background (room_id, uid, object_key, starts_at, ends_at) VALUES (?, ?, ?, ?, ?)', values);
      }
      moveCoins(service, { requestId: requestOf(context), from: uid, amount, reason: `background ${channelId}` });
    });
    return {};
  });
}
