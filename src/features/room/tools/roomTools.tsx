/*
 * Holds the table of everything that can be done with a room from its "more" sheet, and the
 * functions that read it. `roomToolsFor` picks the entries of one section that this person may see
 * now, `toolLabel` names them and `runTool` carries one out. Since `runTool` waits for what `run`
 * returns and shows its failures, an entry that changes the room returns its promise, while one
 * that opens a sheet or page drops it with `void`. Their order in the table is their order on the
 * screen.
 */
import { openPage } from '#core/pages';
import { ServiceError, unaryCall } from '#core/rpc';
import { openChatsInRoom } from '#features/chat';
import { greetingEntrance, newcomerListMark } from '#features/chat/greetings/greetings';
import { unreadTotal } from '#features/chat/list/chatList';
import { hasAnyUnread } from '#features/quick-chats/catalogue';
import { mayOpenMusic, openMusic } from '#features/room-media/music/NowPlaying';
import { comma, lookupMessage, type PlainMessageKey } from '#l10n';
import { Channel } from '#proto/channel/channel_pb';
import { MicStatus } from '#proto/channel/enums_pb';
import { CloseToTalk } from '#proto/core/enums_pb';
import { runWithLoading, showLocalizedToast, showRequestError, showTwoButtonDialog } from '#ui/overlay';
import type { PictureName } from '#ui/pictures/names';
import { openPkModeSheet } from '../battle/Opponents';
import { openBookingSheet } from '../booking/BookingSheet';
import { play } from '../messages/play';
import type { Room } from '../room';
import { openMicManageSheet } from '../seats/managing/MicManagement';
import { openMicModeSheet } from '../seats/managing/MicModeSheet';
import { openCharmCounter } from '../seats/marks/CharmTag';
import { toggleRoomLock } from '../settings/lockRoom';
import { openRoomSettings } from '../settings/RoomSettings';
import { updateRoom } from '../settings/updateRoom';
import { openEffectSettingsSheet } from './EffectSettings';
import { areEffectsReduced, setCleanMode } from './effects';
import { micManagementMark, soundSettingMark } from './newMarks';
import { openFilms } from './openFilms';
import { openRoomDescription } from './roomTexts';

export type ToolSection = 'gameplay' | 'games' | 'switches';

/** One of the things that can be done with the room as a whole. */
export interface RoomTool {
  /** Under which title it stands; without one among the first, which look after the room. */
  section?: ToolSection;
  /**
   * Also serves as the key of the tile, so no two tools of one section may share it.
   */
  title: PlainMessageKey;
  /** What stands there instead of the title */
  label?: (room: Room) => string;
  picture: PictureName;
  /** How much of its tile the picture takes, unless a little */
  size?: 'half' | 'full';
  /** For a tool that switches something: how it looks while that is off. */
  offPicture?: PictureName;
  /**
   * Having this at all marks the tool as a switch: the sheet then stays open when it is tapped.
   */
  isOn?: (room: Room) => boolean;
  /** Tells that something here is new to the person. */
  mark?: { isDue(): boolean; clear?(): void };
  /** A word at its corner */
  badge?: (room: Room) => string;
  /** How much waits there */
  count?: () => number;
  /**
   * Called while the sheet renders. Conditions that read signals with `value` let a tool come or
   * go while the sheet is open; `peek` wouldn't.
   */
  isVisible: (room: Room) => boolean;
  /**
   * A returned promise keeps the loading state up until it settles, and its rejection is shown to
   * the person.
   */
  run: (room: Room) => unknown;
}

const manages = ({ roles }: Room) => roles.isManager.value;

/** The seats beyond the host's and the boss's, if somebody sits there. */
const takenSeats = ({ seats }: Room) => seats.all.peek().filter(({ micUid }, position) => micUid > 0n && position > 1);

