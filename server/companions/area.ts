import type { Area } from '#server/service';
import * as applications from './applications';
import { answerOrders, waitForCustomers } from './life';
import * as ordering from './ordering';
import * as orderList from './orderList';
import * as orders from './orders';
import * as quickOrders from './quickOrders';
import * as reviews from './reviews';
import * as skillFilters from './skillFilters';
import * as skillForm from './skillForm';
import * as skills from './skills';
import { companionTables } from './tables';

export const companions: Area = {
  tables: companionTables,
  files: [skills, applications, skillFilters, skillForm, ordering, orders, orderList, reviews, quickOrders],
  everySecond: [applications.examineApplications, orders.endLateOrders],
  forgetPerson: orders.forgetPerson,
  parted: [orders.endBlockedOrders],
  life: [{ anywhere: answerOrders }, { anywhere: waitForCustomers }],
};
