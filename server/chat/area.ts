/*
 * Gathers the chat's modules into the one Area that the service takes: tables, routes, work done
 * every second, the address of the GIFs, the forgetting of a person, and the two steps of life,
 * the second with a chance of 0.01.
 */
import type { Area } from '#server/base/service';
import * as deleting from './deleting';
import * as files from './files';
import { serveGifs } from './gifs';
import * as greetings from './greetings';
import { answerLetters, sendNewcomer } from './life';
import * as questions from './questions';
import * as sending from './sending';
import * as stickers from './stickers';
import * as strangers from './strangers';
import { chatTables } from './tables';

export const chat: Area = {
  tables: chatTables,
  files: [sending, deleting, files, greetings, questions, stickers, strangers],
  everySecond: [greetings.announceNewcomers],
  addresses: { '/gifs/': () => serveGifs },
  forgetPerson: deleting.forgetPerson,
  life: [{ anywhere: answerLetters }, { anywhere: sendNewcomer, chance: 0.01 }],
};
