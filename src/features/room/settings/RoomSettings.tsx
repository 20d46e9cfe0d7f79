/*
 * Builds the sheet that tells what a room is and lets managers change it. Opening it mounts one
 * component that loads the details from the service, while the rest is read live from the room's
 * signals. Two effects keep it current: one asks for the details again when the known roles
 * change, the other loads the backgrounds for managers when the room's tab changes. The rows hand
 * each change to helpers elsewhere and hold no drafts of their own. The sheet's title is read once
 * at opening, whereas the rows follow the role as it changes.
 */
import { useSignal, useSignalEffect } from '@preact/signals';
import { useMemo } from 'preact/hooks';
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { areSanctionsShown } from '#core/sanctions';
import { FaceStack } from '#features/home/rooms/FaceStack';
import { lookupMessage } from '#l10n';
import { openOutside } from '#platform/openOutside';
import { Channel } from '#proto/channel/channel_pb';
import type { GetChannelDetailsResp } from '#proto/channel/settings_pb';
import { SectionList, SettingRow } from '#ui/lists/rows';
import { showSheet } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { createBackgrounds } from '../background/backgrounds';
import { chooseFanGroup } from '../fanGroup/chooseFanGroup';
import { openAdministrators, openBannedList } from '../members/keepers';
import type { Room } from '../room';
import { shareRoom } from '../shareRoom';
import { editWelcome, openRoomDescription } from '../tools/roomTexts';
import { toggleRoomFavourite } from '../top/favourite';
import { openSwitchKind } from '../top/SwitchKind';
import { RoomHeader } from './RoomHeader';

/** What the room is, for everybody in it, and what those who look after it can set. */
export const openRoomSettings = (room: Room): Promise<void> =>
  showSheet(() => <RoomSettings room={room} />, {
    name: 'ChannelSettingDialog',
    title: lookupMessage(room.roles.isManager.peek() ? 'channel_setting_title' : 'channel_detail_title'),
    inRoom: true,
  });

/**
 * Only these fields of the answer are within reach of the sheet and its header. A row that needs
 * another one has to name it here first, although the whole answer is stored.
 */
export type RoomDetails = Pick<
  GetChannelDetailsResp,
  'numOfCollection' | 'channelOwners' | 'channelSuperAdmins' | 'channelAdmins' | 'pkRankInfo'
>;

function RoomSettings({ room }: { room: Room }) {
  const { info, roles } = room;
  // Undefined until the first answer. Later requests don't clear it, so the old figures stay in
  // place while new ones are on their way.
  const details = useSignal<RoomDetails | undefined>(undefined);
  useSignalEffect(() => {
    // The value itself isn't used: reading it makes the effect run again. Without this line the
    // details would be asked for just once.
    void roles.known.value; // whoever is named while the sheet is open belongs in it
    // A failure ends in the empty handler, which leaves the details as they were, and the sheet
    // goes on with what the room knows.
    unaryCall(Channel.method.getChannelDetails, { channelId: room.id }, { silent: true }).then(
      (answer) => {
        details.value = answer;
      },
      () => {}, // all but a few figures is known
    );
  });
  // Unlike the title, this is read with value, so somebody made a manager while the sheet is open
  // gets the second list at once.
  const isManager = roles.isManager.value;
  // Kept for as long as the room is the same. A new object on each draw would part the one the
  // effect loads from the one whose isPossible is read below.
  const backgrounds = useMemo(() => createBackgrounds(room), [room]);
  useSignalEffect(() => {
    // Read before the condition, so that the effect depends on the tab whoever looks at it. The
    // role is a dependency too: a guest who becomes a manager sets off the load without reopening
    // the sheet.
    void info.tabId.value; // rooms for some games have no choice
    // Only managers have the row that this serves, so nobody else causes a request. When it fails,
    // nothing is said, and isPossible alone decides about the row.
    if (roles.isManager.value) backgrounds.load().catch(() => {});
  });
  // The two conditions below overlap. An administrator who isn't the owner is a manager and not an
  // owner, and so sees both the list of settings and the guests' actions. The owner sees only the
  // settings, a plain guest only the actions.
  return (
    <div class="flex flex-col gap-4 px-4 pb-6 *:overflow-hidden *:rounded-card *:bg-white/5">
      <RoomHeader room={room} details={details.value} />
      <SectionList>
        {areSanctionsShown() && (
          <SettingRow
            title={lookupMessage('am_fix_translation_47')}
            onTap={() => void openOutside(`${location.origin}/sanctions/room/${info.displayId}`)}
          />
        )}
        {info.agency.value && (
          <SettingRow
            title={lookupMessage('am_fix_translation_46')}
            value={<Agency name={info.agency.value.name} icon={info.agency.value.icon} id={info.agency.value.clanId} />}
          />
        )}
        <Description room={room} />
        <SettingRow
          title={lookupMessage('home_create_room_type')}
          value={info.tabName.value}
          onTap={isManager ? () => openSwitchKind(room) : undefined}
        />
        <SettingRow
          title={lookupMessage('channel_administrator')}
          value={<Keepers details={details.value} />}
          onTap={() => openAdministrators(room)}
        />
      </SectionList>
      {isManager && (
        <SectionList>
          <SettingRow title={lookupMessage('channel_setting_welcome_msg')} value={info.welcome.value} onTap={() => editWelcome(room)} />
          {backgrounds.isPossible.value && (
            <SettingRow title={lookupMessage('change_background')} onTap={() => openPage('mySettingBackground')} />
          )}
          {room.fanGroup.isPossible.value && (
            <SettingRow
              title={lookupMessage('channel_group_display_tab')}
              value={room.fanGroup.shown.value?.name}
              onTap={() => chooseFanGroup(room)}
            />
          )}
          <SettingRow title={lookupMessage('channel_setting_banded_list')} onTap={() => openBannedList(room)} />
        </SectionList>
      )}
      {!roles.isOwner.value && <GuestActions room={room} />}
    </div>
  );
}

