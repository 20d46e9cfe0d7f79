import type { Area } from '#server/service';
import * as api from './api';
import { endBlockedCall, followCalls, forgetPerson } from './calls';
import { answerCalls, talkOnPhone } from './life';
import * as recommendations from './recommendations';
import { callTables } from './tables';

export const calls: Area = {
  tables: callTables,
  files: [api, recommendations],
  everySecond: [followCalls],
  forgetPerson,
  parted: [endBlockedCall],
  life: [{ anywhere: answerCalls }, { anywhere: talkOnPhone }, { anywhere: recommendations.recommendCalls }],
};
