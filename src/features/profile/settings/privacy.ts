import { signal } from '@preact/signals';
import { unaryCall } from '#core/rpc';
import { sessionScope } from '#core/session';
import type { ChoiceValueVal, PrivacySetting, PrivacyTypeTyp } from '#proto/profile/privacy_pb';
import { Profile } from '#proto/profile/profile_pb';

const settings = signal<readonly PrivacySetting[] | undefined>(undefined);
let loading: Promise<void> | undefined;

/** Who may do what to the signed-in person. Asked for once, then kept until they sign out. */
export function loadPrivacy(): Promise<void> {
  if (loading) return loading;
  const session = sessionScope();
  const forget = session.own(() => {
    settings.value = loading = undefined;
  });
  loading = unaryCall(Profile.method.getPrivacySetting, {}, { silent: true }).then(
    ({ privacySettingList }) => {
      if (!session.ended) settings.value = privacySettingList;
    },
    (error) => {
      forget();
      throw error;
    },
  );
  return loading;
}

/** What is chosen for a setting; nothing until it is known. */
export function privacyChoice(type: PrivacyTypeTyp): ChoiceValueVal | undefined {
  const found = settings.value?.find(({ privacyType, choice }) => privacyType?.typ === type && choice.case === 'singleChoice');
  return found?.choice.case === 'singleChoice' ? found.choice.value.selectedChoice : undefined;
}

export async function setPrivacyChoice(type: PrivacyTypeTyp, selectedChoice: ChoiceValueVal): Promise<void> {
  const privacySettingList = (settings.peek() ?? []).map((setting): PrivacySetting => {
    const { privacyType, choice } = setting;
    if (privacyType?.typ !== type || choice.case !== 'singleChoice') return setting;
    return { ...setting, choice: { case: choice.case, value: { ...choice.value, selectedChoice } } };
  });
  await unaryCall(Profile.method.setPrivacySetting, { privacySettingList });
  settings.value = privacySettingList;
}
