/*
 * Joins the gift modules into one area: their tables, the modules that bring routes, and the
 * backpack's way to forget a person. Helpers without routes, such as `chance` and `giftList`,
 * aren't listed.
 */
import type { Area } from '#server/base/service';
import * as backpack from './backpack';
import * as chatGifts from './chatGifts';
import * as contributions from './contributions';
import * as giving from './giving';
import * as lists from './lists';
import * as luckyGifts from './luckyGifts';
import * as records from './records';
import * as surprises from './surprises';
import { giftTables } from './tables';

export const gifts: Area = {
  tables: giftTables,
  files: [lists, giving, luckyGifts, backpack, surprises, records, chatGifts, contributions],
  forgetPerson: backpack.forgetPerson,
};
