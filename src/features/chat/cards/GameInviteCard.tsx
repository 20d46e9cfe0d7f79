/*
 * Draws invitations to play, in a chat of two or in a group. In a chat of two the message is
 * either a question with yes and no, or a call into a room, and both run against a countdown to
 * the same kind of end time. The countdown and the status together decide what is offered:
 * answering, entering, asking again or a random match. The group card has no countdown and leads
 * straight into the room.
 */
import { pushRouteLink } from '#core/pages';
import { answerInvitation, askToPlay, endOf, isQuestion, isWaiting } from '#features/games/invitations/answering';
import { enterInvited } from '#features/room/enterInvited';
import { lookupMessage } from '#l10n';
import { GameInviteMessageStatus as Status } from '#proto/messenger/invitations_pb';
import { showLocalizedToast } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { TapGuard } from '#ui/press/TapGuard';
import { useSecondsLeft } from '#ui/tell/secondsLeft';
import { peerOfSession } from '../store/session';
import type { CardProps } from './card';
import { TeamRooms } from './TeamRooms';

const FROM_GROUP_INVITATION = 6;

/** Somebody calls the other one to play: into their room, or to wherever both would meet. */
export const GameInviteCard = (props: CardProps<'gameInviteMessage'>) =>
  isQuestion(props.value) ? <GameQuestion {...props} /> : <RoomCall {...props} />;

/**
 * A call into a room, which is drawn by the team rooms and joined by a tap on them. Once it is
 * over, its sender also gets a button to ask again.
 */
function RoomCall({ message, value, mine }: CardProps<'gameInviteMessage'>) {
  // The hook has to stay on the left: behind the "||" a failed status would skip it, and hooks
  // must run on every draw.
  const isOver = useSecondsLeft(endOf(value)) === 0 || value.status === Status.STATUS_FAILURE;
  async function join() {
    // Loaded on the first tap, so that drawing the chat doesn't need this module.
    const { acceptInvitation, offerRandomMatch } = await import('#features/games/invitations/invitation');
    // Nothing is answered or entered any more once the time is up. The sender is told that it has
    // expired, and the other one is offered a random match.
    if (isOver) return mine ? showLocalizedToast('im_invite_expired_tip') : offerRandomMatch();
    // The answer goes out before the room is entered, and if it throws, nobody enters. Who taps
    // again after having answered skips this and goes straight in, as does the sender.
    if (!mine && isWaiting(value)) await answerInvitation(message, value, true);
    await acceptInvitation({ message, value }, 'card');
  }
  return (
    <div class="flex flex-col items-end gap-1.5">
      <TeamRooms value={value} isOver={isOver} mine={mine} onJoin={join} />
      {isOver && mine && <AskAgain message={message} value={value} />}
    </div>
  );
}

/**
 * Sends the same invitation to the other person of this chat once more. The peer comes from the
 * session, so it is right whichever side the message came from.
 */
const AskAgain = ({ message, value }: Pick<CardProps<'gameInviteMessage'>, 'message' | 'value'>) => (
  <CapsuleButton look="quiet" size="medium" class="px-2! text-xs!" onPress={() => askToPlay(peerOfSession(message.sessionId).id, value)}>
    {lookupMessage('im_invite_again')}
  </CapsuleButton>
);

/**
 * Each pair holds the words for the sender first, then those for the other side. Waiting has a
 * name instead of a status because it also depends on the clock. A status without an entry counts
 * as expired.
 */
const states = {
  waiting: ['im_invite_waiting_own_tip', 'im_invite_waiting_other_side_tip'],
  [Status.STATUS_ACCEPT]: ['im_invite_accept_own_tip', 'im_invite_accept_other_side_tip'],
  [Status.STATUS_REFUSE]: ['im_invite_refuse_own_tip', 'im_invite_refuse_other_side_tip'],
} as const;

