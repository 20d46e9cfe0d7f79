import { useEffect, useMemo, useState } from 'preact/hooks';
import { openPage, type PageProps } from '#core/pages';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { CapsuleButton } from '#ui/CapsuleButton';
import { pickMedia } from '#ui/media/pickMedia';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { ThemedTopBar } from '#ui/ThemedTopBar';
import { offerTasksForPlayers } from './offerTasks';
import { openRankedGame } from './openRankedGame';
import { createStrengthCheck, type Slot } from './strengthCheck';

interface Step {
  title: PlainMessageKey;
  caption: PlainMessageKey;
  example: PictureName;
  note?: PlainMessageKey;
}

const steps: readonly Step[] = [
  { title: 'game_orc_profile_1', caption: 'game_orc_upload_tips_top', example: 'assets/my/game_orc_step1.webp' },
  {
    title: 'game_orc_statistics_2',
    caption: 'game_orc_upload_tips_bottom',
    example: 'assets/my/game_orc_step2.webp',
    note: 'game_orc_verified_rank_tips',
  },
];

/** Shows which two screenshots of the game prove how strong somebody is, and has them read. */
export default function StrengthGuidePage({ parameters: { source = 'UNDEFINED' }, page }: PageProps<'gameORCGuide'>) {
  const [check] = useState(() => createStrengthCheck(source));
  page.mayLeave = () => !check.isRunning.peek();

  async function evaluate() {
    if (!(await check.run())) return;
    await openPage('gameORCPower', { source });
    page.close(true);
    void offerTasksForPlayers();
  }

  return (
    <div class="relative flex size-full flex-col bg-surface">
      <ThemedTopBar title={lookupMessage('feedback_mobile_legends')} />
      <div class="flex min-h-0 flex-1 flex-col gap-4 overflow-y-auto px-4 pt-2 pb-4">
        <header class="flex flex-col gap-2 border-divider border-b pb-3">
          <div class="flex items-center gap-1">
            <Picture name="assets/my/orc_ic_power.webp" class="size-6" />
            <h2 class="min-w-0 flex-1 font-semibold text-base">{lookupMessage('game_orc_guide_title')}</h2>
            <CapsuleButton size="small" look="dark" onPress={() => openRankedGame()}>
              {lookupMessage('game_orc_guide_open_MLBB')}
            </CapsuleButton>
          </div>
          <p class="text-xs">
            {lookupMessage('game_orc_guide_upload_btn_v2')}{' '}
            <b class="font-semibold text-gold">{lookupMessage('game_orc_tips_highlight')}</b> {lookupMessage('game_orc_to_end')}
          </p>
        </header>
        {steps.map((step, place) => (
          <StepBox key={step.title} place={place + 1} step={step} slot={check.slots[place]!} onPick={check.choose} />
        ))}
      </div>
      <div class="px-4 pt-2 pb-[max(1rem,env(safe-area-inset-bottom))]">
        <CapsuleButton wide look="dark" disabled={!check.isReady.value} onPress={evaluate}>
          {lookupMessage('game_orc_guide_identify_btn')}
        </CapsuleButton>
      </div>
      {check.isRunning.value && (
        <div
          role="status"
          class="absolute inset-0 z-10 grid place-content-center justify-items-center gap-2 bg-black/80 text-base text-white/80"
        >
          <Picture name="assets/lottie/identifing/data.json" class="h-44" />
          {lookupMessage('game_orc_identifying')}
        </div>
      )}
    </div>
  );
}

interface StepBoxProps {
  place: number;
  step: Step;
  slot: Slot;
  onPick: (slot: Slot, picture: File) => void;
}

function StepBox({ place, step: { title, caption, example, note }, slot, onPick }: StepBoxProps) {
  const picture = slot.picture.value;
  const address = useMemo(() => picture && URL.createObjectURL(picture), [picture]);
  useEffect(() => () => URL.revokeObjectURL(address ?? ''), [address]);
  async function pick() {
    const [picked] = (await pickMedia({ max: 1 })) ?? [];
    if (picked) onPick(slot, picked);
  }
  return (
    <section class="flex flex-col gap-2">
      <h3 class="font-semibold text-sm">{`${place}. ${lookupMessage(title)}`}</h3>
      {note && <p class="text-ink-quiet text-xs">{lookupMessage(note)}</p>}
      <button
        type="button"
        aria-label={lookupMessage(caption)}
        class={`pressable relative h-39.5 overflow-hidden rounded-card bg-fill ${slot.error.value ? 'outline-2 outline-danger' : ''}`}
        onClick={() => void pick()}
      >
        {address ? (
          <img src={address} alt="" class="size-full object-contain" />
        ) : (
          <>
            <Picture name={example} fit="cover" class="size-full opacity-40" />
            <span class="absolute inset-0 grid place-content-center">
              <span class="flex items-center gap-1.5 rounded-full bg-surface px-3 py-1.5 font-semibold text-sm">
                <Picture name="assets/my/game_orc_add.webp" class="size-6" />
                {lookupMessage(caption)}
              </span>
            </span>
          </>
        )}
      </button>
      {slot.error.value && (
        <p role="alert" class="text-danger text-xs">
          {slot.error.value}
        </p>
      )}
    </section>
  );
}
