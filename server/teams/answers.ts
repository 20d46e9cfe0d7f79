/*
 * Lets somebody answer a team card by a tap: the client fetches the ready-made words, then sends
 * back the key of one of them with the post of the card. The answer becomes a chat message to the
 * writer that quotes the card. The world's people answer through the same function as real
 * callers.
 */
import { Code } from '@connectrpc/connect';
import { Friendship } from '#proto/friendship/friendship_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { callerOf, languageOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { sendMessage, user } from '#server/chat/messages';
import { receiverOf } from '#server/chat/sending';
import { named } from '#server/configuration/names';
import { userInfoOf } from '#server/profile/people';
import { quotedCard } from './wall';

/** With what one can answer a card by a tap */
export const words = ['Shall we play together?', 'I’m in, count on me', 'You sound like fun, let’s team up'];

/** Writes to whoever put up a card, in the conversation of the two. */
export function answerCard(service: Service, uid: bigint, postId: bigint, word: string, language: string): void {
  // The id is that of the card's post, not of the card itself, and a post without a card counts as
  // deleted.
  const card = quotedCard(service, postId);
  if (!card) throw refusal(Code.NotFound, 'POST_NOT_FOUND', 'This post was deleted');
  // Only the English keys are accepted, so nobody can send free text this way.
  if (!words.includes(word)) throw refusal(Code.InvalidArgument, 'EMPTY_POST', 'There is nothing to post');
  const receiver = receiverOf(service, uid, { id: card.writer, type: PeerType.USER });
  const separateText = named(word, language);
  // This line is in the language of the card's writer, while the word above is in that of whoever
  // answers.
  const stableText = named('Answered your team card:', userInfoOf(service, card.writer).language ?? '');
  const payload = { content: { case: 'tapWantedMessage', value: { postInfo: card.info, stableText, separateText } } } as const;
  sendMessage(service, { sender: user(uid), receiver, payload });
}

export function routes(router: Router, service: Service) {
  router.rpc(Friendship.method.getWantedTapWords, (_request, context) => ({
    words: words.map((word) => ({ tapWord: named(word, languageOf(context)), imContentKey: word })),
  }));

  router.rpc(Friendship.method.tapWantedPost, ({ postId, imContentKey }, context) => {
    answerCard(service, callerOf(context), postId, imContentKey, languageOf(context));
    return {};
  });
}
