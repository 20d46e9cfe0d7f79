/*
 * Builds the sheet of a room's rankings, with one page for rooms by the hour and two for people by
 * coins given or received. A tab controller, made once per opened sheet, links the tab bar, the
 * pages and the help button. Each people page loads day and week together through a fetch function
 * that brings both kinds of answer into one shape, so the same list can draw either. Switching the
 * period then only picks the other loaded ranking.
 */
import { useSignal } from '@preact/signals';
import { useState } from 'preact/hooks';
import { closeTopPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { GiftSrv } from '#proto/gift/gift_srv_pb';
import { CharmRankPeriod, ContributionPeriod } from '#proto/gift/rankings_pb';
import { Fetched } from '#ui/lists/Fetched';
import { showSheet, showTwoButtonDialog } from '#ui/overlay';
import { BadgeTabBar } from '#ui/pages/BadgeTabBar';
import { BadgeTabPageView } from '#ui/pages/BadgeTabPageView';
import { createTabController } from '#ui/pages/tabs';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { openUserCard } from '../card/openUserCard';
import type { Room } from '../room';
import { HourPage } from './HourPage';
import { NoRanks, OwnBar, RankRow } from './RankRow';

/**
 * The numbers are positions in `tabs` and in the `pages` of `Rankings`, so all three must keep the
 * same order. `hour` and `charm` also serve as the lowest and highest index when the initial tab
 * is clamped.
 */
export const Tab = { hour: 0, contribution: 1, charm: 2 } as const;

/** Shows which rooms are given most in this hour, and who gives and gets most in this one. */
export const openRankingsDialog = (room: Room, initialTab: number = Tab.hour): Promise<void> =>
  showSheet(() => <Rankings room={room} initialTab={initialTab} />, {
    label: 'channel_ranking_list_title',
    name: 'channel_rankings',
    inRoom: true,
    bare: true,
  });

/**
 * `label` names the tab, while `title` and `help` fill the dialog that the question mark opens for
 * the tab then chosen.
 */
const tabs: readonly { label: PlainMessageKey; title: PlainMessageKey; help: PlainMessageKey }[] = [
  {
    label: 'channel_ranking_dialog_tab_houly_ranking',
    title: 'channel_hourly_ranking_dialog_help_title',
    help: 'channel_hourly_ranking_dialog_help_content',
  },
  { label: 'channel_ranking_dialog_tab_contribution', title: 'channel_ranking_help_title', help: 'channel_ranking_help_content' },
  {
    label: 'channel_ranking_dialog_tab_charm',
    title: 'channel_charm_ranking_dialog_help_title',
    help: 'channel_charm_ranking_help_content',
  },
];

function Rankings({ room, initialTab }: { room: Room; initialTab: number }) {
  // The initializer runs on the first render only, so later renders keep the chosen tab. An index
  // out of range is pulled to the nearest tab: 5 becomes 2 and -1 becomes 0.
  const [controller] = useState(() => createTabController(Math.min(Math.max(initialTab, Tab.hour), Tab.charm)));
  const explain = () => {
    // Read at the moment of the tap, so the help fits the tab then open; `peek` reads it without
    // subscribing to it.
    const { title, help } = tabs[controller.index.peek()]!;
    void showTwoButtonDialog({
      title: lookupMessage(title),
      message: <span class="whitespace-pre-line">{lookupMessage(help)}</span>,
      single: true,
    });
  };
  return (
    <div class="flex h-120 flex-col rounded-t-[40px] bg-linear-to-b from-[#4A3512] to-panel to-40% text-ink">
      <span class="mx-auto mt-2 h-1 w-9 shrink-0 rounded-full bg-divider" />
      <div class="flex h-14 shrink-0 items-center gap-2 ps-2 pe-4">
        <BadgeTabBar controller={controller} tabs={tabs.map(({ label }) => ({ label: lookupMessage(label) }))} class="min-w-0 flex-1" />
        <CompactIconButton label={lookupMessage('channel_ranking_help_Q1')} onPress={explain}>
          <Picture name="assets/close_friend/ic_question.webp" class="size-6" />
        </CompactIconButton>
      </div>
      <BadgeTabPageView
        controller={controller}
        class="min-h-0 flex-1"
        pages={[
          () => <HourPage room={room} />,
          () => <PeoplePage room={room} fetch={fetchContributors} />,
          () => <PeoplePage room={room} fetch={fetchCharms} />,
        ]}
      />
    </div>
  );
}

/**
 * The common shape of contributors and charms, which lets `People` draw both without knowing the
 * source.
 */
interface Ranking {
  /**
   * The order is the ranking: `People` derives each place from the index and does not sort.
   */
  people: readonly { uid: bigint; nickname: string; coins: bigint }[];
  /**
   * The own coins come apart from the list, so they are known even when the own person is not in
   * `people`.
   */
  own: bigint;
}
/**
 * `isWeek` false asks for the day, true for the week.
 */
type Fetch = (channelId: bigint, isWeek: boolean) => Promise<Ranking>;

/**
 * Copies `contribution` into `coins`, the field that the rows read.
 */
const fetchContributors: Fetch = async (channelId, isWeek) => {
  const contributionType = isWeek ? ContributionPeriod.WEEK : ContributionPeriod.DAY;
  const answer = await unaryCall(GiftSrv.method.getContributionList, { channelId, contributionType }, { silent: true });
  return { people: answer.contributorList.map((one) => ({ ...one, coins: one.contribution })), own: answer.ownContribution };
};
/**
 * The counterpart for coins received: it has its own period enum, and `charm` becomes `coins`.
 */
const fetchCharms: Fetch = async (channelId, isWeek) => {
  const rankType = isWeek ? CharmRankPeriod.RT_WEEK : CharmRankPeriod.RT_DAY;
  const answer = await unaryCall(GiftSrv.method.getCharmList, { channelId, rankType }, { silent: true });
  return { people: answer.charmList.map((one) => ({ ...one, coins: one.charm })), own: answer.ownCharm };
};

/** People by coins, of today and of the week, with the own place below. */
const PeoplePage = ({ room, fetch }: { room: Room; fetch: Fetch }) => (
  <Fetched fetch={() => Promise.all([fetch(room.id, false), fetch(room.id, true)])}>
    {(rankings) => <People room={room} rankings={rankings} />}
  </Fetched>
);

/**
 * `rankings` holds the day first and the week second, in the order in which `PeoplePage` requests
 * them.
 */
function People({ room, rankings }: { room: Room; rankings: readonly [Ranking, Ranking] }) {
  // Belongs to this mounted page, so the contribution and charm pages each keep their own choice
  // of period.
  const isWeek = useSignal(false);
  const { people, own } = rankings[isWeek.value ? 1 : 0];
  const show = async (uid: bigint) => {
    // The sheet is closed before the card is opened; in the other order the card could be the top
    // page and be closed instead.
    closeTopPage();
    await openUserCard(room, uid);
  };
  // -1 when the own person is not listed, which `place + 1` turns into rank 0, shown as "20+". At
  // index 4 the bar shows 5.
  const place = people.findIndex(({ uid }) => uid === currentUserId.value);
  return (
    <div class="flex h-full flex-col">
      <div class="mx-auto flex shrink-0 rounded-full bg-fill p-0.5 text-xs">
        <Period label="channel_ranking_list_tab_hour" isChosen={!isWeek.value} onChoose={() => (isWeek.value = false)} />
        <Period label="channel_ranking_list_tab_day" isChosen={isWeek.value} onChoose={() => (isWeek.value = true)} />
      </div>
      {people.length ? (
        <ol class="min-h-0 flex-1 overflow-y-auto">
          {people.map(({ uid, nickname, coins }, index) => (
            <RankRow key={uid} rank={index + 1} kind="user" id={uid} name={nickname} coins={coins} onTap={() => void show(uid)} />
          ))}
        </ol>
      ) : (
        <NoRanks text={lookupMessage('channel_ranking_list_no_data')} />
      )}
      <OwnBar>
        <RankRow rank={place + 1} kind="user" id={currentUserId.value} name={room.chat.myName} coins={own} />
      </OwnBar>
    </div>
  );
}

/**
 * Holds no state: `People` passes in which one is chosen, and `aria-pressed` tells it to screen
 * readers, which the colours alone would not.
 */
const Period = ({ label, isChosen, onChoose }: { label: PlainMessageKey; isChosen: boolean; onChoose: () => void }) => (
  <button
    type="button"
    aria-pressed={isChosen}
    class={`pressable h-7 rounded-full px-4 ${isChosen ? 'bg-ink font-bold text-surface' : 'font-semibold text-ink-quiet'}`}
    onClick={onChoose}
  >
    {lookupMessage(label)}
  </button>
);
