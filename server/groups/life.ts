import { GroupAttribute, ValidationSetting } from '#proto/group/enums_pb';
import { group, sendMessage, user } from '#server/chat/messages';
import { isBlockBetween } from '#server/contacts/follows';
import type { Service } from '#server/service';
import { answers } from '#server/world/lines';
import type { Random } from '#server/world/random';
import { answerApplications, apply, joinStatusOf } from './applications';
import { letIn } from './membership';
import { welcome } from './welcomes';

const THINK_MS = 8000;
/** So many of the world's people come into somebody's own group. */
const GUESTS = 6;
const reasons = ['Your group sounds fun, may I come in?', 'A friend told me about you', 'I’d love to chat with you all'];

/** Who looks after a group of the world answers those who would like to join, after some thought. */
export function answerApplicants(service: Service, random: Random): void {
  const application = service.database.get<{ id: bigint; group_id: bigint; owner: bigint }>(
    `SELECT group_application.id, group_id, owner FROM group_application JOIN chat_group ON chat_group.id = group_id
     JOIN world_person ON world_person.uid = owner WHERE status = 1 AND NOT ended AND applied_at < ? LIMIT 1`,
    [service.now() - THINK_MS],
  );
  if (application) answerApplications(service, application.group_id, application.owner, random.chance(0.85), application.id);
}

/** Now and then one of the world's people finds a group that somebody has made. */
export function joinGroupsOfOthers(service: Service, random: Random): void {
  if (!random.chance(0.04)) return;
  const { database } = service;
  const groups = database.all<{ id: bigint; owner: bigint; validation: bigint }>(
    `SELECT chat_group.id, owner, validation FROM json_each(?) CROSS JOIN group_member ON uid = value JOIN chat_group ON chat_group.id = group_id AND owner = uid
     WHERE NOT ended AND NOT family AND attribute = ${GroupAttribute.PUBLIC}
       AND (SELECT count(*) FROM group_member JOIN world_person USING (uid) WHERE group_id = chat_group.id AND NOT gone) < ?`,
    [`[${service.connected()}]`, GUESTS],
  );
  if (!groups.length) return;
  const { id, owner, validation } = random.pick(groups);
  // Who was put out or has left doesn't come back by themselves.
  const finder = database.get<{ uid: bigint }>(
    'SELECT uid FROM world_person WHERE uid NOT IN (SELECT uid FROM group_member WHERE group_id = ?) ORDER BY random() LIMIT 1',
    [id],
  );
  if (!finder || isBlockBetween(service, owner, finder.uid) || joinStatusOf(service, id, finder.uid)) return;
  const { uid } = finder;
  if (Number(validation) === ValidationSetting.SETTING_ON) apply(service, id, uid, random.pick(reasons));
  else letIn(service, id, uid);
}

/** In groups where somebody looks on, the world's people greet who is new, and say something now and then. */
export function talkInGroups(service: Service, random: Random): void {
  if (!random.chance(0.12)) return;
  const { database, now } = service;
  const guests = database.all<{ uid: bigint; group_id: bigint; joined_at: bigint }>(
    `SELECT uid, group_id, joined_at FROM json_each(?) CROSS JOIN group_member ON uid = value JOIN chat_group ON chat_group.id = group_id
     WHERE NOT gone AND NOT ended AND NOT chat_group.muted`,
    [`[${service.connected()}]`],
  );
  if (!guests.length) return;
  const guest = random.pick(guests);
  const speaker = database.get<{ uid: bigint; language: string }>(
    `SELECT uid, language FROM group_member JOIN world_person USING (uid) WHERE group_id = ? AND NOT gone AND NOT muted ORDER BY random() LIMIT 1`,
    [guest.group_id],
  );
  if (!speaker) return;
  if (Number(guest.joined_at) > now() - 60_000) {
    welcome(service, guest.group_id, speaker.uid, guest.uid, speaker.language);
    return;
  }
  const content = random.pick(answers[speaker.language] ?? answers.en!);
  sendMessage(service, {
    sender: user(speaker.uid),
    receiver: group(guest.group_id),
    payload: { content: { case: 'textMessage', value: { content } } },
  });
}
