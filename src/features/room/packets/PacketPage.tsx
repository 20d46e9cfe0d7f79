/*
 * Shows the details of one lucky bag: its sender, the person's own share, how much of it has been
 * taken, and the list of receivers. A request on mount fills `detail` or `failure`, and the page
 * is drawn from these two signals alone. Once there is a bag with a known status it gets its own
 * coloured head; until then a plain top bar stands above a loading, empty or error view. The small
 * pieces for times and coin changes are exported, and the page of records uses them too.
 */
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { momentText } from '#core/clock';
import type { PageProps } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { UserAvatar } from '#features/people/UserAvatar';
import { openWallet } from '#features/wallet/openWallet';
import { lookupMessage } from '#l10n';
import {
  type GetRedPacketDetailResp,
  RedPacketApi,
  type RedPacketInfo,
  type RedPacketReceiveRecord,
  RedPacketStatus,
} from '#proto/kesto/activity/red_packet_pb';
import { EmptyStateView, LoadingView, NetworkErrorView } from '#ui/lists/StatePlaceholder';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { formatCoins } from '#ui/tell/compactNumber';
import { ownShareOf } from './opening';

/** One lucky bag: whose it was, and who found how much in it. */
export default function PacketPage({ parameters: { redPacketId = 0n }, page }: PageProps<'red_packet_receive_detail'>) {
  // Undefined until an answer arrives, which is what tells loading from an answer without
  // receivers.
  const detail = useSignal<GetRedPacketDetailResp | undefined>(undefined);
  // Holds whatever was thrown, for the error view to explain; undefined means that nothing went
  // wrong in the latest attempt.
  const failure = useSignal<unknown>(undefined);
  // Runs on mount and again from the retry button. Clearing the failure first takes the error view
  // away, so the loading view shows during the new attempt. It catches its own errors, so callers
  // needn't handle a rejection.
  async function load() {
    failure.value = undefined;
    try {
      // The signal ties the request to the scope of the page.
      detail.value = await unaryCall(RedPacketApi.method.getRedPacketDetail, { redPacketId }, { signal: page.scope.signal });
    } catch (error) {
      failure.value = error;
    }
  }
  // `void` matters: an effect may return only a cleanup function, and the promise of `load` isn't
  // one.
  useEffect(() => void load(), []);

  // Before the answer `info` is undefined and `list` is empty, so the code below needs no further
  // checks.
  const { info, list = [] } = detail.value ?? {};
  // A bag whose status is unknown is treated like one without data and falls through to the plain
  // page.
  if (info && info.status !== RedPacketStatus.RED_PACKET_STATUS_UNKNOWN) {
    return (
      <div class="flex size-full flex-col overflow-y-auto">
        <Head info={info} list={list} close={() => page.close()} />
        <Summary info={info} />
        {list.length ? (
          <ul class="divide-y divide-divider px-4 pb-[calc(env(safe-area-inset-bottom)+16px)]">
            {list.map((share) => (
              <Share key={String(share.id)} share={share} />
            ))}
          </ul>
        ) : (
          <EmptyStateView picture="assets/default/empty_packets.webp" text={lookupMessage('red_packet_no_receivers')} />
        )}
      </div>
    );
  }
  // The order counts: a failure goes first, since it has a retry. Where `info` is set here, its
  // status must be unknown, because the branch above has returned for the others; that gives the
  // "no data" view.
  return (
    <div class="flex size-full flex-col">
      <ThemedTopBar title={lookupMessage('red_packet_lucky_bag_details')} />
      {failure.value ? (
        <NetworkErrorView error={failure.value} otherwise={lookupMessage('red_packet_please_try_later_again')} onRetry={load} />
      ) : info ? (
        <EmptyStateView picture="assets/default/empty_packets.webp" text={lookupMessage('red_packet_no_data')} />
      ) : (
        <LoadingView />
      )}
    </div>
  );
}

/**
 * The big number is the person's own share, found in the list of receivers, and 0 if they have
 * none. The line about unclaimed coins, which leads to the wallet, appears only to the sender of
 * the bag.
 */
