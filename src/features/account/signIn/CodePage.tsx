/*
 * Serves two routes with one page: the name of the route decides whether phone or mailbox is
 * meant, and with it the receiver, the texts and the calls for submitting and resending.
 */
import { useEffect, useState } from 'preact/hooks';
import { openPage, type PageProps } from '#core/pages';
import { lookupMessage } from '#l10n';
import { CodeEntryView } from './CodeEntryView';
import { createCodeEntry } from './codeEntry';
import { loginSession } from './loginSession';
import { SignInFrame } from './SignInFrame';
import { CodePurpose, resendCode, submitCode } from './signIn';

/** Takes the code that was sent to the phone, or to the mailbox. */
export default function CodePage({ parameters, scope, page }: PageProps<'login/phone/code' | 'login/phone/emailCode'>) {
  const byEmail = page.name === 'login/phone/emailCode';
  const purpose = parameters.type ?? CodePurpose.signIn;
  const receiver = (byEmail ? loginSession.email : loginSession.phone).peek();
  // A time that was never set becomes 0 or NaN here, and either makes isExpected false.
  const sentAt = Number(loginSession.codeSentAt.peek());
  // Whoever comes by the address alone was sent nothing.
  const isExpected = Boolean(receiver && sentAt);
  useEffect(() => {
    // Replaces this page in the history, so that going back does not lead to it again.
    if (!isExpected) void openPage(byEmail ? 'login/email' : 'login/phone', {}, { replace: true });
  }, []);
  // The initializer runs once, so later renders keep the same entry with its digits and countdown.
  // It stands before the early return because hooks must run in the same order each time.
  const [entry] = useState(() =>
    createCodeEntry({
      scope,
      sentAt,
      submit: (code) => submitCode(byEmail, purpose, code),
      resend: () => resendCode(byEmail, purpose),
    }),
  );
  if (!isExpected) return null;
  // The line break is kept by SignInFrame. The two marks around the phone number isolate it as
  // left-to-right, so its digits and plus sign keep their order in right-to-left languages.
  const info = byEmail
    ? lookupMessage('login_code_email_info', { email_address: `\n${loginSession.email}` })
    : lookupMessage('login_code_info', { sendPhone: `\n\u2066${loginSession.phone}\u2069` });
  return (
    <SignInFrame title={lookupMessage('login_code_title')} info={info}>
      <CodeEntryView entry={entry} />
    </SignInFrame>
  );
}
