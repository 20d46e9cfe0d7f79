/*
 * Puts an invitation to become a couple before the current user and carries the choice to the
 * service. It first settles which of sender and receiver is the user, then waits for the main
 * dialog, where a no must pass a second dialog before it counts. After an accepted yes comes a
 * toast, and the receiver also writes to the other one. The question and its second dialog share
 * one card frame, and a guide can be opened without answering.
 */
import type { ComponentChildren } from 'preact';
import { logError } from '#core/log';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { myPartner } from '#features/contacts/partner';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import type { CoupleInvitation, CouplePeer } from '#proto/channel/couple_pb';
import { Gender } from '#proto/core/enums_pb';
import { CoupleConfirm } from '#proto/friendship/couples_pb';
import { Friendship } from '#proto/friendship/friendship_pb';
import { runWithLoading, showAppDialog, showLocalizedToast, showRequestError } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { sendMessage } from './sending/sending';
import { userPeer } from './store/session';

/**
 * Fills in the gender of the dialog titles. Whatever isn't FEMALE, an undefined gender included,
 * takes the male form.
 */
const pronoun = ({ gender }: CouplePeer) => ({ gender: gender === Gender.FEMALE ? 'female' : 'male' });

/** Asks whether the person wants to be a couple with the other one. A no is asked for twice. */
export async function askWhetherCouple({ invitationId, sender, receiver, heartLineUrl }: CoupleInvitation): Promise<void> {
  // Whoever isn't the sender is taken for the receiver at first; the check below then stops an
  // invitation that names the current user in neither place.
  const isSender = sender?.uid === currentUserId.peek();
  const [me, other] = isSender ? [sender, receiver] : [receiver, sender];
  if (!other || me?.uid !== currentUserId.peek()) return logError('couple', '_showCoupleDialog.failed, sender/receiver not match user');

  async function answer(isYes: boolean) {
    const confirm = isYes ? CoupleConfirm.COUPLE_CONFIRM_ACCEPT : CoupleConfirm.COUPLE_CONFIRM_REJECT;
    try {
      await runWithLoading(() => unaryCall(Friendship.method.confirmCoupleInvitation, { invitationId, confirm }));
    } catch (error) {
      // Leaving here means that a failed request brings neither toast nor message, even after a
      // yes.
      return showRequestError(error);
    }
    if (!isYes) return;
    // A receiver's yes completes the couple. A sender's does so only if myPartner already holds
    // the other one at this moment; until then the sender gets channel_bind_couple_sender_toast.
    const isDone = !isSender || myPartner.peek()?.uid === other!.uid;
    showLocalizedToast(isDone ? 'channel_bind_couple_receiver_toast' : 'channel_bind_couple_sender_toast');
    const content = { case: 'textMessage', value: { content: lookupMessage('relationship_accept_im_msg') } } as const;
    // Only the receiver writes, so when both accept, the chat gets this line from one side and not
    // from each.
    if (!isSender) await sendMessage(userPeer(other!.uid), { content });
  }

  const title = lookupMessage('channel_bind_couple_dialog_title', pronoun(other));
  // Settles with true from the confirm button, or with false once isSure has agreed; a no that is
  // taken back leaves this dialog open.
  const isYes = await showAppDialog<boolean>(
    (dialog) => (
      <Card picture="assets/channel/bg_bind_cp_dialog.webp" class="text-white">
        <CompactIconButton
          label={lookupMessage('channel_bind_couple_guide_dialog_lead_title')}
          class="absolute! inset-e-4 top-4"
          onPress={() => void explainCouples()}
        >
          <Picture name="assets/channel/ic_bind_cp_help.webp" class="size-4.5" />
        </CompactIconButton>
        <h2 class="px-6 font-bold text-base">{title}</h2>
        <div class="my-5 flex items-start justify-center">
          <Member of={me} />
          <span class="mt-4 w-14 shrink-0">
            {heartLineUrl ? (
              <NetworkImageView address={heartLineUrl} class="size-10" />
            ) : (
              <Picture name="assets/channel/ic_cp_link.webp" class="size-10" />
            )}
          </span>
          <Member of={other} />
        </div>
        <button type="button" class={yes} onClick={() => dialog.close(true)}>
          {lookupMessage('confirm')}
        </button>
        <button
          type="button"
          class="pressable touch-target mt-3 text-sm text-white/80"
          onClick={async () => (await isSure(other)) && dialog.close(false)}
        >
          {lookupMessage('channel_bind_couple_dialog_negative_button')}
        </button>
      </Card>
    ),
    { name: 'BindCoupleDialog', label: title, dismissible: false },
  );
  // Without a choice the result is undefined and the service is told nothing. A plain test for
  // truth would lose the no as well.
  if (isYes !== undefined) await answer(isYes);
}

