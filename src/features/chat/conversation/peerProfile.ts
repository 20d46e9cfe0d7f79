import { unaryCall } from '#core/rpc';
import { shareAnswers } from '#core/rpc/shareAnswers';
import { type GetProfileResponse, Profile } from '#proto/profile/profile_pb';
import { useFetched } from '#ui/lists/useFetched';

/** Several parts of a conversation ask for it as they open. */
const fetchProfile = shareAnswers(
  (uid: bigint) => unaryCall(Profile.method.getProfile, { user: { case: 'uid', value: uid }, requestGameTags: true }, { silent: true }),
  10_000,
);

/** Who the other one is, and what they play. */
export const usePeerProfile = (uid: bigint): GetProfileResponse | undefined => useFetched(() => fetchProfile(uid), [uid]);
