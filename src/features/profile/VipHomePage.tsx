/*
 * Loads the person's VIP state once on opening and shows a loading mark, an error with a retry, or
 * the full page. On the full page a strip of rank cards is the control: scrolling it sets `place`,
 * a fractional rank, from which `shown` derives the whole rank in view. That rank picks the
 * colours, the top picture and the list of privileges, while the person's own level and points
 * stay the same on all cards.
 */
import { useComputed, useSignal } from '@preact/signals';
import { useEffect, useRef } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { track } from '#core/tracking/track';
import { UserAvatar } from '#features/people/UserAvatar';
import { openWallet } from '#features/wallet/openWallet';
import { lookupMessage } from '#l10n';
import { type GetVIPHomeInfoResp, type GetVIPHomeInfoResp_Item, VIP } from '#proto/vemo/vip/vip_pb';
import { CapsuleButton } from '#ui/CapsuleButton';
import { CompactIconButton } from '#ui/CompactIconButton';
import { LoadingMark } from '#ui/LoadingMark';
import { ProgressBar } from '#ui/ProgressBar';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { NetworkErrorView } from '#ui/StatePlaceholder';
import { LevelArc } from './LevelArc';

/**
 * A run of neighbouring ranks that share one look.
 */
interface Band {
  /**
   * The lowest rank of the band; it reaches up to just below the next higher band.
   */
  from: number;
  ground: string;
  top: PictureName;
  accent: string;
}
/**
 * Must stay sorted from high to low, because `find` takes the first band whose `from` isn't above
 * the rank: rank 7 fails at 9 and stops at 6. The last entry starts at 0, so every rank from 0 up
 * finds a band, which the `!` after each lookup relies on.
 */
const bands: readonly Band[] = [
  { from: 9, ground: '#100818', top: 'assets/vip/vip_home_top_9_11.png', accent: '#FFB020' },
  { from: 6, ground: '#040810', top: 'assets/vip/vip_home_top_6_8.png', accent: '#82B5FF' },
  { from: 3, ground: '#040D0D', top: 'assets/vip/vip_home_top_3_5.png', accent: '#00D4B4' },
  { from: 0, ground: '#0D0806', top: 'assets/vip/vip_home_top_1_2.png', accent: '#D4A574' },
];

/** What VIP is: the ranks, how far the person has come, and what each rank brings. */
export default function VipHomePage({ parameters: { from = '' }, page }: PageProps<'vip_home'>) {
  const home = useSignal<GetVIPHomeInfoResp | undefined>(undefined);
  const failure = useSignal<unknown>(undefined);
  // Also serves as the retry: clearing the failure first brings the loading mark back while the
  // new request runs.
  async function load() {
    failure.value = undefined;
    try {
      const answer = await unaryCall(VIP.method.getVIPHomeInfo, { uid: currentUserId.peek() }, { silent: true });
      // Where VIP is switched off the page closes itself, and the visit isn't tracked as shown.
      if (!answer.enabled) return page.close();
      track('show_vip_home', { from, level: answer.level });
      home.value = answer;
    } catch (error) {
      failure.value = error;
    }
  }
  // `void` keeps the promise from being returned, since an effect may return only a cleanup
  // function.
  useEffect(() => void load(), []);
  if (home.value) return <VipHome home={home.value} close={() => page.close()} />;
  return (
    <div class="in-room grid size-full place-items-center bg-night text-ink">
      {failure.value ? <NetworkErrorView error={failure.value} onRetry={load} /> : <LoadingMark size={32} />}
    </div>
  );
}

/**
 * Draws the page once its data is there. It reads `shown` rather than `place` while rendering, so
 * it renders again when the strip crosses into another rank and not at each scroll event.
 */
