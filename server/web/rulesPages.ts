/*
 * Serves three pages of rules: for tournaments, for playmates and for relationships. Each is a
 * list of English sentences that describe builds into a handler, and the handler translates title
 * and sentences through named for the language asked for. The sentences repeat times, shares and
 * limits that other folders enforce, such as 80% of an order or 15 minutes to accept it, so a
 * change there needs a change here.
 */
import type { Service } from '#server/base/service';
import { named } from '#server/configuration/names';

/** As `server/championship` keeps them */
const tournament = [
  'Teams sign up until five minutes before their game. Then they meet in a room of their own.',
  'In the last two minutes, the leader says that everybody is ready. Teams that aren’t full or ready don’t play, and get their entry fee back.',
  'Two teams play in a custom room of the game. Their leaders tell each other their game IDs.',
  'From ten to forty minutes after the beginning, the leaders report the result with two screenshots.',
  'If the reports contradict each other, the screenshots decide. If they don’t tell, nobody wins, and the entry fee comes back.',
  'Who wins can go on to the next round. The prize is paid when the team ends.',
  'Games against people of Vemo are practice: a victory wins its prize, and counts in the ranking like a defeat.',
];

/** As `server/contacts/relations.ts` keeps them */
const relations = [
  'You can have one CP, one bestie and two friends here. They stand on your profile.',
  'Tap a free place on your profile and choose a friend. They have a day to answer.',
  'Who was turned down can ask again after three days.',
  'Write to each other, answer questions and give gifts to come closer',
  'The closer a couple gets, the higher its level, and its heart changes.',
  'Either of you can end it, in the settings behind the other’s profile.',
];

/** As `server/companions` keeps them */
const companions = [
  'You say what a game with you costs. Of every order you get 80% in diamonds, which you can change into coins.',
  'With a coupon, customers pay less for their first game. Your share is of what they pay.',
  'You have 15 minutes to accept a paid order. After that the customer gets the coins back.',
  'Meet the customer in your conversation, play together, and then say that it is done.',
  'The customer confirms, or it happens by itself after a day. Then you are paid.',
  'Whoever isn’t content can ask for the coins. You decide first. If you refuse, at least five minutes must have passed for each game.',
  'Good reviews, quick answers and customers who come back raise your level.',
  'No time? Switch orders off in your center, and nobody can order from you.',
];

/**
 * Takes title and rules first and gives back the function that answers a request. Service and
 * person are accepted but not used, since the rules read the same for everybody. The English
 * sentence itself is what named gets to translate, so rewording a rule also changes what is looked
 * up.
 */
const describe =
  (title: string, rules: readonly string[]) =>
  (_service: Service, _uid: bigint, { language }: { language: string }) => ({
    title: named(title, language),
    rules: rules.map((rule) => named(rule, language)),
  });

/**
 * Built once when the module loads; only the translation happens at each request.
 */
export const describeTournamentRules = describe('Tournament rules', tournament);
export const describeCompanionRules = describe('Rules for playmates', companions);
export const describeRelationRules = describe('What relationships mean', relations);
