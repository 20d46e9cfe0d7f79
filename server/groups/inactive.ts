import { DAY_MS } from '#core/clock';
import { RemoveMemberSetting } from '#proto/group/enums_pb';
import { each } from '#server/base/failures';
import type { Service } from '#server/base/service';
import { letGo } from './leaving';

const AWAY_MS = 15 * DAY_MS;
const EACH_SECONDS = 60;

/** Takes who hasn't opened the app for a long time out of the groups that want it so. They may come back at any time. */
export function removeInactive(service: Service): void {
  const { database, now } = service;
  if (Math.floor(now() / 1000) % EACH_SECONDS) return;
  const away = database.all<{ uid: bigint; id: bigint; owner: bigint }>(
    `SELECT uid, id, owner FROM chat_group JOIN group_member ON group_id = id JOIN profile USING (uid)
     WHERE remove_member = ?1 AND NOT ended AND NOT family AND NOT gone AND role = 0 AND max(last_online_at, joined_at) < ?2
       AND uid NOT IN (SELECT uid FROM world_person)`,
    [RemoveMemberSetting.REMOVE_MEMBER_ON, now() - AWAY_MS],
  );
  each(service, away, ({ uid, id, owner }) => {
    letGo(service, id, [uid], owner);
    database.run('UPDATE group_member SET removed_at = 0 WHERE group_id = ? AND uid = ?', [id, uid]);
  });
}
