/*
 * Draws the record of a call as a speech bubble that is one big button. Which half of the record
 * is read depends on who sent the message; its status becomes a short reason or, if there is none,
 * the length of the call. A tap goes to whoever is on the other end, so the same card works for
 * both.
 */
import { clockText } from '#core/clock';
import { chooseCall } from '#features/calls/chooseCall';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { CallType, type CallVideoRecordPeer, CallVideoRecordPeerStatus as Outcome } from '#proto/messenger/basic_contents_pb';
import { Picture } from '#ui/pictures/Picture';
import { wasMissed } from '../store/visibility';
import { Bubble } from './Bubble';
import type { Card } from './card';

/**
 * A status without an entry here is told as a call that took place, with its duration. Adding an
 * entry therefore hides the time for that status.
 */
const outcomes: { readonly [Status in Outcome]?: PlainMessageKey } = {
  [Outcome.STATUS_CANCELED]: 'am_fix_translation_278',
  [Outcome.STATUS_OTHER_PARTY_CANCELLED]: 'call_missed',
  [Outcome.STATUS_OTHER_PARTY_HAS_HUNG_UP]: 'am_fix_translation_279',
  [Outcome.STATUS_HUNG_UP]: 'am_fix_translation_279',
  [Outcome.STATUS_OTHER_PARTY_DID_NOT_ANSWER]: 'am_fix_translation_284',
  [Outcome.STATUS_NOT_CONNECTED]: 'call_missed',
};

/** How a call went for one of the two: how long it was, or why there was none. */
function callOutcome(side: CallVideoRecordPeer | undefined): string {
  // A missing side counts as unknown, which has no entry, so it reads as a call of zero seconds.
  const outcome = outcomes[side?.status ?? Outcome.STATUS_UNKNOWN];
  return outcome
    ? lookupMessage(outcome)
    : `${lookupMessage('am_fix_translation_288')} ${clockText(Number(side?.callDuration?.seconds ?? 0n))}`;
}

/** A call between the two. A tap calls again. */
export const CallCard: Card<'callRecord'> = ({ value, mine, message }) => {
  // Each side has its own status and duration, so the two people can read different words about
  // one call.
  const side = mine ? value.sender : value.receiver;
  // Only the one who was called sees the red; the caller's own card keeps its usual colour.
  const isMissed = !mine && wasMissed(value);
  return (
    <Bubble mine={mine}>
      <button
        type="button"
        title={lookupMessage('call_again')}
        class={`pressable flex min-h-8 items-center gap-2 text-start ${isMissed ? 'text-danger' : ''}`}
        onClick={() => void chooseCall(mine ? message.receiver.id : message.sender.id)}
      >
        <Picture
          name={
            side?.callType === CallType.CALL_TYPE_VIDEO ? 'assets/play_wall/ic_12_video.png' : 'assets/im/ico_chatting_im_telephone.webp'
          }
          class="size-5 shrink-0"
        />
        {callOutcome(side)}
      </button>
    </Bubble>
  );
};