function VipHome({ home: { configs, level, currentValue, todayValue }, close }: { home: GetVIPHomeInfoResp; close: () => void }) {
  const strip = useRef<HTMLDivElement>(null);
  // Where the strip stands, counted from 1 and fractional between two cards. Somebody at level 0
  // starts at the card of rank 1.
  const place = useSignal(Math.max(level, 1));
  // The nearest card wins: 3.4 gives 3 and 3.6 gives 4. Clamping keeps a bounce beyond either end
  // within the ranks. With no configs it becomes 0, which still finds a band.
  const shown = useComputed(() => Math.min(Math.max(Math.round(place.value), 1), configs.length));
  // Looked up by level, with the first config standing in if none has it. With no configs it is
  // undefined, and the privileges are left out.
  const rank = configs.find((one) => one.level === shown.value) ?? configs[0];
  const { ground, top, accent } = bands.find(({ from }) => shown.value >= from)!;
  // Brings the person's own card into view on opening, without animation. The index assumes that
  // the cards stand in order of rank beginning with 1. `peek` and the empty list keep later
  // scrolling from triggering it again.
  useEffect(
    () => strip.current?.children[shown.peek() - 1]?.scrollIntoView({ behavior: 'instant', inline: 'center', block: 'nearest' }),
    [],
  );
  return (
    <div class="in-room relative size-full overflow-y-auto text-white transition-colors" style={{ background: ground }}>
      <Picture
        name={top}
        fit="cover"
        class="absolute inset-x-0 top-0 h-75 w-full opacity-60 [mask-image:linear-gradient(black_60%,transparent)]"
      />
      <header class="relative flex h-11 items-center px-3 pt-[env(safe-area-inset-top)] box-content">
        <CompactIconButton label={lookupMessage('control_back')} onPress={close}>
          <Picture name="assets/vip/vip_home_back_arrow.png" class="size-6" />
        </CompactIconButton>
        <h1 class="-ms-9 flex-1 text-center font-semibold text-base">VIP</h1>
      </header>
      <div class="relative flex items-center justify-between px-4 py-4">
        <Points value={currentValue} label={lookupMessage('vip_home_current_value')} />
        <UserAvatar uid={currentUserId.value} size={80} class="rounded-full border border-gold-pale shadow-[0_0_20px_4px_#FFDB8B80]" />
        <Points value={todayValue} label={lookupMessage('vip_home_today_value')} />
      </div>
      <LevelArc place={place} levels={configs.length} />
      <div
        ref={strip}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: keys scroll it
        tabIndex={0}
        class="scrollbar-none relative flex snap-x snap-mandatory gap-3 overflow-x-auto px-6"
        onScroll={({ currentTarget: { scrollLeft, children } }) => {
          // One step is a card plus the gap of 12 pixels that `gap-3` makes; change both together.
          // With cards 327 wide, a scroll of 678 gives 678 / 339 + 1 = 3. `Math.abs` is needed
          // because `scrollLeft` runs negative in right-to-left layouts, and the fallback width
          // keeps an empty strip from yielding NaN.
          const width = (children[0] as HTMLElement | undefined)?.offsetWidth ?? 1;
          place.value = Math.abs(scrollLeft) / (width + 12) + 1;
        }}
      >
        {configs.map((config) => (
          <RankCard key={config.level} rank={config} level={level} points={currentValue} isTop={config === configs.at(-1)} />
        ))}
      </div>
      {rank && <Privileges rank={rank} accent={accent} />}
      <div class="sticky bottom-0 bg-linear-to-t from-black/80 to-transparent px-4 pt-4 pb-[calc(env(safe-area-inset-bottom)+16px)]">
        <CapsuleButton wide class="bg-golden! text-on-gold!" onPress={() => openWallet({ currency: 'goldCoin', from: 'vip_home' })}>
          {lookupMessage('vip_home_earn_vip_growth')}
        </CapsuleButton>
      </div>
    </div>
  );
}

/**
 * The value is a bigint, so it is turned into a string whole, without passing through a number.
 */
