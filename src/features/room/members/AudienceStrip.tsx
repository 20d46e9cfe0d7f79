import { lookupMessage } from '#l10n';
import { MicMode } from '#proto/core/enums_pb';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { avatarUrl } from '#ui/pictures/addresses';
import { openUserCard } from '../card/openUserCard';
import { SeatEmoji } from '../emojis/SeatEmoji';
import { ringOf } from '../messages/MessageRow';
import type { Room } from '../room';

/** More faces don't fit, whoever scrolls. */
const SHOWN = 30;

/** The faces of those who listen, for the top of the room. */
export function AudienceStrip({ room }: { room: Room }) {
  /** Where those without a seat may send emojis too. */
  const isLobby = room.info.micMode.value === MicMode.LOBBY_MODE;
  const kind = room.info.micMode.value === MicMode.ORDER_MODE ? 'accompany' : 'user';
  const listeners = room.audience.listeners.value.slice(0, SHOWN).flatMap(({ member }) => member ?? []);
  return (
    <ul
      aria-label={lookupMessage('channel_online_list_empty_title')}
      class="scrollbar-none mask-[linear-gradient(to_right,black_80%,transparent)] rtl:mask-[linear-gradient(to_left,black_80%,transparent)] flex min-w-0 flex-1 gap-1 overflow-x-auto"
    >
      {listeners.map(({ uid, nickname, gender }) => (
        <li key={uid} class="shrink-0">
          <button
            type="button"
            aria-label={nickname}
            class="pressable touch-target relative flex"
            onClick={() => void openUserCard(room, uid)}
          >
            <AvatarImage uid={uid} url={avatarUrl(kind, uid, '')} size={24} class={`rounded-full border ${ringOf(gender)}`} />
            {isLobby && <SeatEmoji room={room} uid={uid} avatar={24} side={24} />}
          </button>
        </li>
      ))}
    </ul>
  );
}