/** Frees all seats but the first two, once the person has seen who sits there, and goes on with `then`. */
async function clearSeats(room: Room, title: PlainMessageKey, then: () => Promise<unknown> = async () => {}): Promise<void> {
  // These names are for the question alone. `clear` looks at the seats again, so it also meets
  // whoever sat down while the dialog was open.
  const names = takenSeats(room).map(({ userInfo }) => userInfo?.nickname);
  let refusal: unknown;
  async function clear() {
    // One after another. A refusal for lack of permission is remembered and the loop goes on; any
    // other error ends it, and `then` isn't reached.
    for (const { micId } of takenSeats(room)) {
      await room.seats.removeFrom(micId).catch((error) => {
        if (!(error instanceof ServiceError && error.reason === 'NO_PERMISSION')) throw error;
        refusal = error; // who stands higher stays
      });
    }
    // Runs even if somebody stayed, so 'batch_lock' still goes on to lock the seats.
    await then();
  }
  // With nobody to remove there is nothing to ask: 'batch_lock' locks at once and
  // 'ladder_channel_clear_mic' does nothing.
  if (!names.length) return clear();
  await showTwoButtonDialog({ title: lookupMessage(title), message: names.join(comma()), onConfirm: clear });
  // Shown once, after the dialog, however many people stayed; the last refusal stands for all.
  if (refusal) showRequestError(refusal);
}

/** Lets the service pick one of those who sit on a seat. */
async function drawSeat({ id: channelId, seats }: Room) {
  // A draw needs two people. Unlike `takenSeats` this counts the first two seats too, so a host
  // and one guest are enough.
  if (seats.all.peek().filter(({ micUid }) => micUid > 0n).length < 2) return showLocalizedToast('draw_game_tips');
  await unaryCall(Channel.method.ballot, { channelId });
}

