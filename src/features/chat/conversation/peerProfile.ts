import { unaryCall } from '#core/rpc';
import { type GetProfileResponse, Profile } from '#proto/profile/profile_pb';
import { useFetched } from '#ui/lists/useFetched';

const FRESH_MS = 10_000;

let latest: { uid: bigint; at: number; answer: Promise<GetProfileResponse> } | undefined;

/** Several parts of a conversation ask for it as they open: they share one answer. */
function fetchProfile(uid: bigint): Promise<GetProfileResponse> {
  if (latest?.uid === uid && Date.now() - latest.at < FRESH_MS) return latest.answer;
  const user = { case: 'uid', value: uid } as const;
  const answer = unaryCall(Profile.method.getProfile, { user, requestGameTags: true }, { silent: true });
  latest = { uid, at: Date.now(), answer };
  answer.catch(() => {
    latest = undefined;
  });
  return answer;
}

/** Who the other one is, and what they play. */
export const usePeerProfile = (uid: bigint): GetProfileResponse | undefined => useFetched(() => fetchProfile(uid), [uid]);
