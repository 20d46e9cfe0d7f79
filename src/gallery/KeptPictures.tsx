/*
 * Sets one network picture beside two avatars of uid 0, with a button that empties the kept
 * downloads and then has the network picture fetched anew.
 */
import { useSignal } from '@preact/signals';
import { clearDownloads } from '#core/files/download';
import { lookupMessage } from '#l10n';
import { showToast } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { Specimen } from './Specimen';

/** Pictures as the device keeps them, and how to see them come anew. */
export function KeptPictures() {
  // Goes into both key and address: after one press, key 1 mounts a new view and ?round=1 gives it
  // an address not asked for before.
  const round = useSignal(0);
  async function clear() {
    try {
      await clearDownloads();
      showToast('clear succeed');
    } catch {
      showToast('clear failed');
    }
    // Reached after a failure too, since the catch ends in a toast.
    round.value++;
  }
  return (
    <>
      <Specimen name={lookupMessage('avatar_custom_img_title')}>
        <NetworkImageView key={round.value} address={`/pictures/rose.svg?round=${round.value}`} class="size-20" />
        <AvatarImage uid={0n} size={48} />
        <AvatarImage uid={0n} size={48} class="rounded-card" />
      </Specimen>
      <CapsuleButton onPress={clear}>{lookupMessage('avatar_clear_all_cache_button')}</CapsuleButton>
    </>
  );
}
