/*
 * Loads a person's VIP data and shows it as a strip of rank cards that can be swiped round without
 * end. The outer page owns loading, failure and closing; VipHome mounts once there is an answer
 * and gets load back as its refresh. Scrolling the strip writes place, a fractional rank that
 * LevelArc follows directly, while the rounded rank picks the colours and the privileges below.
 * The strip holds the ranks three times, and keepInMiddle moves it back by whole rounds when
 * scrolling ends.
 */
import { useComputed, useSignal } from '@preact/signals';
import { useEffect, useRef } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { track } from '#core/tracking/track';
import { openPremium } from '#features/people/premium';
import { UserAvatar } from '#features/people/UserAvatar';
import { openWallet } from '#features/wallet/openWallet';
import { openWebPage } from '#features/web';
import { lookupMessage } from '#l10n';
import { type GetVIPHomeInfoResp, VIP } from '#proto/vemo/vip/vip_pb';
import { LoadingMark } from '#ui/lists/LoadingMark';
import { PullRefresh } from '#ui/lists/PullRefresh';
import { NetworkErrorView } from '#ui/lists/StatePlaceholder';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { bandOf } from './bands';
import { LevelArc } from './LevelArc';
import { Privileges } from './Privileges';
import { RankCard } from './RankCard';

/** A suspended rank still shows where the person stands. */
const rankOf = ({ frozen, originLevel, level }: GetVIPHomeInfoResp): number => (frozen && originLevel) || level;

/** What VIP is: the ranks, how far the person has come, and what each rank brings. */
export default function VipHomePage({ parameters: { from = '', uid: asked }, page }: PageProps<'vip_home'>) {
  // A missing or zero uid means the signed-in person. peek reads it without subscribing the page
  // to later changes.
  const uid = asked || currentUserId.peek();
  const home = useSignal<GetVIPHomeInfoResp | undefined>(undefined);
  const failure = useSignal<unknown>(undefined);
  // Serves the first load, the retry button and the pull to refresh. It never rejects: true means
  // the service answered, false that the call failed. Clearing failure first brings the loading
  // mark back while there is no data yet; once there is, a failed refresh leaves the old data on
  // screen.
  async function load(): Promise<boolean> {
    failure.value = undefined;
    try {
      const answer = await unaryCall(VIP.method.getVIPHomeInfo, { uid }, { silent: true });
      if (!answer.enabled) page.close();
      else {
        // Must come before home is set: an empty home is what marks the first answer, so refreshes
        // aren't tracked as further visits.
        if (!home.peek()) track('show_vip_home', { from, level: rankOf(answer) });
        home.value = answer;
      }
      return true;
    } catch (error) {
      failure.value = error;
      return false;
    }
  }
  // void keeps the promise from being returned, since an effect may return nothing but a cleanup
  // function.
  useEffect(() => void load(), []);
  // Refreshes pass new data to the same mounted VipHome, so the swiped place survives them.
  if (home.value) return <VipHome uid={uid} home={home.value} close={() => page.close()} refresh={load} />;
  return (
    <div class="in-room grid size-full place-items-center bg-night text-ink">
      {failure.value ? <NetworkErrorView error={failure.value} onRetry={load} /> : <LoadingMark size={32} />}
    </div>
  );
}

const openRecords = () => openWebPage('/omcCommonality/vip/?fullScreen=0');
const openRules = () => openWebPage('/omcCommonality/vip/rule.html?fullScreen=0');

/** The ranks stand there three times: whoever comes to rest beyond the middle ones is back among them, unnoticed. */
function keepInMiddle(strip: HTMLElement, count: number) {
  const tiles = [...strip.children] as HTMLElement[];
  // The length of one full set of cards, gaps included, measured between the same rank in the
  // first and second set. It needs at least one rank. From right to left scrollLeft is negative
  // too, so their quotient stays positive.
  const round = tiles[count]!.offsetLeft - tiles[0]!.offsetLeft; // less than 0 from right to left
  // With 4 ranks and 312 pixels from card to card, a round is 1248; resting at 2496 gives tile 8
  // and rounds 2, so the strip jumps back by 1248 to tile 4, the same rank. The inner rounding
  // matters: a rest at 1247.6 would otherwise floor to round 0 and cause a needless jump.
  const rounds = Math.floor(Math.round((strip.scrollLeft / round) * count) / count);
  // In the middle set nothing is scrolled, so the scroll end that the jump itself may cause does
  // not set off another.
  if (rounds !== 1) strip.scrollBy({ left: (1 - rounds) * round, behavior: 'instant' });
}

interface VipHomeProps {
  uid: bigint;
  home: GetVIPHomeInfoResp;
  close: () => void;
  /**
   * Also run after the wallet closes, so that points gained there show up.
   */
  refresh: () => Promise<boolean>;
}

/**
 * Each tile finds its rank's successor by its index modulo the number of ranks; past the last one
 * this is undefined, which RankCard takes as the highest rank.
 */
