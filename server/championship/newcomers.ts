/*
 * Gives a new person their welcome crystals, once, when the client asks for them. The row in
 * champion_welcome remembers who has had them, and the status in the answer tells the client which
 * case applies.
 */
import { ChampionCreditService, GiftStatus } from '#proto/championcredit/championcredit_pb';
import { callerOf } from '#server/base/caller';
import type { Router, Service } from '#server/base/service';
import { isNew } from '#server/profile/people';
import { moveCoins } from '#server/wallet/wallet';

/** Crystals for two games with a fee */
const WELCOME = 20;

export function routes(router: Router, service: Service) {
  // Who is new, and looks at the tournament for the first time, can play everywhere.
  router.rpc(ChampionCreditService.method.receiveNewUserBBPoint, (_request, context) => {
    const { database, now } = service;
    const uid = callerOf(context);
    // Checked before newness, so that somebody who got the crystals still hears "received" when
    // they are no longer new.
    if (database.get('SELECT 1 FROM champion_welcome WHERE uid = ?', [uid])) return { status: GiftStatus.GIFT_STATUS_RECEIVED };
    if (!isNew(service, uid)) return { status: GiftStatus.GIFT_STATUS_NOT_EXIST };
    // The row and the crystals belong together: neither may stay without the other.
    database.transaction(() => {
      database.run('INSERT INTO champion_welcome VALUES (?, ?)', [uid, now()]);
      const reason = 'championship welcome';
      moveCoins(service, { requestId: `${reason} ${uid}`, to: uid, amount: WELCOME, currency: 'amethyst', reason });
    });
    return { status: GiftStatus.GIFT_STATUS_FIRST_TIME_RECEIVED, bbPoint: WELCOME };
  });
}
