import { lookupMessage } from '#l10n';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { isVideo } from './mediaPicker';
import { openPictureViewer } from './openPictureViewer';
import { openVideoViewer } from './openVideoViewer';

interface Offers {
  /** Lets the files be taken away there. */
  onRemove?: (file: File) => void;
  /** Lets the file that is shown be chosen there. */
  onConfirm?: (file: File) => void;
}

/** Shows a file of this device on the whole screen: a film, or a picture among those beside it. */
export async function viewFile(file: File, files: readonly File[], { onRemove, onConfirm }: Offers = {}): Promise<void> {
  const shown = isVideo(file) ? [file] : files.filter((one) => !isVideo(one));
  const addresses = shown.map((one) => URL.createObjectURL(one));
  const remove = onRemove && ((index: number) => onRemove(shown[index]!));
  const label = lookupMessage('confirm');
  if (isVideo(file)) {
    await openVideoViewer({
      url: addresses[0]!,
      onRemove: remove && (() => remove(0)),
      caption:
        onConfirm &&
        ((page) => (
          <CapsuleButton
            wide
            onPress={() => {
              page.close();
              onConfirm(file);
            }}
          >
            {label}
          </CapsuleButton>
        )),
    });
  } else {
    const button = onConfirm && { label, onPress: (index: number) => onConfirm(shown[index]!) };
    await openPictureViewer(addresses, { start: shown.indexOf(file), onRemove: remove, button });
  }
  for (const address of addresses) URL.revokeObjectURL(address);
}
