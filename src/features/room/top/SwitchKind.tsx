/*
 * Lets the person pick another kind for the room and asks the server to switch to it. The dialog
 * fetches the kinds when it is drawn and closes with the picked id, which then passes the checks
 * before the call is made. Nothing is changed in the room object here.
 */
import { unaryCall } from '#core/rpc';
import { RoomTypeSets } from '#features/home/create/RoomTypes';
import { lookupMessage } from '#l10n';
import { DisplayScenes } from '#proto/topic_channel/enums_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { Fetched } from '#ui/lists/Fetched';
import { runWithLoading, showAppDialog, showLocalizedToast, showRequestError, showTwoButtonDialog } from '#ui/overlay';
import type { Room } from '../room';

/** Lets a manager make another kind of room of it. */
export async function openSwitchKind({ id: channelId, info, pk, battle, game }: Room): Promise<void> {
  if (pk.running.peek() ?? battle.running.peek()) return showLocalizedToast('channel_pk_ing_change_mode_toast');
  const tabId = await showAppDialog<number>((dialog) => <Kinds current={info.tabId.value} onPick={dialog.close} />, {
    name: 'ChannelTagSwitchDialog',
    place: 'top',
    label: lookupMessage('home_create_room_type'),
  });
  // Closing without a pick and picking the present kind both end here. The id is read again
  // because it may have changed while the dialog was open.
  if (!tabId || tabId === info.tabId.peek()) return;
  // Asked after the pick, so that nobody is questioned about a running game unless a real change
  // is coming.
  if (game.isRunning.peek() && !(await showTwoButtonDialog({ message: lookupMessage('game_end_question'), danger: true }))) return;
  await runWithLoading(() => unaryCall(TopicChannel.method.switchTab, { channelId, tabId })).catch(showRequestError);
}

const fetchKinds = () => unaryCall(TopicChannel.method.listTab, { displayScenes: DisplayScenes.APP_CREATE_ROOM_V5 }, { silent: true });

const Kinds = ({ current, onPick }: { current: number; onPick: (tabId: number) => void }) => (
  <div class="in-room max-h-[80cqh] w-[calc(100cqw-24px)] overflow-y-auto rounded-sheet bg-panel pt-2 text-ink">
    <Fetched fetch={fetchKinds} class="mx-auto my-16">
      {({ tabSetList }) => <RoomTypeSets sets={tabSetList} chosen={current} folded onPick={({ tabId }) => onPick(tabId)} />}
    </Fetched>
  </div>
);
