/*
 * Gathers what makes up the profile area into one object: its tables, the modules that answer
 * calls, the handlers for picture addresses, and the work that runs without a request.
 */
import type { Area } from '#server/base/service';
import * as album from './album';
import { serveAvatars } from './avatars';
import * as badges from './badges';
import * as choosingTags from './choosingTags';
import { serveGamePictures } from './gamePictures';
import * as medals from './medals';
import * as premium from './premium';
import * as privacy from './privacy';
import * as profiles from './profiles';
import * as strength from './strength';
import { profileTables } from './tables';
import { gamePicturesPath } from './tagCollections';
import * as tags from './tags';
import * as vip from './vip';
import * as visits from './visits';
import * as voiceCard from './voiceCard';
import * as wantedNotices from './wantedNotices';
import * as wardrobe from './wardrobe';

/**
 * Each entry in addresses is a function that gives the handler. serveAvatars builds its handler
 * from the service, while serveGamePictures already is one and therefore stands behind an arrow.
 */
export const profile: Area = {
  tables: profileTables,
  files: [profiles, album, tags, choosingTags, strength, privacy, badges, wardrobe, vip, premium, medals, voiceCard, visits, wantedNotices],
  addresses: { '/avatar/': serveAvatars, [gamePicturesPath]: () => serveGamePictures },
  forgetPerson: profiles.forgetPerson,
  everySecond: [premium.endPremium],
  life: [{ anywhere: visits.lookAtPeople, chance: 0.08 }],
};
