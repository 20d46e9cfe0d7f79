/*
 * Gathers what belongs to posts into one `Area` for the service: tables, modules, the forgetting
 * of a person, and what happens by itself. It holds no logic of its own.
 */
import type { Area } from '#server/base/service';
import * as attachments from './attachments';
import * as awards from './awards';
import * as comments from './comments';
import * as feeds from './feeds';
import * as inbox from './inbox';
import * as interactions from './interactions';
import { answerComments, likeAnswers, reactToPosts } from './life';
import * as likes from './likes';
import * as written from './posts';
import { postTables } from './tables';
import * as topics from './topics';
import * as trend from './trend';

/**
 * `files` takes whole modules, so each is imported as a namespace; `life` takes single functions,
 * each wrapped under `anywhere`.
 */
export const posts: Area = {
  tables: postTables,
  files: [written, feeds, comments, likes, attachments, interactions, inbox, topics, trend, awards],
  forgetPerson: written.forgetPerson,
  life: [{ anywhere: reactToPosts }, { anywhere: likeAnswers }, { anywhere: answerComments }],
};
