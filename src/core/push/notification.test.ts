/*
 * Checks that fields from the notice's free-form data are read by key and fall back to defaults
 * when absent or unreadable.
 */
import { create } from '@bufbuild/protobuf';
import { expect, test } from 'vitest';
import { InAppNotificationSchema } from '#proto/offline_push/offline_push_pb';
import { readNotification } from './notification';

test('reads what a notice says between its lines, and outlives a garbled one', () => {
  const read = (data: Record<string, string>) => readNotification(create(InAppNotificationSchema, { uid: 7n, data }));
  expect(read({ only_show_in_notify_bar: 'false', notify_group_id: '12', style: 'champion' })).toMatchObject({
    uid: 7n,
    onlyShowInNotifyBar: true,
    notifyGroupId: 12n,
    style: 'champion',
    isFromCompanion: false,
  });
  // `BigInt` would throw on 12a, so the text is tested for digits first and the id becomes 0n.
  expect(read({ notify_group_id: '12a' })).toMatchObject({ onlyShowInNotifyBar: false, notifyGroupId: 0n, style: '' });
});
