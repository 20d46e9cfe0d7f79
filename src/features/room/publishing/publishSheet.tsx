/*
 * Asks for a room's name and choices in a sheet, and either publishes the room with them or
 * changes them while it goes on. Both ways share the sheet, which resolves to a Publication, or to
 * undefined when it is closed without one. Publishing alone passes mayGoOn, which offers to unlock
 * a locked room before the sheet closes. If the service then answers PRIVACY, the person may open
 * the room to all and the call is made once more.
 */
import { useSignal } from '@preact/signals';
import { useMemo } from 'preact/hooks';
import type { OpenPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { ChoiceSets } from '#features/home/create/ChoiceSets';
import { createTabChoices } from '#features/home/create/tabChoices';
import { loadPrivacy, setPrivacySwitch } from '#features/profile/settings/privacy';
import { lookupMessage } from '#l10n';
import { GameType } from '#proto/channel/joining_pb';
import { PrivacyTypeTyp } from '#proto/profile/privacy_pb';
import { DisplayScenes } from '#proto/topic_channel/enums_pb';
import { TabInfoGameType } from '#proto/topic_channel/tab_pb';
import { PublishChannelRespPublishResult as Result, TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { runWithLoading, showLocalizedToast, showRequestError, showSheet, showTwoButtonDialog } from '#ui/overlay';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { TextField } from '#ui/write/TextField';
import type { Room } from '../room';
import { updateRoom } from '../settings/updateRoom';
import { idsOf } from '../top/choicesText';
import type { Publication } from './publishing';

const LONGEST_NAME = 24;

/** `mayGoOn` is asked before the sheet closes with what was chosen. */
const askWhomFor = (room: Room, title: string, mayGoOn?: () => Promise<boolean>): Promise<Publication | undefined> =>
  showSheet<Publication>((sheet) => <PublishSheet room={room} sheet={sheet} mayGoOn={mayGoOn} />, { name: 'publish_room', title });

/** Lets the owner say whom the room looks for, and puts it first in the lists for a while. */
export async function openPublishSheet(room: Room): Promise<void> {
  const publication = await askWhomFor(room, lookupMessage('channel_publish_channel_edit_tag_dialog_title'), () => askToUnlock(room));
  if (publication) await publish(room, publication);
}

/** Lets the owner say it anew, while the room goes on as it is. */
export async function editChoices(room: Room): Promise<void> {
  // Without mayGoOn the lock plays no part, and a locked room stays locked.
  const wanted = await askWhomFor(room, room.info.tabName.peek());
  if (!wanted) return;
  const { channelName: name, tabId, secondaryTabIds } = wanted;
  const change = async () => {
    // Goes before the rename, so if that fails the new choices are already in place.
    await unaryCall(TopicChannel.method.switchTab, { channelId: room.id, tabId, secondaryTabIds });
    // An unchanged name saves the second request.
    if (name !== room.info.name.peek()) await updateRoom(room.id, { name });
  };
  await runWithLoading(change).catch(showRequestError);
}

async function unlock({ id, info }: Room): Promise<void> {
  // The local password is cleared after the service has agreed, so a failed request leaves the
  // room locked here too.
  await updateRoom(id, { password: '' });
  info.password.value = '';
  showLocalizedToast('channel_has_unlocked_toast');
}

/** Strangers can't come into a locked room. */
async function askToUnlock(room: Room): Promise<boolean> {
  if (!room.info.isLocked.peek()) return true;
  const message = lookupMessage('channel_publish_channel_unlock_to_publish');
  // Confirming gives true; closing the dialog in another way is not taken for consent, and the
  // sheet stays open.
  return (await showTwoButtonDialog({ message, onConfirm: () => unlock(room) })) === true;
}

/** Lets strangers find the room: at home, and without a password. */
async function openToAll(room: Room): Promise<void> {
  // The switch belongs to the person's own privacy settings, so it is touched just for the owner.
  // Others who may publish merely unlock the room.
  if (room.roles.isOwner.peek()) {
    await loadPrivacy();
    await setPrivacySwitch(PrivacyTypeTyp.SHOW_CHANNEL_IN_HOME, true);
  }
  // Looked up afresh, as the room may have been unlocked in the sheet or locked since.
  if (room.info.isLocked.peek()) await unlock(room);
}

async function publish(room: Room, publication: Publication): Promise<void> {
  try {
    // Kept as a function because it may run twice, each time with its own loading sign and its own
    // toast on success.
    const call = async () => {
      const result = await runWithLoading(() => room.publishing.publish(publication));
      if (result === Result.OK) showLocalizedToast('channel_publish_channel_publish_success_toast');
      return result;
    };
    // OK ends here, and so does IN_COUNTDOWN: a question about privacy would help with neither.
    if ((await call()) !== Result.PRIVACY) return;
    const isOpened = await showTwoButtonDialog({
      message: lookupMessage('channel_publish_channel_privacy_alert'),
      onConfirm: () => openToAll(room),
    });
    // The second answer isn't examined, so another PRIVACY doesn't bring the dialog back.
    if (isOpened) await call();
  } catch (error) {
    showRequestError(error);
  }
}

/** What the service calls the games that rooms and their kinds number in different ways. */
const mlbb = { gameType: TabInfoGameType.GAME_MLBB };

interface PublishSheetProps {
  room: Room;
  sheet: OpenPage<Publication>;
  mayGoOn: (() => Promise<boolean>) | undefined;
}

function PublishSheet({ room, sheet, mayGoOn }: PublishSheetProps) {
  const { info } = room;
  const name = useSignal(info.name.peek());
  // The empty dependency list keeps one set of choices for the life of the sheet; a new one on
  // each render would lose what was ticked.
  const choices = useMemo(() => {
    const created = createTabChoices(DisplayScenes.APP_CREATE_ROOM_V5);
    // Starts from the room's present tab and choices. The sheet is drawn without waiting for it.
    void created.load(info.tabId.peek(), idsOf(info.choices.peek())).catch(showRequestError);
    return created;
  }, []);

  async function confirm() {
    // If several sets lack a choice, the first is named in a toast and the sheet stays open.
    const [missing] = await choices.missing(info.game.peek() === GameType.GAME_MLBB ? mlbb : undefined);
    if (missing) return showLocalizedToast(missing);
    // A locked room is opened for it: not for who can't publish yet.
    if (mayGoOn && !(await mayGoOn())) return;
    // The tab is the room's own and can't be changed here. The name is trimmed, so ' Squad '
    // becomes 'Squad'; a blank one has already disabled the button.
    sheet.close({ tabId: info.tabId.peek(), secondaryTabIds: choices.ids(), channelName: name.peek().trim() });
  }

  return (
    <div class="flex min-h-0 flex-col">
      <div class="min-h-0 flex-1 overflow-y-auto pb-4">
        <div class="px-4">
          <TextField value={name} label={lookupMessage('home_create_room_name')} maxLength={LONGEST_NAME} counter />
        </div>
        <ChoiceSets choices={choices} />
      </div>
      <div class="shrink-0 px-6 pt-3 pb-6">
        <CapsuleButton wide disabled={!name.value.trim()} onPress={confirm}>
          {lookupMessage('confirm')}
        </CapsuleButton>
      </div>
    </div>
  );
}
