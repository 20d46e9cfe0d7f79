/*
 * Draws a button over a conversation with the coins earned there and the goal, and draws nothing
 * until a reply says it should. One signal holds the latest reply together with a deadline on the
 * device's clock. The same loader is the handler for pushed coin updates, so the numbers follow
 * what is earned. A tap compares the clock with the deadline, then opens the mission sheet or
 * tells that the time is over.
 */
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { subscribePush, whenHeard } from '#core/push';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { lookupMessage } from '#l10n';
import { CoinUpdateEventSchema } from '#proto/pay/pay_pb';
import { AnchorWorkerApi, type GetAnchorWorkerChatPedantReply } from '#proto/vemo/hostmanager/hostmanager_pb';
import { showAppDialog } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { openMission } from './MissionSheet';

/** 999, 1.9K, 12K: cut, so that no goal seems reached before it is */
export function formatGoal(coins: bigint): string {
  const value = Number(coins);
  if (value < 1000) return `${value}`;
  // 1999 gives 19 after the first cut, then 1.9K; 12999 gives 12K. A round 1000 is 1K, without a
  // decimal, and as K is the largest unit, a million reads 1000K.
  return `${value < 10_000 ? Math.floor(value / 100) / 10 : Math.floor(value / 1000)}K`;
}

function tellExpired() {
  const text = lookupMessage('spark_expired_dialog_content');
  void showAppDialog(
    (dialog) => (
      <div class="mx-10 flex w-75 max-w-[calc(100cqw-80px)] flex-col gap-6 rounded-sheet bg-surface px-6 pt-8 pb-6 text-center">
        <p>{text}</p>
        <CapsuleButton wide onPress={() => dialog.close()}>
          {lookupMessage('ok')}
        </CapsuleButton>
      </div>
    ),
    { label: text },
  );
}

/** What a host has earned in this conversation, over its messages. A tap tells how to earn the rest. */
export default function SparkBadge({ uid, name, scope }: { uid: bigint; name: string; scope: Scope }) {
  const mission = useSignal<(GetAnchorWorkerChatPedantReply & { expiresAt: number }) | undefined>(undefined);
  // Runs once, with the uid and scope of the first render, so a different person needs a new
  // badge.
  useEffect(() => {
    const look = whenHeard(async () => {
      const found = await unaryCall(AnchorWorkerApi.method.getAnchorWorkerChatPedant, { peerUid: uid }, { silent: true });
      // The reply tells how long is left; adding the present time here lets a tap much later still
      // be judged correctly.
      mission.value = { ...found, expiresAt: Date.now() + Number(found.progress?.validityMs ?? 0n) };
    }, scope);
    subscribePush(CoinUpdateEventSchema, look, scope);
  }, []);
  // The defaults cover the time before the first reply, when mission is still undefined.
  const { isShow, progress, taskProgressId = 0n, expiresAt = 0 } = mission.value ?? {};
  if (!isShow || !progress) return null;
  const goal = `${formatGoal(progress.coinCurrent)}/${formatGoal(progress.coinTotal)}`;
  return (
    <button
      type="button"
      aria-label={`${lookupMessage('spark_mission_dialog_title', { nickname: name })} ${goal}`}
      class="pressable absolute inset-e-4 bottom-42 z-10 flex flex-col items-center"
      onClick={() => (Date.now() > expiresAt ? tellExpired() : void openMission(uid, taskProgressId, name))}
    >
      <Picture name="assets/im/chat_spark_coin_ic.png" class="size-13" />
      <span
        dir="ltr"
        class="-mt-3 grid h-5.25 min-w-13.75 place-items-center rounded-full bg-deep px-2 font-semibold text-2xs text-white tabular-nums"
      >
        {goal}
      </span>
    </button>
  );
}
