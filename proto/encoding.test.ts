/*
 * Holds records against bytes written out in hexadecimal, in both directions, and checks the names
 * and JSON forms that others rely on. The schemas come from the generated code, so the tests also
 * cover how their descriptions are read and how enumeration values are named. A table covers the
 * ordinary cases; the tests after it cover input that this code would not write itself.
 */
import { create, type DescMessage, fromBinary, fromJson, type MessageShape, toBinary, toJson } from '@bufbuild/protobuf';
import { anyPack } from '@bufbuild/protobuf/wkt';
import { expect, test } from 'vitest';
import { FPMConfigSchema } from '#proto/auth/auth_pb';
import { IsCompanionReqSchema, IsCompanionRespSchema } from '#proto/game_accompany/game_accompany_pb';
import { Heartbeat } from '#proto/heartbeat/heartbeat_pb';
import { I18n } from '#proto/i18n/i18n_pb';
import { GetH5ShareUserListActionSchema, ShareUserListType } from '#proto/js_api/js_api_pb';
import { DeleteTargetSchema } from '#proto/messenger/message_pb';
import { Messenger } from '#proto/messenger/messenger_pb';
import { ImNotifyMessageSchema } from '#proto/messenger/notify_pb';
import { PayCallHeartbeatReqSchema, PayCallHeartbeatRespSchema } from '#proto/messenger/paycall/paycall_pb';
import { PeerSchema, PeerType } from '#proto/messenger/peer_pb';
import { Push } from '#proto/push/push_pb';

// Byte sequences worked out by hand: other apps and servers speak this encoding, so a change here breaks them.

const bytes = (hex: string) => Uint8Array.from(Buffer.from(hex.replaceAll(' ', ''), 'hex'));
/**
 * Takes any schema with any record, so the compiler doesn't check that the two belong together.
 */
const hex = (schema: DescMessage, record: MessageShape<DescMessage>) => Buffer.from(toBinary(schema, record)).toString('hex');

/**
 * The largest unsigned number of 64 bits. At seven bits a byte it takes ten: nine times ff, then
 * 01 for the last bit.
 */
const largestId = 2n ** 64n - 1n;

// Each byte before a value is the field's number times 8 plus the kind of value: 0a is field 1
// with a length, 10 is field 2 as a plain number. 300 becomes `ac 02`, low seven bits first: 44 +
// 2 × 128.
test.each([
  ['nothing for a record without fields', create(PayCallHeartbeatReqSchema), PayCallHeartbeatReqSchema, ''],
  [
    'a record inside a record',
    create(PayCallHeartbeatRespSchema, { interval: { seconds: 5n } }),
    PayCallHeartbeatRespSchema,
    '0a 02 08 05',
  ],
  [
    'an id of 64 bits, an enumeration and a text',
    create(PeerSchema, { id: largestId, type: PeerType.USER, name: 'Ada' }),
    PeerSchema,
    '08 ff ff ff ff ff ff ff ff ff 01  10 01  1a 03 41 64 61',
  ],
  ['numbers of a list in one run', create(IsCompanionReqSchema, { uid: [1n, 300n] }), IsCompanionReqSchema, '0a 03 01 ac 02'],
  ['texts of a list one by one', create(FPMConfigSchema, { allowedGrpcMethods: ['a', 'b'] }), FPMConfigSchema, '22 01 61  22 01 62'],
  ['a map as keys and values', create(IsCompanionRespSchema, { isCompanion: { 7: true } }), IsCompanionRespSchema, '0a 04 08 07 10 01'],
  [
    'a chosen alternative even when it is 0',
    create(DeleteTargetSchema, { target: { case: 'msgId', value: 0n } }),
    DeleteTargetSchema,
    '08 00',
  ],
])('writes and reads %s', (_, record, schema: DescMessage, expected) => {
  // The spaces only group the bytes for the reader and are dropped before comparing.
  expect(hex(schema, record)).toBe(expected.replaceAll(' ', ''));
  expect(fromBinary(schema, bytes(expected))).toEqual(record);
});

test('reads a list of numbers that came one by one', () => {
  // 08 is field 1 as a single number, where our own writing uses 0a and a length. A reader has to
  // take both forms.
  expect(fromBinary(IsCompanionReqSchema, bytes('08 01  08 ac 02')).uid).toEqual([1n, 300n]);
});

test('the last one counts when a map key or an alternative comes twice', () => {
  // Key 7 comes with 01 and then with 00, so false remains.
  expect(fromBinary(IsCompanionRespSchema, bytes('0a 04 08 07 10 01  0a 04 08 07 10 00')).isCompanion).toEqual({ 7: false });
  // Field 1 sets `msgId` to 5, then field 2 sets `uid` to 6: only one alternative can be held, so
  // the first is dropped.
  expect(fromBinary(DeleteTargetSchema, bytes('08 05  10 06')).target).toEqual({ case: 'uid', value: 6n });
});

test('sends back what a newer version added: a field and a number of an enumeration', () => {
  // `10 09` gives the type the number 9, and `78 2a` is field 15 with the value 42, which the
  // schema doesn't know. Both have to survive reading and writing, or a record passed on would
  // lose them.
  const fromNewerServer = '10 09  78 2a';
  expect(hex(PeerSchema, fromBinary(PeerSchema, bytes(fromNewerServer)))).toBe(fromNewerServer.replaceAll(' ', ''));
});

test('web pages read and write records as JSON, with the plain names of enumerations', () => {
  // The schema's names have a prefix that the generator cuts off; with it, `FRIEND` would not be
  // understood here.
  const action = fromJson(GetH5ShareUserListActionSchema, { userType: 'FRIEND', count: 2 });
  expect(action.userType).toBe(ShareUserListType.FRIEND);
  expect(toJson(GetH5ShareUserListActionSchema, action)).toEqual({ userType: 'FRIEND', count: 2 });
});

test('refuses a record that is cut short', () => {
  // Promises a text of three bytes, and only one follows.
  expect(() => fromBinary(PeerSchema, bytes('1a 03 41'))).toThrow();
});

test('pushes and methods go by their full names', () => {
  // Only the end of the address is checked: the full name is what tells one push from another.
  const push = anyPack(ImNotifyMessageSchema, create(ImNotifyMessageSchema));
  expect(push.typeUrl).toMatch(/\/Orvath\.api\.messenger\.ImNotifyMessage$/);
  // The accessor begins with a small letter, but `name` keeps the schema's spelling, which the
  // path of a call uses.
  const { parent, name } = Messenger.method.sendMessage;
  expect(`/${parent.typeName}/${name}`).toBe('/Orvath.api.messenger.Messenger/SendMessage');
  expect(Push.method.subscribePushV2.methodKind).toBe('bidi_streaming');
  expect(Heartbeat.method.streamAggregatedHeartbeat.methodKind).toBe('bidi_streaming');
  expect(I18n.method.syncTemplates.methodKind).toBe('server_streaming');
});
