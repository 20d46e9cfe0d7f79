/*
 * Opens a dialog in which a picture is moved behind a fixed frame, and gives back the framed part
 * as a JPEG. Frame loads cropperjs through show, keeps the cropper in a signal once it is ready,
 * and closes its page with the blob, or with nothing on cancel or failure. Until the signal is
 * set, the keys do nothing and the confirm button is disabled. The cropper and the picture's
 * object address live as long as the dialog and are released with it.
 */
import { useSignal } from '@preact/signals';
import type Cropper from 'cropperjs';
import { useEffect, useRef } from 'preact/hooks';
import { logError } from '#core/log';
import { type OpenPage, openOverlay } from '#core/pages/stack';
import { lookupMessage } from '#l10n';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { showLocalizedToast } from '../overlay/toast';
import { Picture } from '../pictures/Picture';

/**
 * The most that the frame takes on the screen, in CSS pixels; it says nothing about the size of
 * the result.
 */
const FRAME = { width: 290, height: 425 };
const STEP = 10;
/**
 * Keys do what dragging and pinching do. They move the picture and not the frame, so ArrowLeft
 * shifts the picture 10 pixels to the left.
 */
const keys: Readonly<Record<string, (cropper: Cropper) => unknown>> = {
  ArrowLeft: (cropper) => cropper.move(-STEP, 0),
  ArrowRight: (cropper) => cropper.move(STEP, 0),
  ArrowUp: (cropper) => cropper.move(0, -STEP),
  ArrowDown: (cropper) => cropper.move(0, STEP),
  '+': (cropper) => cropper.zoom(0.1),
  '-': (cropper) => cropper.zoom(-0.1),
};

/**
 * Lets the person move and enlarge a picture behind a frame: a square, unless another proportion of width to height is
 * given. Returns what is in the frame as JPEG, with sides of so many pixels at most, and nothing when they leave.
 */
export const framePicture = (picture: Blob, largestSide: number, aspect = 1): Promise<Blob | undefined> =>
  openOverlay<Blob>('image_crop', {
    kind: 'dialog',
    draw: (page) => <Frame page={page as OpenPage<Blob>} picture={picture} largestSide={largestSide} aspect={aspect} />,
  });

interface FrameProps {
  page: OpenPage<Blob>;
  picture: Blob;
  /**
   * Limits the pixels of the result. A smaller cut-out is not enlarged to reach it.
   */
  largestSide: number;
  aspect: number;
}

function Frame({ page, picture, largestSide, aspect }: FrameProps) {
  const image = useRef<HTMLImageElement>(null);
  const cropper = useSignal<Cropper | undefined>(undefined);
  // Runs once, so the picture and aspect of the first drawing count for the whole life of the
  // dialog.
  useEffect(() => {
    const address = URL.createObjectURL(picture);
    show(image.current!, address, aspect)
      .then((shown) => {
        // The person may leave while the picture still loads. The cleanup below has then run
        // without finding a cropper, so this late one has to be destroyed here.
        if (page.scope.ended) shown.destroy();
        else cropper.value = shown;
      })
      .catch((error) => {
        // Reached when cropperjs can't be loaded as well as when the browser can't decode the
        // picture.
        logError('image_crop', 'this picture can not be shown', error);
        showLocalizedToast('asset_picker_unSupportedAssetType');
        page.close();
      });
    const press = ({ key }: KeyboardEvent) => cropper.value && keys[key]?.(cropper.value);
    addEventListener('keydown', press);
    return () => {
      removeEventListener('keydown', press);
      cropper.value?.destroy();
      URL.revokeObjectURL(address);
    };
  }, []);

  async function confirm() {
    // Cuts from the picture's own pixels and not from what the screen shows. With a largestSide of
    // 1200, a cut-out of 3000 by 3000 becomes 1200 by 1200, and one of 800 by 800 stays as it is.
    const canvas = cropper.value?.getCroppedCanvas({
      maxWidth: largestSide,
      maxHeight: largestSide,
      fillColor: 'white', // JPEG knows no transparency and would make it black
      imageSmoothingQuality: 'high',
    });
    const framed = canvas && (await new Promise<Blob | null>((done) => canvas.toBlob(done, 'image/jpeg', 0.85)));
    // Either there is no cropper yet or the browser could not encode the canvas, for which toBlob
    // gives null. The dialog stays open, as close isn't reached.
    if (!framed) throw new Error('the picture could not be drawn');
    page.close(framed);
  }

  // The img stays invisible because cropperjs draws copies of its own. It must still be in the
  // page, since the cropper is placed beside it and takes its size from the parent.
  return (
    <div class="relative size-full bg-black [&_.cropper-view-box]:outline-white/80!">
      <img ref={image} alt="" class="invisible block max-w-full" />
      <div class="absolute start-3 top-[max(36px,env(safe-area-inset-top))] text-white">
        <CompactIconButton label={lookupMessage('cancel')} onPress={() => page.close()}>
          <Picture name="assets/common/ic_general_close.webp" class="size-6" />
        </CompactIconButton>
      </div>
      <div class="absolute end-4 bottom-[max(36px,env(safe-area-inset-bottom))]">
        <CapsuleButton size="medium" disabled={!cropper.value} onPress={confirm}>
          {lookupMessage('confirm')}
        </CapsuleButton>
      </div>
    </div>
  );
}

