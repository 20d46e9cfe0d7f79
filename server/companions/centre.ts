import type { Service } from '#server/service';

/** The number that hears of new orders, if the companion has given one. */
export const phoneOf = ({ database }: Service, uid: bigint): string =>
  database.get<{ phone: string }>('SELECT phone FROM companion_centre WHERE uid = ?', [uid])?.phone ?? '';
