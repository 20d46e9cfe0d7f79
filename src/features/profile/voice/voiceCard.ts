import { sendFile } from '#core/files/upload';
import { unaryCall } from '#core/rpc';
import { sessionScope } from '#core/session';
import type { VoiceClip } from '#features/posts/attachments';
import { Profile } from '#proto/profile/profile_pb';
import type { PersonalAudio } from '#proto/profile/voice_introduction_pb';

/** Keeps what somebody says about themselves; it takes the place of what they said before. */
export async function saveVoiceCard({ clip, seconds }: VoiceClip): Promise<PersonalAudio | undefined> {
  const { signal } = sessionScope(); // whoever signs in meanwhile hasn't said it
  const { urlInfo } = await unaryCall(Profile.method.uploadPersonalAudio, { audioType: clip.type });
  await sendFile(clip, urlInfo!.url, { retries: 2, signal });
  const update = { objectKey: urlInfo!.objectKey, audioDuration: seconds };
  return (await unaryCall(Profile.method.updatePersonalAudio, { operation: { case: 'update', value: update } })).personalAudio;
}

export const deleteVoiceCard = (id: bigint): Promise<unknown> =>
  unaryCall(Profile.method.updatePersonalAudio, { operation: { case: 'delete', value: { id } } });
