import { currentUserId } from '#core/session';
import { PageFrame } from '#features/web/PageFrame';
import { sourceName } from './entry/sources';
import type { Room } from './room';
import { SeatColumn } from './seats/SeatColumn';

/** The address of the room's game, which is told where it is played and whether by the owner. */
function addressIn({ id, info, source }: Room, page: string): string {
  const [path, query = ''] = page.split('?', 2);
  const parameters = new URLSearchParams(query);
  parameters.set('web_game_channel_id', String(id));
  parameters.set('is_channel_owner', String(info.ownerUid === currentUserId.peek()));
  if (source) parameters.set('from', [parameters.get('from'), sourceName(source)].filter(Boolean).join('_'));
  return `${path}?${parameters}`;
}

/** A room around a web page on which all play: the seats make way for it. */
export default function WebGame({ room }: { room: Room }) {
  const page = room.info.webGame.value?.gameUrl;
  return (
    <div class="flex min-h-0 flex-1">
      {page ? <PageFrame key={page} address={addressIn(room, page)} class="min-w-0 flex-1" /> : <div class="flex-1" />}
      <SeatColumn room={room} />
    </div>
  );
}
