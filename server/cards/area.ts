/*
 * Joins the cards' tables, routes and deletion into one Area.
 */
import type { Area } from '#server/base/service';
import * as cards from './cards';
import { cardTables } from './tables';

export const cardCollection: Area = { tables: cardTables, files: [cards], forgetPerson: cards.forgetPerson };
