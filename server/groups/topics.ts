/*
 * Suggests things to talk about, drawn at random from a fixed list and put into the caller's
 * language. Nothing is stored between calls, so two calls in a row can share topics.
 */
import { Group } from '#proto/group/group_pb';
import { languageOf } from '#server/base/caller';
import type { Router } from '#server/base/service';
import { named } from '#server/configuration/names';

const topics = [
  'What did you have for dinner?',
  'Which song can’t you get out of your head?',
  'Who is up for a game tonight?',
  'What made you laugh today?',
  'Where would you fly tomorrow if you could?',
  'Morning person or night owl?',
  'What are you watching at the moment?',
  'Show us a picture of your day',
  'Which food could you eat every day?',
];
/**
 * Used when limit is 0, which is also what a request without a limit brings.
 */
const AT_ONCE = 3;

/** Things to talk about in a quiet group, others each time */
export function routes(router: Router) {
  router.rpc(Group.method.getUserGroupTopic, ({ limit }, context) => {
    // Each text draws its number once, before sorting, so that the comparisons agree with each
    // other. A limit above nine gives the whole list, in random order.
    const drawn = topics
      .map((text) => ({ text, place: Math.random() }))
      .sort((a, b) => a.place - b.place)
      .slice(0, limit || AT_ONCE);
    return { topic: { list: drawn.map(({ text }) => ({ text: { defaultValue: named(text, languageOf(context)) } })) } };
  });
}
