import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { runDownload } from '#core/files/download';
import { fileAddress } from '#core/files/files';
import { logWarn } from '#core/log';
import { isSlowDevice } from '#core/performance';
import { createScope } from '#core/scope';
import { roomConfiguration } from '#features/room/ground/roomConfiguration';
import { wantsStillness } from '#ui/motion';

/** It stays on the device. One that doesn't arrive is tried once more. */
async function fetchFilm(): Promise<string | undefined> {
  const address = (await roomConfiguration())?.ktvBgVideoUrlV2;
  if (!address) return undefined;
  return (await runDownload(address)) ?? runDownload(address);
}

/** A film that moves behind the words of a song, on devices with the power for it. */
export function StageLights() {
  const address = useSignal<string | undefined>(undefined);
  useEffect(() => {
    if (isSlowDevice || wantsStillness()) return undefined;
    const scope = createScope('stage lights');
    fetchFilm()
      .then(async (path) => {
        address.value = path && (await fileAddress(path, scope));
      })
      .catch((error) => logWarn('karaoke', 'the stage stays without lights', error));
    return scope.end;
  }, []);
  if (!address.value) return null;
  return (
    <video
      src={address.value}
      inert
      autoplay
      loop
      muted
      playsInline
      class="absolute inset-0 -z-1 size-full animate-appear-late object-cover opacity-60 [mask-image:linear-gradient(transparent,black_30%,black_70%,transparent)]"
    />
  );
}
