import { setScopedTimeout, watch } from '#core/scope';
import type { HowOften } from '#core/store/howOften';
import { lookupMessage } from '#l10n';
import { showInTurn, showTwoButtonDialog } from '#ui/overlay';
import type { Room } from '../room';

const AFTER_MS = 120_000;

const guide: HowOften = { key: 'channelFloatBallGuideDialog', nights: 1, inAll: 3, ofDevice: true };
const recommendation: HowOften = { key: 'showFloatBallRecommendDialogKey', nights: 1, ofDevice: true };

/** Proposes the ball to whoever has stayed for a while where people play a game elsewhere. */
export function offerBall(room: Room): void {
  watch(room.scope, () => {
    if (!room.info.has('outsideGame')) return undefined;
    return setScopedTimeout(room.scope, () => void propose(room, 'guide'), AFTER_MS);
  });
}

/** Proposes it to who copies IDs or tells their own: with it that takes one tap in the middle of a game. */
export const recommendBall = (room: Room): Promise<void> => propose(room, 'recommend');

async function propose(room: Room, why: 'guide' | 'recommend'): Promise<void> {
  const { isBallOn, offersBall, switchBall } = await import('#features/quick-chats/ball');
  const when = () => !isBallOn.peek() && offersBall(room) && !room.scope.ended;
  const show = () =>
    showTwoButtonDialog({
      title: lookupMessage(`float_ball_${why}_dialog_title`),
      message: lookupMessage(`float_ball_${why}_dialog_content`),
      cancelLabel: lookupMessage('float_ball_recommend_dialog_negative_button'),
      confirmLabel: lookupMessage('float_ball_recommend_dialog_positive_button'),
      name: why === 'guide' ? 'FloatBallGuideDialog' : 'VoiceBallRecommendDialog',
      onConfirm: () => switchBall(true, room),
    });
  if (when()) await showInTurn(show, { ...(why === 'guide' ? guide : recommendation), when });
}
