/*
 * Shows a room's gift records on two tabs that share one controller. The first asks the service
 * for the person's own records, either received or sent; the second shows what the open room has
 * already gathered, without a request. Both end in the same list component, which picks names,
 * verb and avatar by the kind of records it is given.
 */
import { useSignal } from '@preact/signals';
import { useState } from 'preact/hooks';
import { twoDigits } from '#core/clock';
import type { PageProps } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { UserAvatar } from '#features/people/UserAvatar';
import { currentRoom } from '#features/room';
import { lookupMessage } from '#l10n';
import { type ChannelGiftRecord, GiftSrv } from '#proto/gift/gift_srv_pb';
import { Fetched } from '#ui/lists/Fetched';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { BadgeTabBar } from '#ui/pages/BadgeTabBar';
import { BadgeTabPageView } from '#ui/pages/BadgeTabPageView';
import { createTabController } from '#ui/pages/tabs';
import { avatarUrl } from '#ui/pictures/addresses';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';

/** Who gave which gift to whom in this room: the person's own, and all since they came in. */
export default function RecordsPage(_: PageProps<'channel_live/channel_gift_record'>) {
  // The initializer runs once per mount, so the bar and the pages keep the same controller through
  // later renders.
  const [tabs] = useState(() => createTabController());
  return (
    <div class="flex h-[60cqh] flex-col">
      <BadgeTabBar
        controller={tabs}
        spread
        tabs={[{ label: lookupMessage('am_fix_translation_37') }, { label: lookupMessage('am_fix_translation_38') }]}
      />
      <BadgeTabPageView controller={tabs} pages={[() => <MyRecords />, () => <RoomRecords />]} />
    </div>
  );
}

function MyRecords() {
  const isSender = useSignal(false);
  const tab = (label: string, sends: boolean) => (
    <button
      type="button"
      aria-pressed={isSender.value === sends}
      class={`pressable touch-target rounded-full px-4 py-1.5 text-xs ${isSender.value === sends ? 'bg-fill font-semibold' : 'text-ink-quiet'}`}
      onClick={() => {
        // This also changes the key of OwnList, so the list is mounted afresh and fetches the
        // other side instead of keeping the old rows.
        isSender.value = sends;
      }}
    >
      {label}
    </button>
  );
  return (
    <div class="flex size-full flex-col">
      <div class="flex shrink-0 gap-2 px-4 pb-2">
        {tab(lookupMessage('am_fix_translation_33'), false)}
        {tab(lookupMessage('am_fix_translation_34'), true)}
      </div>
      <OwnList key={String(isSender.value)} isSender={isSender.value} />
    </div>
  );
}

function OwnList({ isSender }: { isSender: boolean }) {
  // Reading with peek doesn't subscribe, so a change of room alone doesn't render this again. With
  // no room open the request carries channel 0n.
  const request = { channelId: currentRoom.peek()?.id ?? 0n, isSender };
  return (
    <Fetched fetch={() => unaryCall(GiftSrv.method.getMyChannelGiftRecord, request, { silent: true })} class="m-auto">
      {({ list }) => <RecordList records={list} of={isSender ? 'sent' : 'received'} />}
    </Fetched>
  );
}

/** As it was when the page opened: the list must not move under a finger. */
function RoomRecords() {
  // The array is taken once per mount. Later gifts put a new array into the room's signal instead
  // of changing this one, so the rows held here stay as they are; with no room the list is empty.
  const [records] = useState(() => currentRoom.peek()?.gifts.records.peek() ?? []);
  return <RecordList records={records} of="room" />;
}

const verb = 'text-white/50';
const name = 'min-w-0 max-w-20 truncate';

function RecordList({ records, of }: { records: readonly ChannelGiftRecord[]; of: 'sent' | 'received' | 'room' }) {
  if (!records.length)
    return <EmptyStateView picture="assets/default/empty_gifts.webp" text={lookupMessage('im_no_gift_tips')} class="m-auto" />;
  return (
    <ol class="min-h-0 flex-1 overflow-y-auto px-4 pb-4">
      {records.map((record, index) => {
        // The person's own lists show their own avatar on each row, also for received gifts, where
        // the sender appears by name. The room's list shows the sender's.
        const uid = of === 'room' ? record.sender : currentUserId.value;
        // Rows are keyed by position, because two gifts given within one second can be alike in
        // sender, receiver, gift and time.
        return (
          <li key={index} class="flex h-16 items-center gap-3">
            <UserAvatar uid={uid} url={avatarUrl('user', uid, '')} size={40} />
            <div class="min-w-0 flex-1">
              <p class="flex gap-1 text-sm">
                {of === 'room' && <bdi class={name}>{record.senderName}</bdi>}
                <span class={verb}>{lookupMessage(of === 'received' ? 'am_fix_translation_35' : 'am_fix_translation_36')}</span>
                <bdi class={name}>{of === 'received' ? record.senderName : record.receiverName}</bdi>
              </p>
              <time dir="ltr" class="text-white/50 text-xs">
                {timeText(record.createTime)}
              </time>
            </div>
            <NetworkImageView address={record.giftImg} fit="contain" class="size-12.5" />
            <b dir="ltr" class="min-w-8 font-semibold text-base">
              x{record.giftAmount}
            </b>
          </li>
        );
      })}
    </ol>
  );
}

/** "12.31 23:59" */
function timeText(seconds: bigint): string {
  // The seconds come as a bigint, which can't be multiplied by a number, so they are converted
  // before becoming milliseconds.
  const time = new Date(Number(seconds) * 1000);
  // Months count from 0: December comes as 11 and is written as 12. The parts are in the device's
  // time zone.
  return `${twoDigits(time.getMonth() + 1)}.${twoDigits(time.getDate())} ${twoDigits(time.getHours())}:${twoDigits(time.getMinutes())}`;
}
