import { randomBytes } from 'node:crypto';
import { GroupAttribute } from '#proto/group/enums_pb';
import type { Service } from '#server/base/service';
import { livingGroupOf, needGroupManager } from './groups';

/** From who looks after a private group, its address carries an invitation for whoever gets it. */
export function invitationInLink(service: Service, groupId: bigint, sharedBy: bigint): bigint | undefined {
  if (Number(livingGroupOf(service, groupId).attribute) !== GroupAttribute.PRIVATE) return undefined;
  needGroupManager(service, groupId, sharedBy);
  const { code } = service.database.get<{ code: bigint }>(
    'INSERT INTO group_link VALUES (?, ?, ?) ON CONFLICT DO UPDATE SET code = code RETURNING code',
    [groupId, sharedBy, randomBytes(8).readBigUInt64BE() >> 1n],
  )!;
  return code;
}

/** Whether a code opens a private group: as long as who has shared it looks after the group. */
export const opensGroup = ({ database }: Service, groupId: bigint, code: bigint): boolean =>
  database.get(
    'SELECT 1 FROM group_link JOIN group_member USING (group_id, uid) WHERE group_id = ? AND code = ? AND role > 0 AND NOT gone',
    [groupId, code],
  ) !== undefined;
