import { appVersion } from '#core/version';
import { LegalLink } from '#features/account/signIn/LegalLink';
import { lookupMessage } from '#l10n';
import { Picture } from '#ui/pictures/Picture';
import { ThemedTopBar } from '#ui/ThemedTopBar';

/** Which app this is, and the rules that everybody here has agreed to. */
export default function AboutPage() {
  return (
    <div class="flex size-full flex-col bg-surface">
      <ThemedTopBar title={lookupMessage('my_about')} />
      <div class="flex min-h-0 flex-1 flex-col items-center gap-4 overflow-y-auto px-8 pt-8 pb-[max(24px,env(safe-area-inset-bottom))] text-center text-xs">
        <Picture name="assets/login/login_bg_logo.webp" class="size-25 shrink-0" />
        <b class="font-bold text-xl">Vemo</b>
        <p>{lookupMessage('my_about_des')}</p>
        <p dir="ltr" class="text-ink-quiet">
          {appVersion}
        </p>
        <nav class="mt-auto flex flex-col text-link">
          {(['guidelines', 'privacy', 'terms'] as const).map((page) => (
            <LegalLink key={page} page={page} class="min-h-11" />
          ))}
        </nav>
      </div>
    </div>
  );
}
