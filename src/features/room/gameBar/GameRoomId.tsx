/*
 * Shows the id of the room inside the game as a button that managers tap to edit and others tap to
 * copy. An edit goes to the service first and then into `info.gameRoomId`, the signal that the
 * button is drawn from.
 */
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import { Channel } from '#proto/channel/channel_pb';
import { showLocalizedToast, showRequestError } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import { copyToClipboard } from '#ui/tell/copyToClipboard';
import { showValueEditSheet } from '#ui/write/ValueEditSheet';
import type { Room } from '../room';

const LONGEST = 20;

/** In which room of the game these people meet: whoever looks after this room writes it down, all others copy it. */
export function GameRoomId({ room }: { room: Room }) {
  const id = room.info.gameRoomId.value;
  const isManager = room.roles.isManager.value;
  const title = lookupMessage('channel_topic_relevant_title');
  // Without an id there is nothing to copy, so only managers see the button, and the copy branch
  // has a non-empty id.
  if (!id && !isManager) return null;
  return (
    <TapGuard
      label={id ? `${title}: ${id}` : title}
      class="touch-target flex min-h-7 shrink-0 items-center gap-1 whitespace-nowrap rounded-full bg-white/10 px-2.5 text-2xs"
      onTap={() => (isManager ? edit(room) : copyToClipboard(id))}
    >
      <Picture name="assets/channel/ic_gameid.webp" class="size-3" />
      {title}
      {id && <bdi class="font-bold">{id}</bdi>}
    </TapGuard>
  );
}

async function edit({ id: channelId, info }: Room): Promise<void> {
  const topic = await showValueEditSheet({
    title: lookupMessage('channel_topic_relevant_title'),
    hint: lookupMessage('channel_topic_relevant_un_setting_normal'),
    value: info.gameRoomId.peek(),
    kind: 'text',
    maxLength: LONGEST,
    inRoom: true,
  });
  // Undefined means that the sheet gave no value and ends quietly. An empty text gets a toast and
  // isn't sent, so an id can be replaced here but not blanked.
  if (topic === undefined) return;
  if (!topic) return showLocalizedToast('channel_topic_content_empty_toast');
  try {
    await unaryCall(Channel.method.setTabRelevantTopic, { channelId, tabId: info.tabId.peek(), topic });
    // Written only after the service has accepted it; on an error the old id stays on display.
    info.gameRoomId.value = topic;
  } catch (error) {
    showRequestError(error);
  }
}
