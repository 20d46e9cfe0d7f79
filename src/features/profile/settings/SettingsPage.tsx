/*
 * Lists the general settings and leads to their pages, with signing out at the end. On opening it
 * looks quietly for a newer version; the result arrives through the `isUpdateNew` signal, which
 * puts a dot on the update row, while a tap on that row asks the service anew.
 */
import { useEffect } from 'preact/hooks';
import { openPage, type PageProps } from '#core/pages';
import { appVersion } from '#core/version';
import { bindPhone, logout, myUserInfo } from '#features/account';
import { isAnythingUnsent } from '#features/chat/sending/sending';
import { currentLanguage, languages, lookupMessage } from '#l10n';
import { SectionList, SettingRow } from '#ui/lists/rows';
import { showTwoButtonDialog } from '#ui/overlay';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CacheRow } from './CacheRow';
import { isUpdateNew, lookForUpdate, offerUpdate } from './updates';

async function signOut() {
  // Unsent messages add a warning to the question; otherwise `message` is false.
  const message = isAnythingUnsent() && lookupMessage('logout_unsent_content');
  // The session ends only after a yes; any falsy answer from the dialog leaves everything as it
  // was.
  if (await showTwoButtonDialog({ title: lookupMessage('logout_confirm_content'), message, danger: true })) await logout();
}

export default function SettingsPage(_: PageProps<'mySetting'>) {
  // Without a number, tapping the row starts binding one; with a number the row can't be tapped. A
  // leading plus is taken off before one is put in front, so `+62800` and `62800` both read
  // `+62800`, kept left to right in every language.
  const phone = myUserInfo.value?.phone;
  // Needs no catch, as `lookForUpdate` logs its own failures. It also notes the version as seen,
  // so the dot doesn't come back for the same version at the next opening.
  useEffect(() => void lookForUpdate(), []);
  return (
    <div class="flex size-full flex-col">
      <ThemedTopBar title={lookupMessage('my_setting')} />
      <div class="flex min-h-0 flex-1 flex-col gap-2 overflow-y-auto bg-fill pb-[max(24px,env(safe-area-inset-bottom))]">
        <SectionList>
          <SettingRow
            title={lookupMessage('login_phone_title')}
            value={phone && <span dir="ltr">+{phone.replace('+', '')}</span>}
            onTap={phone ? undefined : () => void bindPhone()}
          />
        </SectionList>
        <SectionList>
          <SettingRow
            title={lookupMessage('my_language')}
            value={languages[currentLanguage.value]}
            onTap={() => void openPage('mySettingLanguage')}
          />
          <SettingRow title={lookupMessage('my_notification_setting_title')} onTap={() => void openPage('mySettingNotification')} />
          <SettingRow title={lookupMessage('am_fix_translation_215')} onTap={() => void openPage('myVideo1v1Setting')} />
        </SectionList>
        <SectionList>
          <SettingRow title={lookupMessage('my_about')} onTap={() => void openPage('mySettingAbout')} />
          <CacheRow />
          <SettingRow
            title={lookupMessage('my_check_update')}
            value={<span dir="ltr">{appVersion}</span>}
            dot={isUpdateNew.value}
            onTap={offerUpdate}
          />
          <SettingRow title={lookupMessage('cancellation_cell_title')} onTap={() => void openPage('mySettingCancellation')} />
        </SectionList>
        <CapsuleButton look="outline" class="mx-4 mt-4 border-danger/30! bg-surface text-danger!" onPress={signOut}>
          {lookupMessage('my_logout')}
        </CapsuleButton>
      </div>
    </div>
  );
}
