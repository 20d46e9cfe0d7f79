import { watchRoomLoad } from '#core/roomLoad';
import type { Scope } from '#core/scope';
import { createRoomGifts } from '#features/gifts/roomGifts';
import { createQuickSounds } from '#features/room-media/quickSounds';
import { createSound } from '#features/room-media/sound';
import { createActivities } from './activities/activities';
import { createBattle } from './battle/battle';
import { createBooking } from './booking/booking';
import { createTeamBot } from './bot/teamBot';
import { createBoxes } from './boxes/boxes';
import { createSeatEmojis } from './emojis/seatEmojis';
import { createEntrances } from './entrances/entrances';
import { createFanGroup } from './fanGroup/fanGroup';
import { createGround, type Entry } from './ground';
import { createAudience } from './members/audience';
import { createFlyingTexts } from './messages/flying';
import { createInputPanel } from './messages/inputPanel';
import { createPk } from './pk/pk';
import { createPraise } from './praise/praise';
import { createPublishing } from './publishing/publishing';
import { createHourRank } from './rankings/hourRank';
import { keepAwake } from './seats/keepAwake';
import { createWaitList } from './seats/managing/waitList';
import { createCharm } from './seats/marks/charm';
import { createCouples } from './seats/marks/couples';
import { createDraw } from './seats/marks/draw';
import { createGameIds } from './seats/marks/gameIds';
import { createLuckyWaves } from './seats/marks/luckyWaves';
import { watchMicNotices } from './seats/microphone/micNotices';
import { createMicrophone } from './seats/microphone/microphone';

/** The room that the person has entered: everything that lives as long as the stay. Each part is a model of its own. */
export function createRoom(entry: Entry, scope: Scope) {
  const ground = createGround(entry, scope);
  // These are known to other parts, too.
  const microphone = createMicrophone(ground);
  const publishing = createPublishing(ground);
  const sound = createSound({ ...ground, microphone });

  createTeamBot({ ...ground, publishing });
  keepAwake(ground);
  watchMicNotices(microphone, sound.ownVoice?.volume, scope);
  watchRoomLoad(ground.id, scope);

  return {
    ...ground,
    joinedAt: Date.now(),
    activities: createActivities(ground),
    audience: createAudience(ground),
    battle: createBattle(ground),
    booking: createBooking(ground),
    boxes: createBoxes(ground),
    charm: createCharm(ground),
    couples: createCouples(ground),
    draw: createDraw(ground),
    entrances: createEntrances(ground),
    fanGroup: createFanGroup(ground),
    flyingTexts: createFlyingTexts(ground),
    gameIds: createGameIds(ground),
    gifts: createRoomGifts(ground),
    hourRank: createHourRank(ground),
    input: createInputPanel(ground),
    luckyWaves: createLuckyWaves(ground),
    microphone,
    pk: createPk(ground),
    praise: createPraise(ground),
    publishing,
    quickSounds: createQuickSounds(sound, scope),
    seatEmojis: createSeatEmojis(ground),
    sound,
    waitList: createWaitList(ground),
  };
}

export type Room = ReturnType<typeof createRoom>;
