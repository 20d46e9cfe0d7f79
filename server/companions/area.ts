/*
 * Joins the parts of the companion service into one `Area`: its tables, its request handlers, and
 * the work that is done without a request. Handlers answer calls, while the repeated duties bring
 * applications, orders, refunds and standings forward as time passes.
 */
import type { Area } from '#server/base/service';
import * as applications from './applications';
import * as centre from './centre';
import * as contributions from './contributions';
import { beCustomers, orderFromPlayers } from './customers';
import * as greeting from './greeting';
import { answerOrders, waitForCustomers } from './life';
import * as orderCalls from './orderCalls';
import * as ordering from './ordering';
import * as orderList from './orderList';
import * as orders from './orders';
import { chooseCompanions, lookForCompanions } from './quickCustomers';
import * as quickOrders from './quickOrders';
import * as refunds from './refunds';
import * as reviews from './reviews';
import * as score from './score';
import * as skillFilters from './skillFilters';
import * as skillForm from './skillForm';
import * as skills from './skills';
import { isCompanion } from './skills';
import { companionTables } from './tables';
import { noteMeetings } from './together';
import { payBestPlaymates } from './week';

/**
 * A new module does nothing until it is listed here, and where depends on its role: `orders` and
 * `refunds` aren't under `files`, but take part through duties and hooks. One module may stand in
 * several places, as `applications` and `score` do.
 */
export const companions: Area = {
  tables: companionTables,
  files: [
    skills,
    centre,
    greeting,
    applications,
    skillFilters,
    skillForm,
    ordering,
    orderCalls,
    orderList,
    reviews,
    score,
    contributions,
    quickOrders,
  ],
  scopes: { COMPANION: isCompanion },
  everySecond: [
    applications.examineApplications,
    noteMeetings,
    orders.endLateOrders,
    refunds.decideRefunds,
    payBestPlaymates,
    score.keepStandings,
    score.countOnline,
  ],
  // Both modules clear up for the person, refunds first and then orders; if the first throws, the
  // second isn't reached.
  forgetPerson(service, uid) {
    refunds.forgetPerson(service, uid);
    orders.forgetPerson(service, uid);
  },
  parted: [orders.endBlockedOrders],
  life: [
    { anywhere: orderFromPlayers, chance: 0.1 },
    { anywhere: beCustomers },
    { anywhere: lookForCompanions, chance: 0.05 },
    { anywhere: chooseCompanions },
    { anywhere: answerOrders },
    { anywhere: waitForCustomers },
  ],
};