/** In the order in which they are offered. */
const tools: readonly RoomTool[] = [
  {
    title: 'channel_setting_title',
    picture: 'assets/channel/ico_room_nav_rmanagetheroom.webp',
    size: 'half',
    isVisible: manages,
    // Without `void`, `runTool` would wait for the sheet's promise and keep its loading state up
    // as long.
    run: (room) => void openRoomSettings(room),
  },
  {
    title: 'channel_topic_title',
    picture: 'assets/channel/ic_room_more_topic.webp',
    isVisible: ({ info }) => info.has('topicTools'),
    run: (room) => void openRoomDescription(room),
  },
  {
    title: 'contact_title_tab_group',
    picture: 'assets/channel/ic_room_more_me_group.webp',
    isVisible: ({ info }) => info.has('topicTools'),
    // The import is awaited, so a failure to load reaches `runTool`. The promise of
    // `openRoomGroups` is dropped, hence its own `catch`.
    run: async (room) => void (await import('./RoomGroups')).openRoomGroups(room).catch(showRequestError),
  },
  {
    title: 'channel_message',
    picture: 'assets/channel/ic_54_room_message.webp',
    count: () => unreadTotal.value,
    isVisible: () => true,
    run: () => void openChatsInRoom(),
  },
  {
    title: 'close_friend_batch_greet_dialog_title',
    picture: 'assets/channel/channel_find_newer.webp',
    mark: newcomerListMark,
    isVisible: () => greetingEntrance.value?.newerListEnter ?? false,
    run: async () => void (await import('#features/chat/greetings/NewcomerSheet')).openNewcomerSheet(),
  },
  {
    title: 'lock_room',
    picture: 'assets/channel/ic_54_room_lockroom.webp',
    offPicture: 'assets/channel/room_lock_off.webp',
    isOn: ({ info }) => info.isLocked.value,
    // Who looks after the room tells its friends how to get in.
    label: ({ info }) => /^\d{4}$/.exec(info.password.value)?.[0] ?? '',
    isVisible: manages,
    run: (room) => void toggleRoomLock(room),
  },
  {
    title: 'channel_mic_mode',
    picture: 'assets/channel/ic_54_room_switchmic.webp',
    // Two conditions hold here: the person must manage the room, and the room must have the
    // feature.
    isVisible: (room) => manages(room) && room.info.has('seatQueue'),
    run: (room) => void openMicModeSheet(room),
  },
  {
    title: 'automatic_lock_mic',
    picture: 'assets/channel/room_lockmic_on.webp',
    offPicture: 'assets/channel/room_lockmic_off.webp',
    isOn: ({ seats }) => seats.autoLock.value,
    isVisible: (room) => manages(room) && room.info.has('lockTool'),
    async run({ seats }) {
      // The wished state is fixed before the call, because the signal may have changed by the time
      // the toast is chosen. If the call fails, the toast is skipped and `runTool` shows the
      // error.
      const isOn = !seats.autoLock.peek();
      await seats.setAutoLock(isOn);
      showLocalizedToast(isOn ? 'channel_automatic_on_toast' : 'channel_automatic_off_toast');
    },
  },
  {
    title: 'channel_mic_manage',
    picture: 'assets/channel/room_lockmic_on.webp',
    mark: micManagementMark,
    isVisible: micManagementMark.isFor,
    run: (room) => void openMicManageSheet(room),
  },
  {
    title: 'forbid_publish_channel_msg',
    picture: 'assets/channel/ic_54_room_closescreen.webp',
    offPicture: 'assets/channel/room_clearscreen_off.webp',
    isOn: ({ info }) => info.isChatClosed.value,
    isVisible: manages,
    // Sends the opposite of the present state: a closed chat asks for `ALL_ALLOWED`, an open one
    // for `NOT_ALLOWED`. The promise is returned, so the loading state lasts until the service
    // answers.
    run: ({ id, info }) => updateRoom(id, { closeToTalk: info.isChatClosed.peek() ? CloseToTalk.ALL_ALLOWED : CloseToTalk.NOT_ALLOWED }),
  },
  {
    title: 'channel_no_picture',
    picture: 'assets/channel/ic_54_room_picture_on.webp',
    offPicture: 'assets/channel/room_nopicture_off.webp',
    isOn: ({ info }) => info.areFiguresProhibited.value,
    isVisible: manages,
    run: ({ id, info }) => updateRoom(id, { prohibitionOfFigure: !info.areFiguresProhibited.peek() }),
  },
  {
    title: 'channel_music',
    picture: 'assets/channel/channel_more_function_music.png',
    isVisible: mayOpenMusic,
    run: openMusic,
  },
  {
    title: 'channel_video_btn_play_text',
    picture: 'assets/channel/ic_48_playvideo.webp',
    isVisible: (room) => manages(room) && room.films.isCinema.value,
    run: openFilms,
  },
  {
    title: 'quick_chat_setting_page_title',
    picture: 'assets/channel/channel_bottom_icon_voiceball.webp',
    mark: { isDue: hasAnyUnread },
    // For people on a seat alone; the same holds for the sound effects below.
    isVisible: ({ seats }) => seats.mine.value !== undefined,
    run: async (room) => void (await import('#features/quick-chats/openQuickChats')).openQuickChats(room),
  },
  {
    title: 'channel_sound_effect',
    picture: 'assets/channel/channel_sound_effect.webp',
    isVisible: ({ seats }) => seats.mine.value !== undefined,
    run: async (room) => void (await import('#features/quick-chats/RoomEffects')).openRoomEffects(room),
  },
  {
    title: 'volume_setting',
    picture: 'assets/channel/music_volume_plus.png',
    mark: soundSettingMark,
    isVisible: soundSettingMark.isFor,
    run: async ({ sound, microphone }) =>
      void (await import('#features/room-media/VolumeSheet')).openVolumeSheet(sound, microphone.isSeated),
  },
  {
    title: 'feed_back',
    picture: 'assets/channel/ic_54_room_feedback.webp',
    isVisible: () => true,
    run: () => void openPage('mySettingFeedback'),
  },
  {
    title: 'ladder_channel_clear_mic',
    picture: 'assets/channel/ic_54_room_mic_off.webp',
    isVisible: (room) => manages(room) && room.info.has('hire'),
    run: (room) => void clearSeats(room, 'ladder_channel_clear_mic').catch(showRequestError),
  },
  {
    title: 'batch_lock',
    picture: 'assets/channel/room_lock_all_mic2.webp',
    isVisible: (room) => manages(room) && room.info.has('hire'),
    // The lock is handed over as `then`, so it follows the removals and not the other way round.
    // The `catch` is needed because the promise is dropped.
    run: (room) => void clearSeats(room, 'batch_lock', () => room.seats.setAll(MicStatus.LOCK)).catch(showRequestError),
  },
  {
    title: 'batch_unlock',
    picture: 'assets/channel/room_unlock_all_mic2.webp',
    isVisible: (room) => manages(room) && room.info.has('hire'),
    // Nobody loses a seat by this, so it asks nothing and goes straight to the service.
    run: ({ seats }) => seats.setAll(MicStatus.NORMAL),
  },
  {
    section: 'gameplay',
    title: 'red_packet_lucky_bag',
    picture: 'assets/channel/channel_more_function_red_packet.png',
    size: 'half',
    // Without bounds from the room the tool stays hidden.
    isVisible: ({ packets }) => packets.bounds.value !== undefined,
    run: () => void openPage('red_packet_setting'),
  },
  {
    section: 'games',
    title: 'channel_gif_emoji_title1',
    picture: 'assets/channel/Dice.png',
    size: 'full',
    isVisible: () => true,
    run: (room) => play(room, 'dice'),
  },
  {
    section: 'games',
    title: 'channel_gif_emoji_title2',
    picture: 'assets/channel/rockpaperscissors.png',
    size: 'full',
    isVisible: () => true,
    run: (room) => play(room, 'hands'),
  },
  {
    section: 'games',
    title: 'draw_between_mic',
    picture: 'assets/channel/randomone.png',
    size: 'full',
    isVisible: () => true,
    run: drawSeat,
  },
  {
    section: 'games',
    title: 'cross_room_pk_button',
    picture: 'assets/channel/in_channel_start_pk_logo.webp',
    size: 'half',
    // `more` can still be undefined, and the comparison with `true` turns that into a plain no.
    isVisible: (room) => manages(room) && room.info.more.value?.showPkBtn === true,
    run: (room) => void openPkModeSheet(room),
  },
  {
    section: 'games',
    title: 'gang_up_booking_receiver_dialog_title',
    picture: 'assets/channel/ic_channel_gang_up_booking_alarm.webp',
    size: 'half',
    isVisible: ({ info, seats }) => info.has('outsideGame') && seats.mine.value !== undefined,
    run: (room) => void openBookingSheet(room),
  },
  {
    section: 'games',
    title: 'channel_charm_switcher',
    picture: 'assets/channel/ic_charm_switcher.png',
    size: 'half',
    isVisible: manages,
    run: (room) => void openCharmCounter(room),
  },
  {
    section: 'switches',
    title: 'channel_function_setting_effect_setting',
    picture: 'assets/channel/channel_more_function_special_effect_on.png',
    size: 'half',
    // One restriction is enough for the word: gifts on 'expensive' with rides still shown count as
    // reduced. An empty text shows no badge.
    badge: () => (areEffectsReduced() ? lookupMessage('control_off') : ''),
    isVisible: () => true,
    run: (room) => void openEffectSettingsSheet(room),
  },
  {
    section: 'switches',
    title: 'channel_function_setting_clear_screen',
    picture: 'assets/channel/channel_more_function_clear_screen_ic.png',
    size: 'half',
    isVisible: () => true,
    // This entry goes one way and never switches clean mode off. Having no `isOn`, it closes the
    // sheet first, which leaves the cleared room in view.
    run: (room) => setCleanMode(room, true),
  },
];

/** What this person can do with this room now. */
export const roomToolsFor = (room: Room, among?: ToolSection): readonly RoomTool[] =>
  tools.filter(({ section, isVisible }) => section === among && isVisible(room));

export function runTool(room: Room, { run, mark }: RoomTool): Promise<unknown> {
  // The mark goes as soon as the tool is tapped, whether or not it then succeeds. Some marks can't
  // be cleared: the one for quick chats follows `hasAnyUnread` instead.
  mark?.clear?.();
  // The async wrapper turns an error thrown directly by `run` into a rejection, so `catch` sees
  // both kinds and the returned promise doesn't pass them on.
  return runWithLoading(async () => run(room)).catch(showRequestError);
}

/**
 * An empty label has to fall back to the title, which `??` wouldn't do. For the lock, a password
 * of exactly four digits such as 4821 becomes the label; with any other, or none, the title stands
 * there.
 */
export const toolLabel = ({ title, label }: RoomTool, room: Room): string => label?.(room) || lookupMessage(title);
