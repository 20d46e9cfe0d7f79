import type { Area } from '#server/service';
import * as talks from './talks';

export const help: Area = {
  tables: talks.helpTables,
  files: [talks],
  everySecond: [talks.tellAnswers],
  forgetPerson: ({ database }, uid) => void database.run('DELETE FROM help_talk WHERE uid = ?', [uid]),
};
