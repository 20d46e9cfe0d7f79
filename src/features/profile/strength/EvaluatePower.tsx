import { openPage } from '#core/pages';
import { lookupMessage } from '#l10n';
import { Picture } from '#ui/pictures/Picture';

/** The way to prove how strong one is; `source` says from where somebody comes. */
export const EvaluatePower = ({ source, class: className = '' }: { source: string; class?: string }) => (
  <button
    type="button"
    class={`pressable touch-target flex min-h-9 shrink-0 items-center gap-1 rounded-chip bg-golden px-2 text-start font-semibold text-on-gold text-xs ${className}`}
    onClick={() => void openPage('gameORCGuide', { source })}
  >
    <Picture name="assets/my/game_orc_power_ugc_ic_power.webp" class="size-7" />
    <span class="min-w-0 flex-1">{lookupMessage('game_orc_power_ugc_title')}</span>
    <Picture name="assets/my/game_orc_power_ugc_arrows.webp" class="size-4" />
  </button>
);
