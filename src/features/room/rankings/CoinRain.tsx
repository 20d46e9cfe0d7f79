import { lookupMessage } from '#l10n';
import { showAppDialog } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';

/** It rained coins in the room that was given most within the hour: tells the person what they caught. */
export const showCoins = (coin: number): Promise<void> =>
  showAppDialog(
    (dialog) => (
      <div class="flex w-73.75 flex-col items-center gap-4 overflow-hidden rounded-sheet bg-linear-to-b from-[#FFF0C5] to-white px-6 pt-4 pb-6 text-ink">
        <Picture name="assets/lottie/coin_rain/coin_rain.zip" class="h-40 w-full" />
        <h2 class="font-bold text-xl">{lookupMessage('channel_hourly_ranking_reward_dialog_title')}</h2>
        <b class="flex items-center gap-2 text-2xl text-gold">
          <Picture name="assets/ladder_players/ic_gold_coin.webp" class="size-8" />
          <bdi>+{coin}</bdi>
        </b>
        <CapsuleButton wide onPress={() => dialog.close()}>
          {lookupMessage('ok')}
        </CapsuleButton>
      </div>
    ),
    { name: 'channel_hour_red_pocket', label: lookupMessage('channel_hourly_ranking_reward_dialog_title') },
  );
