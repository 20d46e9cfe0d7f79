/*
 * Lets people draw a card a day, give cards to each other, ask for them, and trade a full set for
 * coins. What somebody owns is kept in card_owned, and card_day remembers the last days on which
 * they drew and were given one. Changes of ownership go through add and take, and take throws when
 * the card isn't there, so callers put it first in a transaction. The RPC handles giving and
 * asking, and puts a card message into the conversation between the two.
 */
import { Code } from '@connectrpc/connect';
import { DAY_MS } from '#core/clock';
import { CollectCards } from '#proto/activity/annual/annual_pb';
import { CommonShareMessageV2ShareType } from '#proto/messenger/shares_pb';
import { callerOf } from '#server/base/caller';
import type { Question } from '#server/base/json';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { sendMessage, user } from '#server/chat/messages';
import { named, textsIn } from '#server/configuration/names';
import { needWay } from '#server/contacts/gate';
import { pictureUrl } from '#server/pictures/pictures';
import { userInfoOf } from '#server/profile/people';
import { moveCoins } from '#server/wallet/wallet';
import { webLink } from '#server/web/webLink';

/** One a day, and all five bring coins: sooner, if friends give each other what they have twice. */
const cards = ['microphone', 'video-game', 'party-popper', 'red-heart', 'crown'];
const REWARD = 50;
export const GIVE = 'collect_cards_activity_give';
export const ASK = 'collect_cards_activity_request';

/**
 * Counts whole days since 1970, so the day changes at midnight UTC and not at the person's own
 * midnight.
 */
const dayOf = ({ now }: Service): number => Math.floor(now() / DAY_MS);
const page = webLink('/omcCommonality/cards/?fullScreen=0');

export function forgetPerson({ database }: Service, uid: bigint): void {
  for (const table of ['card_owned', 'card_day']) database.run(`DELETE FROM ${table} WHERE uid = ?`, [uid]);
}

/**
 * The first card of a kind inserts a row with amount 1, and a further one raises the amount.
 */
function add({ database }: Service, uid: bigint, card: string): void {
  database.run('INSERT INTO card_owned VALUES (?, ?, 1) ON CONFLICT DO UPDATE SET amount = amount + 1', [uid, card]);
}

function take({ database }: Service, uid: bigint, card: string): void {
  // The condition on amount keeps it from going below 0. When no row matches, nothing has changed
  // and the card counts as missing. A row stays behind at amount 0.
  if (!database.run('UPDATE card_owned SET amount = amount - 1 WHERE uid = ? AND card = ? AND amount > 0', [uid, card]))
    throw refusal(Code.FailedPrecondition, 'CARD_MISSING', 'You don’t have this card');
}

const texts = [
  'Collect the cards',
  'One card a day. Who has all five gets {count} coins.',
  'Today’s card',
  'Come back tomorrow',
  'Give',
  'Ask',
  'Take',
  'Network error',
] as const;

/** The cards, and how many somebody has of each. */
export function describeCards(service: Service, uid: bigint, { language }: { language: string }) {
  const { database } = service;
  const owned = database.all<{ card: string; amount: bigint }>('SELECT card, amount FROM card_owned WHERE uid = ?', [uid]);
  // Who has never drawn may have no row, which counts as day 0 further down and so allows a draw.
  const drawn = database.get<{ drawn: bigint }>('SELECT drawn FROM card_day WHERE uid = ?', [uid])?.drawn;
  const reward = texts[1];
  return {
    texts: { ...textsIn(language, texts), [reward]: named(reward, language).replace('{count}', `${REWARD}`) },
    cards: cards.map((card) => ({ card, picture: pictureUrl(card), amount: Number(owned.find((one) => one.card === card)?.amount ?? 0) })),
    canDraw: Number(drawn ?? 0) < dayOf(service),
  };
}

export function drawCard(service: Service, uid: bigint) {
  const { database } = service;
  return database.transaction(() => {
    const day = dayOf(service);
    // One statement both checks and marks the day. With drawn at 20000 on day 20000 the WHERE
    // fails, no row changes and the draw is refused; on day 20001 the row changes and the draw
    // goes on.
    const isFirst = database.run('INSERT INTO card_day VALUES (?1, ?2, 0) ON CONFLICT DO UPDATE SET drawn = ?2 WHERE drawn < ?2', [
      uid,
      day,
    ]);
    if (!isFirst) throw refusal(Code.FailedPrecondition, 'CARD_DRAWN', 'Come back tomorrow');
    const card = cards[Math.floor(Math.random() * cards.length)]!;
    add(service, uid, card);
    return { card };
  });
}

/** All five go, and coins come. */
export function takeCardReward(service: Service, uid: bigint, { requestId }: Question<never>) {
  return service.database.transaction(() => {
    // Takes one of each kind, and cards held twice keep their rest. The first missing card throws,
    // and the transaction then undoes those taken before it.
    for (const card of cards) take(service, uid, card);
    // The uid in the id keeps equal request ids of two people apart.
    moveCoins(service, { requestId: `cards ${uid} ${requestId}`, to: uid, amount: REWARD, reason: 'cards' });
    return {};
  });
}

/** A card in a conversation, with a way to the collection. */
function send(service: Service, from: bigint, to: bigint, card: string, text: string): void {
  // The text is in the language of who receives it, not of who sends it.
  const content = named(text, userInfoOf(service, to).language || 'en');
  const imageStyle = { width: 220, height: 120, radius: 0 };
  sendMessage(service, {
    sender: user(from),
    receiver: user(to),
    payload: {
      content: {
        case: 'commonShareMessageV2',
        value: {
          shareType: CommonShareMessageV2ShareType.ACTIVITY,
          content: [
            { content: { case: 'image', value: { url: pictureUrl(card) } }, imageStyle },
            { content: { case: 'text', value: { content } } },
          ],
          action: { url: page },
        },
      },
    },
  });
}

/** The world's people have enough of all cards, and give one a day to whoever asks. */
function answerForTheWorld(service: Service, uid: bigint, asked: bigint, card: string): void {
  const { database } = service;
  if (!database.get('SELECT 1 FROM world_person WHERE uid = ?', [asked])) return;
  const day = dayOf(service);
  // Here drawn starts at 0, so a gift doesn't use up the day's own draw. The row belongs to who
  // asks, so the limit is one gift a day from all the world's people together.
  const isFirst = database.run('INSERT INTO card_day VALUES (?1, 0, ?2) ON CONFLICT DO UPDATE SET given = ?2 WHERE given < ?2', [uid, day]);
  if (!isFirst) return;
  add(service, uid, card);
  send(service, asked, uid, card, 'This card is for you');
}

export function routes(router: Router, service: Service) {
  router.rpc(CollectCards.method.takeCollectCard, ({ content: card, targetUid, scene }, context) => {
    const uid = callerOf(context);
    // An unknown card or scene, or oneself as the target, is refused before anything is written.
    if (!cards.includes(card) || ![GIVE, ASK].includes(scene) || targetUid === uid)
      throw refusal(Code.InvalidArgument, 'CARD_MISSING', 'You don’t have this card');
    needWay(service, uid, targetUid);
    service.database.transaction(() => {
      if (scene === GIVE) {
        // Taking comes first: if the giver doesn't have the card, nothing is added or sent.
        take(service, uid, card);
        add(service, targetUid, card);
      }
      send(service, uid, targetUid, card, scene === GIVE ? 'This card is for you' : 'Do you have this card twice?');
      // The question has been sent by now, so the answer stands below it in the conversation.
      if (scene === ASK) answerForTheWorld(service, uid, targetUid, card);
    });
    return {};
  });
}
