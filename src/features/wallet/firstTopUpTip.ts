import { signal } from '@preact/signals';
import { topPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { type Scope, setScopedTimeout } from '#core/scope';
import { type HowOften, isDue } from '#core/store/howOften';
import { userSettingGetBool, userSettingSet } from '#core/store/userSettings';
import { maySell } from '#features/people/maySell';
import { openLink } from '#features/web';
import { GiftSrv } from '#proto/gift/gift_srv_pb';
import { showInTurn } from '#ui/overlay';
import { withPlace } from './openWallet';

const AFTER_MS = 45_000;
const SHOWN_MS = 12_000;
const QUALIFIED = 'first_top_up_qualified';
const onceADay: HowOften = { key: 'first_top_up_last_shown_time_ms', nights: 1 };

interface TopUpTip {
  text: string;
  url: string;
}

/** What a first purchase of coins brings, while the person is told of it in a room. */
export const firstTopUpTip = signal<TopUpTip | undefined>(undefined);

let onceHidden = () => {};
export const hideFirstTopUpTip = (): void => {
  firstTopUpTip.value = undefined;
  onceHidden();
};

/** Tells once a day, for a moment, who has never bought coins; nobody again who has. `isWelcome` says whether it fits the room. */
export function tellOfFirstTopUp(scope: Scope, isWelcome: () => boolean): void {
  scope.own(hideFirstTopUpTip);
  const isInRoom = () => !scope.ended && isWelcome() && topPage.peek()?.name === 'channel_live';
  async function look() {
    if (!isInRoom() || !maySell() || !userSettingGetBool(QUALIFIED, true) || !isDue(onceADay)) return;
    const { tipsOverwrite, url } = await unaryCall(GiftSrv.method.getGiftDashboardTips, {}, { silent: true });
    userSettingSet(QUALIFIED, tipsOverwrite !== undefined);
    if (!tipsOverwrite?.value) return;
    const show = () =>
      new Promise<void>((resolve) => {
        onceHidden = resolve;
        firstTopUpTip.value = { text: tipsOverwrite.value, url };
        setScopedTimeout(scope, hideFirstTopUpTip, SHOWN_MS);
      });
    await showInTurn(show, { ...onceADay, as: 'firstTopUp', when: isInRoom });
  }
  setScopedTimeout(scope, () => void look().catch(() => {}), AFTER_MS); // tomorrow, then
}

export async function followFirstTopUpTip({ url }: TopUpTip): Promise<void> {
  hideFirstTopUpTip();
  await openLink(withPlace(url, { from_function: '2' }));
}
