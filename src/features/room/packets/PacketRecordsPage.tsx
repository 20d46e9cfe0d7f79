/*
 * Lists the person's history with lucky bags in two tabs, one for bags claimed and one for bags
 * sent. Each tab has a paged list of its own, fed through `pagesOf`, which fits the service's way
 * of naming the next page to what the list expects. Both kinds of record are drawn by the same
 * Row, and a tap on it opens the details of that bag.
 */
import type { ComponentChildren } from 'preact';
import { useState } from 'preact/hooks';
import { openPage, type PageProps } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import { RedPacketApi, type RedPacketReceiveRecord, type RedPacketSendRecord } from '#proto/kesto/activity/red_packet_pb';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import { createPagedList } from '#ui/lists/pagedList';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { BadgeTabBar } from '#ui/pages/BadgeTabBar';
import { BadgeTabPageView } from '#ui/pages/BadgeTabPageView';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { createTabController } from '#ui/pages/tabs';
import { CoinChange, Moment } from './PacketPage';

/**
 * Records per request, as a bigint because `pageSize` is one.
 */
const PAGE = 20n;

/** Asks for one page of the person's history; the last one names no next. */
const pagesOf =
  <T,>(ask: (page: { nextId?: bigint; pageSize: bigint }) => Promise<{ list: T[]; nextId: bigint }>) =>
  async (nextId: bigint | undefined) => {
    // For the first page `nextId` is undefined; later it is the value that the previous answer
    // named.
    const answer = await ask({ nextId, pageSize: PAGE });
    // A `nextId` of 0n marks the last page. As 0n is falsy, it becomes undefined here, while an id
    // such as 57n is passed on.
    return { items: answer.list, next: answer.nextId || undefined };
  };

/** The lucky bags that the person has opened, and those they have sent. */
export default function PacketRecordsPage({ parameters: { type } }: PageProps<'red_packet_record'>) {
  // The numbers are positions: 0 is claimed, 1 is sent. The labels in the tab bar and the
  // functions in `pages` must stay in this same order. Any type but "send" starts with the claimed
  // bags.
  const [tabs] = useState(() => createTabController(type === 'send' ? 1 : 0));
  // Made once and kept in state, so that rendering again doesn't throw away the pages already
  // loaded.
  const [claimed] = useState(() =>
    createPagedList<RedPacketReceiveRecord, bigint>({
      load: pagesOf((page) => unaryCall(RedPacketApi.method.listUserReceiveRecord, page)),
      // The key is the id of the record, not `redPacketId`, which names the bag and serves to open
      // it.
      keyOf: ({ id }) => id,
    }),
  );
  const [sent] = useState(() =>
    createPagedList<RedPacketSendRecord, bigint>({
      load: pagesOf((page) => unaryCall(RedPacketApi.method.listUserSendRecord, page)),
      keyOf: ({ id }) => id,
    }),
  );
  const empty = <EmptyStateView picture="assets/default/empty_packets.webp" text={lookupMessage('red_packet_no_records')} />;
  return (
    <div class="flex size-full flex-col">
      <ThemedTopBar title={lookupMessage('red_packet_record')} />
      <BadgeTabBar controller={tabs} spread tabs={[{ label: lookupMessage('red_packet_claim') }, { label: lookupMessage('send') }]} />
      <BadgeTabPageView
        controller={tabs}
        class="min-h-0 flex-1"
        pages={[
          () => (
            <PullRefreshList list={claimed} empty={empty} class="size-full">
              {({ redPacketId, senderNickname, receivedAt, amount }) => (
                <Row
                  title={lookupMessage('red_packet_from', { name: senderNickname })}
                  at={receivedAt}
                  change={`+${amount}`}
                  redPacketId={redPacketId}
                />
              )}
            </PullRefreshList>
          ),
          () => (
            <PullRefreshList list={sent} empty={empty} class="size-full">
              {({ redPacketId, createdAt, totalAmount, totalCount, remainCount }) => (
                <Row
                  title={lookupMessage('red_packet_send_world_lucky_bag')}
                  at={createdAt}
                  change={`-${totalAmount}`}
                  redPacketId={redPacketId}
                >
                  <bdi class="text-ink-quiet text-xs">{`${totalCount - remainCount}/${totalCount} >`}</bdi>
                </Row>
              )}
            </PullRefreshList>
          ),
        ]}
      />
    </div>
  );
}

/**
 * What both kinds of record are reduced to before they are drawn.
 */
interface RowProps {
  title: string;
  at: bigint;
  /**
   * Includes its sign: "+" for coins received, "-" for the whole amount put into a bag that was
   * sent.
   */
  change: string;
  /**
   * Passed to the details page on a tap.
   */
  redPacketId: bigint;
  /**
   * Stands below the coins. Only sent bags use it, for how many shares are taken: with 10 in total
   * and 3 remaining it reads "7/10 >".
   */
  children?: ComponentChildren;
}

const Row = ({ title, at, change, redPacketId, children }: RowProps) => (
  <button
    type="button"
    class="pressable flex w-full items-center gap-3 border-divider border-b px-4 py-3 text-start"
    onClick={() => void openPage('red_packet_receive_detail', { redPacketId })}
  >
    <span class="min-w-0 flex-1">
      <span class="block truncate text-sm">{title}</span>
      <Moment at={at} />
    </span>
    <span class="flex flex-col items-end">
      <CoinChange text={change} />
      {children}
    </span>
  </button>
);
