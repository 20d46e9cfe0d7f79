/*
 * Turns room events into toasts and dialogs. Short notices appear directly, while results and
 * questions go through `showInTurn` with a `when` condition, and their dialogs are imported once
 * an event calls for them. Rewards that find the room gone from the page stack wait in `missed`
 * and are queued again when the room page is on top.
 */
import { routeStackContains, topPage } from '#core/pages';
import { setScopedTimeout, watch } from '#core/scope';
import { ChannelPkStatus } from '#proto/channel/pk_pb';
import { leaveInPeaceWhile } from '#ui/overlay/occupied';
import { showInTurn } from '#ui/overlay/showInTurn';
import { showLocalizedToast } from '#ui/overlay/toast';
import type { Room } from '../room';

const NOTICE_AFTER_MS = 700;

/** Tells the person that another room wants to play, how a PK has ended, what a treasure box had for them, and what they caught when it rained coins. */
export function watchResults(room: Room): void {
  const isOnTop = () => topPage.value?.name === 'channel_live';

  room.on('channelPk', async ({ status, pkId }) => {
    if (status === ChannelPkStatus.START) showLocalizedToast('in_channel_pk_begin_toast');
    // Checked before the dialog is loaded, and again through `when`, because another page may have
    // come on top in between.
    if (status !== ChannelPkStatus.FINISH || !isOnTop()) return;
    const { showPkResult } = await import('../pk/PkResult');
    await showInTurn(() => showPkResult(room, pkId), { kind: 'news', when: isOnTop });
  });

  /** What somebody got is told as soon as they look at the room again: the latest of each kind. */
  const missed = new Map<string, () => unknown>();
  // Here `when` also has a side effect: with the room off the stack it parks `show` under its
  // kind. Two coin rains missed in a row leave just the second, while a missed box result stays
  // beside it under its own key.
  function tellInTurn(kind: string, show: () => unknown) {
    const when = () => {
      const isShown = routeStackContains('channel_live');
      if (!isShown) missed.set(kind, show);
      return isShown;
    };
    void showInTurn(show, { kind: 'news', when });
  }
  watch(room.scope, () => {
    if (!isOnTop()) return;
    // Copied and cleared before anything is queued again, since `when` may put an entry straight
    // back and a later `clear` would lose it.
    const waiting = [...missed];
    missed.clear();
    for (const [kind, show] of waiting) tellInTurn(kind, show);
  });

  leaveInPeaceWhile(() => room.hourRank.isRaining.peek(), room.scope);
  room.on('hourRedPocket', async ({ coin }) => {
    const { showCoins } = await import('../rankings/CoinRain');
    tellInTurn('coins', () => showCoins(coin));
  });
  room.on('channelBoxResult', async (result) => {
    if (result.isWin) void room.gifts.shop.refreshBackpack();
    const { showBoxReward } = await import('../boxes/BoxReward');
    tellInTurn('box', () => showBoxReward(result));
  });

  room.battle.onEvent(async ({ pkInfo, event }) => {
    if (event.case === 'pkInvitation' && pkInfo) {
      const { invitationId, expiresIn } = event.value;
      // The seconds are a bigint and must become a number before the multiplication: 30n gives now
      // + 30,000 ms. Without a duration the end is now, so `when` is already false and the
      // question isn't asked.
      const endsAt = Date.now() + Number(expiresIn?.seconds ?? 0n) * 1000;
      const { askToBattle } = await import('../battle/BattleDialogs');
      const when = () => !room.scope.ended && Date.now() < endsAt;
      // Only when the question has to wait: over it, this would cover the answers.
      const dropNotice = setScopedTimeout(room.scope, () => showLocalizedToast('channel_pk_game_receive_invite'), NOTICE_AFTER_MS);
      // Opening the question cancels the notice, so a turn that comes within 700 ms shows no
      // toast.
      const ask = () => {
        dropNotice();
        return askToBattle(room, pkInfo, invitationId, endsAt);
      };
      await showInTurn(ask, { kind: 'request', when });
    }
    if (event.case === 'pkInvitationDeny') showLocalizedToast('channel_pk_game_invite_refused');
    if (event.case === 'pkFinish') {
      const { winChannelId } = event.value;
      // This room may be on either side of the battle, so its own side is found by id; it is
      // undefined without `pkInfo`.
      const side = [pkInfo?.fromChannel, pkInfo?.toChannel].find((one) => one?.channelId === room.id);
      const { showBattleResult } = await import('../battle/BattleDialogs');
      await showInTurn(() => showBattleResult(room, winChannelId, side), { kind: 'news', when: () => routeStackContains('channel_live') });
    }
  });

  // Karaoke may be switched off and on again; the flag, set before the import starts, keeps
  // `watchTurns` from being started twice for this room.
  let isStageWatched = false;
  watch(room.scope, () => {
    if (!room.karaoke.isOn.value || isStageWatched) return;
    isStageWatched = true;
    void import('#features/room-media/karaoke/turns').then(({ watchTurns }) => watchTurns(room));
  });
}
