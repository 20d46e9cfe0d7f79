/*
 * Tests the limits on writing to people one doesn't know, by calling the routes as two signed-in
 * people. They cover the cap on unanswered messages, the receiver's privacy choice and the
 * restraint towards players of much higher rank. All tests share one service and its database,
 * while each gets two new people, so earlier messages and follows don't count for them.
 */
import { beforeEach, expect, test } from 'vitest';
import { BotherLimit, LimitReason } from '#proto/friendship/botherlimit/botherlimit_pb';
import { Messenger } from '#proto/messenger/messenger_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { ChoiceValueVal as Choice, PrivacyTypeTyp } from '#proto/profile/privacy_pb';
import { Profile } from '#proto/profile/profile_pb';
import { setFollow } from '#server/contacts/follows';
import { saveTags } from '#server/profile/tags';
import { callAs, signedInPerson, useService } from '#server/testing';

const service = await useService();
let ana: ReturnType<typeof signedInPerson>;
let ben: ReturnType<typeof signedInPerson>;
beforeEach(() => {
  [ana, ben] = [signedInPerson(service), signedInPerson(service)];
});

/**
 * Counts on across all tests, so each call to write carries an id of its own and isn't taken for a
 * repeat of an earlier message.
 */
let clientMessageId = 0n;
/**
 * Turns a refusal into its message text instead of a rejected promise, so a test can compare
 * success and failure in the same way.
 */
const write = (from: typeof ana, to: typeof ana) =>
  callAs(service, Messenger, from.token)
    .sendMessage({
      receiver: { id: to.uid, type: PeerType.USER },
      payload: { content: { case: 'textMessage', value: { content: 'Hi' } } },
      clientMessageId: ++clientMessageId,
    })
    .then(
      () => 'sent',
      ({ rawMessage }) => rawMessage as string,
    );
const limits = (person: typeof ana) => callAs(service, BotherLimit, person.token);

test('who gets no answer has to stop after ten messages, until there is one', async () => {
  // Nine messages go out here and the tenth after the deletion, which shows that clearing one's
  // own view doesn't start the count again.
  for (let i = 0; i < 9; i++) expect(await write(ana, ben)).toBe('sent');
  await callAs(service, Messenger, ana.token).deleteMessage({ target: { target: { case: 'uid', value: ben.uid } } }); // from her own view
  expect(await write(ana, ben)).toBe('sent');
  expect(await limits(ana).checkSendIMLimit({ toUid: ben.uid })).toMatchObject({ isLimit: true });
  expect(await write(ana, ben)).toContain('too soon');
  // One answer from Ben is enough to lift the limit for Ana.
  expect(await write(ben, ana)).toBe('sent');
  expect(await limits(ana).checkSendIMLimit({ toUid: ben.uid })).toMatchObject({ isLimit: false });
  expect(await write(ana, ben)).toBe('sent');
});

test('people choose who may write to them', async () => {
  // Sets Ben's choice about who may write to him; Ana is the one who tries.
  const choose = (selectedChoice: Choice) => {
    const choice = { case: 'singleChoice', value: { selectedChoice } } as const;
    return callAs(service, Profile, ben.token).setPrivacySetting({
      privacySettingList: [{ privacyType: { typ: PrivacyTypeTyp.IM }, choice }],
    });
  };
  await choose(Choice.IM_ALLOW_FOLLOWING_TO_CHAT);
  expect(await write(ana, ben)).toContain('from people they follow');
  // Ben follows Ana here, which meets the first choice but not the stricter one for friends.
  setFollow(service, ben.uid, ana.uid);
  expect(await write(ana, ben)).toBe('sent');
  await choose(Choice.IM_ALLOW_FRIENDS_TO_CHAT);
  expect(await write(ana, ben)).toContain('from friends');
  // With the follow in the other direction as well, the two count as friends.
  setFollow(service, ana.uid, ben.uid);
  expect(await write(ana, ben)).toBe('sent');
  // A choice that belongs to another setting changes nothing.
  await choose(Choice.FOLLOW_INTO_CHANNEL_NOT_ALLOW_FOLLOW);
  const { privacySettingList } = await callAs(service, Profile, ben.token).getPrivacySetting({});
  const own = privacySettingList.find(({ privacyType }) => privacyType?.typ === PrivacyTypeTyp.IM);
  expect(own?.choice.value).toMatchObject({ selectedChoice: Choice.IM_ALLOW_FRIENDS_TO_CHAT });
});

test('players of much higher rank are not written to out of the blue', async () => {
  const isLimited = async () => (await limits(ana).botherLimit({ uid: ben.uid })).isLimit;
  expect(await isLimited()).toBe(false);
  // Ana has no rank yet, so Ben's top rank alone leads to the reason that asks for hers.
  saveTags(service, ben.uid, 'mobile_legends', { rank: ['rank_mythic'] });
  expect(await limits(ana).botherLimit({ uid: ben.uid })).toMatchObject({ reason: LimitReason.LIMIT_REASON_MLBB_POWER_UNKNOW });
  // Now both have a rank, and the distance between them sets the limit. The call on the next line
  // also stores the day of this first try.
  saveTags(service, ana.uid, 'mobile_legends', { rank: ['rank_elite'] });
  expect(await isLimited()).toBe(true);
  // Moves the stored try to yesterday, which has the same effect as waiting a day without touching
  // the clock.
  service.database.run('UPDATE bother SET day = day - 1');
  expect(await isLimited()).toBe(false); // "You can come back tomorrow"
  // Clears the stored try, so that the last result can only come from Ben following Ana and not
  // from the day that passed.
  service.database.run('DELETE FROM bother');
  setFollow(service, ben.uid, ana.uid);
  expect(await isLimited()).toBe(false);
});
