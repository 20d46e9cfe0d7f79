/*
 * Gathers everything about contacts into the one Area that the service takes: tables, modules, an
 * address and two hooks. Modules are imported whole and handed on as they are, so a new one has to
 * be added to the list as well as imported.
 */
import type { Area } from '#server/base/service';
import * as closeFriends from './closeFriends';
import * as confidants from './confidants';
import * as coupleGifts from './coupleGifts';
import * as follows from './follows';
import { serveGreetings } from './hello';
import * as newcomers from './newcomers';
import * as newFollowers from './newFollowers';
import * as online from './online';
import * as reasons from './reasons';
import * as recommendations from './recommendations';
import * as relationInvites from './relationInvites';
import * as relations from './relations';
import { contactTables } from './tables';

export const contacts: Area = {
  tables: contactTables,
  files: [
    closeFriends,
    confidants,
    coupleGifts,
    follows,
    newFollowers,
    newcomers,
    online,
    reasons,
    recommendations,
    relationInvites,
    relations,
  ],
  addresses: { '/hello/': () => serveGreetings },
  forgetPerson: relations.forgetPerson,
  parted: [relations.endTies],
};
