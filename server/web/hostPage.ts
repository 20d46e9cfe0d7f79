/*
 * Serves the host center, which has two faces. Somebody in an agency sees their earnings, steps
 * and missions; somebody outside sees the invitation that waits, if there is one. Accepting,
 * declining and leaving are passed on and answer with an empty object, so a page has to ask again
 * to see the new state.
 */
import type { Question } from '#server/base/json';
import type { Service } from '#server/base/service';
import { named, textsIn } from '#server/configuration/names';
import { agencyOf } from '#server/home/agencies';
import { answerAgency, invitationOf, leaveAgency, noteVisit, whatHostsDo } from '#server/hosts/invitations';
import { earnedSince, howToMeet, metThisWeek, missionsOf, progressOf, special, steps, weekStart } from '#server/hosts/missions';
import { hasProof } from '#server/hosts/proofs';
import { pictureUrl } from '#server/pictures/pictures';
import { userInfosOf } from '#server/profile/people';

/**
 * The order matters: describeHost takes the third text, at index 2, as the explanation of what
 * hosts do.
 */
const texts = [
  'Host center',
  '{agency} would like you as a host',
  whatHostsDo,
  'Become a host',
  'No, thanks',
  'This week',
  'In all',
  'Missions',
  howToMeet,
  'Agencies invite people who talk much, and with many.',
  'Show your agency that you are a real person',
  'The camera takes five photos of your face. Only your agency gets them.',
  'Your agency knows that you are a real person',
  'Leave the agency',
  'Cancel',
  'Confirm',
  'Network error',
] as const;

/** What a host has earned, and with whom they can earn more */
function describeWork(service: Service, uid: bigint, language: string) {
  const inLanguage = (text: string) => named(text, language);
  const missions = missionsOf(service, uid);
  // Nicknames are fetched for all missions at once and then found by id.
  const people = new Map(
    userInfosOf(
      service,
      missions.map(({ peer }) => peer),
    ).map(({ uid: peer, nickname }) => [peer, nickname]),
  );
  // Earnings are asked for twice: since the start of this week, and without a start for the whole
  // time.
  return {
    isProven: hasProof(service, uid),
    week: earnedSince(service, uid, weekStart(service.now())),
    all: earnedSince(service, uid),
    special: { ...special, name: inLanguage(special.name), met: metThisWeek(service, uid) },
    steps: steps.map(({ name, coins }) => ({ name: inLanguage(name), coins })),
    missions: missions.flatMap((mission) => {
      const nickname = people.get(mission.peer);
      // A mission whose person wasn't among those found is dropped rather than shown without a
      // name.
      if (nickname === undefined) return [];
      const { coinCurrent, coinTotal } = progressOf(service, mission);
      return [{ uid: `${mission.peer}`, nickname, earned: Number(coinCurrent), most: Number(coinTotal) }];
    }),
  };
}

/** For hosts their agency and their work; for others the invitation that waits, if any. */
export function describeHost(service: Service, uid: bigint, { language }: { language: string }) {
  const agency = agencyOf(service, uid);
  // Members aren't asked about invitations, so the answer never holds both an invitation and work.
  const invitation = agency ? undefined : invitationOf(service, uid);
  // Reading the page has an effect here: each time a member's page is described, a visit is noted.
  if (agency) noteVisit(service, uid);
  return {
    texts: textsIn(language, texts),
    about: texts[2],
    invitation: invitation && { name: invitation.name, icon: pictureUrl(invitation.icon) },
    work: agency && { agency: { name: agency.name, icon: agency.icon }, ...describeWork(service, uid, language) },
  };
}

export function answerInvitation(service: Service, uid: bigint, { accept }: Question<'accept'>) {
  // Anything but true counts as a no, also when the field is missing.
  answerAgency(service, uid, accept === true);
  return {};
}

export function leaveHosts(service: Service, uid: bigint) {
  leaveAgency(service, uid);
  return {};
}
