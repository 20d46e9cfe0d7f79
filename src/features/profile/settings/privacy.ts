/*
 * Keeps the signed-in person's privacy settings as one shared list and gives typed access to
 * single entries. Readers look into the current list and answer undefined while there is none;
 * setters go through `change`, which sends one setting and hands back the whole list.
 */
import { unaryCall } from '#core/rpc';
import { sharedSettings } from '#core/store/sharedSettings';
import type { ChoiceValueVal, PrivacySetting, PrivacyTypeTyp } from '#proto/profile/privacy_pb';
import { Profile } from '#proto/profile/profile_pb';

const settings = sharedSettings(async () => (await unaryCall(Profile.method.getPrivacySetting, {}, { silent: true })).privacySettingList);

/** Who may do what to the signed-in person */
export const loadPrivacy = settings.load;

export const isPrivacyKnown = (): boolean => settings.current.value !== undefined;

/** What is chosen for a setting; nothing until it is known. */
export function privacyChoice(type: PrivacyTypeTyp): ChoiceValueVal | undefined {
  // The kind of choice must match as well as the type, so a setting that holds a switch gives
  // nothing here. The case is tested again below because the type isn't narrowed by `find`.
  const found = settings.current.value?.find(({ privacyType, choice }) => privacyType?.typ === type && choice.case === 'singleChoice');
  return found?.choice.case === 'singleChoice' ? found.choice.value.selectedChoice : undefined;
}

/** Whether something is allowed; nothing until it is known, nor where the service doesn't let the person choose. */
export function privacySwitch(type: PrivacyTypeTyp): boolean | undefined {
  const found = settings.current.value?.find(({ privacyType, choice }) => privacyType?.typ === type && choice.case === 'boolChoice');
  return found?.choice.case === 'boolChoice' && !found.disable ? found.choice.value.isOn : undefined;
}

/**
 * `chosen` gets the old choice and returns a new one. Entries are copied and not altered in place,
 * and the others pass through untouched.
 */
const change = (type: PrivacyTypeTyp, chosen: (choice: PrivacySetting['choice']) => PrivacySetting['choice']): Promise<void> =>
  settings.change(async (latest = []) => {
    const isIt = ({ privacyType }: PrivacySetting) => privacyType?.typ === type;
    const changed = latest.map((setting) => (isIt(setting) ? { ...setting, choice: chosen(setting.choice) } : setting));
    // Only the changed setting is sent. If the call fails, the error leaves before the new list is
    // returned.
    await unaryCall(Profile.method.setPrivacySetting, { privacySettingList: changed.filter(isIt) });
    return changed;
  });

/**
 * A choice of another kind is returned as it is, so a wrong type can't turn a switch into a
 * choice.
 */
export const setPrivacyChoice = (type: PrivacyTypeTyp, selectedChoice: ChoiceValueVal): Promise<void> =>
  change(type, (choice) => (choice.case === 'singleChoice' ? { ...choice, value: { ...choice.value, selectedChoice } } : choice));

export const setPrivacySwitch = (type: PrivacyTypeTyp, isOn: boolean): Promise<void> =>
  change(type, (choice) => (choice.case === 'boolChoice' ? { ...choice, value: { ...choice.value, isOn } } : choice));
