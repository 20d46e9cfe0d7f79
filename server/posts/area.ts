import type { Area } from '#server/service';
import * as attachments from './attachments';
import * as awards from './awards';
import * as comments from './comments';
import * as inbox from './inbox';
import * as interactions from './interactions';
import { answerComments, likeAnswers, reactToPosts } from './life';
import * as feeds from './posts';
import { postTables } from './tables';
import * as topics from './topics';
import * as trend from './trend';

export const posts: Area = {
  tables: postTables,
  files: [feeds, comments, attachments, interactions, inbox, topics, trend, awards],
  forgetPerson: feeds.forgetPerson,
  life: [{ anywhere: reactToPosts }, { anywhere: likeAnswers }, { anywhere: answerComments }],
};
