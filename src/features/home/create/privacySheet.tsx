import { useSignal } from '@preact/signals';
import type { OpenPage } from '#core/pages';
import { lookupMessage } from '#l10n';
import { CapsuleButton } from '#ui/CapsuleButton';
import { CodeInput } from '#ui/CodeInput';
import { showAppDialog, showSheet, showToast } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { SectionList, SettingRow } from '#ui/rows';
import { type Privacy, privacies, type RoomForm } from './form';

const DIGITS = 4;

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
  if (!wantsPassword) return;
  const password = await askNewPassword();
  if (!password) return;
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

/** Asks for the four digits that will open a room. */
const askNewPassword = () =>
  showAppDialog<string>((dialog) => <NewPassword dialog={dialog} />, { name: 'lock_room', label: lookupMessage('lock_room') });

function NewPassword({ dialog }: { dialog: OpenPage<string> }) {
  const password = useSignal('');
  function take(entered: string) {
    showToast(lookupMessage('channel_has_locked_toast', { gameName: entered }));
    dialog.close(entered);
  }
  return (
    <div class="mx-10 flex flex-col items-center gap-6 rounded-sheet bg-surface px-6 pt-8 pb-10 text-center">
      <h2 class="font-semibold text-base">{lookupMessage('lock_room')}</h2>
      <CodeInput value={password} label={lookupMessage('home_create_tab_password')} length={DIGITS} onComplete={take} />
    </div>
  );
}