function VipHome({ uid, home, close, refresh }: VipHomeProps) {
  const { configs, currentValue, todayValue, frozen } = home;
  const level = rankOf(home);
  // Decides whether the records, today's points, the premium entry and the wallet button are
  // shown; on somebody else's page an empty span keeps the avatar centred.
  const isMine = uid === currentUserId.value;
  const strip = useRef<HTMLDivElement>(null);
  // Runs from 1 up to, but not including, the number of ranks plus 1. Level 0 starts on the first
  // card, and a level beyond the list on the last.
  const place = useSignal(Math.min(Math.max(level, 1), configs.length));
  // Past the last rank it wraps: with 4 ranks, a place of 4.6 rounds to 5 and becomes 1. VipHome
  // reads this and not place while rendering, so it renders again when the rank changes and not on
  // every scroll event.
  const shown = useComputed(() => ((Math.round(place.value) - 1) % configs.length) + 1);
  // Looked up by level, whereas the scrolling goes by index; the two agree as long as configs
  // lists the ranks in order from 1.
  const rank = configs.find((one) => one.level === shown.value) ?? configs[0];
  const { ground, top, accent } = bandOf(shown.value);
  // Starts in the middle set so there are cards to swipe to on both sides: rank 3 of 4 is child 3
  // - 1 + 4 = 6. The empty dependency list keeps a refresh from pulling the strip away from where
  // the person has swiped.
  useEffect(
    () =>
      strip.current?.children[shown.peek() - 1 + configs.length]?.scrollIntoView({
        behavior: 'instant',
        inline: 'center',
        block: 'nearest',
      }),
    [],
  );
  return (
    <div class="in-room relative size-full text-white transition-colors" style={{ background: ground }}>
      <PullRefresh class="size-full" onRefresh={refresh}>
        <Picture
          name={top}
          fit="cover"
          class="absolute inset-x-0 top-0 h-75 w-full opacity-60 [mask-image:linear-gradient(black_60%,transparent)]"
        />
        <header class="relative flex h-11 items-center px-3 pt-[env(safe-area-inset-top)] box-content">
          <CompactIconButton label={lookupMessage('control_back')} onPress={close}>
            <Picture name="assets/vip/vip_home_back_arrow.png" class="size-6" />
          </CompactIconButton>
          <h1 class="flex-1 text-center font-semibold text-base">VIP</h1>
          {isMine && (
            <CompactIconButton label={lookupMessage('vip_home_current_value')} class="me-3" onPress={openRecords}>
              <Picture name="assets/vip/vip_home_record.png" class="size-6" />
            </CompactIconButton>
          )}
          <CompactIconButton label={lookupMessage('red_packet_rules')} onPress={openRules}>
            <Picture name="assets/vip/vip_home_rules.png" class="size-6" />
          </CompactIconButton>
        </header>
        <div class="relative flex items-center justify-between px-4 py-4">
          <Points value={currentValue} label={lookupMessage('vip_home_current_value')} onOpen={isMine ? openRecords : undefined} />
          <UserAvatar uid={uid} size={80} class="rounded-full border border-gold-pale shadow-[0_0_20px_4px_#FFDB8B80]" />
          {isMine ? (
            <Points value={todayValue} label={lookupMessage('vip_home_today_value')} onOpen={openRecords} />
          ) : (
            <span class="w-24" />
          )}
        </div>
        <LevelArc place={place} levels={configs.length} />
        <div
          ref={strip}
          // biome-ignore lint/a11y/noNoninteractiveTabindex: keys scroll it
          tabIndex={0}
          class="scrollbar-none relative flex snap-x snap-mandatory gap-3 overflow-x-auto px-6"
          onScroll={({ currentTarget: { scrollLeft, children } }) => {
            const width = (children[0] as HTMLElement | undefined)?.offsetWidth ?? 1;
            // The 12 is the gap-3 between the cards and must change with it. With cards 300 wide
            // and 4 ranks, a scrollLeft of 1872 is 6 cards, 6 % 4 = 2, so place is 3. Math.abs
            // covers right-to-left, where scrollLeft is negative.
            place.value = ((Math.abs(scrollLeft) / (width + 12)) % configs.length) + 1;
          }}
          onScrollEnd={({ currentTarget }) => keepInMiddle(currentTarget, configs.length)}
        >
          {[...configs, ...configs, ...configs].map((config, tile) => (
            <RankCard
              key={tile}
              rank={config}
              next={configs[(tile % configs.length) + 1]?.threshold}
              isCopy={Math.floor(tile / configs.length) !== 1}
              level={level}
              points={currentValue}
              isFrozen={frozen && config.level <= level}
            />
          ))}
        </div>
        {rank && <Privileges rank={rank} accent={accent} />}
        {isMine && (
          <button
            type="button"
            class="pressable relative mx-4 mb-4 flex min-h-14 w-[calc(100%-32px)] items-center gap-3 rounded-card-small bg-linear-to-r from-[#8a4b00] to-[#5a2d00] px-4 font-semibold text-gold-pale text-sm rtl:bg-linear-to-l"
            onClick={() => void openPremium('tag')}
          >
            <Picture name="assets/home/me_premium_empty.webp" class="size-9 shrink-0" />
            <span class="min-w-0 flex-1 text-start">{lookupMessage('premium_title')}</span>
            <Picture name="assets/home/ic_arrow_right_small.webp" class="size-4 shrink-0" />
          </button>
        )}
        {isMine && (
          <div class="sticky bottom-0 bg-linear-to-t from-black/80 to-transparent px-4 pt-4 pb-[calc(env(safe-area-inset-bottom)+16px)]">
            <CapsuleButton
              wide
              class="bg-golden! text-on-gold!"
              onPress={() => openWallet({ currency: 'goldCoin', from: 'vip_home_page' }).then(refresh)}
            >
              {lookupMessage('vip_home_earn_vip_growth')}
            </CapsuleButton>
          </div>
        )}
      </PullRefresh>
    </div>
  );
}

/**
 * Without onOpen the button is disabled, so the figure can be read but leads nowhere.
 */
const Points = ({ value, label, onOpen }: { value: bigint; label: string; onOpen: (() => unknown) | undefined }) => (
  <button type="button" disabled={!onOpen} class="flex w-24 flex-col items-center gap-0.5" onClick={() => void onOpen?.()}>
    <b class="text-[#FFE9C8] text-lg">{String(value)}</b>
    <span class="text-center text-2xs text-white/60 leading-tight">{label}</span>
  </button>
);