const Head = ({ info, list, close }: { info: RedPacketInfo; list: readonly RedPacketReceiveRecord[]; close: () => void }) => (
  <header class="flex shrink-0 flex-col items-center gap-2 rounded-b-sheet bg-linear-to-b from-[#E0336A] to-[#D9481F] px-4 pt-[env(safe-area-inset-top)] pb-6 text-center text-white">
    <div class="grid min-h-14 w-full grid-cols-[1fr_auto_1fr] items-center">
      <CompactIconButton label={lookupMessage('control_back')} class="justify-self-start" onPress={close}>
        <Picture name="assets/login/ico_back_white.webp" class="size-6" />
      </CompactIconButton>
      <h1 class="font-bold text-base">{lookupMessage('red_packet_lucky_bag_details')}</h1>
    </div>
    <p class="flex max-w-full items-center gap-1.5 rounded-full bg-black/20 px-3 py-1.5 text-xs">
      <span class="shrink-0">{lookupMessage('red_packet_lucky_bag_from')}</span>
      <UserAvatar uid={info.senderUid} size={16} />
      <bdi class="truncate">{info.senderNickname || lookupMessage('red_packet_user')}</bdi>
    </p>
    <p class="mt-2 font-semibold text-sm">{lookupMessage('red_packet_you_got')}</p>
    <p class="flex items-center gap-1 font-extrabold text-5xl text-[#FFF3A0]">
      <Picture name="assets/channel/ico_goldcoin.webp" class="size-8" />
      {formatCoins(ownShareOf(list) ?? 0)}
    </p>
    {info.senderUid === currentUserId.value && (
      <button
        type="button"
        class="pressable touch-target mt-1 line-clamp-2 text-xs"
        onClick={() => void openWallet({ currency: 'goldCoin', from: 'red_packet_detail_unclaimed' })}
      >
        {lookupMessage('red_packet_unclaimed_returned')}
      </button>
    )}
  </header>
);

/** "7/10" people, "3,800/5,000" coins */
const Summary = ({ info: { totalCount, remainCount, totalAmount, remainAmount } }: { info: RedPacketInfo }) => (
  <p class="flex shrink-0 justify-between gap-4 border-divider border-b px-4 py-3 text-ink-quiet text-xs">
    <span>
      {lookupMessage('red_packet_get_quantity')} <bdi>{`${totalCount - remainCount}/${totalCount}`}</bdi>
    </span>
    <span>
      {lookupMessage('red_packet_get_amount')} <bdi>{`${formatCoins(totalAmount - remainAmount)}/${formatCoins(totalAmount)}`}</bdi>
    </span>
  </p>
);

/**
 * Takes the bigint of the service and turns it into the number that momentText is given. The fixed
 * direction keeps the parts of the time in order in right-to-left languages.
 */
export const Moment = ({ at }: { at: bigint }) => (
  <time dir="ltr" class="text-ink-quiet text-xs">
    {momentText(Number(at))}
  </time>
);

/**
 * The caller writes the sign into the text, such as "+50" or "-50". Left-to-right direction keeps
 * that sign in front of the digits in right-to-left languages as well.
 */
export const CoinChange = ({ text }: { text: string }) => (
  <b dir="ltr" class="flex items-center gap-1 font-bold text-gold text-lg">
    {text}
    <Picture name="assets/channel/ico_goldcoin.webp" class="size-4" />
  </b>
);

/**
 * One receiver with time and amount. A missing nickname is replaced by a general word, and the
 * mark for the best luck follows the flag in the record rather than a comparison of amounts.
 */
const Share = ({ share: { receiverUid, receiverNickname, receivedAt, amount, isLuckiest } }: { share: RedPacketReceiveRecord }) => (
  <li class="flex items-center gap-3 py-3">
    <UserAvatar uid={receiverUid} size={48} />
    <span class="min-w-0 flex-1">
      <span dir="auto" class="block truncate text-sm">
        {receiverNickname || lookupMessage('red_packet_user')}
      </span>
      <Moment at={receivedAt} />
    </span>
    <span class="flex flex-col items-end gap-0.5">
      <CoinChange text={`+${formatCoins(amount)}`} />
      {isLuckiest && (
        <span class="flex max-w-30 items-center gap-1 rounded-full bg-[#FFF3C4] px-1.5 text-2xs text-on-gold">
          <Picture name="assets/red_pack/redpack_best_luck.png" class="size-3.5 shrink-0" />
          <span class="truncate">{lookupMessage('red_packet_the_best_luck')}</span>
        </span>
      )}
    </span>
  </li>
);
