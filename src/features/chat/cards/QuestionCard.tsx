/*
 * Shows a question with its answers to tap, and sends the chosen one to the service. Everything on
 * the card is worked out from the message: who has chosen stands in the `chooser` lists of its
 * options, and whether time is up comes from `expireTime` and the corrected clock. A choice
 * changes nothing here by itself; the faces follow once the message carries it.
 */
import { unaryCall } from '#core/rpc';
import { correctedNow } from '#core/serverClock';
import { currentUserId } from '#core/session';
import { lookupMessage } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import type { Option, Question } from '#proto/messenger/basic_contents_pb';
import { Messenger } from '#proto/messenger/messenger_pb';
import { showLocalizedToast } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { TapGuard } from '#ui/press/TapGuard';
import type { ChatMessage } from '../store/message';
import type { CardProps } from './card';

const hasChosen = ({ optionList }: Question, uid: bigint) => optionList.some(({ chooser }) => chooser.includes(uid));
/**
 * `expireTime` is in seconds, the clock in milliseconds. The last second still counts: with 100
 * the question is open at 100,900 ms (100 < 100 fails) and over at 101,000 ms.
 */
const isOver = ({ expireTime }: Question) => Number(expireTime) < Math.floor(correctedNow() / 1000);

/** Whether who was asked has answered. */
function stateOf(question: Question, { receiver }: ChatMessage, mine: boolean): string {
  // Looks for the receiver, who was asked, whichever side is viewing. An answer outweighs the
  // deadline, so an answered question never reads as out of date.
  const isAnswered = hasChosen(question, receiver.id);
  if (!isAnswered && isOver(question)) return lookupMessage('im_interaction_message_state_out_of_date');
  const side = mine ? 'sender' : 'receiver';
  return lookupMessage(`im_interaction_message_state_target_${isAnswered ? 'answered' : 'unanswered'}_${side}`);
}

/** A question with a few answers. Each sees what the other has chosen once they have chosen themselves. */
export function QuestionCard({ message, value, mine }: CardProps<'question'>) {
  const me = currentUserId.value;
  const isAnswered = hasChosen(value, me);
  // Both checks are made at the tap, since the deadline may have passed after the card was drawn.
  // Having answered is told first, even when time is up too.
  async function choose({ message: text }: Option) {
    if (isAnswered) return showLocalizedToast('im_interaction_message_state_target_answered_receiver');
    if (isOver(value)) return showLocalizedToast('im_interaction_message_state_out_of_date');
    const answer = { sender: message.sender.id, messageId: message.serverId, optionId: text?.id ?? '' };
    await unaryCall(Messenger.method.replyQuestion, answer);
  }
  // One's own question is known once it has arrived.
  if (!value.optionList.length) return <div class="h-36 w-60 max-w-full rounded-chip bg-[#B1E2FF]" />;
  return (
    <div class="w-60 max-w-full overflow-hidden rounded-chip bg-[#B1E2FF] text-deep">
      <p class="bg-surface px-4 py-2 font-medium text-link text-sm">
        {lookupMessage('im_interaction_message_state_prefix', { content: stateOf(value, message, mine) })}
      </p>
      <div class="flex flex-col gap-2.5 p-4">
        <p class="pb-1 text-sm">{formatIgnoringPound(value.message)}</p>
        {value.optionList.map((option) => {
          // Until one has chosen, the list is empty and nobody's choice is given away. Afterwards
          // the other's face stands before the text and one's own after it.
          const shown = isAnswered ? option.chooser : [];
          return (
            <TapGuard
              key={option.message?.id}
              class="flex min-h-9 items-center gap-1.5 rounded-full bg-white px-1.5 py-1 text-xs"
              onTap={() => choose(option)}
            >
              <Faces uids={shown.filter((uid) => uid !== me)} />
              <span class="flex-1 text-center font-medium">{formatIgnoringPound(option.message)}</span>
              <Faces uids={shown.filter((uid) => uid === me)} />
            </TapGuard>
          );
        })}
      </div>
    </div>
  );
}

/**
 * Keeps a minimum width even with nobody in it, so that the text between two of them stays in the
 * middle.
 */
const Faces = ({ uids }: { uids: readonly bigint[] }) => (
  <span class="flex min-w-6">
    {uids.map((uid) => (
      <AvatarImage key={String(uid)} uid={uid} size={24} class="rounded-full" />
    ))}
  </span>
);
