/*
 * Fills request records at random from lists of awkward values and calls the collected unary
 * methods with them, twice each. Refusals count as good answers; what fails the test is an
 * internal or unknown error, which means that a handler threw something it had not foreseen.
 * Record fields are filled recursively, and all calls go out as one signed-in person whose session
 * has to last to the end.
 */
import { create, type DescField, type DescMessage, type DescMethod, type Message, ScalarType } from '@bufbuild/protobuf';
import { Code, ConnectError } from '@connectrpc/connect';
import { expect, test } from 'vitest';
import { holderOf } from '#server/account/sessions';
import { addRoutes } from '#server/areas';
import { createRandom, type Random } from '#server/base/random';
import { callAs, signedInPerson, useService } from '#server/testing';

const service = await useService({ world: 'still' });
const { token, uid } = signedInPerson(service);
/**
 * The caller's own uid is among them, so some requests point at somebody who exists. The largest,
 * 2n ** 62n, still fits a signed 64-bit field.
 */
const ids = [0n, 1n, 4n, 101n, 100_001n, uid, 2n ** 62n];
const texts = [
  '',
  '1',
  '-1',
  '%',
  '\0',
  '\ud800',
  "'; DROP TABLE account; --",
  '../../etc/passwd',
  '__proto__',
  '{"a":',
  '[]',
  'ombrel://myHome?uid=x',
];
const numbers = [0, 1, 2, 50, 101, 2 ** 31 - 1];
/**
 * Protobuf-ES holds these types as bigint; the other numeric types take a plain number.
 */
const wide = new Set([ScalarType.INT64, ScalarType.SINT64, ScalarType.SFIXED64, ScalarType.UINT64, ScalarType.FIXED64]);

function scalar(random: Random, type: ScalarType) {
  if (type === ScalarType.STRING) return random.pick(texts);
  if (type === ScalarType.BYTES) return Buffer.from(random.pick(texts));
  if (type === ScalarType.BOOL) return random.chance(0.5);
  return wide.has(type) ? random.pick(ids) : random.pick(numbers);
}

function one(random: Random, { message, enum: choices, scalar: type }: Pick<DescField, 'message' | 'enum' | 'scalar'>, depth: number) {
  if (message) return nonsense(random, message, depth + 1);
  return choices ? random.pick([99, ...choices.values.map(({ number }) => number)]) : scalar(random, type!);
}

/** A record of the right kind, in which nothing makes sense. */
function nonsense(random: Random, schema: DescMessage, depth = 0): Message {
  const record: Record<string, unknown> = {};
  for (const field of schema.fields) {
    // Message fields are left out once depth is above 3, so a type that contains itself comes to
    // an end. Of the other fields about one in five is missing, and maps stay empty.
    if (field.fieldKind === 'map' || random.chance(0.2) || (field.message && depth > 3)) continue;
    const value = field.fieldKind === 'list' ? [one(random, field, depth), one(random, field, depth)] : one(random, field, depth);
    // A oneof is one property that holds its case and value. When several of its members are
    // drawn, the last one overwrites the others.
    if (field.oneof) record[field.oneof.localName] = { case: field.localName, value };
    else record[field.localName] = value;
  }
  return create(schema, record);
}

/** After these nobody would be asked anything. */
const goodbyes = new Set(['signOut', 'cancelAccount']);
const methods: DescMethod[] = [];
// This router only collects the descriptors; the handlers passed along with them are ignored.
addRoutes({ rpc: (method) => methods.push(method) }, service);

test('nonsense is refused, or does nothing; no method breaks over it', async () => {
  const broken: string[] = [];
  const apis = new Map([...new Set(methods.map(({ parent }) => parent))].map((api) => [api, callAs(service, api, token)]));
  for (const method of methods.filter(({ methodKind, localName }) => methodKind === 'unary' && !goodbyes.has(localName))) {
    // Each method gets the same nonsense every time.
    const random = createRandom([...method.name].reduce((sum, letter) => sum * 31 + letter.charCodeAt(0), 7) % 2 ** 31);
    const api = apis.get(method.parent) as Record<string, (request: Message) => Promise<unknown>>;
    // Both rounds draw from the same generator, so the second record goes on where the first one
    // stopped.
    for (let times = 0; times < 2; times++) {
      // Code 0 stands for success, as Connect's own codes begin at 1. ConnectError.from turns
      // errors of other kinds into Code.Unknown, so those are caught below as well.
      const { code, message } = await api[method.localName]!(nonsense(random, method.input)).then(
        () => ({ code: 0, message: '' }),
        (error) => ConnectError.from(error),
      );
      if (code === Code.Internal || code === Code.Unknown) broken.push(`${method.parent.name}.${method.name}: ${message}`);
    }
  }
  // Comparing the whole list lets one run name all broken methods with their messages.
  expect(broken).toEqual([]);
  // Had some call ended the session, those after it would have been turned away before their
  // handlers ran, and the test would have shown little.
  expect(holderOf(service, token)).toBe(uid);
});
