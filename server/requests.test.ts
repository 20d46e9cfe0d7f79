/*
 * Sends oversized or impossible values as a signed-in person and checks that each call is refused
 * for the expected reason.
 */
import { expect, test } from 'vitest';
import { Profile } from '#proto/profile/profile_pb';
import { Ugc } from '#proto/ugc/ugc_pb';
import { signedInPerson, useService } from '#server/testing';

const service = await useService();

test('what no app would send is refused', async () => {
  const { profile, posts } = signedInPerson(service, {}, { profile: Profile, posts: Ugc });
  await expect(profile.updateProfile({ nickname: 'A'.repeat(301) })).rejects.toThrow('too long');
  await expect(profile.updateProfile({ signature: 'A'.repeat(5001) })).rejects.toThrow('too long');
  await expect(profile.updateProfile({ birthday: { year: 1, month: 2 ** 31 - 1, day: 1 } })).rejects.toThrow('no date');
  // This must fail too, but not for its length: 5000 characters are still let through, while the
  // signature above is refused at 5001.
  await expect(profile.getMyTags({ collectionId: 'A'.repeat(5000) })).rejects.not.toThrow('too long');
  await expect(posts.createPost({ attachments: Array.from({ length: 2001 }, () => ({})) })).rejects.toThrow('too much');
});
