/*
 * Follows news from the event that causes them to the browser that decrypts them. A local HTTP
 * server plays the push service, and leadToStandIn bends new outgoing connections to it, so
 * nothing leaves the machine. Each listener registers an address with its own path and keys, and
 * told reads what was posted to that path. Service, log lines and registered addresses live on
 * through all tests, while posts, status and mocks start afresh.
 */
import { createDecipheriv, createECDH, hkdfSync, randomBytes } from 'node:crypto';
import { createServer } from 'node:http';
import { type AddressInfo, connect } from 'node:net';
import { buffer } from 'node:stream/consumers';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { Auth } from '#proto/auth/auth_pb';
import { Friendship } from '#proto/friendship/friendship_pb';
import { Order } from '#proto/gameaccompany/order_pb';
import { Messenger } from '#proto/messenger/messenger_pb';
import { VoiceChat } from '#proto/messenger/voicechat/voicechat_pb';
import { ReportOfflinePushTokenReqOp as Operation, Push } from '#proto/offline_push/offline_push_pb';
import { hire } from '#server/companions/testing';
import { setFollow } from '#server/contacts/follows';
import { signedInPerson, useService } from '#server/testing';
import { moveCoins } from '#server/wallet/wallet';
import { until } from '#testing';
import { isOutside, outside } from './news';

const lines: string[] = [];
const service = await useService({ log: (line) => void lines.push(line) });

/** A browser's push service: it keeps what is posted, and answers as it is told. */
const posted: { path: string | undefined; body: Buffer }[] = [];
let status = 201;
const pushService = createServer(async (request, response) => {
  posted.push({ path: request.url, body: await buffer(request) });
  response.writeHead(status).end();
});
// Port 0 lets the system choose a free one, which is known only once the server listens.
await new Promise<void>((resolve) => pushService.listen(0, '127.0.0.1', resolve));
afterAll(() => void pushService.close());
const { port } = pushService.address() as AddressInfo;

beforeEach(() => {
  // Emptied in place, because the server and every told function hold this same array.
  posted.length = 0;
  status = 201;
  vi.restoreAllMocks();
});
/**
 * The replaced connection is a bare TCP socket, so the server needs no certificate although the
 * addresses say https.
 */
const leadToStandIn = () => vi.spyOn(outside, 'createConnection').mockImplementation(() => connect(port, '127.0.0.1'));

/** The keys of a browser, which alone can read what is sent to it */
function newBrowser(endpoint: string) {
  // An uncompressed public key on this curve has 65 bytes and the auth secret 16, just the lengths
  // that registration demands.
  const own = createECDH('prime256v1');
  const publicKey = own.generateKeys();
  const auth = randomBytes(16);
  const keys = { p256dh: publicKey.toString('base64url'), auth: auth.toString('base64url') };
  function read(body: Buffer) {
    // The body starts with 16 bytes of salt, 4 for the record size and 1 for the key length, so
    // the sender's 65-byte key runs from 21 to 86. The sealed text follows.
    const [salt, sender, sealed] = [body.subarray(0, 16), body.subarray(21, 86), body.subarray(86)];
    const derive = (key: Uint8Array, from: Uint8Array, info: Uint8Array | string, length: number) =>
      Buffer.from(hkdfSync('sha256', key, from, info, length));
    // The shared secret is first mixed with auth and both public keys, the receiver's before the
    // sender's. The key and the nonce for the text then come from that result and the salt;
    // another order or label gives a key that doesn't fit.
    const secret = derive(own.computeSecret(sender), auth, Buffer.concat([Buffer.from('WebPush: info\0'), publicKey, sender]), 32);
    const key = derive(secret, salt, 'Content-Encoding: aes128gcm\0', 16);
    const decipher = createDecipheriv('aes-128-gcm', key, derive(secret, salt, 'Content-Encoding: nonce\0', 12));
    // The last 16 bytes are the tag, and final throws if it doesn't match, so a wrongly sealed
    // message can't pass as read.
    decipher.setAuthTag(sealed.subarray(-16));
    const text = Buffer.concat([decipher.update(sealed.subarray(0, -16)), decipher.final()]).toString();
    // Padding follows the JSON, so the text is cut after its last brace.
    return JSON.parse(text.slice(0, text.lastIndexOf('}') + 1));
  }
  return { token: JSON.stringify({ endpoint, keys }), read };
}

const newPerson = (nickname: string) =>
  signedInPerson(service, { nickname }, { auth: Auth, friends: Friendship, chat: Messenger, calls: VoiceChat, notices: Push });

async function newListener(path: string) {
  const person = newPerson('Ana');
  const browser = newBrowser(`https://push.example/${path}`);
  await person.notices.reportOfflinePushToken({ op: Operation.REGISTER, token: browser.token });
  // Posts to other paths must be left out before reading: they are sealed for other keys, and
  // decrypting them would throw.
  return { ...person, told: () => posted.flatMap(({ path: at, body }) => (at === `/${path}` ? [browser.read(body)] : [])) };
}
type Person = ReturnType<typeof newPerson>;
const write = (from: Person, to: bigint, content: string) =>
  from.chat.sendMessage({ receiver: { id: to, type: 1 }, payload: { content: { case: 'textMessage', value: { content } } } });

