/*
 * Keeps one voice recording per person. The app asks uploadPersonalAudio for a place, uploads the
 * file there, and then names its object key to updatePersonalAudio, which writes the card. The
 * stored file and the row are separate, so a replaced or deleted card must also release its file
 * through releaseVoice.
 */
import { Code } from '@connectrpc/connect';
import { Profile } from '#proto/profile/profile_pb';
import { callerOf, languageOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { named } from '#server/configuration/names';
import { downloadUrl, isUploaded, releaseUpload, uploadPlace } from '#server/files/uploads';

/**
 * Both bounds are allowed themselves: 5 and 60 seconds pass, 4 and 61 are refused.
 */
const SHORTEST_S = 5;
const LONGEST_S = 60;

/** For those who don't know what to say about themselves */
const suggestions = [
  'Which song can’t you get out of your head?',
  'Morning person or night owl?',
  'Which food could you eat every day?',
  'Where would you fly tomorrow if you could?',
];

interface VoiceCard {
  uid: bigint;
  object_key: string;
  seconds: bigint;
}

/** What somebody says about themselves in their own voice. */
export function voiceCardOf({ database }: Service, uid: bigint) {
  const card = database.get<VoiceCard>('SELECT * FROM voice_card WHERE uid = ?', [uid]);
  // Without a card the result is empty, and so is personalAudio in the answer after a deletion.
  return card && { id: card.uid, audioUrl: downloadUrl(card.object_key), audioDuration: Number(card.seconds) };
}

/** The voice that the person had until now is no longer needed. */
export function releaseVoice(service: Service, uid: bigint, next = ''): void {
  const card = service.database.get<VoiceCard>('SELECT * FROM voice_card WHERE uid = ?', [uid]);
  // Saving the same object key again must not release the file that the card goes on using.
  if (card && card.object_key !== next) releaseUpload(service, uid, card.object_key);
}

export function routes(router: Router, service: Service) {
  router.rpc(Profile.method.getPersonalAudioDefaultMessage, (_, context) => ({
    messageList: suggestions.map((text, index) => ({ id: `voice_card_${index}`, defaultValue: named(text, languageOf(context)) })),
  }));
  router.rpc(Profile.method.uploadPersonalAudio, ({ audioType }, context) => {
    const { uploadUrl, objectKey, expiresAt } = uploadPlace(service, callerOf(context), 'audio', audioType);
    return { urlInfo: { url: uploadUrl, objectKey, expireAt: BigInt(expiresAt) } };
  });
  router.rpc(Profile.method.updatePersonalAudio, ({ operation }, context) => {
    const uid = callerOf(context);
    if (operation.case === 'update') {
      const { objectKey, audioDuration } = operation.value;
      if (!isUploaded(service, 'audio', objectKey) || audioDuration < SHORTEST_S || audioDuration > LONGEST_S)
        throw refusal(Code.InvalidArgument, 'FILE_MISSING', 'A file did not arrive');
      // The old key is read from the row, so this comes before the row is replaced. Afterwards the
      // row would hold the new key, which equals next, and the old file would stay behind.
      releaseVoice(service, uid, objectKey);
      service.database.run('INSERT OR REPLACE INTO voice_card VALUES (?, ?, ?)', [uid, objectKey, audioDuration]);
    } else if (operation.case === 'delete') {
      // Again before the row goes, for without it there is no key left to release.
      releaseVoice(service, uid);
      service.database.run('DELETE FROM voice_card WHERE uid = ?', [uid]);
    }
    return { personalAudio: voiceCardOf(service, uid) };
  });
}
