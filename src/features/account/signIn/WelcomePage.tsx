import { openPage } from '#core/pages';
import { lookupMessage } from '#l10n';
import { CapsuleButton } from '#ui/CapsuleButton';
import { Picture } from '#ui/pictures/Picture';

/** The first page of somebody who is not signed in. */
export default function WelcomePage() {
  return (
    <div class="flex size-full flex-col overflow-y-auto">
      <Picture name="assets/login/login_top_bg.webp" class="absolute inset-x-0 top-0 h-auto w-full" />
      <header class="relative flex flex-1 flex-col items-center gap-2 px-8 pt-[calc(env(safe-area-inset-top)+73.5px)] pb-8">
        <Picture name="assets/login/login_bg_logo.webp" class="size-25" />
        <h1 class="font-bold text-2xl">Vemo</h1>
        <p class="text-sm">{lookupMessage('login_with')}</p>
      </header>
      <div class="relative flex flex-col gap-3 px-9 pb-[calc(env(safe-area-inset-bottom)+40px)]">
        <CapsuleButton
          look="dark"
          wide
          icon={<Picture name="assets/login/login_24_phone.webp" class="shrink-0" />}
          onPress={() => void openPage('login/phone')}
        >
          {lookupMessage('welcome_with_phone')}
        </CapsuleButton>
        <CapsuleButton
          look="quiet"
          wide
          icon={<Picture name="assets/login/login_24_email.webp" class="shrink-0" />}
          onPress={() => void openPage('login/email')}
        >
          {lookupMessage('welcome_with_email')}
        </CapsuleButton>
      </div>
    </div>
  );
}
