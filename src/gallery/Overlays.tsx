/*
 * Opens overlays from a row of buttons and prints what their promises bring, so that the results
 * of closing, confirming and picking can be seen. A press calls the opener, tell waits for its
 * result, and the answer signal carries it to the output below. The notice doesn't go through tell
 * and leaves the answer as it was.
 */
import { signal } from '@preact/signals';
import { SettingRow } from '#ui/lists/rows';
import { pickMedia } from '#ui/media/pickMedia';
import { showActionSheet, showSheet, showToast, showTwoButtonDialog } from '#ui/overlay';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { showValueEditSheet } from '#ui/write/ValueEditSheet';
import { fail, Specimen } from './Specimen';

const answer = signal('');

/** Opens an overlay, and shows what came back. */
async function tell(result: Promise<unknown>) {
  // If the promise rejects, tell ends here and the former answer stays.
  const value = await result;
  // Three picked files read "3 files"; anything else is spelled out, so a result of undefined
  // shows as that very word.
  answer.value = Array.isArray(value) ? `${value.length} files` : String(value);
}

/**
 * Holds functions rather than promises, so that nothing opens before its button is pressed. The
 * keys serve as the labels, and the buttons keep this order.
 */
const overlays: Record<string, () => Promise<unknown>> = {
  Question: () =>
    showTwoButtonDialog({ title: 'Leave the room?', message: 'Your seat goes to the next one who waits.', confirmLabel: 'Leave' }),
  'Question that fails': () => showTwoButtonDialog({ message: 'Delete this group?', danger: true, onConfirm: fail }),
  Actions: () => showActionSheet([{ label: 'Share' }, { label: 'Report', danger: true }], { label: 'more' }),
  Sheet: () => showSheet((sheet) => <SettingRow title="Close" onTap={() => sheet.close()} />, { title: 'A sheet' }),
  'Dark sheet': () =>
    showSheet((sheet) => <SettingRow title="Close" onTap={() => sheet.close()} />, { title: 'Over a room', inRoom: true }),
  'Edit a text': () => showValueEditSheet({ title: 'About you', kind: 'text', value: 'I sing.', lines: 3, maxLength: 50 }),
  'Edit a day': () => showValueEditSheet({ title: 'Birthday', kind: 'date', value: '2001-05-23' }),
  'Pick three pictures': () => pickMedia({ max: 3 }),
  'Pick pictures or a video': () => pickMedia({ max: 9, videos: true }),
};

export function Overlays() {
  return (
    <>
      <Specimen name="What lies over a page">
        {Object.entries(overlays).map(([name, open]) => (
          <CapsuleButton key={name} size="medium" look="quiet" onPress={() => void tell(open())}>
            {name}
          </CapsuleButton>
        ))}
        <CapsuleButton size="medium" look="quiet" onPress={() => showToast('Saved')}>
          Notice
        </CapsuleButton>
      </Specimen>
      <Specimen name="Answer">
        <output class="text-sm">{answer}</output>
      </Specimen>
    </>
  );
}
