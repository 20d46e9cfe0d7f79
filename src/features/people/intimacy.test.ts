/*
 * Stores records as account 1, looks for them as account 2, then goes back to account 1 and stores
 * an answer that lacks one person.
 */
import { create } from '@bufbuild/protobuf';
import { expect, test } from 'vitest';
import { currentUserId } from '#core/session';
import { FriendsIdentityTagSchema } from '#proto/friendship/friendship_pb';
import { keepIntimacies, keptIntimacy } from './intimacy';

/**
 * The score must not be 0, or `keepIntimacies` would drop the record.
 */
const closeTo = (peerUid: bigint, score: number) => create(FriendsIdentityTagSchema, { intimacyInfo: { peerUid, score, badgeLevel: 3 } });

test('how close people are stays on the device, for each account its own, until the service tells otherwise', () => {
  currentUserId.value = 1n;
  keepIntimacies([7n, 8n], new Map([7n, 8n].map((uid) => [uid, closeTo(uid, 200)])));
  expect(keptIntimacy(7n)).toMatchObject({ peerUid: 7n, score: 200, badgeLevel: 3 });
  currentUserId.value = 2n;
  expect(keptIntimacy(7n)).toBeUndefined();
  currentUserId.value = 1n;
  // 7 was asked about and not answered, so it goes; 8 wasn't asked about and must survive.
  keepIntimacies([7n], new Map());
  expect([keptIntimacy(7n), keptIntimacy(8n)?.score]).toEqual([undefined, 200]);
});
