/*
 * Adds a phone number through a chain of sheets: the number, then the code, then a notice of the
 * rewards. A step hands its result back by closing its sheet with a value: the code step closes
 * with true, the number step then closes with the phone, and after that `bindPhone` writes the
 * number into the local user info. Requesting, verifying and binding all go to the `Security`
 * service with the same scope and receiver. A `ServiceError` becomes a text and a toast in
 * `tellFailure`, while other errors are thrown on.
 */
import { useSignal } from '@preact/signals';
import { useState } from 'preact/hooks';
import type { OpenPage } from '#core/pages';
import { ServiceError, unaryCall } from '#core/rpc';
import { lookupMessage, requestErrorText } from '#l10n';
import { Auth } from '#proto/auth/auth_pb';
import { Scope, Security } from '#proto/security/security_pb';
import { runWithLoading, showSheet, showToast } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { countryFor } from '../countries/countries';
import { changeMyUserInfo } from '../session/myProfile';
import { CodeEntryView } from '../signIn/CodeEntryView';
import { createCodeEntry } from '../signIn/codeEntry';
import { PhoneNumberField } from '../signIn/PhoneNumberField';
import { readPhoneNumber } from '../signIn/phoneNumber';

const scopes = [Scope.BIND_MOBILE_PHONE];
/**
 * `as const` keeps `case` the literal 'mobile', by which the message type tells its kinds of
 * receiver apart; a plain string would not type check.
 */
const receiverOf = (phone: string) => ({ receiver: { case: 'mobile' as const, value: phone } });

/** Lets somebody who signed in another way add their phone number, for which there is a reward. */
export async function bindPhone(): Promise<void> {
  const phone = await showSheet<string>((sheet) => <NumberStep sheet={sheet} />, {
    name: 'BindingPhoneDialog',
    title: lookupMessage('login_phone_title'),
  });
  // Without a number nothing was bound, so the user info stays as it is and no reward is
  // announced.
  if (!phone) return;
  changeMyUserInfo({ phone });
  await showSheet((sheet) => <Reward onDone={() => sheet.close()} />, {
    name: 'BindingTipsDialog_finish',
    label: 'binding_phone_tips_finish_title',
  });
}

function NumberStep({ sheet }: { sheet: OpenPage<string> }) {
  const number = useSignal('');
  const error = useSignal('');
  const country = countryFor();

  async function requestCode() {
    error.value = '';
    try {
      const { phone } = await readPhoneNumber(country, number.value);
      // Asked before any code is sent: a number that already belongs to an account ends here with
      // a text at the field.
      const { signedUp } = await runWithLoading(() => unaryCall(Auth.method.checkPhone, { phone }));
      if (signedUp) {
        error.value = lookupMessage('binding_phone_error_has_binding');
        return;
      }
      await sendCode(phone, lookupMessage('login_pwd_requesting_code'));
      const isBound = await showSheet<boolean>((codeSheet) => <CodeStep sheet={codeSheet} phone={phone} />, {
        name: 'BindingCodeDialog',
        title: lookupMessage('login_code_title'),
      });
      // The number sheet closes only after a binding. If the code sheet ends without one, the
      // typed number is still here to correct or to send again.
      if (isBound) sheet.close(phone);
    } catch (failure) {
      error.value = tellFailure(failure);
    }
  }

  return (
    <form class="flex flex-col gap-4 px-7.5 pb-6" onSubmit={(event) => event.preventDefault()}>
      <p class="text-center text-ink-quiet text-sm">{lookupMessage('login_phone_info')}</p>
      <PhoneNumberField number={number} country={country} error={error.value} />
      <CapsuleButton type="submit" look="dark" wide disabled={!number.value} onPress={requestCode}>
        {lookupMessage('login_next')}
      </CapsuleButton>
    </form>
  );
}

function CodeStep({ sheet, phone }: { sheet: OpenPage<boolean>; phone: string }) {
  // The initialiser runs once, so all renders share one entry and one `bind`. Made anew on a
  // render, `bind` would forget a code that is already proven.
  const [entry] = useState(() => {
    let bind = createBinding(phone);
    return createCodeEntry({
      scope: sheet.scope,
      submit: async (code) => {
        // The arrow looks `bind` up when it runs, so a submit after a resend uses the binding that
        // `resend` has put there.
        await runWithLoading(() => bind(code));
        sheet.close(true);
      },
      // Resolves to whether a new code was sent. A `ServiceError` gives a toast and false; any
      // other error is thrown again by `tellFailure` and rejects the promise.
      resend: () =>
        sendCode(phone).then(
          () => {
            bind = createBinding(phone); // the new code is to be proven itself
            return true;
          },
          (failure) => {
            tellFailure(failure);
            return false;
          },
        ),
    });
  });
  // The characters around the number isolate it as left-to-right, so that the plus and the digits
  // keep their order within right-to-left text. `whitespace-pre-line` makes the `\n` before it a
  // visible line break.
  return (
    <div class="px-8 pb-6">
      <p class="whitespace-pre-line text-center text-ink-quiet text-sm">
        {lookupMessage('login_code_info', { sendPhone: `\n\u2066${phone}\u2069` })}
      </p>
      <CodeEntryView entry={entry} />
    </div>
  );
}

async function sendCode(phone: string, text?: string) {
  await runWithLoading(() => unaryCall(Security.method.requestVerificationCode, { scopes, receiver: receiverOf(phone) }), text);
}

/** A code is good only once: when just the answer after it got lost, the next try goes on with what it has proven. */
function createBinding(phone: string) {
  const receiver = receiverOf(phone);
  let validatedToken = '';
  return async (code: string) => {
    // For example, the code is accepted and gives token T, but the bind call fails. The next try
    // finds T, skips the verification without looking at the code it was given, and sends T again.
    if (!validatedToken) {
      const { token } = await unaryCall(Security.method.verifyVerificationCode, { scopes, receiver, code }, { once: true });
      validatedToken = token?.rawToken ?? '';
    }
    await unaryCall(Security.method.bindMobilePhone, { scopes, receiver, validatedToken }, { once: true });
  };
}

function tellFailure(failure: unknown): string {
  // Only a `ServiceError` has a text for the person. Anything else is thrown again, so callers
  // must not count on getting a string back.
  if (!(failure instanceof ServiceError)) throw failure;
  const text = requestErrorText(failure);
  showToast(text);
  return text;
}

const rewards = [
  ['assets/entertainment/binding_award_coin.webp', 'binding_phone_tips_finish_num'],
  ['assets/entertainment/binding_award_decration.webp', 'binding_phone_tips_finish_decoration'],
] as const;

function Reward({ onDone }: { onDone: () => void }) {
  return (
    <div class="flex flex-col items-center gap-2 px-4 pb-4 text-center">
      <div class="mb-2 flex gap-3">
        {rewards.map(([picture, label]) => (
          <div key={label} class="rounded-card-small bg-fill p-4">
            <Picture name={picture} class="size-18" />
            <p class="font-semibold text-gold text-sm">{lookupMessage(label)}</p>
          </div>
        ))}
      </div>
      <h2 class="font-semibold text-base">{lookupMessage('binding_phone_tips_finish_title')}</h2>
      <p class="pb-2 text-ink-quiet text-sm">{lookupMessage('binding_phone_tips_finish_content')}</p>
      <CapsuleButton wide onPress={onDone}>
        {lookupMessage('confirm')}
      </CapsuleButton>
    </div>
  );
}
