/*
 * Opens a camera for as long as this view is mounted and shows its picture mirrored, with the
 * beauty panel on top. The camera starts once permission is given, and then the panel opens by
 * itself; the button opens it again. A refusal or trouble with the camera closes the view.
 */
import { useEffect, useState } from 'preact/hooks';
import { lookupMessage } from '#l10n';
import { openCamera } from '#platform/camera/camera';
import { requestPermission } from '#ui/permissions';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { beautyLevel, MOST_BEAUTY } from './beauty';
import { openBeautyPanel } from './openBeautyPanel';
import { VideoView } from './VideoView';

/** The own picture alone, to see what the beauty filter makes of it. */
export function BeautySetting({ close }: { close: () => void }) {
  // The initializer runs once per mount, so renders share one camera. Softness is a function, so
  // the camera can ask for the level of the moment.
  const [camera] = useState(() => openCamera({ softness: () => beautyLevel.value / MOST_BEAUTY, onTrouble: close }));
  useEffect(() => {
    void requestPermission('camera').then((isAllowed) => {
      if (!isAllowed) return close();
      camera.isOn.value = true;
      return openBeautyPanel();
    });
    // Releases the camera on unmount, whichever way the view was left.
    return camera.close;
  }, []);
  const picture = camera.track.value;
  return (
    <div class="in-room relative size-full bg-[#1B1528] text-white">
      {picture && <VideoView track={picture} mirrored class="absolute inset-0 size-full" />}
      <div class="relative flex justify-between px-4 pt-[calc(env(safe-area-inset-top)+12px)]">
        <CompactIconButton label={lookupMessage('am_fix_translation_286')} class="size-10" onPress={close}>
          <Picture name="assets/channel/ico_nav_back_white.webp" class="size-6" />
        </CompactIconButton>
        <CompactIconButton label={lookupMessage('am_fix_translation_315')} onPress={() => void openBeautyPanel()}>
          <Picture name="assets/video_1v1/video_1v1_set_beauty_entrance_btn.png" class="size-10" />
        </CompactIconButton>
      </div>
    </div>
  );
}