const Points = ({ value, label }: { value: bigint; label: string }) => (
  <p class="flex w-24 flex-col items-center gap-0.5">
    <b class="text-[#FFE9C8] text-lg">{String(value)}</b>
    <span class="text-center text-2xs text-white/60 leading-tight">{label}</span>
  </p>
);

/**
 * What a card needs: the rank it stands for, and the person's own standing to set against it.
 */
interface RankCardProps {
  rank: GetVIPHomeInfoResp_Item;
  /** Where the person stands */
  level: number;
  /**
   * The person's points, the same for each card; every card measures them against its own
   * threshold.
   */
  points: bigint;
  /**
   * True for the last config, whose text differs once it is reached.
   */
  isTop: boolean;
}

/**
 * One card of the strip, in the accent of its own band rather than that of the rank in view. The
 * card of the person's level shines, or the first one at level 0. Points and threshold become
 * numbers before dividing, since bigints would drop the fraction: 350n / 1000n is 0n, while 350 /
 * 1000 is 0.35.
 */
function RankCard({ rank: { level: of, threshold, badgeUrl }, level, points, isTop }: RankCardProps) {
  const { accent } = bands.find(({ from }) => of >= from)!;
  const isReached = of <= level;
  return (
    <section
      class={`relative flex h-33 w-full shrink-0 snap-center flex-col justify-between overflow-hidden rounded-card border p-4 ${of === Math.max(level, 1) ? 'shining' : ''}`}
      style={{ borderColor: `${accent}66`, background: `linear-gradient(120deg, ${accent}55, ${accent}11)` }}
    >
      <NetworkImageView address={badgeUrl} shown={{ width: 96 }} class="absolute! inset-e-3 top-3 size-24" />
      <h2 class="font-extrabold text-[40px] leading-none" style={{ color: accent }}>
        VIP{of}
      </h2>
      <div class="flex flex-col gap-1.5 pe-28">
        <span class="text-2xs text-white/80">
          {lookupMessage(isReached ? (isTop ? 'vip_home_max_level_reached' : 'vip_home_not_unlocked') : 'vip_home_unlocked')}
        </span>
        <ProgressBar part={Number(points) / Number(threshold)} label={`VIP${of}`} class="h-1 bg-white/15" colour={accent} />
        <span dir="ltr" class="text-2xs text-white/60 rtl:text-end">
          {String(points)} / {String(threshold)}
        </span>
      </div>
    </section>
  );
}

/**
 * The privileges of the rank in view. `level` is that rank's, not the person's, so scrolling to a
 * higher card lights up more of them; those with a greater `minLevel` are dimmed. The key joins
 * name and level, so one name may appear at several levels.
 */
function Privileges({
  rank: { level, privileges, totalNumOfPrivileges, activatedNumOfPrivileges },
  accent,
}: {
  rank: GetVIPHomeInfoResp_Item;
  accent: string;
}) {
  return (
    <section class="relative m-4 rounded-card-small border border-gold-pale/20 bg-white/5 p-4">
      <h2 class="mb-4 text-center font-bold text-base" style={{ color: accent }}>
        {lookupMessage('vip_home_privilege')} ({activatedNumOfPrivileges}/{totalNumOfPrivileges})
      </h2>
      <ul class="grid grid-cols-3 gap-x-2.5 gap-y-4">
        {privileges.map(({ nameKey, thumbUrl, minLevel }) => (
          <li key={`${nameKey} ${minLevel}`} class={`flex flex-col items-center gap-1.5 ${minLevel > level ? 'opacity-60' : ''}`}>
            <span class="relative">
              <NetworkImageView address={thumbUrl} fit="contain" class="size-15 rounded-chip" />
              <span class="-end-2 -top-1 absolute grid h-3.75 place-items-center rounded-full bg-linear-to-b from-[#FFE9A8] to-[#E0A030] px-2 font-semibold text-on-gold text-2xs leading-none">
                V{minLevel}
              </span>
            </span>
            <span class="line-clamp-2 text-center text-2xs">{nameKey}</span>
          </li>
        ))}
      </ul>
    </section>
  );
}