/**
 * The name stands in a bdi element, so one written from right to left can't change the order of
 * the icon and the ID beside it.
 */
const Agency = ({ name, icon, id }: { name: string; icon: string; id: bigint }) => (
  <span class="flex items-center gap-1.5">
    <NetworkImageView address={icon} class="size-7 shrink-0 rounded-chip" />
    <bdi class="truncate font-semibold text-ink">{name}</bdi>
    <span class="shrink-0 text-2xs">ID: {String(id)}</span>
  </span>
);

/** What the room is about. Those who look after it write it here. */
function Description({ room }: { room: Room }) {
  const text = room.info.topic.value;
  // With a text, a tap opens it for anybody. Without one, only a manager gets a tap, since there
  // is nothing for others to read. The caption keeps the line breaks of the text but shows three
  // lines at most.
  return (
    <SettingRow
      title={lookupMessage('channel_topic_title')}
      caption={
        <span dir="auto" class="line-clamp-3 whitespace-pre-wrap">
          {text || lookupMessage('channel_topic_un_setting_normal')}
        </span>
      }
      onTap={text || room.roles.isManager.value ? () => openRoomDescription(room) : undefined}
    />
  );
}

const MOST_FACES = 3;

const Keepers = ({ details }: { details?: RoomDetails }) => {
  // Order matters as the row has little space: owners first, then super administrators, then
  // administrators. With one owner, one super administrator and four administrators, six ids go to
  // the stack along with the limit of three. Before the details arrive the list is empty.
  const people = details ? [...details.channelOwners, ...details.channelSuperAdmins, ...details.channelAdmins] : [];
  return <FaceStack uids={people.map(({ uid }) => uid)} size={24} step={20} most={MOST_FACES} />;
};

function GuestActions({ room }: { room: Room }) {
  // The favourite mark is a signal and is read with value below, so icon and title change together
  // after a tap. A report carries both numbers: the room's id as its target and the display id.
  const { isFavourite, displayId } = room.info;
  return (
    <SectionList>
      <SettingRow
        icon={
          <Picture
            name={isFavourite.value ? 'assets/channel/ic_16_room_list_collected.webp' : 'assets/channel/ic_16_room_list_collect.webp'}
            class="size-4"
          />
        }
        title={lookupMessage(isFavourite.value ? 'channel_detail_has_collect' : 'channel_detail_collect')}
        arrow={false}
        onTap={() => toggleRoomFavourite(room)}
      />
      <SettingRow
        icon={<Picture name="assets/channel/ic_16_room_list_share.webp" class="size-4" />}
        title={lookupMessage('channel_detail_share')}
        arrow={false}
        onTap={() => shareRoom(room)}
      />
      <SettingRow
        icon={<Picture name="assets/channel/ic_36_room_report_icon.webp" class="size-4" />}
        title={lookupMessage('channel_user_info_report')}
        arrow={false}
        onTap={() => openPage('myReport', { targetId: room.id, targetDisplayID: displayId, reportType: 'channel' })}
      />
    </SectionList>
  );
}
