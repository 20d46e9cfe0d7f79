import { lookupMessage } from '#l10n';
import type { ChannelBoxResult } from '#proto/channel/box_pb';
import { showAppDialog } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { CornerMark, Worth } from './BoxSheet';

/** Tells the person what a treasure box had for them. */
export const showBoxReward = ({ isWin, prize }: ChannelBoxResult): Promise<void> =>
  showAppDialog(
    (dialog) => (
      <div class="flex w-73.75 flex-col items-center gap-4 rounded-sheet border border-[#CBCDE2]/30 bg-[#2B2D4F] p-6 text-white">
        <p class="-mb-2 flex items-center gap-1.5 font-semibold text-sm text-white/80">
          <Picture name="assets/lottie/channel/treasure_box_count_down/data.json" class="size-7" />
          {lookupMessage('channel_treasure_box_dialog_title')}
        </p>
        <h2
          class={`bg-clip-text font-extrabold text-lg text-transparent ${isWin ? 'bg-linear-to-t from-gold-pale to-white' : 'bg-linear-to-b from-[#FDFDFF] to-[#C3CAE9]'}`}
        >
          {lookupMessage(isWin ? 'channel_treasure_box_reward_dialog_title' : 'channel_treasure_box_reward_dialog_title_no_win')}
        </h2>
        {isWin && prize ? (
          <span class="relative grid size-50 place-content-center justify-items-center gap-1">
            <Picture name="assets/channel/bg_channel_treasure_box_prize.webp" class="absolute inset-0 size-full" />
            <NetworkImageView address={prize.image} fit="contain" class="size-25" />
            <Worth prize={prize} />
            <CornerMark prize={prize} />
          </span>
        ) : (
          <Picture name="assets/channel/ic_channel_treasure_box_reward_no_reward.webp" class="size-40" />
        )}
        <button
          type="button"
          class="pressable h-11 w-full rounded-full bg-linear-to-r from-[#6D53D3] to-[#625FFF] font-bold text-base"
          onClick={() => dialog.close()}
        >
          {lookupMessage(isWin ? 'channel_treasure_box_reward_dialog_positive_button' : 'ok')}
        </button>
      </div>
    ),
    { name: 'ChannelTreasureBoxRewardDialog', label: lookupMessage('channel_treasure_box_dialog_title'), dimmed: false },
  );
