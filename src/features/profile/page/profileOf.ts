/*
 * Gathers the profile, counts and photos of one person into signals and listens for changes to
 * them within the given scope. Loading starts at once, and a profile remembered from before fills
 * the gap until the answer arrives. When somebody else's profile has loaded, it is remembered and
 * the visit is paid.
 */
import { signal } from '@preact/signals';
import { subscribeEvent } from '#core/events';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { currentUserId } from '#core/session';
import { awaitGreeting } from '#features/companions/greeting';
import { relationChanged } from '#features/contacts';
import { IdentityTagType } from '#proto/core/user_pb';
import type { GetUserCountsResp } from '#proto/friendship/follows_pb';
import { Friendship } from '#proto/friendship/friendship_pb';
import type { Photo } from '#proto/profile/pictures_pb';
import { type GetProfileResponse, Profile } from '#proto/profile/profile_pb';
import { showNewAvatar } from '#ui/pictures/addresses';
import { albumChanged, photosOf } from '../album/album';
import { payVisit } from '../visitors/visitors';
import { profileSeenBefore, rememberProfile } from './visited';

/** What a page tells of somebody while it is open. Others learn that they were visited. */
export function profileOf(uid: bigint, scope: Scope) {
  const profile = signal<GetProfileResponse>();
  const counts = signal<GetUserCountsResp>();
  const photos = signal<readonly Photo[]>([]);
  const failure = signal<unknown>();
  let isVisited = false;

  // A profile can do without these two.
  async function loadCounts() {
    // A failed call keeps the counts shown so far, so this never rejects.
    counts.value = await unaryCall(Friendship.method.getUserCounts, { uid }).catch(() => counts.peek());
  }
  async function loadPhotos() {
    photos.value = await photosOf(uid).catch(() => photos.peek());
  }

  function visit({ userInfo }: GetProfileResponse) {
    if (userInfo?.avatarObjectKey) showNewAvatar('user', uid, userInfo.avatarObjectKey);
    // The returned load can run again, which may bring a new avatar but must not count as another
    // visit.
    if (isVisited) return;
    isVisited = true;
    payVisit(uid);
    if (userInfo?.identityTags.some(({ type }) => type === IdentityTagType.GAME_PROS)) awaitGreeting(uid, scope);
  }

  async function load() {
    failure.value = undefined;
    // Started before the profile is asked for, so that the calls run side by side. Both catch
    // their own failures, so awaiting them later can not fail the load; it only holds the profile
    // back until they are done.
    const others = Promise.all([loadCounts(), loadPhotos()]);
    try {
      const loaded = await unaryCall(Profile.method.getProfile, {
        user: { case: 'uid', value: uid },
        requestGameTags: true,
        requestPersonalityTags: true,
        requestUserOtherTags: true,
      });
      await others;
      profile.value = loaded;
      if (uid === currentUserId.peek()) return;
      void rememberProfile(loaded);
      visit(loaded);
    } catch (error) {
      failure.value = error;
    }
  }

  // One more or one less follows them now.
  subscribeEvent(relationChanged, (changed) => void (changed.uid === uid && loadCounts()), scope);
  subscribeEvent(albumChanged, loadPhotos, scope);
  void load();
  void profileSeenBefore(uid).then((seen) => {
    // Only fills an empty signal: a remembered profile that is read late must not replace the
    // fresh one.
    profile.value ??= seen;
  });
  return { profile, counts, photos, failure, load };
}
