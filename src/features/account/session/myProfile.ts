/*
 * Holds the profile of whoever is signed in and keeps it in step with the service and with a copy
 * on the device. Each new user id begins a session in start, which shows the kept copy while a
 * fresh one is asked for and hooks up pushes. Answers and local changes both go through show,
 * which sets the signal first and then writes the copy. Since the person can change during any
 * wait, the user id is compared again before something is shown or stored.
 */
import { fromBinary, toBinary } from '@bufbuild/protobuf';
import { computed, signal } from '@preact/signals';
import { logInfo, logWarn } from '#core/log';
import { subscribePush, whenHeard } from '#core/push';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { currentUserId, sessionScope } from '#core/session';
import { openBox } from '#core/store/box';
import type { UserInfo } from '#proto/core/user_pb';
import { type GetProfileResponse, GetProfileResponseSchema, Profile } from '#proto/profile/profile_pb';
import { PushMessageSchema } from '#proto/profile/pushes_pb';
import { showNewAvatar } from '#ui/pictures/addresses';
import { signedInUser } from './login';

/** The signed-in person's profile: the one kept from the last time at first, then the service's, then every change. */
export const myProfile = signal<GetProfileResponse | undefined>(undefined);
/**
 * Until a profile has come, the user from the sign-in stands in, so readers have a user earlier
 * than the rest of the profile.
 */
export const myUserInfo = computed<UserInfo | undefined>(() => myProfile.value?.userInfo ?? signedInUser.value);

const openCache = () => openBox<Uint8Array>('profile_cache_box');
const cacheKey = (uid: bigint) => `_profile_cache_key_uid_${uid}`;

/**
 * The uid is the one the request was made for. An answer that comes after a switch of accounts is
 * dropped here and never reaches the signal.
 */
async function show(profile: GetProfileResponse, uid: bigint) {
  if (uid !== currentUserId.value) return;
  myProfile.value = profile;
  const cache = await openCache();
  // Opening the box is a wait too. Without this second check a profile could be stored again under
  // the key of somebody who has signed out meanwhile.
  if (uid === currentUserId.value) await cache.set(cacheKey(uid), toBinary(GetProfileResponseSchema, profile));
}

/** Asks the service for the whole profile again. */
export async function refreshMyProfile(): Promise<void> {
  const uid = currentUserId.value;
  if (!uid) return;
  const request = {
    user: { case: 'uid', value: uid },
    requestGameTags: true,
    requestPersonalityTags: true,
    requestUserOtherTags: true,
  } as const;
  await show(await unaryCall(Profile.method.getProfile, request, { silent: true }), uid);
}

/** Takes over what this app has just changed at the service. */
export function changeMyProfile(change: Partial<GetProfileResponse>): void {
  // The change is laid over the top level only: a given userInfo replaces the whole old one.
  // Before the first profile there is nothing to lay it over, and the call does nothing.
  if (myProfile.value) void show({ ...myProfile.value, ...change }, currentUserId.value);
}

export const changeMyUserInfo = (change: Partial<UserInfo>): void => {
  const userInfo = myProfile.value?.userInfo;
  // Merged here first, so that changing one field does not drop the others of userInfo.
  if (userInfo) changeMyProfile({ userInfo: { ...userInfo, ...change } });
};

const refreshQuietly = () => refreshMyProfile().catch((error) => logWarn('my_profile', 'not refreshed', error));

function keepFresh(scope: Scope) {
  subscribePush(
    PushMessageSchema,
    ({ event }) => {
      logInfo('my_profile_push', `received push: ${event.case}`);
      if (event.case === 'avatarUpdated') showNewAvatar('user', currentUserId.peek(), event.value);
      // A joinFamily push carries a user id and counts only if it is this person's own. The other
      // kinds are not compared.
      const isMine = event.case !== 'joinFamily' || event.value === currentUserId.value;
      if (isMine && ['userInfoUpdated', 'tagsUpdated', 'avatarUpdated', 'joinFamily'].includes(event.case ?? '')) void refreshQuietly();
    },
    scope,
  );
}

async function start(uid: bigint) {
  const scope = sessionScope();
  // Runs when the session ends: the signal is emptied at once, the stored copy after the box has
  // opened.
  scope.own(async () => {
    myProfile.value = undefined;
    // It holds what others must not see, such as the phone number.
    await (await openCache()).remove(cacheKey(uid));
  });
  keepFresh(scope);
  whenHeard(refreshMyProfile, scope);
  // Started before the box is read, so that both run side by side. It can not reject, as failures
  // are logged.
  const fresh = refreshQuietly();
  const kept = (await openCache()).get(cacheKey(uid));
  // If the service was quicker, its answer stays and the older copy is ignored. A session that
  // ended during the wait must not fill the emptied signal again.
  if (kept && !myProfile.value && !scope.ended) myProfile.value = fromBinary(GetProfileResponseSchema, kept);
  await fresh;
}

export function startMyProfile(scope: Scope): void {
  scope.own(
    currentUserId.subscribe((uid) => {
      if (uid) void start(uid);
    }),
  );
}
