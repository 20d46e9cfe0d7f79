import { FRAME_METER } from '#core/performance';
import { preferenceStore } from '#core/store/settings';
import { appVersion } from '#core/version';
import { LegalLink } from '#features/account/signIn/LegalLink';
import { lookupMessage } from '#l10n';
import { showToast } from '#ui/overlay';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { Picture } from '#ui/pictures/Picture';

const FAST_MS = 2000;
const TAPS = 7;
let taps = 0;
let tappedAt = 0;

/** Quick taps turn on, or off again, what shows how fast the device draws: also on a phone far from any tool. */
function countTap() {
  taps = Date.now() - tappedAt > FAST_MS ? 1 : taps + 1;
  tappedAt = Date.now();
  if (taps < TAPS) return;
  taps = 0;
  const isOn = !preferenceStore.get(FRAME_METER, false);
  preferenceStore.set(FRAME_METER, isOn);
  showToast(isOn ? 'perf mode opened, kill and restart app.' : 'perf mode closed, kill and restart app.');
}

/** Which app this is, and the rules that everybody here has agreed to. */
export default function AboutPage() {
  return (
    <div class="flex size-full flex-col bg-surface">
      <ThemedTopBar title={lookupMessage('my_about')} />
      <div class="flex min-h-0 flex-1 flex-col items-center gap-4 overflow-y-auto px-8 pt-8 pb-[max(24px,env(safe-area-inset-bottom))] text-center text-xs">
        <Picture name="assets/login/login_bg_logo.webp" class="size-25 shrink-0" />
        <b class="font-bold text-xl">Vemo</b>
        <p>{lookupMessage('my_about_des')}</p>
        <button dir="ltr" type="button" class="cursor-default text-ink-quiet" onClick={countTap}>
          v{appVersion}
        </button>
        <nav class="mt-auto flex flex-col text-link">
          {(['guidelines', 'privacy', 'terms'] as const).map((page) => (
            <LegalLink key={page} page={page} class="min-h-11" />
          ))}
        </nav>
      </div>
    </div>
  );
}
