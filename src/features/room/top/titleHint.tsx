/*
 * Suggests to an owner or super admin, a minute after they joined, that they give their room a
 * name and a topic. The hook decides whether a hint is due and sets a timer; when it fires and the
 * turn comes, the showing is recorded in the user settings and the dialog opens. Its two cards
 * lead to the editors of name and topic, and a tap on either ends the hints for good by filling up
 * the same stored count that isDue reads.
 */
import { useSignalEffect } from '@preact/signals';
import type { OpenPage } from '#core/pages';
import { setScopedTimeout } from '#core/scope';
import { userSettingGetInt, userSettingSet } from '#core/store/userSettings';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { ChannelAdminRole, MicMode } from '#proto/core/enums_pb';
import { CompactIconButton } from '#ui/CompactIconButton';
import { showAppDialog, showInTurn } from '#ui/overlay';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import type { Room } from '../room';
import { editRoomName, openRoomDescription } from '../tools/roomTexts';

const AFTER_MS = 60_000;
const MOST = 3;
const COUNT = 'lobby_max_show_hint_dialog_count';
/**
 * Holds whole seconds, not milliseconds: the writer divides by 1000 and isDue multiplies again.
 */
const LAST = 'lobby_last_show_hint_dialog';

/** Rooms for games are found by their game. */
const without: readonly MicMode[] = [MicMode.MINI_GAME_MODE, MicMode.HIGH_AUDIO_QUALITY_MODE];

/** Three times in all, and every other day at most. */
function isDue(): boolean {
  const last = userSettingGetInt(LAST);
  const next = new Date(last * 1000);
  // Hour 48 of the day of the last hint is the local midnight that begins the second day after it.
  // A hint shown on Monday at 15:00 thus allows the next from Wednesday 0:00 on, after 33 hours
  // and not 48.
  next.setHours(48, 0, 0, 0);
  // A stored time of 0 stands for no hint so far, and then only the count matters.
  return userSettingGetInt(COUNT) < MOST && (!last || Date.now() > next.getTime());
}

/** Proposes to whoever owns the room to say what it is about. */
export function useTitleHint(room: Room, page: OpenPage): void {
  // Role and mode are read through .value, so the effect runs again when either changes: somebody
  // who is made super admin while in the room gets a timer, too.
  useSignalEffect(() => {
    const { roles, info } = room;
    const mayName = roles.isOwner.value || roles.mine.value === ChannelAdminRole.SUPER_ADMIN;
    if (!mayName || without.includes(info.micMode.value) || !isDue()) return undefined;
    const show = () =>
      showInTurn(async () => {
        // The page may have been closed or covered since the timer was set. Leaving before the two
        // writes keeps a hint that nobody saw from using up one of the three.
        if (page.scope.ended || !page.isOnTop.peek()) return;
        // Recorded before the dialog opens, so a hint counts even when it is closed at once.
        userSettingSet(COUNT, userSettingGetInt(COUNT) + 1);
        userSettingSet(LAST, Math.floor(Date.now() / 1000));
        const label = lookupMessage('channel_set_topic_hint_title');
        await showAppDialog((dialog) => <TitleHint room={room} close={() => dialog.close()} />, { name: 'TitleHintDialog', label });
      });
    // The minute runs from joining, not from this effect. Joined 20 seconds ago leaves 40 seconds
    // to wait; joined five minutes ago gives a negative rest, which is raised to 0.
    const rest = AFTER_MS - (Date.now() - room.joinedAt);
    return setScopedTimeout(page.scope, () => void show(), Math.max(rest, 0));
  });
}

/**
 * Name and topic are read from signals while rendering, so the cards show a new text after an
 * edit. The cards don't get close, so the dialog stays open and both can be filled in.
 */
function TitleHint({ room, close }: { room: Room; close: () => void }) {
  const { name, topic } = room.info;
  return (
    <div class="relative flex w-[343px] max-w-[calc(100cqw-32px)] flex-col rounded-sheet bg-white p-6 text-deep">
      <CompactIconButton label={lookupMessage('close')} class="absolute! inset-e-4 top-4" onPress={close}>
        <Picture name="assets/channel/general_close.webp" class="size-6" />
      </CompactIconButton>
      <h2 class="pe-6 font-bold text-2xl">{lookupMessage('channel_set_topic_hint_title')}</h2>
      <p class="mt-1.5 font-semibold text-base text-deep/30">{lookupMessage('channel_set_topic_hint_hint_content')}</p>
      <Card
        class="mt-2 bg-[#FFFBDA]"
        heading="channel_set_topic_hint_set_title"
        value={name.value}
        picture="assets/channel/img_title_hint.webp"
        onPress={() => editRoomName(room)}
      />
      <Card
        class="mt-3 bg-[#EBF0FF]"
        heading="channel_set_topic_hint_set_topic"
        value={topic.value}
        picture="assets/channel/img_topic_hint.webp"
        onPress={() => openRoomDescription(room)}
      />
    </div>
  );
}

interface CardProps {
  heading: PlainMessageKey;
  value: string;
  picture: PictureName;
  class: string;
  onPress: () => unknown;
}

/**
 * The tap sets the count to its limit whatever it was, say from 1 to 3, so isDue is false from
 * then on. That happens before the editor opens and doesn't depend on whether something is saved
 * there.
 */
function Card({ heading, value, picture, class: className, onPress }: CardProps) {
  return (
    <button
      type="button"
      class={`pressable relative flex min-h-27 items-start overflow-hidden rounded-card p-4 text-start ${className}`}
      onClick={() => {
        userSettingSet(COUNT, MOST); // who has found it needs no hint
        onPress();
      }}
    >
      <span class="flex min-w-0 flex-1 flex-col">
        <span class="font-extrabold text-black text-lg">{lookupMessage(heading)}</span>
        <span class="truncate text-deep/50 text-xs">
          <bdi>{value}</bdi>
        </span>
        <span class="mt-1.5 w-fit rounded-full bg-deep px-3 py-0.75 font-semibold text-white text-xs">
          {lookupMessage('channel_set_topic_hint_edit_button')}
        </span>
      </span>
      <Picture name={picture} class="-me-4 -my-4 h-27 w-30 shrink-0" />
    </button>
  );
}
