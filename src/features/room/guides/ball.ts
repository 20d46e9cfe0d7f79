import { currentPageName } from '#core/pages';
import { setScopedTimeout, watch } from '#core/scope';
import type { HowOften } from '#core/store/howOften';
import { ChannelType } from '#proto/core/enums_pb';
import { showInTurn } from '#ui/overlay';
import type { Room } from '../room';

const AFTER_MS = 120_000;

const guide: HowOften = { key: 'channelFloatBallGuideDialog', nights: 1, inAll: 3, ofDevice: true };
const recommendation: HowOften = { key: 'showFloatBallRecommendDialogKey', nights: 1, ofDevice: true };

/** Proposes the ball to whoever has stayed for a while where people play a game elsewhere. In a tournament they wait for their match there. */
export function offerBall(room: Room): void {
  if (room.info.type === ChannelType.COMPETITION) return;
  watch(room.scope, () => {
    if (!room.info.has('outsideGame')) return undefined;
    return setScopedTimeout(room.scope, () => void propose(room, 'guide'), AFTER_MS);
  });
}

/** Proposes it to who copies IDs or tells their own: with it that takes one tap in the middle of a game. */
export const recommendBall = (room: Room): Promise<void> => propose(room, 'recommend');

async function propose(room: Room, why: 'guide' | 'recommend'): Promise<void> {
  const [{ isBallOn, offersBall }, { inviteToBall }] = await Promise.all([
    import('#features/quick-chats/ball'),
    import('#features/quick-chats/inviteToBall'),
  ]);
  const when = () => !isBallOn.peek() && offersBall(room) && !room.scope.ended && currentPageName.peek() === 'channel_live';
  if (when()) await showInTurn(() => inviteToBall(room, why), { ...(why === 'guide' ? guide : recommendation), as: 'ball', when });
}