const yes = 'pressable h-12 w-full rounded-full bg-linear-to-b from-[#FF6BE5] to-[#FF5785] font-semibold text-base text-white';

/**
 * The class isolate gives the card its own stacking order, so the picture at -z-1 lies over the
 * white background and under the children; without it the picture could slip behind the card.
 */
const Card = ({ picture, children, class: text }: { picture: PictureName; children: ComponentChildren; class: string }) => (
  <div
    class={`relative isolate flex w-75 max-w-[calc(100cqw-48px)] flex-col items-center overflow-hidden rounded-sheet bg-white px-5 pt-12 pb-6 text-center ${text}`}
  >
    <Picture name={picture} fit="cover" class="absolute inset-0 -z-1 size-full" />
    {children}
  </div>
);

/**
 * With no person given, the avatar gets uid 0n and the name stays empty.
 */
const Member = ({ of }: { of?: CouplePeer }) => (
  <span class="flex w-23 flex-col items-center gap-2">
    <AvatarImage uid={of?.uid ?? 0n} size={72} class="rounded-full border-2 border-white" />
    <span dir="auto" class="w-full truncate text-xs">
      {of?.nickname}
    </span>
  </span>
);

/**
 * Here true means that the person does want to refuse: confirm agrees to the no, and the other
 * button leads back to the question.
 */
const isSure = async (other: CouplePeer): Promise<boolean> => {
  const title = lookupMessage('channel_bind_couple_reject_dialog_title', pronoun(other));
  const sure = await showAppDialog<boolean>(
    (dialog) => (
      <Card picture="assets/channel/bg_bind_cp_reject_dialog.webp" class="text-[#461D46]">
        <h2 class="font-bold text-base">{title}</h2>
        <p class="mt-4 text-xs opacity-60">{lookupMessage('channel_bind_couple_reject_dialog_desc')}</p>
        <div class="mt-8 grid w-full grid-cols-2 gap-4">
          <button type="button" class="pressable h-12 rounded-full bg-[#F3EEF5] font-semibold" onClick={() => dialog.close(false)}>
            {lookupMessage('channel_bind_couple_reject_dialog_negative_button')}
          </button>
          <button type="button" class={yes} onClick={() => dialog.close(true)}>
            {lookupMessage('confirm')}
          </button>
        </div>
      </Card>
    ),
    { name: 'BindCoupleRejectDialog', label: title },
  );
  // Closed without either button, the dialog gives undefined, which counts as not sure, so no
  // refusal is sent by accident.
  return sure === true;
};

/** How two become a couple, and by which gifts. */
const explainCouples = (): Promise<void> =>
  showAppDialog(
    (dialog) => (
      <div class="flex w-75 max-w-[calc(100cqw-48px)] flex-col items-center gap-4 rounded-sheet bg-linear-to-b from-[#FCD8FC] to-white px-5 py-6 text-center text-[#461D46] text-sm">
        <h2 class="font-bold text-base">{lookupMessage('channel_bind_couple_guide_dialog_lead_title')}</h2>
        <div class="grid w-full grid-cols-2 gap-3 text-xs">
          <CoupleGift picture="assets/close_friend/img_invitation.webp" price="channel_bind_couple_guide_dialog_gift_1_desc" />
          <CoupleGift picture="assets/channel/ic_cp_link.webp" price="channel_bind_couple_guide_dialog_gift_2_desc" />
        </div>
        <p class="text-xs opacity-60">{lookupMessage('channel_bind_couple_guide_dialog_desc')}</p>
        <button type="button" class={yes} onClick={() => dialog.close()}>
          {lookupMessage('confirm')}
        </button>
      </div>
    ),
    { name: 'CoupleTipDialog', label: lookupMessage('channel_bind_couple_guide_dialog_lead_title') },
  );

/**
 * The price is the key of a text, not an amount.
 */
const CoupleGift = ({ picture, price }: { picture: PictureName; price: PlainMessageKey }) => (
  <span class="flex flex-col items-center gap-2 rounded-card bg-white/70 p-3">
    <Picture name={picture} class="h-14 w-full" />
    {lookupMessage(price)}
  </span>
);
