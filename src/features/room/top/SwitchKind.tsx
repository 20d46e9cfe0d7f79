import { signal } from '@preact/signals';
import { unaryCall } from '#core/rpc';
import { RoomTypeSets } from '#features/home/create/RoomTypes';
import { lookupMessage } from '#l10n';
import { DisplayScenes } from '#proto/topic_channel/enums_pb';
import type { TabSet } from '#proto/topic_channel/tabs_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { LoadingMark } from '#ui/LoadingMark';
import { runWithLoading, showAppDialog, showLocalizedToast, showRequestError } from '#ui/overlay';
import type { Room } from '../room';

/** Lets a manager make another kind of room of it. */
export async function openSwitchKind({ id: channelId, info, pk, battle }: Room): Promise<void> {
  if (pk.running.peek() ?? battle.running.peek()) return showLocalizedToast('channel_pk_ing_change_mode_toast');
  const kinds = signal<readonly TabSet[]>([]);
  unaryCall(TopicChannel.method.listTab, { displayScenes: DisplayScenes.APP_CREATE_ROOM_V5 }).then(({ tabSetList }) => {
    kinds.value = tabSetList;
  }, showRequestError);
  const tabId = await showAppDialog<number>((dialog) => <Kinds kinds={kinds.value} current={info.tabId.value} onPick={dialog.close} />, {
    name: 'ChannelTagSwitchDialog',
    place: 'top',
    label: lookupMessage('home_create_room_type'),
  });
  if (!tabId || tabId === info.tabId.peek()) return;
  await runWithLoading(() => unaryCall(TopicChannel.method.switchTab, { channelId, tabId })).catch(showRequestError);
}

function Kinds({ kinds, current, onPick }: { kinds: readonly TabSet[]; current: number; onPick: (tabId: number) => void }) {
  return (
    <div class="in-room max-h-[80cqh] w-[calc(100cqw-24px)] overflow-y-auto rounded-sheet bg-panel pt-2 text-ink">
      {kinds.length ? (
        <RoomTypeSets sets={kinds} chosen={current} folded onPick={({ tabId }) => onPick(tabId)} />
      ) : (
        <LoadingMark size={32} class="mx-auto my-16" />
      )}
    </div>
  );
}
