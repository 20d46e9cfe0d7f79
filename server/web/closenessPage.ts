/*
 * Tells the reader how close they are to one other person. The score of the two decides the level,
 * and the level decides the heart, the next goal and which rewards are open.
 */
import { idIn } from '#server/base/ids';
import type { Service } from '#server/base/service';
import { named, textsIn } from '#server/configuration/names';
import { closenessOf, heartFor, levelFor, scoreFor, unlocks } from '#server/contacts/intimacy';
import { pictureUrl } from '#server/pictures/pictures';
import { needPerson, userInfosOf } from '#server/profile/people';

/** How close somebody is to who looks at the page, and what the two get for it. */
export function describeCloseness(service: Service, uid: bigint, { friend, language }: { language: string; friend?: unknown }) {
  const other = needPerson(service, idIn(String(friend))).uid;
  const text = (name: string) => named(name, language);
  const score = closenessOf(service, uid, other);
  const level = levelFor(score);
  // The next goal never falls below the score: if the next level asked for 400 and the score were
  // 450, it would be 450. Person ids travel as text, as JSON has no bigint.
  return {
    texts: textsIn(language, ['Closeness', 'Write to each other, answer questions and give gifts to come closer']),
    people: userInfosOf(service, [uid, other]).map((person) => ({ uid: String(person.uid), name: person.nickname })),
    score,
    level,
    nextLevelAt: Math.max(score, scoreFor(level + 1)),
    heart: pictureUrl(heartFor(level)),
    unlocks: unlocks.map(({ name, icon, level: from }) => ({
      name: text(name),
      icon: pictureUrl(icon),
      level: from,
      isOpen: level >= from,
    })),
  };
}
