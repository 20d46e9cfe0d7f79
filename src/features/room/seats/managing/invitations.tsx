import { logWarn } from '#core/log';
import { routeStackContains } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { setScopedTimeout } from '#core/scope';
import { currentUserId } from '#core/session';
import { takeTurn } from '#core/store/howOften';
import { userSettingGetText, userSettingSet } from '#core/store/userSettings';
import { lookupMessage } from '#l10n';
import { askPermission } from '#platform/permissions';
import { Channel } from '#proto/channel/channel_pb';
import { HugUpType, MicSpaceMode, MicStatus } from '#proto/channel/enums_pb';
import { UserAgreeInviteType } from '#proto/channel/seats_pb';
import { MicMode } from '#proto/core/enums_pb';
import { showInTurn, showRequestError, showTwoButtonDialog } from '#ui/overlay';
import type { Room } from '../../room';
import { holdMic } from '../holdMic';

const NOTICE_MS = 1_000;

/** Asks who was brought onto a seat whether they want to talk, and invites who has listened for a while. */
export function watchInvitations(room: Room): void {
  room.on('channelOpMic', ({ operation }) => {
    const isForMe = operation.case === 'hugUpMic' && operation.value.targetUid === currentUserId.peek();
    if (isForMe && operation.value.hugUpType === HugUpType.INVITE) setScopedTimeout(room.scope, () => void askToTalk(room), NOTICE_MS);
  });
  setScopedTimeout(room.scope, () => void showInTurn(() => inviteByItself(room)), DELAY_MS);
}

async function askToTalk({ id, seats, microphone }: Room): Promise<void> {
  if (!seats.mine.peek()) return;
  const wantsTo = await showTwoButtonDialog({
    message: lookupMessage('channel_self_be_hug_up_mic'),
    cancelLabel: lookupMessage('channel_invite_up_mic_navigate_up'),
    confirmLabel: lookupMessage('channel_invite_up_mic_positive_up'),
    dismissible: false,
    name: 'UpMicNoticeDialog',
  });
  if (!wantsTo || (await askPermission('microphone')) !== 'granted') return void seats.leave().catch(showRequestError);
  microphone.setSelfMute(false);
  const answer = { type: UserAgreeInviteType.INVITE, channelId: id, opUid: currentUserId.peek() };
  await unaryCall(Channel.method.userAgreeInvite, answer, { silent: true }).catch((error) =>
    logWarn('channel_live_manager', 'userAgreeInvite', error),
  );
}

const DELAY_MS = 10_000;
const DAILY = 3;
const SAME_ROOM_MS = 3_600_000;
const OTHER_ROOM_MS = 600_000;

const texts = {
  [MicMode.LOBBY_MODE]: 'channel_mic_invite_txt',
  [MicMode.ENTERTAINMENT_MODE]: 'channel_mic_invite_txt',
  [MicMode.YOUTUBE_MODE]: 'channel_mic_invite_txt',
  [MicMode.KTV_MODE]: 'channel_mic_invite_txt_for_music',
  [MicMode.MINI_GAME_MODE]: 'channel_mic_invite_txt_for_game',
  [MicMode.HIGH_AUDIO_QUALITY_MODE]: 'channel_mic_invite_txt_for_game',
} as const;
const gameModes: readonly MicMode[] = [MicMode.MINI_GAME_MODE, MicMode.HIGH_AUDIO_QUALITY_MODE];

/** Notes that the person is invited; false when they were often enough, or a moment ago. */
function mayInvite(roomId: bigint, mode: MicMode): boolean {
  const keyOf = (name: string) => `${name}_${currentUserId.peek()}`;
  const roomKey = keyOf('lastAutoInviteChannelId_');
  const countKey = keyOf(gameModes.includes(mode) ? 'todayAutoInviteCountForGame_' : 'todayAutoInviteCount_');
  const every = userSettingGetText(roomKey) === String(roomId) ? SAME_ROOM_MS : OTHER_ROOM_MS;
  const dayKey = `${countKey}_since`;
  if (!takeTurn({ key: keyOf('lastAutoInviteTime_'), every, perDay: DAILY, countKey, dayKey })) return false;
  userSettingSet(roomKey, String(roomId));
  return true;
}

/** Proposes a free seat to somebody who listens where others talk. */
async function inviteByItself(room: Room): Promise<void> {
  if (room.scope.ended) return;
  const { seats, roles, info } = room;
  const mode = info.micMode.peek();
  const isRanked = mode === MicMode.LOBBY_MODE && seats.spaceMode.peek() === MicSpaceMode.RANK_MODE;
  const text = texts[mode as keyof typeof texts];
  if (!text || isRanked || !routeStackContains('channel_live') || roles.isManager.peek() || seats.mine.peek() || !seats.autoInvite.peek())
    return;
  const all = seats.all.peek();
  const isOpen = all.some((seat) => !seat.micUid && seat.micStatus !== MicStatus.LOCK) && all.some((seat) => seat.micUid);
  if (!isOpen || !mayInvite(room.id, mode)) return;

  const accepted = await showTwoButtonDialog({
    message: lookupMessage(text, { n: room.joined.peek().enterEvent?.username ?? '' }),
    cancelLabel: lookupMessage('channel_invite_up_mic_navigate_up'),
    confirmLabel: lookupMessage('voice_match_float_button_accept'),
    name: 'channel_mic_invite',
  });
  if (accepted && !room.scope.ended) await holdMic(room).catch(showRequestError);
}
