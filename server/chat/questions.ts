/*
 * Builds an either-or question for one person to put to another, and records what the two of them
 * answer. The question carries its sender and an expiry in seconds. An answer comes in through the
 * replyQuestion route, is checked against the stored message, and adds the answerer's uid to the
 * chosen option's list. The changed content is then stored again through changeContent, and the
 * pair's closeness goes up by 1.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import type { QuestionSchema } from '#proto/messenger/basic_contents_pb';
import { Messenger } from '#proto/messenger/messenger_pb';
import { callerOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { needNoBlock } from '#server/contacts/follows';
import { bringCloser } from '#server/contacts/intimacy';
import { changeContent, messageOf } from './messages';

const OPEN_SECONDS = 86_400;
/** What two people ask each other to get to know one another: which of two things they like better */
const choices = [
  ['Cats', 'Dogs'],
  ['Early mornings', 'Late nights'],
  ['The sea', 'The mountains'],
  ['Sweet', 'Salty'],
  ['Coffee', 'Tea'],
  ['A film at home', 'A night out'],
  ['Winning', 'Having fun'],
  ['Singing', 'Listening'],
] as const;

/**
 * The id is made from the wording: "Early mornings" becomes question_early_mornings, and the first
 * question mark is dropped. answerQuestion compares a string pick with these ids, so rewording a
 * choice changes the id that answers must name.
 */
const text = (defaultValue: string) => ({
  id: `question_${defaultValue.toLowerCase().replace('?', '').replaceAll(' ', '_')}`,
  defaultValue,
});

/** One of the questions, for who asks it. */
export function questionFrom({ now }: Service, sender: bigint): MessageInitShape<typeof QuestionSchema> {
  return {
    message: text('Which do you like better?'),
    optionList: choices[Math.floor(Math.random() * choices.length)]!.map((choice) => ({ message: text(choice) })),
    expireTime: BigInt(Math.floor(now() / 1000) + OPEN_SECONDS),
    sender,
  };
}

/** Both can answer, who asks too. Each sees what the other has chosen only after they have chosen themselves. */
export function answerQuestion(service: Service, uid: bigint, messageId: bigint, pick: string | number): void {
  const message = messageOf(service, messageId);
  const { content } = message?.payload ?? {};
  // A stranger to the conversation gets the same refusal as for a message that is gone, so the
  // reply doesn't reveal that it exists.
  if (!message || message.status || content?.case !== 'question' || ![message.sender.id, message.receiver.id].includes(uid))
    throw refusal(Code.NotFound, 'NO_MESSAGE', 'The message that you answer is not here any more');
  needNoBlock(service, uid, uid === message.sender.id ? message.receiver.id : message.sender.id);
  const { optionList, expireTime } = content.value;
  // expireTime is in seconds and now() in milliseconds, hence the factor: 1,000 becomes 1,000,000
  // before comparing.
  if (expireTime * 1000n < service.now()) throw refusal(Code.FailedPrecondition, 'INVITE_EXPIRED', 'This invitation has run out');
  const chosen = typeof pick === 'number' ? optionList[pick] : optionList.find((option) => option.message?.id === pick);
  // An unknown option or a second answer from the same person is dropped without an error, so the
  // first choice stands and closeness isn't raised twice.
  if (!chosen || optionList.some(({ chooser }) => chooser.includes(uid))) return;
  chosen.chooser.push(uid);
  // Only the receiver's answer completes the question. If the asker answers first, it stays open.
  content.value.completed = optionList.some(({ chooser }) => chooser.includes(message.receiver.id));
  changeContent(service, messageId, content);
  bringCloser(service, message.sender.id, message.receiver.id, 1);
}

export function routes(router: Router, service: Service) {
  router.rpc(Messenger.method.replyQuestion, ({ messageId, optionId }, context) => {
    answerQuestion(service, callerOf(context), messageId, optionId);
    return {};
  });
}
