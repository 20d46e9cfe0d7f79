/*
 * Sends a guest a chat message in a companion's name when the guest's client asks for it. The
 * handler first checks whether a greeting is due at all, then greetingOf picks the text and
 * sendMessage delivers it. The reply to the call stays empty in each case, so the text reaches the
 * guest as a message and not as a result.
 */
import { DAY_MS } from '#core/clock';
import { GameAccompany } from '#proto/game_accompany/game_accompany_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { callerOf, languageOf } from '#server/base/caller';
import { createRandom } from '#server/base/random';
import type { Router, Service } from '#server/base/service';
import { sendMessage, user } from '#server/chat/messages';
import { isBlockBetween } from '#server/contacts/follows';
import { lineFor } from '#server/world/lines';
import { isWorkTime } from './centre';

/** What a companion says by themselves to who looks at them; nothing while they have written nothing for this time of the day. */
function greetingOf(service: Service, companion: bigint, guest: bigint, language: string): string {
  const { database } = service;
  if (database.get('SELECT 1 FROM world_person WHERE uid = ?', [companion])) {
    // Seeded with the companion's uid, so the same companion starts from the same random state at
    // each call.
    return lineFor(service, createRandom(Number(companion)), 'hello', { by: companion, to: guest, language });
  }
  // A column name can't be bound as a parameter, so it goes into the query text; it is one of
  // these two literals and takes nothing from the request.
  const column = isWorkTime(service, companion) ? 'greeting' : 'greeting_away';
  // Skills without a text are passed over: with an empty text at place 1 and "Hi" at place 2, "Hi"
  // is sent. The other column is no fallback.
  return (
    database.get<{ text: string }>(
      `SELECT ${column} AS text FROM companion_skill WHERE uid = ? AND ${column} <> '' ORDER BY place LIMIT 1`,
      [companion],
    )?.text ?? ''
  );
}

export function routes(router: Router, service: Service) {
  const { database, now } = service;

  // Whoever has heard from the companion today isn't greeted again.
  router.rpc(GameAccompany.method.accompanyAutoReply, ({ companionId }, context) => {
    const uid = callerOf(context);
    // A window of DAY_MS that moves with the clock, not the calendar day.
    const hasHeard = database.get(
      'SELECT 1 FROM message WHERE receiver = ?1 AND sender = ?2 AND receiver_kind = ?3 AND sender_kind = ?3 AND sent_at > ?4',
      [uid, companionId, PeerType.USER, now() - DAY_MS],
    );
    const offersSomething = database.get('SELECT 1 FROM companion_skill WHERE uid = ?', [companionId]);
    if (hasHeard || !offersSomething || uid === companionId || isBlockBetween(service, uid, companionId)) return {};
    const content = greetingOf(service, companionId, uid, languageOf(context));
    if (content) {
      const payload = { content: { case: 'textMessage', value: { content } } } as const;
      sendMessage(service, { sender: user(companionId), receiver: user(uid), payload });
    }
    return {};
  });
}
