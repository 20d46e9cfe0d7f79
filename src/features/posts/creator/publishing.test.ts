import { expect, test } from 'vitest';
import { endSession, startSession } from '#core/session';
import { postUpload, publishPost } from './publishing';

test('a post that is on its way when its writer signs out is shown to nobody else', () => {
  startSession(1n);
  void publishPost({ content: 'For my friends', files: [], topicId: 0n });
  expect(postUpload.value?.state).toBe('sending');
  endSession();
  expect(postUpload.value).toBeUndefined();
});
