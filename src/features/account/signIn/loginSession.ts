import { fromJsonString, toJsonString } from '@bufbuild/protobuf';
import { computed, effect, signal } from '@preact/signals';
import { openSettings } from '#core/store/settings';
import { Gender } from '#proto/core/enums_pb';
import { type SocialInfo, SocialInfoSchema } from '#proto/core/user_pb';

const kept = openSettings('login_session/');

/** A text that outlives its page and a closed app. */
function keptText(key: string) {
  const text = signal(kept.get(key, ''));
  effect(() => kept.set(key, text.value || undefined));
  return text;
}

/**
 * What somebody has entered on the way in. People leave for the message with their code and may find the app started
 * anew when they come back, so all but the password is kept until they are in.
 */
export const loginSession = {
  /** As typed, without the country's calling code */
  phoneNumber: keptText('phone_number'),
  /** As the service knows it: "+628123456789" */
  phone: keptText('phone'),
  email: keptText('email'),
  countryCode: keptText('country_code'),
  /** When the last code was sent, in ms */
  codeSentAt: keptText('code_sent_at'),
  password: signal(''),
  invitationCode: keptText('invitation_code'),
  /** Proves that a code or an outside account was checked. */
  validatedToken: keptText('validated_token'),
  nickname: keptText('nickname'),
  gender: signal(kept.get('gender', Gender.GENDER_UNDEFINED) as Gender),
  /** What an outside account tells about its owner */
  outsideProfile: keptText('outside_profile'),
};
effect(() => kept.set('gender', loginSession.gender.value || undefined));

/** The face that the service has drawn for a new person: it stands there until they choose a picture. */
export const drawnFaceKey = `face/${Math.floor(Math.random() * 1e9)}`;

/** The picture that a new person has chosen. It outlives a closed app as well, see `newFace.ts`. */
export const chosenFace = signal<File | undefined>(undefined);

export const outsideProfile = computed<SocialInfo | undefined>(() => {
  const text = loginSession.outsideProfile.value;
  return text ? fromJsonString(SocialInfoSchema, text, { ignoreUnknownFields: true }) : undefined;
});

export function setOutsideProfile(profile: SocialInfo | undefined): void {
  loginSession.outsideProfile.value = profile ? toJsonString(SocialInfoSchema, profile) : '';
}

/** Once somebody is in, nothing of it is left for whoever signs in next. */
export function resetLoginSession(): void {
  const { gender, ...texts } = loginSession;
  for (const text of Object.values(texts)) text.value = '';
  gender.value = Gender.GENDER_UNDEFINED;
}
