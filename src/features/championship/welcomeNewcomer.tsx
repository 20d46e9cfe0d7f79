/*
 * Claims the newcomer's crystals from the server first and only then prepares the dialog that
 * tells of them. The dialog isn't shown here: the caller gets a function that queues it, and
 * chooses the moment and the condition. Undefined means that there is nothing to tell, because
 * offers are off, the request failed or the gift wasn't received for the first time just now.
 */
import { unaryCall } from '#core/rpc';
import { areOffersOff } from '#core/store/howOften';
import { refreshCoinsQuietly } from '#features/wallet/balances';
import { lookupMessage } from '#l10n';
import { ChampionCreditService, GiftStatus } from '#proto/championcredit/championcredit_pb';
import { showAppDialog, showInTurn } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';

/** Who is new, and sees the tournament for the first time, gets the crystals for their first games; gives what tells them so. */
export async function welcomeNewcomer(): Promise<((when: () => boolean) => Promise<unknown>) | undefined> {
  if (areOffersOff()) return undefined;
  const receive = unaryCall(ChampionCreditService.method.receiveNewUserBBPoint, {}, { silent: true, once: true });
  // A failure becomes undefined and is caught by the status check below, so the caller needs no
  // error handling for the claim.
  const received = await receive.catch(() => undefined); // comes at the next visit
  if (received?.status !== GiftStatus.GIFT_STATUS_FIRST_TIME_RECEIVED) return undefined;
  // Not awaited, as the dialog takes its amount from the reply and doesn't depend on the refreshed
  // balance.
  void refreshCoinsQuietly();
  const title = lookupMessage('new_user_benefit_title');
  const show = () =>
    showAppDialog(
      (dialog) => (
        <div class="relative mx-10 flex w-73.75 max-w-full flex-col items-center gap-3 rounded-sheet bg-gradient-play deepened p-6 text-center text-white">
          <CompactIconButton label={lookupMessage('close')} class="absolute! inset-e-2 top-2 size-10" onPress={() => dialog.close()}>
            <Picture name="assets/common/ic_close_light.webp" class="size-6" />
          </CompactIconButton>
          <h2 class="px-6 font-bold text-base">{title}</h2>
          <p class="text-sm">{lookupMessage('championship_welcome_crystals')}</p>
          <p class="flex h-33 w-full flex-col items-center justify-center gap-2 rounded-xl bg-black/12 font-bold text-sm">
            <Picture name="assets/championship/ic_game_crystal.webp" class="size-20" />x{received.bbPoint}
          </p>
          <CapsuleButton wide class="mt-3 bg-white! text-deep!" onPress={() => dialog.close()}>
            {lookupMessage('ok')}
          </CapsuleButton>
        </div>
      ),
      { name: 'championship_new_user_benefit', label: title },
    );
  // The claim has been made by now; if the condition fails or the function is never called, only
  // the message is lost, not the crystals.
  return (when) => showInTurn(show, { kind: 'news', when });
}
