/*
 * One form for three purposes: entering the known password, choosing a first one and setting a new
 * one after a reset. The purpose picks the texts and what the browser's password manager is told,
 * and goes along to submitPassword. Only with a known password are there ways to go on with a code
 * instead.
 */
import { useSignal } from '@preact/signals';
import type { PageProps } from '#core/pages';
import { lookupMessage } from '#l10n';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { TextField } from '#ui/write/TextField';
import { SignInFrame } from './SignInFrame';
import { CodePurpose, longestPassword, PasswordPurpose, shortestPassword, signInWithCodeInstead, submitPassword } from './signIn';

/** Asks for the password of an account, or for a new one. */
export default function PasswordPage({ parameters }: PageProps<'login/phone/password'>) {
  // When the parameters say nothing, the account is taken for a phone account and signing in with
  // a code is offered.
  const { token, showCodeLogin = true, isEmailLogin = false } = parameters;
  const { signIn, choose, reset } = PasswordPurpose;
  // A missing or unknown type falls back to signIn, so the rest of the page deals with three
  // values only.
  const purpose = [signIn, choose, reset].find((known) => known === parameters.type) ?? signIn;
  const password = useSignal('');
  // Too long is told with an error, too short only keeps the button disabled, so nobody is scolded
  // while still typing. The password is not trimmed: spaces count and are submitted.
  const isTooLong = password.value.length > longestPassword;
  const isKnown = purpose === signIn;
  // The two links at the bottom differ in their CodePurpose alone. A forgotten password can be
  // reset even where showCodeLogin is false.
  return (
    <SignInFrame title={lookupMessage('login_pwd_title')} info={lookupMessage(isKnown ? 'login_pwd_enter_desc' : 'login_pwd_create_desc')}>
      <TextField
        value={password}
        type="password"
        clearable
        autoFocus
        label={lookupMessage('login_pwd_placeholder')}
        hint={lookupMessage(purpose === reset ? 'login_pwd_new_placeholder' : 'login_pwd_placeholder')}
        autoComplete={isKnown ? 'current-password' : 'new-password'}
        error={isTooLong ? lookupMessage('login_reg_basic_need_psw_toast') : undefined}
      />
      <CapsuleButton
        type="submit"
        look="dark"
        wide
        disabled={password.value.length < shortestPassword || isTooLong}
        onPress={() => submitPassword(purpose, password.value, isEmailLogin, token)}
      >
        {lookupMessage('login_next')}
      </CapsuleButton>
      {isKnown && (
        <div class="flex justify-between text-ink-quiet text-sm">
          <button
            type="button"
            class="pressable min-h-11"
            onClick={() => void signInWithCodeInstead(isEmailLogin, CodePurpose.resetPassword)}
          >
            {lookupMessage('login_pwd_forget_pwd')}
          </button>
          {showCodeLogin && (
            <button type="button" class="pressable min-h-11" onClick={() => void signInWithCodeInstead(isEmailLogin, CodePurpose.signIn)}>
              {lookupMessage('login_pwd_code_login')}
            </button>
          )}
        </div>
      )}
    </SignInFrame>
  );
}
