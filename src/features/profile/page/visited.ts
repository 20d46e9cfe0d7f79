import { sessionScope } from '#core/session';
import { openBox } from '#core/store/box';
import { type GetProfileResponse, GetProfileResponseSchema } from '#proto/profile/profile_pb';

const MOST = 30;

/** Profiles that the signed-in person has looked at lately, so that they show at once; forgotten when they sign out. */
async function openVisited() {
  const session = sessionScope();
  const box = await openBox('visited_profiles_box', GetProfileResponseSchema);
  session.own(() => void box.clear());
  return box;
}

export const profileSeenBefore = async (uid: bigint): Promise<GetProfileResponse | undefined> => (await openVisited()).get(String(uid));

export async function rememberProfile(profile: GetProfileResponse): Promise<void> {
  const box = await openVisited();
  const uid = String(profile.userInfo?.uid);
  const tooOld = [...box.entries.keys()].filter((key) => key !== uid).slice(0, Math.max(0, box.entries.size - MOST));
  // Taken out first, so that the latest stands last.
  await box.remove(uid);
  await box.setAll([...tooOld.map((key) => [key, undefined] as const), [uid, profile]]);
}
