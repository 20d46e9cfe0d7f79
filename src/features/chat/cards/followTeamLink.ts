import { pushRouteLink } from '#core/pages';
import { currentRoomId } from '#features/room';
import { lookupMessage } from '#l10n';
import { showLocalizedToast, showTwoButtonDialog } from '#ui/overlay';

/** Follows a link of the service to where somebody's team gathers, out of another room only when the person agrees. */
export async function followTeamLink(link: string): Promise<void> {
  const here = currentRoomId.peek();
  const wanted = BigInt(/channel_id=(\d+)/.exec(link)?.[1] ?? 0);
  if (here && here === wanted) return showLocalizedToast('convene_enter_channel_toast_already');
  const ask = () =>
    showTwoButtonDialog({
      title: lookupMessage('convene_enter_channel_confirm_title'),
      message: lookupMessage('convene_enter_channel_confirm'),
    });
  if (wanted && (!here || (await ask()))) await pushRouteLink(link);
}
