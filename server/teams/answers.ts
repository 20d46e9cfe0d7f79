import { Code } from '@connectrpc/connect';
import { Friendship } from '#proto/friendship/friendship_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { callerOf, languageOf } from '#server/caller';
import { sendMessage, user } from '#server/chat/messages';
import { receiverOf } from '#server/chat/sending';
import { named } from '#server/configuration/names';
import { refusal } from '#server/refusal';
import type { Router, Service } from '#server/service';
import { quotedCard } from './wall';

/** With what one can answer a card by a tap */
const words = ['Shall we play together?', 'I’m in, count on me', 'You sound like fun, let’s team up'];

export function routes(router: Router, service: Service) {
  router.rpc(Friendship.method.getWantedTapWords, (_request, context) => ({
    words: words.map((word) => ({ tapWord: named(word, languageOf(context)), imContentKey: word })),
  }));

  router.rpc(Friendship.method.tapWantedPost, ({ postId, imContentKey }, context) => {
    const uid = callerOf(context);
    const card = quotedCard(service, postId);
    if (!card) throw refusal(Code.NotFound, 'POST_NOT_FOUND', 'This post was deleted');
    if (!words.includes(imContentKey)) throw refusal(Code.InvalidArgument, 'EMPTY_POST', 'There is nothing to post');
    const receiver = receiverOf(service, uid, { id: card.writer, type: PeerType.USER });
    const separateText = named(imContentKey, languageOf(context));
    const stableText = named('Answered your team card:', languageOf(context));
    const payload = { content: { case: 'tapWantedMessage', value: { postInfo: card.info, stableText, separateText } } } as const;
    sendMessage(service, { sender: user(uid), receiver, payload });
    return {};
  });
}
