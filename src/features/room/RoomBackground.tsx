import { ChannelType, MicMode } from '#proto/core/enums_pb';
import { Picture } from '#ui/pictures/Picture';
import type { Room } from './room';

/** The lowest layer of the room: its own picture, or a glow of the app's colours. */
export function RoomBackground({ room: { info } }: { room: Room }) {
  const url = info.background.value;
  const isLobby = info.micMode.value === MicMode.LOBBY_MODE;
  return (
    <div aria-hidden class="absolute inset-0 bg-black">
      {info.type === ChannelType.COMPETITION ? (
        <Picture name="assets/channel/bg_room_championship.webp" fit="cover" class="size-full" />
      ) : (
        url && <img src={url} alt="" draggable={false} class="size-full object-cover" />
      )}
      <div class={`absolute inset-0 bg-black ${isLobby ? 'opacity-50' : 'opacity-8'}`} />
    </div>
  );
}
