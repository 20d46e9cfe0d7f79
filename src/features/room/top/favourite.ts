import { unaryCall } from '#core/rpc';
import { Channel } from '#proto/channel/channel_pb';
import { showLocalizedToast, showRequestError } from '#ui/overlay/toast';
import type { Room } from '../room';

/** Adds the room to the person's favourites, or takes it out of them. */
export async function setRoomFavourite({ id: channelId, info: { isFavourite } }: Room, wanted: boolean): Promise<void> {
  const operation = wanted ? ({ case: 'addFavor', value: {} } as const) : ({ case: 'deleteFavor', value: {} } as const);
  await unaryCall(Channel.method.operateFavor, { channelId, operation });
  isFavourite.value = wanted;
}

/** The heart of the room. False when the service can't be reached. */
export async function toggleRoomFavourite(room: Room): Promise<boolean> {
  const wanted = !room.info.isFavourite.peek();
  try {
    await setRoomFavourite(room, wanted);
    showLocalizedToast(wanted ? 'channel_add_favorites' : 'channel_cancel_favored_success_toast');
    return true;
  } catch (error) {
    showRequestError(error);
    return false;
  }
}
