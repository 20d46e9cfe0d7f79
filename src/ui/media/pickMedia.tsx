import { useSignal } from '@preact/signals';
import { lookupMessage } from '#l10n';
import { askForFiles } from '#platform/askForFiles';
import { showSheet, showToast } from '#ui/overlay';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { MediaPickerGrid } from './MediaPickerGrid';
import { acceptedTypes, createMediaPicker, type MediaPicker, type MediaRules, refusalText } from './mediaPicker';

/**
 * Lets the person choose pictures, or a video, with the phone's own picker. When more came back than is allowed, they
 * choose among them. Nothing comes back when they leave. Call it straight from a tap: browsers refuse it later.
 */
export async function pickMedia(rules: MediaRules): Promise<readonly File[] | undefined> {
  if (rules.max < 1) throw new RangeError('pickMedia needs room for one file at least');
  const files = await askForFiles({
    accept: acceptedTypes(rules),
    multiple: rules.max - (rules.beside?.length ?? 0) > 1,
    // Without a camera wanted it must not even be empty.
    ...(rules.camera && { capture: rules.camera === 'front' ? 'user' : 'environment' }),
  });
  if (!files.length) return undefined;

  const picker = createMediaPicker(rules);
  const refused = picker.add(files);
  if (!refused) return picker.chosen.value;
  const reason = refusalText(refused, rules);
  if (files.length === 1) {
    showToast(reason);
    return undefined;
  }
  return showSheet<readonly File[]>((sheet) => <ChooseAmong picker={picker} reason={reason} onDone={sheet.close} />, {
    name: 'media_picker',
    title: lookupMessage('my_photo'),
  });
}

interface ChooseAmongProps {
  picker: MediaPicker;
  /** Why not all could be taken */
  reason: string;
  onDone: (files: readonly File[]) => void;
}

function ChooseAmong({ picker, reason, onDone }: ChooseAmongProps) {
  const refusal = useSignal(reason);
  const chosen = picker.chosen.value;
  return (
    <>
      <MediaPickerGrid
        picker={picker}
        onConfirm={() => onDone(picker.chosen.value)}
        onRefusal={(next) => {
          refusal.value = next;
        }}
      />
      <div class="sticky bottom-0 flex items-center justify-between gap-4 bg-surface p-4">
        <p role="status" class="text-danger text-xs">
          {refusal}
        </p>
        <CapsuleButton look="dark" size="medium" disabled={!chosen.length} onPress={() => onDone(chosen)}>
          {lookupMessage('confirm')}
        </CapsuleButton>
      </div>
    </>
  );
}
