/*
 * Asks for an email address and passes it to checkEmailAccount along with the country. The text
 * lives in loginSession, where the code page finds it again.
 */
import type { PageProps } from '#core/pages';
import { lookupMessage } from '#l10n';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { TextField } from '#ui/write/TextField';
import { countryFor } from '../countries/countries';
import { loginSession } from './loginSession';
import { OutsideAccountRow } from './OutsideAccountRow';
import { SignInFrame } from './SignInFrame';
import { checkEmailAccount } from './signIn';

export const isEmailValid = (text: string): boolean => /^[^@]+@[^@]+\.[^@]+$/.test(text);

export default function EmailPage({ parameters }: PageProps<'login/email'>) {
  const { email } = loginSession;
  const address = email.value.trim();
  return (
    <SignInFrame title={lookupMessage('login_email_title')} info={lookupMessage('login_email_info')}>
      <TextField
        value={email}
        label={lookupMessage('login_email_placeholder')}
        hint={lookupMessage('login_email_placeholder')}
        type="email"
        clearable
        autoComplete="email"
        maxLength={50}
        autoFocus
      />
      <CapsuleButton
        type="submit"
        look="dark"
        wide
        disabled={!isEmailValid(address)}
        onPress={() => checkEmailAccount(countryFor(parameters.countryCode), address)}
      >
        {lookupMessage('login_next')}
      </CapsuleButton>
      <OutsideAccountRow />
    </SignInFrame>
  );
}
