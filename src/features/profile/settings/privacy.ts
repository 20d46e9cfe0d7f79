import { signal } from '@preact/signals';
import { unaryCall } from '#core/rpc';
import { sessionScope } from '#core/session';
import { guardedStoreOperation } from '#core/store/guardedStoreOperation';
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

/** Whether something is allowed; nothing until it is known, nor where the service doesn't let the person choose. */
export function privacySwitch(type: PrivacyTypeTyp): boolean | undefined {
  const found = settings.value?.find(({ privacyType, choice }) => privacyType?.typ === type && choice.case === 'boolChoice');
  return found?.choice.case === 'boolChoice' && !found.disable ? found.choice.value.isOn : undefined;
}

const change = (type: PrivacyTypeTyp, chosen: (choice: PrivacySetting['choice']) => PrivacySetting['choice']): Promise<void> =>
  // The service takes the whole list: the next change has to know of this one.
  guardedStoreOperation(settings, async () => {
    const privacySettingList = (settings.peek() ?? []).map(
      (setting): PrivacySetting => (setting.privacyType?.typ === type ? { ...setting, choice: chosen(setting.choice) } : setting),
    );
    await unaryCall(Profile.method.setPrivacySetting, { privacySettingList });
    settings.value = privacySettingList;
  });

export const setPrivacyChoice = (type: PrivacyTypeTyp, selectedChoice: ChoiceValueVal): Promise<void> =>
  change(type, (choice) => (choice.case === 'singleChoice' ? { ...choice, value: { ...choice.value, selectedChoice } } : choice));

export const setPrivacySwitch = (type: PrivacyTypeTyp, isOn: boolean): Promise<void> =>
  change(type, (choice) => (choice.case === 'boolChoice' ? { ...choice, value: { ...choice.value, isOn } } : choice));
