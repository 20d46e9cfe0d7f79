/*
 * Plays through three kinds of picture behind a room: one uploaded and paid for, the fixed one of
 * a game, and one from the wardrobe. The tests share one service, but each signs in a person and
 * creates a room of its own. Days pass without waiting: `endBackgrounds` gets a copy of the
 * service whose clock runs ahead, while the database stays the same.
 */
import { expect, test } from 'vitest';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { giveDecoration } from '#server/profile/wardrobe';
import { signedInPerson, useService } from '#server/testing';
import { balanceOf, moveCoins } from '#server/wallet/wallet';
import { endBackgrounds } from './backgrounds';
import { backgroundOf, createRoom, roomOf } from './rooms';

const service = await useService();
const DAY_MS = 86_400_000;

test('a picture of one’s own lies behind the room for the days that were paid', async () => {
  const { uid, topic } = signedInPerson(service, {}, { topic: TopicChannel });
  const channelId = createRoom(service, { ownerUid: uid, name: 'Tea', tabId: 101 });
  // Exactly enough for the week at 300 and its renewal at 200.
  moveCoins(service, { requestId: 'pocket', to: uid, amount: 500, reason: 'top up' });
  const { uploadUrl, objectKey: imgUrl } = await topic.customChannelBackgroundUploadUrl({ channelId });
  const week = { channelId, imgUrl, days: 7n, price: 300n };
  // The place for the file has been given out, but nothing has been put there yet.
  await expect(topic.payChannelBackground(week)).rejects.toThrow('didn’t arrive');
  await fetch(service.address + uploadUrl, { method: 'PUT', body: Buffer.from('ffd8ffe0', 'hex') });
  await expect(topic.payChannelBackground({ ...week, price: 1n })).rejects.toThrow('price');
  // Neither refusal may have cost anything.
  expect(balanceOf(service, uid)).toBe(500n);
  await topic.payChannelBackground(week);
  expect(balanceOf(service, uid)).toBe(200n);

  // Searches both lists, since the selected picture moves from the person's own to the built-in
  // ones when its days are over.
  const shown = async () => {
    const { backgroundList, customBackground } = await topic.getChannelBackground({ channelId });
    return [...backgroundList, ...customBackground!.backgroundList].find(({ selected }) => selected)!;
  };
  const bgId = (await topic.getChannelBackground({ channelId })).customBackground!.backgroundList[0]!.bgId;
  await topic.setChannelBackground({ channelId, bgId });
  expect(await shown()).toMatchObject({ bgId, imgUrl: `/files/${imgUrl}` });

  // A renewal adds to the end that was already paid for: 7 + 7 days make 14, so the picture is
  // there after 13 and gone after 15.
  await topic.payChannelBackground({ channelId, bgId, days: 7n, price: 200n });
  const later = (days: number) => ({ ...service, now: () => Date.now() + days * DAY_MS });
  endBackgrounds(later(13));
  expect(await shown()).toMatchObject({ bgId });
  endBackgrounds(later(15));
  expect(await shown()).toMatchObject({ isDefault: true });
});

test('a room for a game outside keeps the picture of its game', async () => {
  const { uid, topic } = signedInPerson(service, {}, { topic: TopicChannel });
  const channelId = createRoom(service, { ownerUid: uid, name: 'Squad', tabId: 101 });
  // Chosen while the room is still free to choose, so that the switch of tab has something to
  // displace.
  const { imgUrl: chosen } = await topic.setChannelBackground({ channelId, decorationId: 2n });
  await topic.switchTab({ channelId, tabId: 202 });
  expect(backgroundOf(roomOf(service, channelId))).not.toBe(chosen);
  expect((await topic.getChannelBackground({ channelId })).enableSetting).toBe(false);
  await expect(topic.setChannelBackground({ channelId, decorationId: 2n })).rejects.toThrow('game');
});

test('what somebody has bought lies behind their room as long as it is theirs', async () => {
  const { uid, topic } = signedInPerson(service, {}, { topic: TopicChannel });
  const channelId = createRoom(service, { ownerUid: uid, name: 'Tea', tabId: 101 });
  const request = { channelId, decorationId: 1001n };
  // The built-in pictures have the numbers 1 to 10, so 1001 can only come from the wardrobe, which
  // is still empty.
  await expect(topic.setChannelBackground(request)).rejects.toThrow('isn’t there');
  giveDecoration(service, uid, 1001, 30);
  const { imgUrl } = await topic.setChannelBackground(request);
  const shown = () => backgroundOf(roomOf(service, channelId)) === imgUrl;
  const later = (days: number) => ({ ...service, now: () => Date.now() + days * DAY_MS });
  // On either side of the 30 days that were given.
  endBackgrounds(later(29));
  expect(shown()).toBe(true);
  endBackgrounds(later(31));
  expect(shown()).toBe(false);
});
