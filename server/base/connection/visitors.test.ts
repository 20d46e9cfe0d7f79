import type { IncomingMessage } from 'node:http';
import { expect, test } from 'vitest';
import { addressOf } from './visitors';

const from = (remoteAddress: string, told?: string) =>
  ({ socket: { remoteAddress }, headers: { 'x-forwarded-for': told } }) as unknown as IncomingMessage;

test.each([
  ['an address of the older kind', from('::ffff:203.0.113.7'), false, '203.0.113.7'],
  ['all that begin alike, of the newer kind', from('2001:db8:1:2:3:4:5:6'), false, '2001:db8:1:2'],
  ['whoever says to be somebody else', from('203.0.113.7', '198.51.100.1'), false, '203.0.113.7'],
  ['who comes through a proxy, whatever they say themselves', from('127.0.0.1', '192.0.2.1, 198.51.100.1'), true, '198.51.100.1'],
  ['the proxy itself', from('127.0.0.1'), true, '127.0.0.1'],
])('%s', (_, request, isBehindProxy, address) => {
  expect(addressOf(request, isBehindProxy)).toBe(address);
});
