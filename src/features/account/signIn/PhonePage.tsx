/*
 * Asks for a phone number and passes it with its country to checkPhoneAccount. The number sits in
 * loginSession and is edited in place by PhoneNumberField.
 */
import type { PageProps } from '#core/pages';
import { lookupMessage } from '#l10n';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { countryFor } from '../countries/countries';
import { loginSession } from './loginSession';
import { OutsideAccountRow } from './OutsideAccountRow';
import { PhoneNumberField } from './PhoneNumberField';
import { SignInFrame } from './SignInFrame';
import { checkPhoneAccount } from './signIn';

export default function PhonePage({ parameters }: PageProps<'login/phone'>) {
  // Looked up again in each render and given to both the field and the check, so the calling code
  // on the screen belongs to the country that is submitted.
  const country = countryFor(parameters.countryCode);
  const { phoneNumber } = loginSession;
  // The button asks only for some text; whether the number fits the country is left to
  // checkPhoneAccount.
  return (
    <SignInFrame title={lookupMessage('login_phone_title')} info={lookupMessage('login_phone_info')}>
      <PhoneNumberField number={phoneNumber} country={country} />
      <CapsuleButton
        type="submit"
        look="dark"
        wide
        disabled={!phoneNumber.value}
        onPress={() => checkPhoneAccount(country, phoneNumber.value)}
      >
        {lookupMessage('login_next')}
      </CapsuleButton>
      <OutsideAccountRow />
    </SignInFrame>
  );
}
