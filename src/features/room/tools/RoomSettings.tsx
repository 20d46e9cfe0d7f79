/*
 * Shows the settings of a room as two lists of rows, each of which opens the editor or list for
 * one matter. The sheet saves nothing itself: the functions behind the rows do that, and the
 * values beside the titles come from the room's signals. No role is checked here, so the caller
 * decides who gets to see it.
 */
import { lookupMessage } from '#l10n';
import { showSheet } from '#ui/overlay';
import { SectionList, SettingRow } from '#ui/rows';
import { chooseFanGroup } from '../fanGroup/chooseFanGroup';
import { openAdministrators, openBannedList } from '../members/keepers';
import type { Room } from '../room';
import { openBackgrounds } from './Backgrounds';
import { editRoomName, editWelcome, openRoomDescription } from './roomTexts';

/** What those who look after the room can set in it. */
export const openRoomSettings = (room: Room): Promise<void> =>
  showSheet(() => <RoomSettings room={room} />, {
    name: 'ChannelSettingDialog',
    title: lookupMessage('channel_setting_title'),
    inRoom: true,
  });

/**
 * The row for the fan group exists only while `isPossible` holds, and shows no value as long as no
 * group is chosen.
 */
function RoomSettings({ room }: { room: Room }) {
  // These are signals, not texts. Their `value` is read while rendering, which subscribes the
  // sheet: when `editWelcome` writes the new welcome, the row behind it changes.
  const { name, topic, welcome } = room.info;
  return (
    <div class="flex flex-col gap-4 px-4 pb-6 *:overflow-hidden *:rounded-card *:bg-white/5">
      <SectionList>
        <SettingRow title={lookupMessage('channel_setting_dialog_title_name')} value={name.value} onTap={() => editRoomName(room)} />
        <SettingRow title={lookupMessage('channel_topic_title')} value={topic.value} onTap={() => openRoomDescription(room)} />
        <SettingRow title={lookupMessage('channel_setting_welcome_msg')} value={welcome.value} onTap={() => editWelcome(room)} />
        <SettingRow title={lookupMessage('channel_background')} onTap={() => openBackgrounds(room)} />
        {room.fanGroup.isPossible.value && (
          <SettingRow
            title={lookupMessage('channel_group_display_tab')}
            value={room.fanGroup.shown.value?.name}
            onTap={() => chooseFanGroup(room)}
          />
        )}
      </SectionList>
      <SectionList>
        <SettingRow title={lookupMessage('channel_detail_admin')} onTap={() => openAdministrators(room)} />
        <SettingRow title={lookupMessage('channel_setting_banded_list')} onTap={() => openBannedList(room)} />
      </SectionList>
    </div>
  );
}
