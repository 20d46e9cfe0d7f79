/*
 * Shows the room the person is in and offers two ways on: back into it, or to the form for
 * another. Name, seats and numbers are read from the room's signals, so they stay current while
 * the card is open. The kind is looked up by the caller and can come later, or not at all; the
 * card then does without its logo.
 */
import { type currentRoom, openRoomByLink } from '#features/room';
import { lookupMessage } from '#l10n';
import type { TabInfo } from '#proto/topic_channel/tab_pb';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { FaceStack } from '../rooms/FaceStack';
import { logoOf } from './RoomTypes';

interface CurrentRoomCardProps {
  /**
   * The type of the signal's value without undefined: the caller must check that there is a room
   * before it renders the card.
   */
  room: NonNullable<typeof currentRoom.value>;
  /** What the room is for, once that is known */
  kind?: TabInfo;
  /**
   * Called before the room is opened; the page passes its own closing here.
   */
  onEnter: () => void;
  onRecreate: () => void;
}

/** Where the person is already, before they open another room. */
export function CurrentRoomCard({ room, kind, onEnter, onRecreate }: CurrentRoomCardProps) {
  const { info, seats } = room;
  // Seats with nobody on them have an empty micUid; returning an empty list for these lets flatMap
  // drop them, so that no blank faces appear.
  const people = seats.all.value.flatMap(({ micUid }) => micUid || []);
  // The online count and the seats are separate values and can differ. With 1 online but 3 on
  // seats, 3 is shown, so the number is never below the people counted on seats. From 100 on, the
  // card writes 99+.
  const count = Math.max(info.onlineCount.value, people.length);
  return (
    <div class="min-h-0 flex-1 overflow-y-auto p-4">
      <h2 class="flex items-center gap-0.5 pb-4 font-semibold text-ink/80 text-sm">
        <Picture name="assets/ugc/ic_discover_report.webp" class="size-4" />
        {lookupMessage('home_create_title')}
      </h2>
      <div class="relative flex flex-col items-center rounded-card bg-fill px-4 py-6">
        <Picture name="assets/home/ic_home_channel_state.gif" class="absolute inset-e-4 top-4 size-4" />
        <NetworkImageView address={kind ? logoOf(kind) : ''} fit="contain" class="size-20 rounded-card" />
        <p class="mt-1 w-full truncate text-center font-bold text-xl">
          <bdi class="own-end">{info.name.value}</bdi>
        </p>
        {info.has('outsideGame') ? (
          <span class="mt-2 rounded-chip bg-link/10 px-3 py-1 font-semibold text-link text-xs">{info.tabName.value}</span>
        ) : (
          <img src={kind?.listRoomTypeUri} alt={info.tabName.value} draggable={false} class="mt-2 h-5 w-auto" />
        )}
        <div class="mt-4 flex items-center gap-2">
          <FaceStack uids={people} size={32} step={24} most={3} />
          <span class="flex h-7.5 items-center gap-0.5 rounded-full bg-deep px-2 font-semibold text-white">
            <Picture name="assets/group/ico_card_people.webp" class="size-4.5" />
            <bdi>{count >= 100 ? '99+' : count}</bdi>
          </span>
        </div>
        <hr class="my-6 w-full border-divider" />
        <CapsuleButton
          look="dark"
          wide
          onPress={() => {
            // The page is told to close before the room opens. Nothing waits for the opening, as
            // this card may be gone by then.
            onEnter();
            void openRoomByLink(room.id);
          }}
        >
          {lookupMessage('home_create_button_enter_room')}
        </CapsuleButton>
        <button type="button" class="pressable touch-target mt-4 font-semibold text-sm" onClick={onRecreate}>
          {lookupMessage('home_create_button_create_room')}
        </button>
      </div>
    </div>
  );
}
