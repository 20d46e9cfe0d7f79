import { signal } from '@preact/signals';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import { DisplayScenes } from '#proto/topic_channel/enums_pb';
import type { TabSet } from '#proto/topic_channel/tabs_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { LoadingMark } from '#ui/LoadingMark';
import { runWithLoading, showAppDialog, showRequestError } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import type { Room } from '../room';

/** Lets a manager make another kind of room of it. */
export async function openSwitchKind({ id: channelId, info }: Room): Promise<void> {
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
  try {
    const { tabInfo } = await runWithLoading(() => unaryCall(TopicChannel.method.switchTab, { channelId, tabId }));
    info.tabName.value = tabInfo?.tabName ?? '';
  } catch (error) {
    showRequestError(error);
  }
}

function Kinds({ kinds, current, onPick }: { kinds: readonly TabSet[]; current: number; onPick: (tabId: number) => void }) {
  return (
    <div class="in-room flex max-h-[80cqh] w-[calc(100cqw-24px)] flex-col gap-4 overflow-y-auto rounded-sheet bg-panel p-4 text-ink">
      {!kinds.length && <LoadingMark size={32} class="m-auto my-16" />}
      {kinds.map(({ title, tabList }) => (
        <section key={title}>
          <h3 class="pb-2 font-semibold text-sm">{title}</h3>
          <div class="grid grid-cols-4 gap-2">
            {tabList.map(({ tabId, tabName, switchLogoUrl }) => (
              <button
                key={tabId}
                type="button"
                aria-pressed={tabId === current}
                class="pressable flex min-w-0 flex-col items-center gap-1 rounded-card-small border border-transparent p-2 text-center text-2xs aria-pressed:border-accent aria-pressed:text-accent"
                onClick={() => onPick(tabId)}
              >
                <NetworkImageView address={switchLogoUrl} class="size-10" />
                {tabName}
              </button>
            ))}
          </div>
        </section>
      ))}
    </div>
  );
}
