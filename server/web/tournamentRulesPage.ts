/*
 * Gives the tournament rules as a translated title and a list of translated sentences. The handler
 * ignores service and person; the language alone decides the answer.
 */
import { named } from '#server/configuration/names';
import type { Service } from '#server/service';

/** As `server/championship` keeps them */
const rules = [
  'Teams sign up until five minutes before their game. Then they meet in a room of their own.',
  'In the last two minutes, the leader says that everybody is ready. Teams that aren’t full or ready don’t play, and get their entry fee back.',
  'Two teams play in a custom room of the game. Their leaders tell each other their game IDs.',
  'From ten to forty minutes after the beginning, the leaders report the result with two screenshots.',
  'If the reports contradict each other, the screenshots decide. If they don’t tell, nobody wins, and the entry fee comes back.',
  'Who wins can go on to the next round. The prize is paid when the team ends.',
  'Games against people of Vemo are practice: a victory wins its prize, and counts in the ranking like a defeat.',
];

/**
 * The language arrives with an unknown type, so it is made a string before named gets it; a
 * missing one becomes "undefined".
 */
export const describeTournamentRules = (_service: Service, _uid: bigint, { language }: Readonly<Record<string, unknown>>) => ({
  title: named('Tournament rules', String(language)),
  rules: rules.map((rule) => named(rule, String(language))),
});
