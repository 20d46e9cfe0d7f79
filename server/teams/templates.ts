import { Friendship } from '#proto/friendship/friendship_pb';
import { languageOf } from '#server/base/caller';
import type { Router } from '#server/base/service';
import { named } from '#server/configuration/names';

/** What can be written on a card with one tap: by what somebody wants, a few ways to say it. These are for games with ranks, and come first. */
const ranked = { 'Climb the ranks': ['Let’s climb the ranks together, mic on', 'Two more and we win this season'] };
const squads = { 'Fill the squad': ['Our squad has one place left, who drops in?', 'Calm callers wanted, I follow every ping'], ...ranked };
const templatesOf: Readonly<Record<string, Readonly<Record<string, readonly string[]>>>> = {
  mobile_legends: {
    'For ranked games': ['We need somebody who protects: tank or support', 'Two more for ranked, mic on and no blaming'],
    ...ranked,
  },
  free_fire: squads,
  pubg: squads,
};
/** For all other games */
const roundTogether = {
  'A round together': ['One round before bed, beginners welcome', 'Who shows me their favorite place in the game?'],
};
/** For every game */
const templates = {
  'Calm team': ['Looking for a calm team tonight', 'No shouting, no blaming, just good games'],
  'Just for fun': ['Just for fun, everybody is welcome', 'I lose with style, come and laugh with me'],
};

export function routes(router: Router) {
  router.rpc(Friendship.method.getPlaymateWantedDefaultMessageV2, ({ collectionId }, context) => ({
    defaultTemplateList: Object.entries({ ...(templatesOf[collectionId] ?? roundTogether), ...templates }).map(
      ([title, messages], index) => ({
        templateId: BigInt(index + 1),
        templateTitle: named(title, languageOf(context)),
        messageList: messages.map((message) => named(message, languageOf(context))),
      }),
    ),
  }));
}
