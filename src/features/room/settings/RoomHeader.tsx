/*
 * Draws the top of the room's settings sheet from two sources. What the room itself holds, such as
 * picture, name and number, comes from signals in the room's info and follows changes while the
 * sheet is open. The bookmark count and the battle rank come from the details that the sheet loads
 * separately, so they may still be absent on the first draw. Whether the person is a manager
 * decides if picture and name come with a way to change them.
 */
import { lookupMessage } from '#l10n';
import { avatarUrl } from '#ui/pictures/addresses';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { formatCompactNumber } from '#ui/tell/compactNumber';
import { copyToClipboard } from '#ui/tell/copyToClipboard';
import { RoomRank } from '../battle/RoomRank';
import type { Room } from '../room';
import { editRoomName } from '../tools/roomTexts';
import { NiceNumber } from '../top/NiceNumber';
import { changeRoomPicture } from './changePicture';
import type { RoomDetails } from './RoomSettings';

/** The room's picture, name and number. Those who look after it change the first two here. */
export function RoomHeader({ room, details }: { room: Room; details?: RoomDetails }) {
  const { info, roles } = room;
  // Reading the value while drawing subscribes the header, so the edit buttons come and go when
  // the person gains or loses the role with the sheet open.
  const isManager = roles.isManager.value;
  // Built once because both branches below use it: inside a button for managers, bare for others.
  // Size or shape changed here holds for both.
  const picture = <NetworkImageView address={avatarUrl('channel', room.id, info.picture.value)} class="size-14 rounded-card-small" />;
  // Without details a manager reads a count of 0, as the missing number falls back to 0n, and the
  // rank is left out. Both fill in when the answer arrives. The number is turned into text with
  // String, so what gets copied is the bare number without its label.
  return (
    <header class="flex items-center gap-3 p-3">
      {isManager ? (
        <button
          type="button"
          aria-label={lookupMessage('my_photo')}
          class="pressable relative shrink-0"
          onClick={() => changeRoomPicture(room)}
        >
          {picture}
          <Picture name="assets/channel/ic_24_channel_setting_profile_eidt.webp" class="absolute -inset-e-1.5 -bottom-1.5 size-6" />
        </button>
      ) : (
        picture
      )}
      <div class="flex min-w-0 flex-1 flex-col gap-1">
        <h3 class="flex items-center gap-1 font-semibold text-sm">
          <bdi class="truncate">{info.name.value}</bdi>
          {isManager && (
            // What takes taps for the number below would cover half of it.
            <CompactIconButton
              label={lookupMessage('channel_setting_dialog_title_name')}
              class="z-1 after:bottom-0"
              onPress={() => editRoomName(room)}
            >
              <Picture name="assets/channel/ic_16_channel_setting_name_editor.webp" class="size-4" />
            </CompactIconButton>
          )}
        </h3>
        <p class="flex flex-wrap items-center gap-x-3 gap-y-1 text-ink-quiet text-xs">
          {isManager && (
            <span class="flex items-center gap-1">
              <Picture
                name="assets/channel/ico_channel_setting_collect.webp"
                label={lookupMessage('channel_detail_collect_num')}
                class="size-3.25"
              />
              {formatCompactNumber(details?.numOfCollection ?? 0n)}
            </span>
          )}
          <span class="flex items-center gap-1">
            {lookupMessage('channel_id')}: {info.hasNiceId ? <NiceNumber>{String(info.displayId)}</NiceNumber> : String(info.displayId)}
            <CompactIconButton label={lookupMessage('channel_msg_clip')} onPress={() => copyToClipboard(String(info.displayId))}>
              <Picture name="assets/channel/ic_16_copy.webp" class="size-3.5" />
            </CompactIconButton>
          </span>
          {details?.pkRankInfo && <RoomRank rank={details.pkRankInfo} />}
        </p>
      </div>
    </header>
  );
}
