import { randomBytes } from 'node:crypto';
import { GroupAttribute } from '#proto/group/enums_pb';
import type { Service } from '#server/service';
import { livingGroupOf, needMember } from './groups';

/** The address of a group's page. From a member of a private group it carries an invitation for whoever gets it. */
export function addressOfGroup(service: Service, groupId: bigint, sharedBy: bigint): string {
  const address = `group_info_page?groupId=${groupId}`;
  if (Number(livingGroupOf(service, groupId).attribute) !== GroupAttribute.PRIVATE) return address;
  needMember(service, groupId, sharedBy);
  const { code } = service.database.get<{ code: bigint }>(
    'INSERT INTO group_link VALUES (?, ?, ?) ON CONFLICT DO UPDATE SET code = code RETURNING code',
    [groupId, sharedBy, randomBytes(8).readBigUInt64BE() >> 1n],
  )!;
  return `${address}&invitation=${code}`;
}

/** Whether a code opens a private group: as long as who has shared it is in there. */
export const opensGroup = ({ database }: Service, groupId: bigint, code: bigint): boolean =>
  database.get('SELECT 1 FROM group_link JOIN group_member USING (group_id, uid) WHERE group_id = ? AND code = ? AND NOT gone', [
    groupId,
    code,
  ]) !== undefined;
