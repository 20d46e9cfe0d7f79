/*
 * Registers the help conversations with the service: their tables, routes, the telling of answers
 * each second, and their removal with a person.
 */
import type { Area } from '#server/base/service';
import { helpTables } from './tables';
import * as talks from './talks';

export const help: Area = {
  tables: helpTables,
  files: [talks],
  everySecond: [talks.tellAnswers],
  forgetPerson: ({ database }, uid) => void database.run('DELETE FROM help_talk WHERE uid = ?', [uid]),
};