/** A game to say yes or no to, as long as the seconds over its picture run. */
function GameQuestion({ message, value, mine }: CardProps<'gameInviteMessage'>) {
  const seconds = useSecondsLeft(endOf(value));
  // The status alone isn't enough: when the seconds reach 0 the question closes here, even if the
  // message still says that it waits.
  const isOpen = isWaiting(value) && seconds > 0;
  // The cast only satisfies the index; the status can be another one. STATUS_FAILURE, for example,
  // finds nothing and leaves the state undefined.
  const state = isOpen ? states.waiting : states[value.status as Status.STATUS_ACCEPT];
  // An undefined state gives the expired tip to both sides. For the sender it also lays an unseen
  // button over the picture, which explains on a tap why the invitation no longer works.
  const tip = state?.[mine ? 0 : 1] ?? 'im_invite_expired_tip';
  // Makes the handler for yes or no, so that the answer is sent on the press and not on drawing.
  const answer = (accept: boolean) => () => answerInvitation(message, value, accept);
  const meet = () => enterInvited(value.channelId, undefined, true);
  const isAccepted = value.status === Status.STATUS_ACCEPT;
  // The row of buttons follows the state: yes and no for who was asked while it is open, the
  // entrance for both once accepted, and otherwise a random match, with asking again for the
  // sender. While one's own question waits the row has no buttons, and "empty:hidden" takes away
  // its padding too.
  return (
    <div class="w-56 overflow-hidden rounded-card bg-surface pb-3">
      <div class="relative grid h-28 place-items-center text-white">
        <NetworkImageView address={value.gameInviteIcon} class="absolute inset-0 size-full [&_img]:object-right" />
        {isOpen && (
          <span role="timer" class="relative grid size-10 place-items-center rounded-full bg-deep/60 text-base tabular-nums">
            {seconds}
          </span>
        )}
        <p
          class={`absolute inset-x-0 bottom-0 bg-linear-to-r to-transparent px-3 py-1 text-2xs rtl:bg-linear-to-l ${isOpen ? 'from-white text-deep' : isAccepted ? 'from-[#0B8A5B]' : 'from-[#C62828]'}`}
        >
          {lookupMessage(tip)}
        </p>
        {mine && !isOpen && !state && (
          <button
            type="button"
            aria-label={lookupMessage(tip)}
            class="absolute inset-0"
            onClick={() => showLocalizedToast('resend_invitation_cause_invalid')}
          />
        )}
      </div>
      <p class="px-3 pt-2 font-semibold text-sm">{value.tabName}</p>
      <div class="flex gap-2.5 px-3 pt-2 *:flex-1 empty:hidden">
        {isOpen && !mine && (
          <>
            <CapsuleButton look="quiet" size="medium" class="px-2! text-xs!" onPress={answer(false)}>
              {lookupMessage('im_invite_refuse')}
            </CapsuleButton>
            <CapsuleButton size="medium" class="px-2! text-xs!" onPress={answer(true)}>
              {lookupMessage('im_invite_accept')}
            </CapsuleButton>
          </>
        )}
        {!isOpen && !isAccepted && (
          <>
            {mine && <AskAgain message={message} value={value} />}
            <CapsuleButton size="medium" class="px-2! text-xs!" onPress={() => pushRouteLink('home/home_game_clear')}>
              {lookupMessage('im_invite_random')}
            </CapsuleButton>
          </>
        )}
        {isAccepted && (
          <CapsuleButton size="medium" class="px-2! text-xs!" onPress={meet}>
            {lookupMessage('im_share_channel_entrance')}
          </CapsuleButton>
        )}
      </div>
    </div>
  );
}

/** Somebody calls a whole group. */
export const GroupGameInviteCard = ({ message, value, mine }: CardProps<'groupGameInviteMessage'>) => (
  <TapGuard
    onTap={() => enterInvited(value.channelId, { channel_source: FROM_GROUP_INVITATION, invite_uid: message.sender.id })}
    class="flex w-60 max-w-full items-center gap-3 rounded-chip bg-deep p-3 text-start text-white"
  >
    <NetworkImageView address={value.gameInviteIcon} class="size-9 shrink-0" />
    <span class="min-w-0 flex-1 text-2xs text-white/70">
      <span dir="auto" class="line-clamp-2 font-semibold text-accent text-xs">
        {value.gameInviteStr}
      </span>
      {value.tabName}
    </span>
    {!mine && (
      <span class="shrink-0 rounded-full bg-accent px-3 py-1 font-semibold text-2xs text-on-accent">{lookupMessage('join_group')}</span>
    )}
  </TapGuard>
);
