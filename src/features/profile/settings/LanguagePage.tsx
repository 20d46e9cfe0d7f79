import type { PageProps } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { currentLanguage, type LanguageCode, languages, lookupMessage, setLanguage } from '#l10n';
import { Profile } from '#proto/profile/profile_pb';
import { showToast } from '#ui/overlay';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { Picture } from '#ui/pictures/Picture';

async function choose(code: LanguageCode) {
  try {
    await setLanguage(code);
  } catch {
    return showToast(lookupMessage('tips_network_error'));
  }
  // What the service tells by itself comes in it, too; else from the next start on.
  await unaryCall(Profile.method.updateProfile, { firstLanguage: code }, { silent: true }).catch(() => {});
}

/** Every language under its own name, so that whoever lost their way finds back. */
export default function LanguagePage(_: PageProps<'mySettingLanguage'>) {
  return (
    <div class="flex size-full flex-col">
      <ThemedTopBar title={lookupMessage('my_language')} />
      <div role="radiogroup" aria-label={lookupMessage('my_language')} class="min-h-0 flex-1 overflow-y-auto px-4">
        {Object.entries(languages).map(([code, name]) => {
          const chosen = code === currentLanguage.value;
          return (
            // biome-ignore lint/a11y/useSemanticElements: a native radio can't hold the row's look
            <button
              key={code}
              type="button"
              role="radio"
              aria-checked={chosen}
              lang={code}
              class="pressable flex min-h-12 w-full items-center justify-between gap-3 text-start text-sm"
              onClick={() => void choose(code as LanguageCode)}
            >
              {name}
              <Picture name={chosen ? 'assets/my/ico_list_selected.webp' : 'assets/my/ico_list_uncheck.webp'} class="size-4 shrink-0" />
            </button>
          );
        })}
      </div>
    </div>
  );
}
