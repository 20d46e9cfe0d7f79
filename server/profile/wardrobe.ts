/*
 * Keeps what people own to wear, until when, and what they have on. A gift goes through
 * giveDecoration, which stores the piece and then calls wear; wear puts it on and pushes the
 * change to the person, their followers and their room. An expired row isn't deleted here: each
 * query compares ends_at with the present time instead.
 */
import { DAY_MS } from '#core/clock';
import { DecorationType } from '#proto/core/enums_pb';
import { DecorationChangeSchema } from '#proto/decoration/decoration_pb';
import { Backpack } from '#proto/gift/backpack_pb';
import { callerOf, languageOf } from '#server/base/caller';
import type { Router, Service } from '#server/base/service';
import { followersHere } from '#server/contacts/follows';
import { decorationInfoOf, decorationOf } from './decorations';
import type { Piece } from './standing';

const MOST = 200;

/** One may wear many of these at once, and one of each other kind. */
const together: readonly DecorationType[] = [DecorationType.AWARD_TAG, DecorationType.PERSONAL_MEDAL];

/** Puts something on that the person owns, or takes it off. */
export function wear(service: Service, uid: bigint, id: number, isWorn = true): void {
  const decoration = decorationOf(id);
  if (!decoration) return;
  const { database, now } = service;
  // One transaction, so that the old piece never comes off without the new one going on.
  database.transaction(() => {
    // A piece that isn't owned or has run out ends this without a change or a push.
    if (!database.get('SELECT 1 FROM wardrobe WHERE uid = ? AND decoration = ? AND ends_at > ?', [uid, id, now()])) return;
    // This takes off every piece of the type, the chosen one too, so it must come before the
    // UPDATE that puts that one on.
    if (isWorn && !together.includes(decoration.type))
      database.run('UPDATE wardrobe SET worn = 0 WHERE uid = ? AND type = ?', [uid, decoration.type]);
    database.run('UPDATE wardrobe SET worn = ? WHERE uid = ? AND decoration = ?', [isWorn, uid, id]);
    const change = { uid, decorationId: BigInt(id), decorationType: decoration.type };
    // Those who know them, or sit beside them, see it at once.
    service.pushToUsers([uid, ...followersHere(service, uid)], DecorationChangeSchema, change);
    const place = database.get<{ room_id: bigint }>('SELECT room_id FROM presence WHERE uid = ?', [uid]);
    if (place) service.pushToRoom(place.room_id, DecorationChangeSchema, change);
  });
}

/** Gives something to wear for so many days, and puts it on. */
export function giveDecoration(service: Service, uid: bigint, id: number, days = 30): void {
  const { database, now } = service;
  const decoration = decorationOf(id);
  if (!decoration) return;
  // Time is added to whatever is left. With 10 days remaining, 30 more make 40; if the piece ran
  // out 5 days ago, the 30 days count from now.
  database.run(
    `INSERT INTO wardrobe (uid, decoration, type, begins_at, ends_at) VALUES (?1, ?2, ?3, ?4, ?4 + ?5)
     ON CONFLICT DO UPDATE SET ends_at = max(ends_at, ?4) + ?5`,
    [uid, id, decoration.type, now(), days * DAY_MS],
  );
  // Only after the row is stored, as wear refuses what isn't owned.
  wear(service, uid, id);
}

export function routes(router: Router, service: Service) {
  const { database, now } = service;

  router.rpc(Backpack.method.getUserDecorationList, ({ limit, decorationType, targetUid }, context) => {
    const uid = targetUid || callerOf(context);
    // The owner sees everything that hasn't run out, others only what is worn. A decorationType of
    // 0 stands for all types.
    const owned = database.all<Piece & { worn: bigint }>(
      `SELECT * FROM wardrobe WHERE uid = ? AND ends_at > ? AND (?3 = 0 OR type = ?3) AND (worn OR uid = ?4)
       ORDER BY worn DESC, ends_at DESC`,
      [uid, now(), decorationType, callerOf(context)],
    );
    const items = owned.slice(0, limit || MOST).flatMap(({ decoration: id, begins_at, ends_at, worn }) => {
      const decoration = decorationOf(id);
      if (!decoration) return [];
      const info = decorationInfoOf(decoration, { begin: Number(begins_at), end: Number(ends_at), language: languageOf(context) });
      return [{ info, current: Boolean(worn), decorationName: info.nameId, imgUrl: decoration.picture }];
    });
    // The total counts all matching rows, also those cut off by the limit.
    return { total: owned.length, items };
  });
}
