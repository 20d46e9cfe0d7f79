/*
 * Gives newcomers a set of decorations once and tells the app what to show about it. The
 * welcome_gift row is the memory of this: it stops a second gift, and its time decides how long
 * and on which devices the popup still appears.
 */
import { DAY_MS } from '#core/clock';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { callerOf, deviceOf, languageOf } from '#server/base/caller';
import type { Router, Service } from '#server/base/service';
import { named } from '#server/configuration/names';
import { decorationOf } from '#server/profile/decorations';
import { isNew } from '#server/profile/people';
import { giveDecoration } from '#server/profile/wardrobe';
import { webLink } from '#server/web/webLink';

/** What newcomers get to wear, for so many days */
const gifts = [
  { id: 101, days: 7 },
  { id: 203, days: 7 },
  { id: 301, days: 3 },
];

export function forgetPerson({ database }: Service, uid: bigint): void {
  database.run('DELETE FROM welcome_gift WHERE uid = ?', [uid]);
}

export function routes(router: Router, service: Service) {
  const { database, now } = service;

  // Given once; told for a day, in case the app was closed before it could show them. Who signs in elsewhere meanwhile has seen them.
  router.rpc(TopicChannel.method.getNewUserPopupConfig, (_request, context) => {
    const uid = callerOf(context);
    const gift = database.transaction(() => {
      const before = database.get<{ at: bigint }>('SELECT at FROM welcome_gift WHERE uid = ?', [uid]);
      // An earlier gift is returned as it is, so a repeated request can show it again without
      // giving anything. Somebody who is neither new nor gifted yields undefined.
      if (before || !isNew(service, uid)) return before;
      // The row is written in the same transaction as the decorations, so that neither is stored
      // without the other.
      database.run('INSERT INTO welcome_gift VALUES (?, ?)', [uid, now()]);
      for (const { id, days } of gifts) giveDecoration(service, uid, id, days);
      return { at: BigInt(now()) };
    });
    // A match means this device was noted for the person after the gift was made.
    const isElsewhere =
      gift && database.get('SELECT 1 FROM known_device WHERE uid = ? AND device_id = ? AND at > ?', [uid, deviceOf(context), gift.at]);
    if (!gift || isElsewhere || now() - Number(gift.at) > DAY_MS) return {};
    const rewards = gifts.flatMap(({ id, days }) => {
      const decoration = decorationOf(id);
      // An id without a known decoration is left out of the popup instead of failing the request.
      if (!decoration) return [];
      const decorationName = named(decoration.name, languageOf(context));
      return [{ decorationName, imgUrl: decoration.picture, count: 1n, duration: BigInt(days * DAY_MS) }];
    });
    return { rewards, redirectUrl: webLink('/omcCommonality/package/?fullScreen=0') };
  });
}
