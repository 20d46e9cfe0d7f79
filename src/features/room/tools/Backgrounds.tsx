/*
 * Lets somebody pick the room's background from those that the service offers for its tab. Opening
 * the sheet loads the list once, and the component shows an error, a loading view or the grid,
 * depending on two signals. A choice goes to the service first and then into the room's info, from
 * which the grid reads which picture is marked.
 */
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import type { ChannelBackground } from '#proto/topic_channel/background_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { showLocalizedToast, showRequestError, showSheet } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { LoadingView, NetworkErrorView } from '#ui/StatePlaceholder';
import type { Room } from '../room';

/** Chooses the picture behind the room, for everybody in it. */
export const openBackgrounds = (room: Room): Promise<void> =>
  showSheet(() => <Backgrounds room={room} />, {
    name: 'channel_background',
    title: lookupMessage('channel_background'),
    inRoom: true,
    height: 520,
  });

function Backgrounds({ room: { id: channelId, info } }: { room: Room }) {
  // Undefined means not loaded yet. An empty list counts as loaded and gives an empty grid.
  const choices = useSignal<readonly ChannelBackground[] | undefined>(undefined);
  const failure = useSignal<unknown>(undefined);
  async function load() {
    // Cleared first, so that a retry replaces the error with the loading view.
    failure.value = undefined;
    try {
      const { backgroundList } = await unaryCall(
        TopicChannel.method.getChannelBackground,
        { channelId, tabId: info.tabId.peek() },
        { silent: true },
      );
      choices.value = backgroundList;
    } catch (error) {
      failure.value = error;
    }
  }
  // The void keeps the promise from becoming the effect's result, where only a cleanup function
  // belongs. Errors are caught inside load.
  useEffect(() => void load(), []);

  async function choose({ bgId }: ChannelBackground) {
    try {
      const { imgUrl } = await unaryCall(TopicChannel.method.setChannelBackground, { channelId, tabId: info.tabId.peek(), bgId });
      // The address comes from the answer, and storing it moves the mark in the grid without
      // loading the list again. After a failure the old picture stays.
      info.background.value = imgUrl;
      showLocalizedToast('channel_background_save_success_toast');
    } catch (error) {
      showRequestError(error);
    }
  }

  // Failure is checked before the choices, since after a failed first load both conditions hold
  // and the loading view would otherwise never end.
  if (failure.value) return <NetworkErrorView error={failure.value} onRetry={load} />;
  if (!choices.value) return <LoadingView />;
  return (
    <div class="grid grid-cols-3 gap-3 px-4 pb-6">
      {choices.value.map((background, index) => {
        // Compared by address, not by id, because the address is what the room's info holds.
        const isChosen = background.imgUrl === info.background.value;
        return (
          <button
            key={String(background.bgId)}
            type="button"
            aria-label={`${lookupMessage('channel_background')} ${index + 1}`}
            aria-pressed={isChosen}
            class={`pressable aspect-9/16 overflow-hidden rounded-card-small border-2 ${isChosen ? 'border-accent' : 'border-transparent'}`}
            onClick={() => void choose(background)}
          >
            <NetworkImageView address={background.imgUrl} class="size-full" />
          </button>
        );
      })}
    </div>
  );
}
