/*
 * Plays whole calls between newly made people and checks what remains of them: the open call, the
 * note in the chat, the coins. Requests go through the service's own methods and its own time,
 * while `pass` drives `followCalls` by hand, with a separate clock and pretended connections. That
 * is why `clock` is set to the present before time passes in a call. All tests share one service
 * and its database, so each makes its own people to keep balances and calls apart.
 */
import { expect, test } from 'vitest';
import { Friendship } from '#proto/friendship/friendship_pb';
import { CallVideoRecordPeerStatus as Outcome } from '#proto/messenger/basic_contents_pb';
import { Messenger } from '#proto/messenger/messenger_pb';
import { OfficialChatMessageOfficialType as Official } from '#proto/messenger/notices_pb';
import { OvoRecommend } from '#proto/messenger/ovorecommend/ovorecommend_pb';
import { PayCall, PayCallAnswer, PayCallStatus } from '#proto/messenger/paycall/paycall_pb';
import { AnswerVoiceChatType, VoiceChat, VoiceChatStatus } from '#proto/messenger/voicechat/voicechat_pb';
import type { Service } from '#server/base/service';
import { markRead } from '#server/chat/messages';
import { setFollow } from '#server/contacts/follows';
import { callAs, signedInPerson, useService } from '#server/testing';
import { balanceOf, moveCoins } from '#server/wallet/wallet';
import { describeWallet } from '#server/web/walletPage';
import { followCalls, openCallOf } from './calls';

const service = await useService();
const apis = { voice: VoiceChat, pay: PayCall, video: OvoRecommend, chat: Messenger };
const person = () => signedInPerson(service, {}, apis);
type Person = ReturnType<typeof person>;

function friends() {
  const [ana, ben] = [person(), person()];
  setFollow(service, ana.uid, ben.uid);
  setFollow(service, ben.uid, ana.uid);
  return [ana, ben] as const;
}

/** Somebody who takes paid calls, and a stranger with coins. */
function customerAndCompanion(coins: number) {
  const [ana, ben] = [person(), person()];
  // `priceFor` reads `call_price`, so a minute costs 30 here; the 60 plays no part in calls.
  service.database.run("INSERT INTO companion_skill (uid, collection, price, call_price) VALUES (?, 'mobile_legends', 60, 30)", [ben.uid]);
  if (coins) moveCoins(service, { requestId: `coins ${ana.uid}`, to: ana.uid, amount: coins, reason: 'test' });
  return [ana, ben] as const;
}

const accepts = { answerType: AnswerVoiceChatType.ANSWERVOICECHATTYPE_ACCEPT };

/** What the chat of the two says about their latest call, to each of them. */
async function noted({ chat }: Person) {
  // Looks at the last message of the sync alone, so it has to be asked before anything else is
  // written to that person.
  const { syncMessages } = await chat.sync({});
  const content = syncMessages.at(-1)?.message?.payload?.content;
  if (content?.case !== 'callRecord') throw new Error('there is no note');
  const { sender, receiver } = content.value;
  return {
    outcomes: [sender!.status, receiver!.status],
    seconds: Number(sender!.callDuration?.seconds),
    read: syncMessages.at(-1)!.message!.haveRead,
  };
}

/** Lets the service's clock run, second by second, with both people connected or not. */
let clock = Date.now();
/**
 * `here` says whose sound arrives: everybody's, nobody's, or that of one uid. It counts once a
 * call is answered; `isConnected` counts while it rings.
 */
function pass(seconds: number, here: boolean | bigint = true, isConnected = true) {
  const later: Service = {
    ...service,
    now: () => clock,
    isConnected: () => isConnected,
    callMedia: { ...service.callMedia, isHere: (uid) => here === true || here === uid },
  };
  // The steps have to be small: `followTalk` adds a gap to the talking time only below 2500 ms, so
  // one leap of a minute would count as a lost connection.
  for (let second = 0; second < seconds; second++) {
    clock += 1000;
    followCalls(later);
  }
}

