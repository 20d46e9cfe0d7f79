/*
 * Asks the service to let the person into a group, and asks them for a reason if the first attempt
 * is refused. The reason comes from a small form in a dialog and goes into a second request.
 * Afterwards the group's information is fetched again, and the caller gets the status.
 */
import { useSignal } from '@preact/signals';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import type { JoinSource } from '#proto/group/applications_pb';
import { JoinStatus } from '#proto/group/enums_pb';
import { Group } from '#proto/group/group_pb';
import { CapsuleButton } from '#ui/CapsuleButton';
import { showAppDialog, showLocalizedToast, showRequestError } from '#ui/overlay';
import { TextField } from '#ui/TextField';
import { fetchGroupInfo } from './groups';

type Source = Partial<Pick<JoinSource, 'inviteSource' | 'inviteId'>>;

/**
 * The one way into a group. A group that checks who comes asks the person for a reason. Gives how it stands now, or
 * nothing when the person has changed their mind or was refused.
 */
export async function joinGroup(groupId: bigint, joinSource: Source = {}): Promise<JoinStatus | undefined> {
  // Both attempts go through here with the same group and source. The first sends an empty reason.
  const ask = (joinReason = '') =>
    unaryCall(Group.method.joinGroupWithValidation, { groupId, joinSource, joinReason, needJoinReason: true });
  try {
    let { joinStatus } = await ask();
    // A refusal of the first attempt is taken as the wish for a reason. Without one, nothing more
    // is sent and the group isn't fetched.
    if (joinStatus === JoinStatus.JOIN_REFUSE) {
      const reason = await askForReason();
      if (!reason) return undefined;
      // The parentheses are needed: a statement that begins with a brace would be read as a block
      // and not as an assignment.
      ({ joinStatus } = await ask(reason));
    }
    await fetchGroupInfo(groupId);
    if (joinStatus === JoinStatus.JOIN_VALIDATION) showLocalizedToast('join_group_status_validation');
    return joinStatus;
  } catch (error) {
    // Failures are shown here and not thrown, so callers need no catch and just have to handle
    // undefined.
    showRequestError(error);
    return undefined;
  }
}

const askForReason = () => showAppDialog<string>((dialog) => <ReasonForm onSend={dialog.close} />, { name: 'JoinApplicationDialog' });

function ReasonForm({ onSend }: { onSend: (reason: string) => void }) {
  const reason = useSignal('');
  // Blank text keeps the dialog open and shows a toast. The form therefore never sends an empty
  // reason, and joinGroup can take a missing one as a change of mind.
  const send = () => {
    const text = reason.value.trim();
    if (text) onSend(text);
    else showLocalizedToast('group_verify_dialog_toast_application_empty');
  };
  return (
    <div class="mx-10 flex flex-col gap-5 rounded-sheet bg-surface p-6">
      <h2 class="text-center font-bold text-base">{lookupMessage('group_verify_dialog_title_normal')}</h2>
      <TextField
        value={reason}
        label={lookupMessage('group_verify_dialog_title_normal')}
        hint={lookupMessage('group_verify_dialog_input_hint')}
        lines={4}
        maxLength={200}
      />
      <CapsuleButton look="dark" wide onPress={send}>
        {lookupMessage('group_verify_dialog_button_apply')}
      </CapsuleButton>
    </div>
  );
}
