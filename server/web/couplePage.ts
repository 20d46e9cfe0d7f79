/*
 * Describes the couple that a named person belongs to, or the reader's own if nobody is named. The
 * first CP relation found gives the partner, their closeness gives the level, and the level gives
 * the heart and the next goal. Without a couple the answer holds texts alone.
 */
import { DAY_MS } from '#core/clock';
import { RelationShipType } from '#proto/friendship/relations_pb';
import { idIn } from '#server/base/ids';
import type { Service } from '#server/base/service';
import { textsIn } from '#server/configuration/names';
import { coupleLevelOf, couples, heartOf, relationsOf } from '#server/contacts/couples';
import { closenessOf } from '#server/contacts/intimacy';
import { pictureUrl } from '#server/pictures/pictures';
import { userInfosOf } from '#server/profile/people';

/** What two people who are a couple have reached together: those whom the page names, or who looks at it and theirs. */
export function describeCouple(service: Service, uid: bigint, { one, language }: { language: string; one?: unknown }) {
  const texts = textsIn(language, ['CP Space', 'days', 'No CP yet', 'Give a gift']);
  const asked = idIn(String(one)) || uid;
  const [couple] = relationsOf(service, asked, RelationShipType.RelationType_CP);
  if (!couple) return { texts };
  const closeness = closenessOf(service, asked, couple.peer);
  const level = coupleLevelOf(closeness);
  // The partner is looked up by the reader's id, so a visitor who is neither of the two gets none.
  // Beyond the last level, closeness itself is the goal. Days count from 1: after 36 hours it is
  // floor(1.5) + 1 = 2.
  const shown = {
    /** Whom the reader can give something here */
    partner: { [`${asked}`]: `${couple.peer}`, [`${couple.peer}`]: `${asked}` }[`${uid}`],
    people: userInfosOf(service, [asked, couple.peer]).map((person) => ({ uid: String(person.uid), name: person.nickname })),
    closeness,
    level,
    nextLevelAt: Number(couples[level]?.threshold ?? closeness),
    heart: pictureUrl(heartOf(level)),
    days: Math.floor((service.now() - Number(couple.since)) / DAY_MS) + 1,
  };
  return { texts, couple: shown };
}