test('friends talk for nothing, and their chat says for how long', async () => {
  const [ana, ben] = friends();
  await ana.voice.inviteAccompanyVoiceChat({ targetUid: ben.uid });
  await ana.voice.inviteAccompanyVoiceChat({ targetUid: ben.uid }); // the answer got lost
  await expect(ana.voice.answerAccompanyVoiceChat(accepts)).rejects.toThrow('other side has to answer');
  const { voiceChatInfo } = await ben.voice.answerAccompanyVoiceChat(accepts);
  expect(voiceChatInfo).toMatchObject({ voiceChatStatus: VoiceChatStatus.VOICECHATSTATUS_RUNNING, inviteUser: { uid: ana.uid } });
  // Moves the answer back but leaves `talked_ms` alone, which gets just the few seconds of `pass`.
  // A note of 65 seconds or more therefore proves that the length is taken from the answer to the
  // end.
  service.database.run('UPDATE call SET answered_at = answered_at - 65000 WHERE id = ?', [openCallOf(service, ana.uid)!.id]);
  clock = Date.now();
  pass(5);
  await ben.voice.cancelAccompanyVoiceChat({});
  expect(openCallOf(service, ana.uid)).toBeUndefined();
  await expect(ana.voice.userHeartBeatVoiceChat({})).rejects.toThrow('over');
  const { seconds, ...rest } = await noted(ana);
  expect(rest).toEqual({ outcomes: [Outcome.STATUS_OK, Outcome.STATUS_OK], read: true });
  expect(seconds).toBeGreaterThanOrEqual(65); // not only those in which both were connected
});

test('who blocks somebody in the middle of a call is rid of them', async () => {
  const [ana, ben] = friends();
  await ana.voice.inviteAccompanyVoiceChat({ targetUid: ben.uid });
  await ben.voice.answerAccompanyVoiceChat(accepts);
  await callAs(service, Friendship, ben.token).block({ uid: ana.uid });
  expect(openCallOf(service, ana.uid)).toBeUndefined();
});

test('a call that nobody takes ends in words that both understand', async () => {
  const [ana, ben] = friends();
  const call = () => ana.video.inviteOvoChatRecommend({ targetUid: ben.uid });
  const endings: [string, () => unknown, Outcome[], boolean][] = [
    ['taken back', () => ana.video.cancelOvoChat({}), [Outcome.STATUS_CANCELED, Outcome.STATUS_OTHER_PARTY_CANCELLED], false],
    ['refused', () => ben.video.rejectOvoChatRecommend({}), [Outcome.STATUS_OTHER_PARTY_HAS_HUNG_UP, Outcome.STATUS_HUNG_UP], true],
    ['missed', () => pass(61), [Outcome.STATUS_OTHER_PARTY_DID_NOT_ANSWER, Outcome.STATUS_NOT_CONNECTED], false],
    ['left by the caller', () => [pass(1), pass(14, false, false)], [Outcome.STATUS_CANCELED, Outcome.STATUS_OTHER_PARTY_CANCELLED], false],
  ];
  for (const [name, ending, outcomes, read] of endings) {
    await call();
    // The round before may have left the clock 61 seconds ahead, and the new call would then count
    // as missed at the first look.
    clock = Date.now();
    await ending();
    expect(await noted(ben), name).toEqual({ outcomes, seconds: 0, read });
    markRead(service, ben.uid, ana.uid, 2n ** 40n);
  }
});

test('who talks can’t be called, and two who call each other are connected', async () => {
  const [ana, ben] = friends();
  const eve = person();
  for (const [one, other] of [
    [eve.uid, ben.uid],
    [ben.uid, eve.uid],
  ] as const)
    setFollow(service, one, other);
  await ana.voice.inviteAccompanyVoiceChat({ targetUid: ben.uid });
  // Ben's own invitation finds Ana's ringing call and answers it, so there is one call and Ana
  // stays its caller.
  await ben.voice.inviteAccompanyVoiceChat({ targetUid: ana.uid });
  expect(openCallOf(service, ben.uid)).toMatchObject({ caller: ana.uid, answered_at: expect.any(BigInt) });
  await expect(eve.voice.inviteAccompanyVoiceChat({ targetUid: ben.uid })).rejects.toThrow('try again later');
  expect(openCallOf(service, ben.uid)).toMatchObject({ caller: ana.uid });
  // Eve was refused, yet her attempt is stored and Ben can read that he missed it.
  expect((await noted(eve)).outcomes[1]).toBe(Outcome.STATUS_NOT_CONNECTED);
  await expect(ben.voice.inviteAccompanyVoiceChat({ targetUid: eve.uid })).rejects.toThrow('another call');
  // Ana is busy too, but the price is looked up before the call is stored, so Eve hears about
  // following and nothing is noted.
  await expect(eve.voice.inviteAccompanyVoiceChat({ targetUid: ana.uid })).rejects.toThrow('follow each other');
});

