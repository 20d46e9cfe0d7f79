/*
 * Joins the modules about rooms into the single Area object that describes them to the server. It
 * holds almost no logic: the modules bring the functions, and the lists here sort them by
 * occasion, such as every second, after a gift, or in the life of the world's people. A function
 * that is exported by its module but not named here isn't hooked up through this object.
 */
import type { Area } from '#server/base/service';
import * as activities from './activities';
import * as audio from './audio/calls';
import * as quickSounds from './audio/quickSounds';
import * as backgrounds from './backgrounds';
import * as battles from './battles/battles';
import { matchRooms } from './battles/search';
import * as beans from './beans';
import * as booking from './booking';
import * as boxes from './boxes';
import * as charm from './charm';
import * as chat from './chat';
import * as company from './company';
import * as fanGroup from './fanGroup';
import * as guests from './guests';
import * as heartbeat from './heartbeat';
import * as hourRank from './hourRank';
import * as joining from './joining';
import { endConversations, talkWithGuests, thankForGift } from './life/conversation';
import { giveSeats } from './life/hosting';
import { comeAndGo, keepCompany } from './life/visits';
import * as members from './members';
import { showPictures } from './newPicture';
import * as outsideGame from './outsideGame/outsideGame';
import * as teamInvites from './outsideGame/teamInvites';
import { joinTeams, praiseTeammates } from './outsideGame/teamLife';
import * as packetCalls from './packets/calls';
import { leaveLargeBag, shareLuckyBag } from './packets/life';
import { returnPackets } from './packets/packets';
import * as pk from './pk';
import * as praise from './praise';
import { tellCrowds } from './presence';
import * as roles from './roles';
import * as seatOperations from './seatOperations';
import * as settings from './settings';
import { roomTables } from './tables';
import * as waitList from './waitList';
import { renewBanners } from './worldBanners';

/**
 * The entries of files are whole modules, such as activities, whose routes function registers its
 * calls on the router. The other lists hold single functions, so one module can appear in several
 * places: battles is in files, everySecond and given. Each entry of life names its function under
 * besideGuests or anywhere, and some add a chance.
 */
export const room: Area = {
  tables: roomTables,
  files: [
    activities,
    backgrounds,
    battles,
    beans,
    boxes,
    charm,
    company,
    pk,
    praise,
    hourRank,
    joining,
    members,
    outsideGame,
    teamInvites,
    packetCalls,
    guests,
    roles,
    seatOperations,
    waitList,
    fanGroup,
    settings,
    chat,
    heartbeat,
    audio,
    quickSounds,
  ],
  addresses: { '/sounds/': () => quickSounds.serveSounds },
  everySecond: [
    heartbeat.sweepRooms,
    tellCrowds,
    pk.endPks,
    battles.answerChallenges,
    matchRooms,
    boxes.tellPrizes,
    returnPackets,
    hourRank.endHour,
    backgrounds.endBackgrounds,
    showPictures,
    endConversations,
    renewBanners,
  ],
  // The calls run one after the other, and if one throws, those after it are skipped. Nothing
  // derives them from files, so a module that begins to keep something about a person needs its
  // own call here. Booking takes part in the area through this method alone.
  forgetPerson(service, uid) {
    joining.forgetPerson(service, uid);
    beans.forgetBeans(service, uid);
    quickSounds.forgetPerson(service, uid);
    booking.forgetPerson(service, uid);
  },
  parted: [joining.putOutBlocked],
  given: [charm.countForCharm, boxes.fillBoxes, battles.countForBattle, pk.countForPk, activities.countForTasks, thankForGift],
  life: [
    { besideGuests: keepCompany },
    { besideGuests: talkWithGuests },
    { besideGuests: giveSeats },
    { besideGuests: comeAndGo, chance: 0.08 },
    { besideGuests: shareLuckyBag },
    { anywhere: leaveLargeBag, chance: 0.005 },
    { anywhere: joinTeams },
    { besideGuests: teamInvites.comeAlong, chance: 0.2 },
    { besideGuests: outsideGame.playElsewhere, chance: 0.04 },
    { anywhere: praiseTeammates, chance: 0.02 },
  ],
};
