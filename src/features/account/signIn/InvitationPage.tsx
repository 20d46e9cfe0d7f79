/*
 * Takes an invitation code and hands it to submitInvitationCode. The text is held by the page
 * itself, not by loginSession, so it is gone once the page is closed.
 */
import { useSignal } from '@preact/signals';
import { lookupMessage } from '#l10n';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { TextField } from '#ui/write/TextField';
import { SignInFrame } from './SignInFrame';
import { submitInvitationCode } from './signIn';

/** For numbers that only an invitation lets in. */
export default function InvitationPage() {
  const code = useSignal('');
  // The same trimmed text decides about the button and is submitted, so a field with nothing but
  // spaces counts as empty.
  const typed = code.value.trim();
  return (
    <SignInFrame title={lookupMessage('login_invitecode_title')}>
      <TextField
        value={code}
        label={lookupMessage('login_sqcode_placeholder')}
        hint={lookupMessage('login_sqcode_placeholder')}
        maxLength={24}
        clearable
        autoFocus
      />
      <CapsuleButton type="submit" look="dark" wide disabled={!typed} onPress={() => submitInvitationCode(typed)}>
        {lookupMessage('login_next')}
      </CapsuleButton>
    </SignInFrame>
  );
}
