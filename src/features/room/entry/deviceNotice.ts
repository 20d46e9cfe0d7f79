import { watch } from '#core/scope';
import { lookupMessage } from '#l10n';
import { showPlayingNotice } from '#platform/playingNotice';
import { avatarUrl } from '#ui/pictures/addresses';
import type { Room } from '../room';
import { leaveChannel } from './joining';

/** Names the room where the device shows what it plays, so that the way back and out is at hand during a game. */
export function showRoomOnDevice({ id, info, scope }: Room): void {
  watch(scope, () =>
    showPlayingNotice({
      title: lookupMessage('channel_notification_title', { channelName: info.name.value }),
      text: lookupMessage('channel_notification_body'),
      picture: avatarUrl('channel', id, info.picture.value),
      onHangUp: () => void leaveChannel(),
    }),
  );
}
