/*
 * Sets and removes a room's password. One function toggles by the present state: a locked room is
 * opened without a question, an open one goes through a possible warning and the password dialog
 * first. The service is always asked before the local password changes, so a refused request
 * leaves the room's state as it was.
 */
import { useSignal } from '@preact/signals';
import { lookupMessage } from '#l10n';
import { showAppDialog, showLocalizedToast, showRequestError, showToast, showTwoButtonDialog } from '#ui/overlay';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CodeInput } from '#ui/write/CodeInput';
import type { Room } from '../room';
import { updateRoom } from './updateRoom';

const DIGITS = 4;

/** Asks for a new password of four digits. Nothing when the person thinks better of it. */
export const askRoomPassword = (): Promise<string | undefined> =>
  showAppDialog<string>((dialog) => <NewPassword onDone={dialog.close} />, { name: 'channel_lock', label: lookupMessage('lock_room') });

/**
 * Hands over the password only through the button, which stays disabled below four characters:
 * "471" can't be confirmed, "4711" can.
 */
function NewPassword({ onDone }: { onDone: (password: string) => void }) {
  const password = useSignal('');
  return (
    <div class="flex w-[calc(100cqw-80px)] flex-col gap-6 rounded-sheet bg-surface px-6 pt-8 pb-10">
      <h2 class="text-center font-semibold text-base">{lookupMessage('lock_room')}</h2>
      <CodeInput value={password} label={lookupMessage('home_create_tab_password')} length={DIGITS} autoFocus />
      <CapsuleButton wide disabled={password.value.length < DIGITS} onPress={() => onDone(password.value)}>
        {lookupMessage('confirm')}
      </CapsuleButton>
    </div>
  );
}

/** Locks the room with a password that the person chooses, or opens it to everybody again. */
export async function toggleRoomLock({ id, info, publishing }: Room): Promise<void> {
  try {
    if (info.isLocked.peek()) {
      // An empty password is how a room is unlocked.
      await updateRoom(id, { password: '' });
      info.password.value = '';
      showLocalizedToast('channel_has_unlocked_toast');
      return;
    }
    const message = lookupMessage('channel_publish_channel_lock_to_cancel_publish');
    // The warning appears only while the room is being published. Declining it ends here, before a
    // password is asked for.
    if (publishing.shownFor.peek() && !(await showTwoButtonDialog({ message }))) return;
    const password = await askRoomPassword();
    // Closing the dialog gives undefined. Going on with it would send a change without a password.
    if (!password) return;
    await updateRoom(id, { password });
    // Written only after the service has accepted the password.
    info.password.value = password;
    showToast(lookupMessage('channel_has_locked_toast', { gameName: password }));
  } catch (error) {
    showRequestError(error);
  }
}
