import { openPage, type PageParameters } from '#core/pages';

export { currentRoom, currentRoomId } from './currentRoom';

type Way = Omit<PageParameters<'channel_live'>, 'channel_id'>;

/** Shows a room and enters it, unless the person is there already. `channel_source` says where they come from. */
export const openRoomByLink = (roomId: bigint, way: Way = {}): Promise<unknown> =>
  openPage('channel_live', { channel_id: roomId, ...way }, { transition: 'fadeIn' });

/** Asks for the four digits that will open a locked room. Nothing when the person thinks better of it. */
export const askRoomPassword = async (): Promise<string | undefined> => (await import('./settings/lockRoom')).askRoomPassword();
