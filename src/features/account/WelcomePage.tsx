/*
 * Draws a brand header above two buttons, one opening the phone login page and the other the email
 * login page. It keeps no state, and the result of `openPage` is dropped with `void`, so nothing
 * here waits for what those pages come to.
 */
import { openPage } from '#core/pages';
import { lookupMessage } from '#l10n';
import { CapsuleButton } from '#ui/CapsuleButton';
import { LoadingMark } from '#ui/LoadingMark';

/** The first page of somebody who is not signed in. */
export default function WelcomePage() {
  // The header takes the spare height through `flex-1`, which keeps the buttons at the bottom,
  // 40px above the safe area.
  return (
    <div class="flex size-full flex-col overflow-y-auto bg-linear-to-b from-accent-bright/40 to-55% to-surface">
      <header class="flex flex-1 flex-col items-center justify-center gap-1 p-8">
        <span class="mb-3 grid size-25 place-items-center rounded-4xl bg-linear-to-br from-accent-bright to-accent text-on-accent shadow-float">
          <LoadingMark size={56} />
        </span>
        <h1 class="font-bold text-2xl">Vemo</h1>
        <p class="text-ink-quiet text-sm">{lookupMessage('login_with')}</p>
      </header>
      <div class="flex flex-col gap-3 px-9 pb-[calc(env(safe-area-inset-bottom)+40px)]">
        <CapsuleButton look="dark" wide onPress={() => void openPage('login/phone')}>
          {lookupMessage('welcome_with_phone')}
        </CapsuleButton>
        <CapsuleButton look="quiet" wide onPress={() => void openPage('login/email')}>
          {lookupMessage('welcome_with_email')}
        </CapsuleButton>
      </div>
    </div>
  );
}
