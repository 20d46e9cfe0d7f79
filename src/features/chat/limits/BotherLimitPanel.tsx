import { lookupMessage } from '#l10n';
import { LimitReason } from '#proto/friendship/botherlimit/botherlimit_pb';
import { CapsuleButton } from '#ui/CapsuleButton';
import { Picture } from '#ui/pictures/Picture';
import { LimitPanel } from './LimitPanel';

const reasons: Readonly<Partial<Record<LimitReason, 'im_bother_limit_higher_rank' | 'im_bother_limit_higher_power'>>> = {
  [LimitReason.LIMIT_REASON_MLBB_RANK]: 'im_bother_limit_higher_rank',
  [LimitReason.LIMIT_REASON_MLBB_POWER]: 'im_bother_limit_higher_power',
};

/** Tells why a much better player isn't to be written to. */
export default function BotherLimitPanel({ reason, onQuit }: { reason: LimitReason; onQuit: () => void }) {
  const text = reasons[reason];
  const title = text ? lookupMessage('im_bother_limit_fail_title') : '';
  return (
    <LimitPanel label={title} class="flex flex-col items-center gap-3 bg-linear-to-b from-[#FFF4D6] to-surface pt-6 text-center">
      <Picture name="assets/im/img_ugc_bother_eva.webp" class="h-30" />
      <h2 class="font-bold text-xl italic">{title}</h2>
      <p class="text-sm">{text && lookupMessage(text)}</p>
      <CapsuleButton look="dark" wide class="mt-3" onPress={onQuit}>
        {lookupMessage('im_bother_limit_quit')}
      </CapsuleButton>
    </LimitPanel>
  );
}
