import { subscribePush } from '#core/push';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { onThisClock } from '#core/serverClock';
import { peerOfSession } from '#features/chat';
import { type ChatMessage, isMine } from '#features/chat/store/message';
import { currentRoom } from '#features/room';
import { enterInvited } from '#features/room/enterInvited';
import { lookupMessage } from '#l10n';
import { GameInvite, ImBaseSource, OpType } from '#proto/game/invite/invite_pb';
import {
  type GameInviteMessage,
  GameInviteMessageSource as Source,
  GameInviteMessageStatus as Status,
} from '#proto/messenger/invitations_pb';
import { ImGameInviteEventStatus, ImNotifyMessageSchema } from '#proto/messenger/notify_pb';
import { runWithLoading, showLocalizedToast, showTwoButtonDialog } from '#ui/overlay';

/** Questions whether to play; all others call into a room that is there already. */
const asking: readonly Source[] = [Source.SOURCE_UNDEFINED, Source.SOURCE_FROM_IM, Source.SOURCE_FROM_TEAM_WALL];
export const isQuestion = ({ source }: GameInviteMessage): boolean => asking.includes(source);

/** When an invitation runs out, by this device's clock; Infinity for one that never does. */
export const endOf = ({ createTime, expireTime }: GameInviteMessage): number =>
  expireTime ? onThisClock((Number(createTime) + expireTime) * 1000) : Number.POSITIVE_INFINITY;

export const isWaiting = ({ status }: GameInviteMessage): boolean => status === Status.STATUS_NORMAL || status === Status.STATUS_UNDEFINED;

/** Says yes or no. Whoever has asked is told, and after a yes both are led to one room. */
export const answerInvitation = ({ sender, serverId: messageId }: ChatMessage, { inviteId }: GameInviteMessage, accept: boolean) =>
  unaryCall(GameInvite.method.disposeInvite, {
    op: accept ? OpType.OP_TYPE_ACCEPT : OpType.OP_TYPE_REJECT,
    initiatorUid: sender.id,
    messageId,
    inviteId,
  });

const PAUSE_MS = 15_000;
const lastAsked = new Map<bigint, number>();

/** Asks somebody whether they would like to play. Gives whether it was done. */
export async function askToPlay(uid: bigint, { tabId, tabName }: Pick<GameInviteMessage, 'tabId' | 'tabName'>): Promise<boolean> {
  if (Date.now() - (lastAsked.get(uid) ?? 0) < PAUSE_MS) {
    showLocalizedToast('im_invite_limit15s_toast');
    return false;
  }
  const value = { targetUid: uid, tabId, tabName, source: ImBaseSource.SOURCE_FROM_IM };
  await runWithLoading(() => unaryCall(GameInvite.method.createInvite, { place: { case: 'imBase', value } }));
  lastAsked.set(uid, Date.now());
  return true;
}

/** One's own questions in a conversation that still wait for an answer. In a room with a game nobody waits. */
export const waitingQuestions = (messages: readonly ChatMessage[]): ChatMessage[] =>
  currentRoom.peek()?.info.kind.peek() === 'game'
    ? []
    : messages.filter((message) => {
        const { content } = message.payload;
        if (content.case !== 'gameInviteMessage' || !isMine(message) || message.isLocal) return false;
        return isQuestion(content.value) && isWaiting(content.value) && Date.now() < endOf(content.value);
      });

/** Takes questions back, since who has asked no longer waits for the answer. */
export async function takeBack(questions: readonly ChatMessage[]): Promise<void> {
  for (const { sessionId, serverId: messageId } of questions) {
    const value = { targetUid: peerOfSession(sessionId).id, messageId };
    await unaryCall(GameInvite.method.closeInvite, { place: { case: 'imBase', value } }, { silent: true }).catch(() => {}); // it ends by itself
  }
}

export const mayTakeBack = (): Promise<boolean | undefined> =>
  showTwoButtonDialog({
    title: lookupMessage('cancel_invitation'),
    message: lookupMessage('cancel_game_invitation_if_you_exit'),
  });

const FROM_CHAT = 10;

/** Leads both to their room when one has said yes, until the scope ends. */
export function followAnswers(scope: Scope): void {
  subscribePush(
    ImNotifyMessageSchema,
    ({ notice }) => {
      if (notice.case !== 'gameInviteEvent' || notice.value.status !== ImGameInviteEventStatus.STATUS_ACCEPT) return;
      void enterInvited(notice.value.channelId, { channel_source: FROM_CHAT }, true);
    },
    scope,
  );
}