test('a paid minute costs its price once, the other side earns by it, and the call ends with the coins', async () => {
  const [ana, ben] = customerAndCompanion(70);
  await expect(ana.pay.requestPayCall({ toUid: ben.uid, price: 20 })).rejects.toThrow('price has changed');
  await ana.pay.requestPayCall({ toUid: ben.uid, price: 30 });
  expect(balanceOf(service, ana.uid)).toBe(70n);
  const { payCallInfo } = await ben.pay.respondPayCall({ responseType: PayCallAnswer.PAY_CALL_RESPONSE_TYPE_ACCEPT });
  expect(payCallInfo?.payCallStatus).toBe(PayCallStatus.PAY_CALL_STATUS_RUNNING);

  clock = Date.now();
  // Ten seconds of silence are below the 30 that end a call, and no minute is charged before both
  // are there.
  pass(10, false); // they don't hear each other yet
  expect(balanceOf(service, ana.uid)).toBe(70n);
  pass(50);
  expect(balanceOf(service, ana.uid)).toBe(40n);
  // The gap isn't counted. Of the 50 seconds before it 49 count, and 8 of the 9 after it, which
  // makes 57: still within the first minute.
  pass(20, false); // the connection is away, and comes back
  pass(9);
  expect(balanceOf(service, ana.uid)).toBe(40n);
  const { chatInfo } = await ana.video.currentOvoChatRecommend({});
  const left = Number(Object.values(chatInfo)[0]!.chatInfo!.paidUntil) - clock / 1000;
  expect(Math.abs(left - 61)).toBeLessThan(4);
  // 57 and 4 make 61 seconds, so the second minute is charged: 40 - 30 = 10.
  pass(4);
  expect(balanceOf(service, ana.uid)).toBe(10n);
  // The third minute would begin during these 70 seconds, but 10 coins don't pay 30, and the call
  // ends without taking them.
  pass(70);
  expect(openCallOf(service, ana.uid)).toBeUndefined();
  expect(balanceOf(service, ana.uid)).toBe(10n);
  expect(balanceOf(service, ben.uid, 'blueDiamond')).toBe(48n);
  const billOf = ({ uid }: Person) => describeWallet(service, uid, { language: 'en' }).payments.map(({ amount, what }) => [amount, what]);
  // Both minutes appear as one payment of 60. Ana's list is cut to its first entry because she was
  // also given coins.
  expect([billOf(ana)[0], billOf(ben)]).toEqual([[-60, 'Voice call'], [[48, 'Voice call']]]);
  const told = async ({ chat }: Person) =>
    (await chat.sync({})).syncMessages.flatMap(({ message }) => {
      const content = message?.payload?.content;
      return content?.case === 'officialChatMessage' ? [content.value.officialType] : [];
    });
  expect([await told(ana), await told(ben)]).toEqual([[Official.TYPE_PAY_CALL_BALANCE_NOT_ENOUGH], [Official.TYPE_PAY_CALL]]);
  await expect(ana.pay.requestPayCall({ toUid: ben.uid, price: 30 })).rejects.toThrow('enough coins');
});

test('who is paid and hangs up within seconds earns nothing', async () => {
  const [ana, ben] = customerAndCompanion(100);
  await ana.pay.requestPayCall({ toUid: ben.uid, price: 30 });
  await ben.pay.respondPayCall({ responseType: PayCallAnswer.PAY_CALL_RESPONSE_TYPE_ACCEPT });
  clock = Date.now();
  pass(3);
  // The minute is charged at its start, so 30 are gone after three seconds and come back when Ben
  // hangs up.
  expect(balanceOf(service, ana.uid)).toBe(70n);
  await ben.pay.cancelPayCall({});
  expect([balanceOf(service, ana.uid), balanceOf(service, ben.uid, 'blueDiamond')]).toEqual([100n, 0n]);
});

test('a minute costs nothing when it breaks off because the one who is paid is lost, and who pays can’t get it so', async () => {
  for (const [lost, coins, earned] of [
    ['companion', 70n, 24n],
    ['customer', 40n, 48n],
  ] as const) {
    const [ana, ben] = customerAndCompanion(100);
    await ana.pay.requestPayCall({ toUid: ben.uid, price: 30 });
    await ben.pay.respondPayCall({ responseType: PayCallAnswer.PAY_CALL_RESPONSE_TYPE_ACCEPT });
    clock = Date.now();
    // 70 seconds reach into the second minute, so 60 of the 100 coins are taken.
    pass(70);
    expect(balanceOf(service, ana.uid)).toBe(40n);
    // Names the one who stays. After more than 30 seconds the call ends: with the companion lost,
    // the broken minute's 30 go back and one minute earns 24; with the customer lost, both minutes
    // stay paid and earn 48.
    pass(35, lost === 'companion' ? ana.uid : ben.uid);
    expect(openCallOf(service, ana.uid)).toBeUndefined();
    expect([balanceOf(service, ana.uid), balanceOf(service, ben.uid, 'blueDiamond')], lost).toEqual([coins, earned]);
  }
});
