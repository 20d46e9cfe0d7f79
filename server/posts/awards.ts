/*
 * Offers a ready-made text, picture and topic for a post in which the caller shares a win, worded
 * in their language.
 */
import { Ugc } from '#proto/ugc/ugc_pb';
import { callerOf, languageOf } from '#server/base/caller';
import type { Router, Service } from '#server/base/service';
import { named } from '#server/configuration/names';
import { photoUrl } from '#server/pictures/pictures';

/** As the page of the wheel calls itself; all others are the tournament's. */
const LUCKY_WHEEL = 100;
const TOPIC = 'Good news';

export function routes(router: Router, { database }: Service) {
  router.rpc(Ugc.method.getDiamondDefaultShare, ({ awardNumDesc, awardScene }, context) => {
    callerOf(context);
    const isWheel = awardScene === LUCKY_WHEEL;
    const text = isWheel ? 'I won {count} coins at the lucky wheel! 🎉' : 'I have won {count} crystals in the tournament! 🏆';
    // The sentence is looked up with {count} still in it and filled in afterwards, so one entry
    // serves all numbers. The count is the client's own string, cut to ten characters.
    return {
      content: named(text, languageOf(context)).replace('{count}', awardNumDesc.slice(0, 10)),
      imgUrls: [photoUrl('stage', ['trophy', isWheel ? 'ferris-wheel' : 'gem-stone', 'sparkles'])],
      topicId: database.get<{ id: bigint }>('SELECT id FROM topic WHERE name = ?', [TOPIC])?.id,
    };
  });
}
