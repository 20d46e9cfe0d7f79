/*
 * Builds the one object through which the rest of the program reaches a room during a stay. The
 * ground comes first, from the entry and the scope, and the parts are then built upon it; a part
 * that needs the microphone, the sound, the songs or the publishing gets that as an added
 * property. So the order of creation is the order of dependence. Once the parts exist, the last
 * gifts of a PK are set up and the moments are made, since both take the finished parts. The types
 * are inferred from the functions, so a new part shows up in them without further work.
 */
import { computed } from '@preact/signals';
import { watchRoomLoad } from '#core/roomLoad';
import type { Scope } from '#core/scope';
import { createRoomGifts } from '#features/gifts/roomGifts';
import { createQuickChats } from '#features/quick-chats/quickChats';
import { createFilms } from '#features/room-media/films/films';
import { createKaraoke } from '#features/room-media/karaoke/karaoke';
import { createMusic } from '#features/room-media/music/music';
import { createSongPlayer } from '#features/room-media/songs/songPlayer';
import { createSound } from '#features/room-media/sound';
import { createActivities } from './activities/activities';
import { createBattle } from './battle/battle';
import { createBooking } from './booking/booking';
import { createTeamBot } from './bot/teamBot';
import { createBoxes } from './boxes/boxes';
import { createSeatEmojis } from './emojis/seatEmojis';
import { createEntrances } from './entrances/entrances';
import { createLatestGuests } from './entrances/latest';
import { createFanGroup } from './fanGroup/fanGroup';
import { createTeamInvite } from './gameBar/teamInvite';
import { createGround, type Entry } from './ground/ground';
import { createCalls } from './inviting/calls';
import { createAudience } from './members/audience';
import { createFlyingTexts } from './messages/flying';
import { createInputPanel } from './messages/inputPanel';
import { createMentioned } from './messages/mentioned';
import { createMoments } from './moments';
import { createPackets } from './packets/packets';
import { hurryLastGifts } from './pk/lastGifts';
import { createPk } from './pk/pk';
import { createPraise } from './praise/praise';
import { createPublishing } from './publishing/publishing';
import { createHourRank } from './rankings/hourRank';
import { tellWhenPlaying } from './seats/backstage';
import { keepAwake } from './seats/keepAwake';
import { createWaitList } from './seats/managing/waitList';
import { createCharm } from './seats/marks/charm';
import { createCouples } from './seats/marks/couples';
import { createDraw } from './seats/marks/draw';
import { createGameIds } from './seats/marks/gameIds';
import { createLuckyWaves } from './seats/marks/luckyWaves';
import { watchMicNotices } from './seats/microphone/micNotices';
import { createMicrophone } from './seats/microphone/microphone';

/** Each part of a room is a model of its own. */
function createParts(entry: Entry, scope: Scope) {
  const ground = createGround(entry, scope);
  // These are known to other parts, too.
  const microphone = createMicrophone(ground);
  // Made ahead of the returned object because the team bot takes it too; both then work with the
  // same instance.
  const publishing = createPublishing(ground);
  // The sound takes the microphone, and the song player takes the sound, so these three lines
  // can't change places.
  const sound = createSound({ ...ground, microphone });
  const songs = createSongPlayer(sound, scope);

  // This call and the next two keep no result: they matter for what they start, not for anything a
  // component could read.
  createTeamBot({ ...ground, publishing });
  keepAwake(ground);
  tellWhenPlaying(ground);
  // A singer's microphone opens with the song.
  const isToTalk = computed(() => microphone.isSeated.value && !ground.info.has('songStage'));
  // The spread comes first, so that isToTalk replaces the microphone's own isSeated for the
  // notices alone. Somebody seated in a room with a song stage counts as seated everywhere else,
  // but here the value is true && !true, which is false. The volume is undefined where the sound
  // has no voice of one's own.
  watchMicNotices({ ...microphone, isSeated: isToTalk }, sound.ownVoice?.volume, scope);
  watchRoomLoad(ground.id, scope);

  // The ground's members lie directly on the room, which is how components come to room.info,
  // room.seats and room.shownSeats. A part listed below the spread replaces a member of the ground
  // with the same name, so new names must not clash. Karaoke and music get the same song player.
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
    films: createFilms(ground),
    flyingTexts: createFlyingTexts(ground),
    gameIds: createGameIds(ground),
    gifts: createRoomGifts(ground),
    hourRank: createHourRank(ground),
    input: createInputPanel(ground),
    karaoke: createKaraoke({ ...ground, microphone, songs }),
    luckyWaves: createLuckyWaves(ground),
    mentioned: createMentioned(ground),
    microphone,
    music: createMusic({ ...ground, songs }),
    packets: createPackets(ground),
    pk: createPk(ground),
    praise: createPraise(ground),
    publishing,
    calls: createCalls(ground),
    newGuests: createLatestGuests(ground),
    teamInvite: createTeamInvite(ground),
    quickChats: createQuickChats({ ...ground, sound }),
    seatEmojis: createSeatEmojis(ground),
    sound,
    waitList: createWaitList(ground),
  };
}

export type Parts = ReturnType<typeof createParts>;

/** The room that the person has entered: everything that lives as long as the stay. */
export function createRoom(entry: Entry, scope: Scope) {
  const parts = createParts(entry, scope);
  // Needs the parts of this very stay, so it can only run once createParts has returned.
  hurryLastGifts(parts);
  // The moments take the finished parts as their argument and therefore can't be a line in the
  // object that createParts returns.
  return { ...parts, moments: createMoments(parts) };
}

export type Room = ReturnType<typeof createRoom>;
