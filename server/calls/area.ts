/*
 * Plugs calls into the service. `followCalls` runs after every second, because unanswered, broken
 * and unpaid calls end there, and `endBlockedCall` and `forgetPerson` hang up when people part or
 * leave.
 */
import type { Area } from '#server/base/service';
import * as api from './api';
import { endBlockedCall, followCalls, forgetPerson } from './calls';
import { answerCalls, callFriend, talkOnPhone } from './life';
import * as recommendations from './recommendations';
import { callTables } from './tables';

export const calls: Area = {
  tables: callTables,
  files: [api, recommendations],
  everySecond: [followCalls],
  forgetPerson,
  parted: [endBlockedCall],
  life: [
    { anywhere: answerCalls },
    { anywhere: talkOnPhone },
    { anywhere: callFriend, chance: 0.01 },
    { anywhere: recommendations.recommendCalls },
  ],
};
