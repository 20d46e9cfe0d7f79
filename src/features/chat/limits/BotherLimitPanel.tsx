/*
 * Shows one of three explanations, chosen by the reason for the limit, inside a LimitPanel. If the
 * person's own strength is unknown, it also offers the page where that can be settled and reports
 * back through onRanked; otherwise quitting is the only way on. No onTapBeside is passed, so a tap
 * on the dimmed part does nothing.
 */
import { openPage } from '#core/pages';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { LimitReason } from '#proto/friendship/botherlimit/botherlimit_pb';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { LimitPanel } from './LimitPanel';

/**
 * Not every reason needs an entry: one without gives an empty title and text below, while the
 * panel and its quit button still appear.
 */
const reasons: { readonly [Reason in LimitReason]?: readonly [title: PlainMessageKey, text: PlainMessageKey] } = {
  [LimitReason.LIMIT_REASON_MLBB_RANK]: ['im_bother_limit_fail_title', 'im_bother_limit_higher_rank'],
  [LimitReason.LIMIT_REASON_MLBB_POWER]: ['im_bother_limit_fail_title', 'im_bother_limit_higher_power'],
  [LimitReason.LIMIT_REASON_MLBB_POWER_UNKNOW]: ['im_bother_limit_title', 'im_bother_limit_content_evaluation'],
};

/**
 * The panel doesn't close itself; whoever shows it has to take it away in onQuit or after
 * onRanked.
 */
interface BotherLimitPanelProps {
  reason: LimitReason;
  onQuit: () => void;
  /** The person has said how well they play: perhaps the way is free now. */
  onRanked: () => Promise<void>;
}

/** Tells why a much better player isn't to be written to. */
export default function BotherLimitPanel({ reason, onQuit, onRanked }: BotherLimitPanelProps) {
  // The order of each pair matters, as the title is taken first and the text second.
  const [title = '', text = ''] = reasons[reason]?.map((key) => lookupMessage(key)) ?? [];
  const isUnranked = reason === LimitReason.LIMIT_REASON_MLBB_POWER_UNKNOW;
  // With two buttons, quitting is quiet and narrow and the evaluation stands out; alone, quitting
  // is dark and wide. onRanked is called only if openPage resolves with something truthy, so
  // leaving that page without a result keeps things as they are.
  return (
    <LimitPanel label={title} class="flex flex-col items-center gap-3 bg-linear-to-b from-[#FFF4D6] to-surface pt-6 text-center">
      <Picture name="assets/im/img_ugc_bother_eva.webp" class="h-30 rounded-card" />
      <h2 class="font-bold text-xl italic">{title}</h2>
      <p class="text-sm">{text}</p>
      <div class="mt-3 flex w-full gap-2.5">
        <CapsuleButton look={isUnranked ? 'quiet' : 'dark'} wide={!isUnranked} onPress={onQuit}>
          {lookupMessage('im_bother_limit_quit')}
        </CapsuleButton>
        {isUnranked && (
          <CapsuleButton look="dark" wide onPress={async () => (await openPage('gameORCGuide', { source: 'UNDEFINED' })) && onRanked()}>
            {lookupMessage('im_bother_limit_evaluation')}
          </CapsuleButton>
        )}
      </div>
    </LimitPanel>
  );
}
