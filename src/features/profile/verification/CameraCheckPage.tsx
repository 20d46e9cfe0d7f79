/*
 * Runs an unattended photo check with the front camera and hands the resulting address back to
 * whoever opened the page. Once permission is given the camera is switched on, and its track, when
 * it appears, starts a round: takePhotos counts through the photos, sendProof uploads them, and
 * the page closes with the result. The round hangs on the track and on hasFailed, so a failure
 * from the camera, the upload or the service ends it, and retry begins a new one from zero.
 */
import { useSignal } from '@preact/signals';
import { useEffect, useState } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { ServiceError } from '#core/rpc';
import { VideoView } from '#features/calls/VideoView';
import { lookupMessage } from '#l10n';
import { openCamera } from '#platform/camera/camera';
import { photographFilm } from '#platform/screenPicture';
import { runWithLoading, showLocalizedToast, showRequestError } from '#ui/overlay';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { requestPermission } from '#ui/permissions';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { PHOTOS, sendProof, takePhotos } from './realPerson';

/** Shows that a real person holds the account: the front camera takes some photos by itself. Closes with the address of the last one. */
export default function CameraCheckPage({ page, scope }: PageProps<'cameraCheck'>) {
  const taken = useSignal(0);
  const hasFailed = useSignal(false);
  const fail = (has: boolean) => {
    hasFailed.value = has;
  };
  // The initialiser function makes useState open the camera once, on the first render; a bare call
  // would open another on each render.
  const [camera] = useState(() => openCamera({ softness: () => 0, onTrouble: () => fail(true) }));
  useEffect(() => {
    void requestPermission('camera').then((isAllowed) => {
      if (!isAllowed) return page.closeWhenOnTop();
      camera.isOn.value = true;
    });
    return camera.close;
  }, []);

  /** Who has allowed the camera meanwhile, or closed what else used it, gets it now. */
  function retry() {
    camera.isOn.value = false;
    camera.isOn.value = true;
    fail(false);
  }

  const track = camera.track.value;
  useEffect(() => {
    // Because hasFailed is a dependency, setting it ends the running round through the cleanup,
    // and clearing it in retry starts a fresh one even if the track has stayed the same.
    if (!track || hasFailed.value) return undefined;
    const round = scope.child('photos');
    const photograph = () => photographFilm(new MediaStream([track]));
    taken.value = 0;
    const onTick = (count: number) => {
      taken.value = count;
    };
    takePhotos({ photograph, onTick, signal: round.signal })
      .then(async (photos) => {
        // A cancelled takePhotos resolves with an empty list instead of rejecting, so without this
        // check an ended round would go on to sendProof with nothing to send.
        if (!round.ended) page.closeWhenOnTop(await runWithLoading(() => sendProof(photos)));
      })
      .catch((error) => {
        if (round.ended) return;
        if (error instanceof ServiceError) showRequestError(error);
        else showLocalizedToast('camera_check_upload_fail_toast');
        fail(true);
      });
    return round.end;
  }, [track, hasFailed.value]);

  // The ring follows the ticks, which also come for a photo that failed: after 2 of 5 it is filled
  // to 40%.
  const done = `${(taken.value / PHOTOS) * 100}%`;
  const ring = hasFailed.value ? 'var(--color-danger)' : `conic-gradient(var(--color-accent) ${done}, var(--color-fill) ${done})`;
  return (
    <div class="flex size-full flex-col bg-surface">
      <ThemedTopBar />
      <div class="flex flex-1 flex-col items-center gap-6 px-12 pt-11 text-center">
        <h1 class="font-bold text-xl">{lookupMessage('camera_check_desc')}</h1>
        <div
          role="progressbar"
          aria-valuemin={0}
          aria-valuemax={PHOTOS}
          aria-valuenow={taken.value}
          aria-label={lookupMessage('camera_check_desc')}
          class="grid size-50 place-items-center rounded-full"
          style={{ background: ring }}
        >
          <span class="size-48 overflow-hidden rounded-full bg-fill">
            {track && <VideoView track={track} mirrored class="size-full" />}
          </span>
        </div>
        {hasFailed.value && (
          <>
            <p role="alert" class="text-danger text-sm">
              {lookupMessage('camera_check_auth_failed_desc')}
            </p>
            <CapsuleButton look="dark" wide onPress={retry}>
              {lookupMessage('camera_check_retry_btn_text')}
            </CapsuleButton>
          </>
        )}
      </div>
    </div>
  );
}
