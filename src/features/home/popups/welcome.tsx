/*
 * Greets whoever comes home, with one kind of popup per call: the gifts of newcomers if the
 * service has any for them, else the popups it has configured, one after the other. `showWelcome`
 * fetches them, checks each against its `HowOften` rule and hands the dialog to `showInTurn`, with
 * `isHome` as the condition. Both dialogs yield true from their main button alone, and only then
 * is a link followed.
 */
import { pushRouteLink } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { areOffersOff, type HowOften, isDue } from '#core/store/howOften';
import { isRightToLeft, lookupMessage } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import type { NewUserRewardItem, PopupConfig } from '#proto/topic_channel/popups_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { showAppDialog, showInTurn } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { rewardValidityText } from './validity';

const once: HowOften = { key: 'newer_welcome_shown', inAll: 1 };
/**
 * Lets others ask whether the gifts are still open, without a request to the service.
 */
export const isWelcomeDue = (): boolean => isDue(once);

/**
 * Further rewards are left out of the dialog: of nine, eight are shown, small and in two rows of
 * four.
 */
const MOST_REWARDS = 8;
/** Four stand in one row, and so do those of two full rows. */
const areSmall = (count: number) => count === 4 || count > 6;

/** What waits for this person in particular: the gifts of newcomers, or news from the house. */
export async function showWelcome(isHome: () => boolean): Promise<void> {
  // Stands before both requests, so with offers off the service is not even asked.
  if (areOffersOff()) return;
  const { rewards, redirectUrl } = isDue(once)
    ? await unaryCall(TopicChannel.method.getNewUserPopupConfig, {}, { silent: true })
    : { rewards: [], redirectUrl: '' };
  // Gifts end the call here, so the configured popups have to wait for a later one. An empty list
  // of rewards falls through to them at once.
  if (rewards.length) return showInTurn(() => showGifts(rewards, redirectUrl), { ...once, kind: 'celebration', when: isHome });
  const { configs } = await unaryCall(TopicChannel.method.getPopupConfigs, {}, { silent: true });
  // Each popup is awaited before the next is looked at, so they keep the order of the service and
  // do not pile up.
  for (const config of configs) {
    // The id is part of the key, so each popup is counted for itself: number 12 has
    // `home_popup_12`, and having seen it does not hold back number 13.
    const rule = { key: `home_popup_${config.id}`, inAll: 1 };
    if (isDue(rule)) await showInTurn(() => showNews(config), { ...rule, when: isHome });
  }
}

/**
 * Resolves when the dialog is closed and, if the button was pressed, the link has been pushed. A
 * reward with a duration of 0 gets no badge; one of 72 hours gets "3D" in English.
 */
async function showGifts(rewards: readonly NewUserRewardItem[], link: string): Promise<void> {
  const title = lookupMessage('new_user_dialog_title');
  // The cross closes without a value and the button with true, which tells a wish to go on from a
  // mere dismissal.
  const isCurious = await showAppDialog<boolean>(
    (dialog) => (
      <div class="relative mx-6 w-82 max-w-[calc(100cqw-48px)] overflow-hidden rounded-sheet bg-gradient-play deepened text-center text-white">
        <Picture
          name={isRightToLeft.value ? 'assets/home/newer_welcome_dialog_top_ar.png' : 'assets/home/newer_welcome_dialog_top_en.png'}
          fit="cover"
          class="h-auto w-full"
        />
        <CompactIconButton label={lookupMessage('close')} class="absolute! inset-e-2 top-2 size-10" onPress={() => dialog.close()}>
          <Picture name="assets/common/ic_general_close.webp" class="size-5" />
        </CompactIconButton>
        <div class="flex flex-col items-center gap-4 px-4 pt-4 pb-5">
          <h2 class="font-bold text-base">{title}</h2>
          <ul class="flex w-full flex-wrap justify-center gap-x-2 gap-y-2 rounded-card bg-black/25 px-2 py-4">
            {rewards.slice(0, MOST_REWARDS).map(({ decorationName, imgUrl, duration }) => (
              <li key={decorationName} class={`flex flex-col items-center gap-1 ${areSmall(rewards.length) ? 'w-14' : 'w-20'}`}>
                <span class="relative grid aspect-square w-full place-items-center rounded-chip border border-gold bg-white/10">
                  <NetworkImageView address={imgUrl} fit="contain" class="size-4/5" />
                  {duration > 0n && (
                    <span class="absolute inset-e-0 top-0 rounded-se-chip rounded-es-chip bg-golden px-1 font-semibold text-2xs text-on-accent">
                      {rewardValidityText(duration)}
                    </span>
                  )}
                </span>
                <span class="line-clamp-2 font-semibold text-2xs text-[#ffd98a]">{decorationName}</span>
              </li>
            ))}
          </ul>
          <CapsuleButton size="large" wide class="bg-golden! text-on-accent!" onPress={() => dialog.close(true)}>
            {lookupMessage('new_user_dialog_button')}
          </CapsuleButton>
        </div>
      </div>
    ),
    { name: 'new_member_welcome', label: title },
  );
  // The link is followed after the dialog has closed, and an empty one leads nowhere.
  if (isCurious && link) await pushRouteLink(link);
}

/** A few words from the service, and where they lead. */
async function showNews({ title, content, btnTitle, btnTips, redirectUrl }: PopupConfig): Promise<void> {
  // Serves twice: as the visible heading and as the label of the dialog.
  const heading = formatIgnoringPound(title);
  const isWanted = await showAppDialog<boolean>(
    (dialog) => (
      <div class="relative mx-6 flex w-82 max-w-[calc(100cqw-48px)] flex-col gap-4 rounded-sheet bg-linear-to-b from-violet/20 to-surface bg-surface px-4 pt-8 pb-5 text-center">
        <CompactIconButton label={lookupMessage('close')} class="absolute! inset-e-2 top-2 size-10" onPress={() => dialog.close()}>
          <Picture name="assets/common/ic_general_close.webp" class="size-5" />
        </CompactIconButton>
        <h2 class="px-8 font-bold text-xl">{heading}</h2>
        <p dir="auto" class="max-h-55 overflow-y-auto whitespace-pre-wrap text-sm">
          {formatIgnoringPound(content)}
        </p>
        <CapsuleButton size="large" wide onPress={() => dialog.close(true)}>
          {formatIgnoringPound(btnTitle)}
        </CapsuleButton>
        {btnTips && <p class="text-ink-quiet text-xs">{formatIgnoringPound(btnTips)}</p>}
      </div>
    ),
    { name: 'configured_popup', label: heading },
  );
  // As with the gifts, only the main button leads on, and a popup without a link just closes.
  if (isWanted && redirectUrl) await pushRouteLink(redirectUrl);
}
