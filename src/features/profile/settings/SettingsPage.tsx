import { openPage, type PageProps } from '#core/pages';
import { logout, myUserInfo } from '#features/account';
import { currentLanguage, languages, lookupMessage } from '#l10n';
import { CapsuleButton } from '#ui/CapsuleButton';
import { showTwoButtonDialog } from '#ui/overlay';
import { SectionList, SettingRow } from '#ui/rows';
import { ThemedTopBar } from '#ui/ThemedTopBar';

async function signOut() {
  if (await showTwoButtonDialog({ title: lookupMessage('logout_confirm_content'), danger: true })) logout();
}

export default function SettingsPage(_: PageProps<'mySetting'>) {
  const phone = myUserInfo.value?.phone;
  return (
    <div class="flex size-full flex-col">
      <ThemedTopBar title={lookupMessage('my_setting')} />
      <div class="flex min-h-0 flex-1 flex-col gap-2 overflow-y-auto bg-fill pb-[max(24px,env(safe-area-inset-bottom))]">
        <SectionList>
          {phone && <SettingRow title={lookupMessage('login_phone_title')} value={<span dir="ltr">{phone}</span>} />}
          <SettingRow
            title={lookupMessage('my_language')}
            value={languages[currentLanguage.value]}
            onTap={() => void openPage('mySettingLanguage')}
          />
        </SectionList>
        <CapsuleButton look="danger" class="mx-4 mt-4" onPress={signOut}>
          {lookupMessage('my_logout')}
        </CapsuleButton>
      </div>
    </div>
  );
}
