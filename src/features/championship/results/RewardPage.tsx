/*
 * Lists what the person has won, loaded page by page with a token that each answer hands to the
 * next request. Each row shows the title sent by the service, the round, the time of the game and
 * the amount. The service also decides, with a flag on the item, whether a plus sign stands before
 * the amount.
 */
import { timestampDate } from '@bufbuild/protobuf/wkt';
import { useMemo } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import { ChampionService } from '#proto/champion/champion_pb';
import type { MyRewardItem } from '#proto/champion/matches_pb';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import { createPagedList } from '#ui/lists/pagedList';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { dayTimeText } from '../GameTime';

/** What the person has won with their teams. */
export default function RewardPage(_props: PageProps<'competition/reward'>) {
  // Kept for the life of the page, so that a new render doesn't start again from the first page.
  const list = useMemo(
    () =>
      createPagedList<MyRewardItem, Uint8Array>({
        // Rewards have no id that is used here, so the start in seconds and the round make up the
        // key, such as "1700000000 2". The space keeps the two numbers apart; without it different
        // pairs could run together into the same key.
        keyOf: ({ gameBeginTime, round }) => `${gameBeginTime?.seconds} ${round}`,
        async load(loadMore) {
          const answer = await unaryCall(ChampionService.method.getMyReward, { loadMore }, { silent: true });
          // The service marks the last page with an empty token, which is turned into undefined
          // because an empty byte array would still be truthy.
          return { items: answer.rewardList, next: answer.loadMore.length ? answer.loadMore : undefined };
        },
      }),
    [],
  );
  return (
    <div class="in-room flex size-full flex-col bg-night text-white [--top-bar-ground:transparent]">
      <ThemedTopBar title={lookupMessage('champion_reward_page_title')} />
      <PullRefreshList
        list={list}
        class="min-h-0 flex-1 px-4"
        header={<p class="pb-3 text-white/60 text-xs">{lookupMessage('champion_reward_page_details_float_hint')}</p>}
        empty={<EmptyStateView picture="assets/default/empty_tournament.webp" text={lookupMessage('competition_no_rewards')} />}
      >
        {({ item, gameBeginTime, round, localizableTitle }) => (
          <article class="mb-2 flex items-center gap-3 rounded-card bg-white/10 px-4 py-3">
            <div class="min-w-0 flex-1">
              <h2 class="truncate font-semibold text-sm">
                {formatIgnoringPound(localizableTitle)} · {lookupMessage('championship_round')} {round}
              </h2>
              <p class="text-white/60 text-xs tabular-nums">{gameBeginTime && dayTimeText(timestampDate(gameBeginTime))}</p>
            </div>
            <NetworkImageView address={item?.imageUrl ?? ''} class="size-6" />
            <b class="font-semibold text-accent-bright tabular-nums">
              {!item?.disabledMyRewardPrefix && '+'}
              {item?.num?.value}
            </b>
          </article>
        )}
      </PullRefreshList>
    </div>
  );
}