test('who has closed the app hears of messages, follows and calls, as far as they want to', async () => {
  leadToStandIn();
  const ana = await newListener('ana');
  const ben = newPerson('Ben');
  const chat = { title: 'Ben', tag: `${ben.uid}_1`, data: `chat?session=${ben.uid}_1`, icon: `/avatar/user/${ben.uid}` };

  await write(ben, ana.uid, 'Are you there?');
  await until(() => expect(ana.told()).toEqual([{ ...chat, body: 'Are you there?' }]));
  // Ben's follow falls under this setting and his next message under the one after it, as Ana
  // doesn't follow him. The empty setting then lets everything through again.
  await ana.notices.pushSetting({ setting: { interactMsgAlertDisable: true } });
  await ben.friends.follow({ toUid: ana.uid });
  await ana.notices.pushSetting({ setting: { strangerMsgAlertDisable: true } });
  await write(ben, ana.uid, 'Hello?');
  await ana.notices.pushSetting({ setting: {} });
  await newPerson('Cem').friends.follow({ toUid: ana.uid });
  // Ben follows Ana already, so this makes them friends before he calls.
  setFollow(service, ana.uid, ben.uid);
  await ben.calls.inviteAccompanyVoiceChat({ targetUid: ana.uid });
  // Five things happened and two were silenced, which leaves the first message, Cem's follow and
  // the call. The last two may arrive in either order.
  await until(() => expect(ana.told()).toHaveLength(3));
  expect(ana.told().slice(1)).toEqual(
    expect.arrayContaining([
      expect.objectContaining({ title: 'Cem', body: 'Follows you now' }),
      { ...chat, body: 'Invites you to a voice call' },
    ]),
  );
});

test('a companion who has closed the app hears of an order in time', async () => {
  leadToStandIn();
  const ben = await newListener('ben');
  hire(service, ben.uid);
  const customer = signedInPerson(service, { nickname: 'Cleo' }, { orders: Order });
  // The 60 coins cover the price of the order exactly.
  moveCoins(service, { requestId: 'for Cleo', to: customer.uid, amount: 60, reason: 'top up' });
  const wish = { companionUid: ben.uid, skillId: `${ben.uid}_mobile_legends`, times: 1, totalPrice: 60 };
  const { orderId } = (await customer.orders.create(wish)).gameAccompanyOrderInfo!.order!;
  await customer.orders.pay({ orderId, price: 60 });
  await until(() => expect(ben.told()).toEqual([expect.objectContaining({ title: 'Cleo', body: 'You have a new order' })]));
});

test('news arrive also when the connection for them is closed as they are sent', async () => {
  outside.destroy(); // else one that rests is used
  leadToStandIn().mockImplementationOnce(() => {
    const socket = connect(port, '127.0.0.1');
    // Waits a tick, so that whoever asked for the socket has it before it fails.
    process.nextTick(() => socket.destroy(Object.assign(new Error('closed by the other side'), { code: 'ECONNRESET' })));
    return socket;
  });
  const [ana, ben] = [await newListener('again'), newPerson('Ben')];
  await write(ben, ana.uid, 'Hello');
  await until(() => expect(ana.told()).toMatchObject([{ body: 'Hello' }]));
});

test('who changes the language of the app is told things in the new one', async () => {
  const { uid, notices } = newPerson('Ana');
  // The second language is unknown and must leave the first in place.
  for (const language of ['es', 'nowhere']) await notices.reportOfflinePushToken({ op: Operation.UPDATE_LANGUAGE, language });
  expect(service.database.get('SELECT language FROM profile WHERE uid = ?', [uid])).toEqual({ language: 'es' });
});

test.each([404, 410])('an address that answers %i is forgotten, and so is one whose person signs out', async (gone) => {
  leadToStandIn();
  const ben = newPerson('Ben');
  const [left, signedOut, stays] = [await newListener('left'), await newListener('out'), await newListener('stays')];
  const addresses = () => service.database.all('SELECT 1 FROM device_address').length;
  // Earlier tests have left addresses in the shared database, so only the difference counts.
  const before = addresses();
  await signedOut.auth.signOut({});
  expect(addresses()).toBe(before - 1);
  status = gone;
  await write(ben, left.uid, 'Hello');
  await until(() => expect(addresses()).toBe(before - 2));
  // Unlike 404 or 410, a 500 doesn't say that the address is gone: the failure is logged and the
  // address stays.
  status = 500;
  await write(ben, stays.uid, 'Hello');
  await until(() => expect(lines.join()).toContain('not told of news'));
  expect(addresses()).toBe(before - 2);
});

test.each([
  'http://push.example/1',
  'https://127.0.0.1/1',
  'https://2130706433/1',
  'https://[::1]/1',
  'https://8.8.8.8/1',
  'file:///etc/passwd',
  '',
])('nothing is ever sent to %j', async (endpoint) => {
  const { notices } = newPerson('Eve');
  const { token } = newBrowser(endpoint);
  await expect(notices.reportOfflinePushToken({ op: Operation.REGISTER, token })).rejects.toThrow('told of news');
});

test('a name that leads into this network gets nothing', async () => {
  const eve = newPerson('Eve');
  // Registration lets a name pass without looking it up; the refusal comes on connecting. The real
  // connection is used here, and the port is that of the local server, so a request that got
  // through would show up in posted.
  const { token } = newBrowser(`https://localhost:${port}/inside`);
  await eve.notices.reportOfflinePushToken({ op: Operation.REGISTER, token });
  await write(newPerson('Ben'), eve.uid, 'Hello');
  await until(() => expect(lines.join()).toContain('localhost is not outside'));
  expect(posted.filter(({ path }) => path === '/inside')).toEqual([]);
});

// Among those inside are private and link-local ranges of both families, and an IPv4 address
// wrapped in IPv6, which has to be judged by the address within.
test.each([
  ['8.8.8.8', true],
  ['10.1.2.3', false],
  ['172.31.0.1', false],
  ['169.254.169.254', false],
  ['2a00:1450::1', true],
  ['::1', false],
  ['::ffff:10.1.2.3', false],
  ['fd00::1', false],
  ['fe80::1', false],
])('%s is outside: %j', (address, expected) => {
  expect(isOutside({ address, family: address.includes(':') ? 6 : 4 })).toBe(expected);
});
