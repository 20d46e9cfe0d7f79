import { useSignal } from '@preact/signals';
import { useState } from 'preact/hooks';
import { lookupMessage } from '#l10n';
import { showSheet } from '#ui/overlay';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { TextField } from '#ui/write/TextField';
import type { GroupModel } from '../group';

const LENGTH = 512;

/** Lets somebody who looks after the group write what all members shall read. */
export const editAnnouncement = (group: GroupModel): Promise<void> =>
  showSheet((sheet) => <Editor group={group} close={() => sheet.close()} />, { title: lookupMessage('chat_group_announcement') });

function Editor({ group, close }: { group: GroupModel; close: () => void }) {
  const [before] = useState(() => group.info.peek()?.announcements[0]?.text ?? '');
  const text = useSignal(before);
  // Somebody else may have written another one meanwhile: who changes nothing leaves it there.
  const save = () => (text.peek() === before ? close() : group.setAnnouncement(text.peek()).then(close));
  return (
    <div class="flex flex-col gap-4 p-4">
      <TextField
        value={text}
        label={lookupMessage('chat_group_announcement')}
        hint={lookupMessage('edit_group_announcement_hint')}
        lines={8}
        maxLength={LENGTH}
        counter
      />
      <CapsuleButton look="dark" wide onPress={save}>
        {lookupMessage('ok')}
      </CapsuleButton>
    </div>
  );
}
