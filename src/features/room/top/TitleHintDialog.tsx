/*
 * Shows a dialog that invites the person to fill in the room's name and topic, with one card for
 * each. A card shows the present value and, when pressed, first tells the caller through onEdit
 * and then opens the matching editor. Both values are read from signals, so an edit made while the
 * hint is open shows on its card.
 */
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { showAppDialog } from '#ui/overlay';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import type { Room } from '../room';
import { editRoomName, openRoomDescription } from '../tools/roomTexts';

/**
 * The caller passes onEdit to learn that a card was pressed; closing the hint with the corner
 * button does not call it.
 */
export const showTitleHint = (room: Room, onEdit: () => void): Promise<void> =>
  showAppDialog((dialog) => <TitleHint room={room} close={() => dialog.close()} onEdit={onEdit} />, {
    name: 'TitleHintDialog',
    label: lookupMessage('channel_set_topic_hint_title'),
  });

/**
 * Here close is called by the corner button alone; the cards leave the hint as it is and rely on
 * onEdit and the editors.
 */
function TitleHint({ room, close, onEdit }: { room: Room; close: () => void; onEdit: () => void }) {
  const { name, topic } = room.info;
  return (
    <div class="relative flex w-[343px] max-w-[calc(100cqw-32px)] flex-col rounded-sheet bg-white p-6 text-deep">
      <CompactIconButton label={lookupMessage('close')} class="absolute! inset-e-4 top-4" onPress={close}>
        <Picture name="assets/channel/general_close.webp" class="size-6" />
      </CompactIconButton>
      <h2 class="pe-6 font-bold text-2xl">{lookupMessage('channel_set_topic_hint_title')}</h2>
      <p class="mt-1.5 font-semibold text-base text-deep/70">{lookupMessage('channel_set_topic_hint_hint_content')}</p>
      <Card
        class="mt-2 bg-[#FFFBDA]"
        heading="channel_set_topic_hint_set_title"
        value={name.value}
        picture="assets/channel/img_title_hint.webp"
        onPress={() => {
          // Runs before the editor is asked for, so whatever the caller does there is under way
          // first. The editor's result is not waited for.
          onEdit();
          void editRoomName(room);
        }}
      />
      <Card
        class="mt-3 bg-[#EBF0FF]"
        heading="channel_set_topic_hint_set_topic"
        value={topic.value}
        picture="assets/channel/img_topic_hint.webp"
        onPress={() => {
          onEdit();
          void openRoomDescription(room);
        }}
      />
    </div>
  );
}

interface CardProps {
  heading: PlainMessageKey;
  value: string;
  picture: PictureName;
  class: string;
  onPress: () => void;
}

/**
 * The whole card is one button, and the edit label inside is only a styled span, since a button
 * must not contain another. The value is cut to one line and isolated in its own direction, so a
 * right-to-left name does not disturb the text around it.
 */
function Card({ heading, value, picture, class: className, onPress }: CardProps) {
  return (
    <button
      type="button"
      class={`pressable relative flex min-h-27 items-start overflow-hidden rounded-card p-4 text-start ${className}`}
      onClick={onPress}
    >
      <span class="flex min-w-0 flex-1 flex-col">
        <span class="font-extrabold text-black text-lg">{lookupMessage(heading)}</span>
        <span class="truncate text-deep/70 text-xs">
          <bdi class="own-end">{value}</bdi>
        </span>
        <span class="mt-1.5 w-fit rounded-full bg-deep px-3 py-0.75 font-semibold text-white text-xs">{lookupMessage('my_edit')}</span>
      </span>
      <Picture name={picture} class="my-auto h-18 w-30 shrink-0 rounded-card-small" />
    </button>
  );
}
