/*
 * Gathers what belongs to the home screen into one area: tables, routes, the scope for members of
 * an agency, and the work that runs by itself.
 */
import type { Area } from '#server/base/service';
import * as agencies from './agencies';
import * as checkIn from './checkIn';
import * as favourites from './favourites';
import * as gamers from './gamers';
import * as gameTabs from './gameTabs';
import * as header from './header';
import * as invitations from './invitations';
import * as ownRoom from './ownRoom';
import { callFollowers } from './playerCalls';
import * as publishing from './publishing';
import * as quickMatch from './quickMatch';
import * as roomLists from './roomLists';
import { homeTables } from './tables';
import * as welcome from './welcome';

export const home: Area = {
  tables: homeTables,
  files: [roomLists, header, gameTabs, gamers, quickMatch, ownRoom, publishing, favourites, agencies, invitations, welcome, checkIn],
  scopes: { ANCHOR_CENTER: (service, uid) => agencies.agencyOf(service, uid) !== undefined },
  everySecond: [quickMatch.endWaits],
  life: [{ anywhere: callFollowers, chance: 0.005 }],
  // Each of these three deletes its own rows. Another file of this area that starts to keep rows
  // about a person needs its call here too.
  forgetPerson(service, uid) {
    agencies.forgetPerson(service, uid);
    welcome.forgetPerson(service, uid);
    checkIn.forgetPerson(service, uid);
  },
};
