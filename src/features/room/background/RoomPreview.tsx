import type { ComponentChildren } from 'preact';
import { Picture } from '#ui/pictures/Picture';
import { currentRoom } from '../currentRoom';
import { BackgroundPicture } from './BackgroundPicture';
import { veilOf } from './RoomBackground';

interface RoomPreviewProps {
  /** The address of the picture behind the room */
  picture: string;
  /** Above the seats */
  top: ComponentChildren;
  /** Over the lower part */
  children?: ComponentChildren;
}

/** A picture as the room will show it, with seats on it. */
export function RoomPreview({ picture, top, children }: RoomPreviewProps) {
  const isCinema = currentRoom.value?.info.kind.value === 'cinema';
  const seats = isCinema ? 'bg_background_mic_preview_youtube.webp' : 'bg_background_mic_preview_normal_new.png';
  return (
    <div class="in-room relative isolate flex size-full flex-col overflow-hidden bg-black text-ink [--top-bar-ground:transparent]">
      {picture && <BackgroundPicture address={picture} class="absolute inset-0 -z-10" />}
      <div class={`absolute inset-0 -z-10 bg-black ${veilOf(picture)}`} />
      {top}
      <div class="min-h-0 flex-1 overflow-hidden">
        <Picture name={`assets/channel/${seats}`} class="w-full" />
      </div>
      {children}
    </div>
  );
}
