/*
 * Draws a page of buttons from two tables: one maps a label to a function that opens a page, sheet
 * or route link, the other gives each opening state its label. The dialogs take their opening from
 * stillOpening, so a state can be viewed without asking the service. The page and link entries go
 * through the app's own navigation with fixed ids.
 */
import { openPage, pushRouteLink } from '#core/pages';
import { showAppDialog, showSheet } from '#ui/overlay';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { type OpeningState, stillOpening } from './opening';
import { LuckyBag } from './PacketDialog';
import { HangingBag } from './PacketEntrance';
import { showRules } from './SendPacketSheet';

const BAG = '红包挂件';
const POPUP = '房间红包弹窗';

/**
 * The Record type makes a new OpeningState fail to compile until it has a label here. The order of
 * the entries is the order of the buttons.
 */
const states: Readonly<Record<OpeningState, string>> = {
  notOpen: '未开启',
  opening: '开启中',
  opened: '已开启',
  tooLate: '已开启-手慢',
};
/**
 * The opening's open() does nothing, so a bag shown as notOpen stays closed however often it is
 * tapped.
 */
const show = (state: OpeningState): Promise<unknown> =>
  showAppDialog((dialog) => <LuckyBag opening={stillOpening(state)} close={() => dialog.close()} />, { label: POPUP });

const showHangingBag = (): Promise<void> =>
  showSheet(
    () => (
      <div class="grid place-items-center p-10">
        <HangingBag onTap={() => void show('notOpen')} />
      </div>
    ),
    { title: BAG },
  );

/**
 * Each key is both the text of a button and its list key, so a label can stand here only once.
 */
const actions: Readonly<Record<string, () => Promise<unknown>>> = {
  设置红包弹窗: () => openPage('red_packet_setting'),
  '红包规则（BottomSheet）': showRules,
  红包领取: () => openPage('red_packet_receive_detail', { redPacketId: 123456n }),
  '红包记录（发出）': () => openPage('red_packet_record', { type: 'send' }),
  '红包记录（领取）': () => openPage('red_packet_record', { type: 'claim' }),
  [BAG]: showHangingBag,
  // Unlike the openPage entries, this hands over the ids as text in a link, so the way from link
  // to page is tried too.
  短链打开红包弹窗: () => pushRouteLink('ombrel://red_packet_open?redPacketId=123456&roomId=789012'),
  '短链进房并打开红包（ChannelLive）': () => pushRouteLink('ombrel://channel_live?channel_id=100121920&redPacketId=88016142882308300'),
};

/** Every sheet, page, link and state of a lucky bag at one tap, without a real bag. For whoever works on them. */
export default function PacketTestPage() {
  return (
    <div lang="zh-Hans" class="flex size-full flex-col">
      <ThemedTopBar title="红包测试页" />
      <div class="flex min-h-0 flex-1 flex-col gap-3 overflow-y-auto px-4 pb-6">
        {Object.entries(actions).map(([label, act]) => (
          <CapsuleButton key={label} wide onPress={() => void act()}>
            {label}
          </CapsuleButton>
        ))}
        <section class="rounded-card bg-fill p-4">
          <h2 class="font-semibold text-base">{POPUP}</h2>
          <div class="mt-3 flex flex-wrap gap-2">
            {Object.entries(states).map(([state, label]) => (
              <CapsuleButton key={state} size="small" look="dark" onPress={() => void show(state as OpeningState)}>
                {label}
              </CapsuleButton>
            ))}
          </div>
        </section>
        <section class="rounded-card bg-fill p-4 text-sm">
          <h2 class="font-semibold text-base">说明</h2>
          <p class="mt-2 text-muted">这里是红包功能的专用测试入口。</p>
          <p class="text-muted">下方「房间红包弹窗」分组用于快速预览五种弹窗状态。</p>
        </section>
      </div>
    </div>
  );
}
