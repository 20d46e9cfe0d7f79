import { create } from '@bufbuild/protobuf';
import { ServiceError, unaryCall } from '#core/rpc';
import { lookupMessage, requestErrorText } from '#l10n';
import type { NamedCountry } from '#l10n/countries';
import { CountrySchema } from '#proto/core/country_pb';
import { Profile } from '#proto/profile/profile_pb';
import { runWithLoading, showToast, showTwoButtonDialog } from '#ui/overlay';
import { changeMyProfile, changeMyUserInfo, myProfile } from '../session/myProfile';

/** Makes it the country of the own profile. False, after a notice, when that was not possible. */
export async function changeCountry(country: NamedCountry): Promise<boolean> {
  try {
    await runWithLoading(() => unaryCall(Profile.method.updateProfile, { country: country.code }));
  } catch (error) {
    if (!(error instanceof ServiceError)) throw error;
    showToast(requestErrorText(error));
    return false;
  }
  changeMyProfile({ country: create(CountrySchema, country) });
  changeMyUserInfo({ country: country.code, region: country.region });
  return true;
}

/** The same after a question, for nobody can change it often. True when the country is settled. */
export async function confirmCountryChange(country: NamedCountry): Promise<boolean> {
  if (myProfile.value?.country?.code === country.code) return true;
  const left = myProfile.value?.leftCountryModifyTimes ?? 0;
  const sure = await showTwoButtonDialog({
    title: lookupMessage('my_edit_country_dialog_title'),
    message: lookupMessage('my_edit_country_dialog_hint', { times: left }),
    confirmLabel: lookupMessage('my_save'),
    cancelLabel: lookupMessage('ladder_players_skill_edit_alert_no'),
  });
  if (!sure || !(await changeCountry(country))) return false;
  changeMyProfile({ leftCountryModifyTimes: Math.max(0, left - 1) });
  return true;
}
