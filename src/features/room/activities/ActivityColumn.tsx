import { lookupMessage } from '#l10n';
import { showRequestError } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { PacketEntrance } from '../packets/PacketEntrance';
import type { Room } from '../room';
import { openActivity } from './activities';

/** What goes on beside the room, at the edge of its chat. */
export const ActivityColumn = ({ room }: { room: Room }) =>
  room.isClean.value ? null : (
    <div class="absolute inset-e-1 top-2 flex flex-col items-center gap-1.25">
      <PacketEntrance room={room} />
      {room.activities.value.map((activity) => (
        <button
          key={activity.iconUrl}
          type="button"
          aria-label={lookupMessage('attribution_button_view_activity')}
          class="pressable grid size-14 place-items-center"
          onClick={() => openActivity(activity, room).catch(showRequestError)}
        >
          <NetworkImageView address={activity.iconUrl} fit="contain" class="size-11" />
        </button>
      ))}
    </div>
  );