/**
 * The picture fills the frame at first and can't become smaller than it. cropperjs 1 sees to that by itself (`viewMode`); 2 leaves
 * it to whoever uses it, and brings nothing else that is needed here.
 */
async function show(image: HTMLImageElement, address: string, aspect: number): Promise<Cropper> {
  // Loaded only when a picture is to be framed. The styles are awaited too, so that the cropper
  // isn't built without them.
  const [{ default: Cropper }] = await Promise.all([import('cropperjs'), import('cropperjs/dist/cropper.css')]);
  image.src = address;
  // Rejects for a file that is no readable picture, which leads to the toast in Frame.
  await image.decode();
  // The constructor returns before the cropper can be used, so the promise waits for its ready
  // callback.
  return new Promise((ready) => {
    const cropper = new Cropper(image, {
      viewMode: 1,
      aspectRatio: aspect,
      dragMode: 'move',
      cropBoxMovable: false,
      cropBoxResizable: false,
      toggleDragModeOnDblclick: false,
      checkOrientation: false, // browsers turn pictures the right way round by themselves
      center: false,
      guides: false,
      background: false,
      ready() {
        const { width, height } = cropper.getContainerData();
        const { naturalWidth, naturalHeight } = cropper.getCanvasData();
        // The largest width that respects FRAME, the container and the aspect. In a container of
        // 390 by 844, aspect 1 gives 290 by 290, and aspect 0.5 gives 212.5 by 425, where the
        // height is the limit.
        const frameWidth = Math.min(FRAME.width, width, Math.min(FRAME.height, height) * aspect);
        const frameHeight = frameWidth / aspect;
        // The larger ratio makes the picture cover the frame on both sides. For 4000 by 3000
        // behind 290 by 290 it is 290 / 3000, so about 387 by 290 is shown.
        const scale = Math.max(frameWidth / naturalWidth, frameHeight / naturalHeight);
        const [shownWidth, shownHeight] = [naturalWidth * scale, naturalHeight * scale];
        // Goes before the frame, because viewMode 1 keeps the frame within the picture as it lies
        // at that moment. The height follows from the width.
        cropper.setCanvasData({ left: (width - shownWidth) / 2, top: (height - shownHeight) / 2, width: shownWidth });
        cropper.setCropBoxData({
          left: (width - frameWidth) / 2,
          top: (height - frameHeight) / 2,
          width: frameWidth,
          height: frameHeight,
        });
        // This is the promise's resolve function: a method's own name isn't in scope in its body.
        // Called last, so that nobody gets the cropper before it is laid out.
        ready(cropper);
      },
    });
  });
}
