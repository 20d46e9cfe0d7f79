import { signal } from '@preact/signals';
import { watchRoomLoad } from '#core/roomLoad';
import type { Scope } from '#core/scope';
import { currentUserId } from '#core/session';
import { createRoomGame } from '#features/games/roomGame';
import { createRoomGifts } from '#features/gifts/roomGifts';
import { createQuickSounds } from '#features/room-media/quickSounds';
import { createSound } from '#features/room-media/sound';
import type { QuickJoinChannelResp } from '#proto/channel/joining_pb';
import { MicMode } from '#proto/core/enums_pb';
import { createActivities } from './activities/activities';
import { createBattle } from './battle/battle';
import { createBeat, followInBeat } from './beat';
import { createBooking } from './booking/booking';
import { createTeamBot } from './bot/teamBot';
import { createBoxes } from './boxes/boxes';
import { createSeatEmojis } from './emojis/seatEmojis';
import { createEntrances } from './entrances/entrances';
import { createFanGroup } from './fanGroup/fanGroup';
import { createAudience } from './members/audience';
import { createChat } from './messages/chat';
import { createFlyingTexts } from './messages/flying';
import { giftLines } from './messages/giftLines';
import { createInputPanel } from './messages/inputPanel';
import { createPk } from './pk/pk';
import { createPraise } from './praise/praise';
import { createPublishing } from './publishing/publishing';
import { createHourRank } from './rankings/hourRank';
import { createRoles } from './roles/roles';
import { listenToRoom } from './roomEvents';
import { createRoomInfo } from './roomInfo';
import { keepAwake } from './seats/keepAwake';
import { createWaitList } from './seats/managing/waitList';
import { createCharm } from './seats/marks/charm';
import { createCouples } from './seats/marks/couples';
import { createDraw } from './seats/marks/draw';
import { createGameIds } from './seats/marks/gameIds';
import { createLuckyWaves } from './seats/marks/luckyWaves';
import { watchMicNotices } from './seats/microphone/micNotices';
import { createMicrophone } from './seats/microphone/microphone';
import { createSeats } from './seats/seats';

/**
 * The room that the person has entered: everything that lives as long as the stay. Each part is a model of its own;
 * what needs another part is given it here.
 */
export function createRoom(joined: QuickJoinChannelResp, source: number, scope: Scope) {
  const id = joined.channelId;
  const on = listenToRoom(scope);
  const beat = createBeat(scope);
  const roles = createRoles(joined, on);
  const info = createRoomInfo(joined, on, scope);
  const game = createRoomGame(id, { on, micMode: info.micMode, scope });
  const seats = createSeats(id, {
    on,
    scope,
    micMode: info.micMode,
    allowedCounts: joined.micCountSet,
    isPlaying: game.isPlaying,
  });
  const shownSeats = followInBeat(seats.all, beat, scope);
  const waitList = createWaitList(id, { on, scope, isSeated: () => seats.mine.peek() !== undefined, micMode: info.micMode });
  const audience = createAudience(id, { on, scope, seats: shownSeats, onlineCount: info.onlineCount });
  const microphone = createMicrophone(seats.mine, scope);
  const charm = createCharm(id, { on, scope, more: info.more });
  const draw = createDraw(id, { on, scope, seats: seats.all });
  keepAwake(seats.all, scope);
  const battle = createBattle(id, { scope, more: info.more });
  const boxes = createBoxes(id, { on, scope, tabId: info.tabId });
  const luckyWaves = createLuckyWaves(scope);
  const hourRank = createHourRank(id, scope);
  const couples = createCouples({ on, scope, seats: seats.all, isLoaded: seats.isLoaded });
  const gameIds = createGameIds({ on, scope, seats: seats.all });
  const chat = createChat(id, { on, beat, scope, roles, info, joined, draw, game });
  const pk = createPk(id, { on, scope, seats: seats.all, more: info.more, tellChat: chat.add });
  const publishing = createPublishing(id, { on, scope, roles, info, chat });
  const praise = createPraise(id, { scope, seats: seats.all, mySeat: seats.mine, micMode: info.micMode, chat });
  createTeamBot(id, { scope, seats: seats.all, mySeat: seats.mine, info, roles, publishing, chat });
  const flyingTexts = createFlyingTexts(on);
  const input = createInputPanel(chat);
  const seatEmojis = createSeatEmojis(id, { on, scope, mySeat: seats.mine, more: info.more });
  const booking = createBooking(id, { on, scope, seats: seats.all });
  /** The person hears nothing of the room. Nobody else notices. */
  const isSoundOff = signal(false);
  const sound = createSound(joined.rtcInfo, { microphone, isSoundOff, micMode: info.micMode, scope });
  watchMicNotices({ microphone, volume: sound.ownVoice?.volume, scope });
  const quickSounds = createQuickSounds(sound.player, scope);
  watchRoomLoad(id, scope);
  /** The person wants to see the room without effects and banners. */
  const isClean = signal(false);
  const entrances = createEntrances({ on, scope, isClean });
  const gifts = createRoomGifts(id, {
    scope,
    isClean,
    more: info.more,
    isOnStage: () => info.micMode.peek() === MicMode.KTV_MODE && seats.all.peek()[0]?.micUid === currentUserId.peek(),
    tellChat: (given) => giftLines(given, seats.all.peek()).forEach(chat.add),
  });
  const activities = createActivities(id, info.tabId, scope);
  const fanGroup = createFanGroup(id, { on, scope, roles, micMode: info.micMode });
  /** The first push can arrive from now on. */
  const isConnected = signal(false);
  const people = { roles, seats, waitList, audience, charm, couples, gameIds, draw };
  return {
    id,
    source,
    joined,
    joinedAt: Date.now(),
    scope,
    on,
    info,
    ...people,
    /** The seats for the screen, which follows them in the room's beat. */
    shownSeats,
    pk,
    hourRank,
    luckyWaves,
    boxes,
    battle,
    microphone,
    chat,
    flyingTexts,
    entrances,
    gifts,
    game,
    activities,
    fanGroup,
    publishing,
    input,
    seatEmojis,
    booking,
    praise,
    isSoundOff,
    sound,
    quickSounds,
    isClean,
    isConnected,
  };
}

export type Room = ReturnType<typeof createRoom>;
