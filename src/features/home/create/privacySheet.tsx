/*
 * Asks who may come into the new room and writes the answer into the form. Public and friend are
 * set at once on a tap, while the sheet stays open with the mark on the new choice. Password
 * closes the sheet with true, and choosePrivacy then asks for the password itself.
 */
import type { OpenPage } from '#core/pages';
import { askRoomPassword } from '#features/room';
import { lookupMessage } from '#l10n';
import { SectionList, SettingRow } from '#ui/lists/rows';
import { showSheet, showToast } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { type Privacy, privacies, type RoomForm } from './form';

export const privacyTexts = {
  public: 'home_create_tab_public',
  friend: 'home_create_tab_friend',
  password: 'home_create_tab_password',
} as const;

/** Who may come into the new room. */
export async function choosePrivacy(form: RoomForm): Promise<void> {
  const wantsPassword = await showSheet<boolean>((sheet) => <PrivacySheet form={form} sheet={sheet} />, {
    name: 'actionSheet_privacy',
    title: lookupMessage('home_create_privacy'),
  });
  // Also ends here after the confirm button, which closes without a value: the form already has
  // what was tapped.
  if (!wantsPassword) return;
  const password = await askRoomPassword();
  if (!password) return;
  showToast(lookupMessage('channel_has_locked_toast', { gameName: password }));
  // Both are set only once there is a password. Whoever gives none keeps the privacy they had
  // before.
  form.password.value = password;
  form.privacy.value = 'password';
}

function PrivacySheet({ form, sheet }: { form: RoomForm; sheet: OpenPage<boolean> }) {
  function choose(privacy: Privacy) {
    if (privacy === 'password') sheet.close(true);
    else form.privacy.value = privacy;
  }
  return (
    <>
      <SectionList>
        {privacies.map((privacy) => (
          <SettingRow
            key={privacy}
            title={lookupMessage(privacyTexts[privacy])}
            value={privacy === form.privacy.value ? <Picture name="assets/my/ic_choose_on.webp" class="size-5" /> : undefined}
            arrow={false}
            onTap={() => choose(privacy)}
          />
        ))}
      </SectionList>
      <div class="px-6 pt-4 pb-6">
        <CapsuleButton look="dark" wide onPress={() => sheet.close()}>
          {lookupMessage('confirm')}
        </CapsuleButton>
      </div>
    </>
  );
}
