import { VIP, VIPUpdatePushSchema } from '#proto/vemo/vip/vip_pb';
import { callerOf } from '#server/caller';
import type { Router, Service } from '#server/service';
import { giveDecoration } from './standing';
import { vipLevelOf, vipRanks } from './vipRanks';

const FOREVER_DAYS = 36_500;

const pointsOf = ({ database }: Service, uid: bigint): number =>
  Number(database.get<{ vip: bigint }>('SELECT vip FROM earned WHERE uid = ?', [uid])?.vip ?? 0);

/** Counts coins that somebody bought. Who comes up a rank gets what belongs to it, and puts it on. */
export function addVipPoints(service: Service, uid: bigint, points: number): void {
  const fromLevel = vipLevelOf(pointsOf(service, uid));
  service.database.run('INSERT INTO earned (uid, vip) VALUES (?1, ?2) ON CONFLICT DO UPDATE SET vip = vip + ?2', [uid, points]);
  const value = pointsOf(service, uid);
  const toLevel = vipLevelOf(value);
  const known = vipRanks[fromLevel - 1]?.decorationIds ?? [];
  for (const id of vipRanks[toLevel - 1]?.decorationIds ?? []) if (!known.includes(id)) giveDecoration(service, uid, id, FOREVER_DAYS);
  const updatedAt = BigInt(service.now());
  service.pushToUser(uid, VIPUpdatePushSchema, {
    uid,
    event:
      toLevel > fromLevel
        ? { case: 'levelUpgrade', value: { value: BigInt(value), fromLevel, toLevel, updatedAt } }
        : { case: 'valueChage', value: { value: BigInt(value), updatedAt } },
  });
}

export function routes(router: Router, service: Service) {
  router.rpc(VIP.method.getCurrentVIPInfo, ({ uid }, context) => {
    const points = pointsOf(service, uid || callerOf(context));
    return { enabled: true, level: vipLevelOf(points), currentValue: BigInt(points) };
  });
  router.rpc(VIP.method.getVIPConfig, () => ({
    enabled: true,
    configs: vipRanks.map(({ level, threshold, privileges }) => ({
      level,
      threshold: BigInt(threshold),
      privileges: privileges.map((privilege) => ({ privilege })),
      totalNumOfPrivileges: vipRanks.at(-1)!.privileges.length,
      activatedNumOfPrivileges: privileges.length,
    })),
  }));
}
