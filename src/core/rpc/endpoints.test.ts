/*
 * Checks how calls and push streams choose their endpoint. That choice lives in module-wide state,
 * so the tests start with `setServer`, which closes and forgets what was set before.
 */
import { create } from '@bufbuild/protobuf';
import { afterAll, expect, test } from 'vitest';
import type { Connection } from '#platform/connection/connection';
import { EndpointSchema, TLSConfigMode } from '#proto/network/network_pb';
import { comparePings, connectionInUse, pushUrl, setEndpoints, setPushEndpoint, setServer } from './endpoints';

afterAll(() => setServer(''));

const endpoint = (address: string, mode = TLSConfigMode.SIMPLE) => create(EndpointSchema, { address, tlsConfig: { mode } });

test('calls go to the endpoint that answers, and back home when it is not named any more', async () => {
  setServer('http://home:4000');
  const home = connectionInUse();
  // "home:4000" is the home address and gets no second connection: only "far" joins home, hence
  // two pings. Home then has 0 of 1 answered, "far" 1 of 1, and "far" wins.
  setEndpoints([endpoint('home:4000'), endpoint('far')]);
  const pinged: Connection[] = [];
  await comparePings(async (connection) => {
    pinged.push(connection);
    if (connection === home) throw new Error('silent');
  });
  expect(pinged).toHaveLength(2);
  expect(connectionInUse()).not.toBe(home);
  setEndpoints([]);
  expect(connectionInUse()).toBe(home);
});

test.each([
  [endpoint(''), 'ws://home:4000/push/ws/conn'],
  [endpoint('home:4000', TLSConfigMode.SIMPLE), 'ws://home:4000/push/ws/conn'],
  [endpoint('far'), 'wss://far:443/push/ws/conn'],
  [endpoint('far', TLSConfigMode.DISABLE), 'ws://far:443/push/ws/conn'],
  [endpoint('far:8443'), 'wss://far:8443/push/ws/conn'],
])('push streams find their endpoint', (pushEndpoint, url) => {
  // Also clears the push endpoint of the row before, which an empty address would leave in place.
  setServer('http://home:4000');
  setPushEndpoint(pushEndpoint);
  expect(pushUrl()).toBe(url);
});
