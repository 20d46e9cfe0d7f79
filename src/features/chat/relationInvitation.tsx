/*
 * Shows one relation invitation in a dialog and lets whoever sees it act on it. The details are
 * fetched by id, then standingOf turns status, times and side (sent or received) into texts and at
 * most one kind of action, and the dialog draws just that. Answering goes through reply, which
 * tells the server first and, after a yes, also writes to the inviter. Sending again goes through
 * sendInvitation, with the uid and relation type of the old invitation.
 */
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { correctedNow } from '#core/serverClock';
import { currentUserId } from '#core/session';
import { lookupMessage } from '#l10n';
import { Friendship } from '#proto/friendship/friendship_pb';
import { type RelationInviteInfo, RelationShipType, RelationInviteStatus as Status } from '#proto/friendship/relations_pb';
import { runWithLoading, showAppDialog, showLocalizedToast, showTwoButtonDialog } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { relationName, sendInvitation } from './relations';
import { sendMessage } from './sending/sending';
import { userPeer } from './store/session';

/**
 * The colours are whole class names because Tailwind finds classes by scanning the source text;
 * names put together from parts at run time would get no style.
 */
interface Look {
  top: PictureName;
  ground: string;
  text: string;
}
/**
 * Partial, so that a type without an entry gives undefined and openInvitation falls back to
 * coupleLook.
 */
const looks: Readonly<Partial<Record<number, Look>>> = {
  [RelationShipType.RelationType_FRIEND]: {
    top: 'assets/my/profile_relationship_invite_dialog_top_bg_friend.png',
    ground: 'bg-[#E3F0FF]',
    text: 'text-[#042C94]',
  },
  [RelationShipType.RelationType_BESTIE]: {
    top: 'assets/my/profile_relationship_invite_dialog_top_bg_bestie.png',
    ground: 'bg-[#FFEDE5]',
    text: 'text-[#9F1A00]',
  },
};
const coupleLook: Look = {
  top: 'assets/my/profile_relationship_invite_dialog_top_bg_cp.png',
  ground: 'bg-[#FFE6F1]',
  text: 'text-[#960A48]',
};

/**
 * In seconds, like the times of an invitation; correctedNow counts milliseconds and is divided by
 * 1000 before they are compared.
 */
const HOUR = 3600;
const DAY = 86_400;

/**
 * At most one of state, again, profile and answer is set. None is set for the sender of a rejected
 * invitation whose waiting time still runs: then the close button in the corner is all there is.
 */
interface Standing {
  /**
   * Shown as paragraphs in this order. Each text is also its own key, so two equal lines in one
   * standing would clash.
   */
  texts: string[];
  /** Nothing can be done but wait, or it is over. */
  state?: string;
  /**
   * Only for the sender: after expiry, or after a rejection once cdEndAt has passed.
   */
  again?: boolean;
  profile?: boolean;
  /**
   * Only for the person invited, and only while the invitation is open.
   */
  answer?: boolean;
}

/** How an invitation stands, for who has sent it and for whom it is. */
function standingOf({ status, expiredAt, cdEndAt, relationType }: RelationInviteInfo, isFromMe: boolean): Standing {
  // Comes before any look at the clock, so an accepted invitation stays accepted after expiredAt,
  // for both sides.
  if (status === Status.IS_ACCEPTED) return { texts: [lookupMessage('relationship_dialog_content_accept_tips')], profile: true };
  const now = Math.floor(correctedNow() / 1000);
  const name = { relationName: relationName(relationType) };
  const isOpen = Number(expiredAt) > now;
  // Rounded up and at least 1: with 5400 seconds left, 1.5 becomes 2 hours. Once expired the
  // number would be 1 as well, but the text is used only in the branches where the invitation is
  // open.
  const hours = lookupMessage('relationship_dialog_content_invite_tips2', {
    num: Math.max(1, Math.ceil((Number(expiredAt) - now) / HOUR)),
  });
  if (!isFromMe) {
    const texts = [lookupMessage('relationship_dialog_content_invite_from_other', name)];
    // Checked before isOpen, as a rejected invitation may still have time left and must not offer
    // the answer buttons again.
    if (status === Status.IS_REJECTED) return { texts, state: lookupMessage('relationship_dialog_status_reject') };
    return isOpen ? { texts: [...texts, hours], answer: true } : { texts, state: lookupMessage('relationship_dialog_status_expired') };
  }
  if (status === Status.IS_REJECTED) {
    // Whole days until the sender may ask again, rounded up: 90,000 seconds left give 2. At
    // cdEndAt or later the result is 0 or less, which changes the second line and turns on the
    // button to send again.
    const days = Math.ceil((Number(cdEndAt) - now) / DAY);
    const when =
      days > 0
        ? lookupMessage('relationship_dialog_content_reject_tips2', { num: days })
        : lookupMessage('relationship_dialog_content_reject_tips3');
    return { texts: [lookupMessage('relationship_dialog_content_reject_tips1', name), when], again: days <= 0 };
  }
  // Unlike a rejection, expiry brings no waiting time: sending again is offered at once.
  if (!isOpen) return { texts: [lookupMessage('relationship_dialog_content_expired_tips', name)], again: true };
  return {
    texts: [
      lookupMessage('relationship_dialog_content_invite_tips1', name),
      hours,
      lookupMessage('relationship_dialog_content_invite_tips3'),
    ],
    state: lookupMessage('relationship_dialog_status_accept'),
  };
}

interface Choice {
  label: string;
  run: () => Promise<unknown>;
}

/** Tells how an invitation stands. Whom it is for can answer it, and who has sent it in vain can send it again. */
export async function openInvitation(inviteId: bigint): Promise<void> {
  const { info, userInfo } = await runWithLoading(() => unaryCall(Friendship.method.getInviteDetail, { inviteId }));
  if (!info) return;
  const { inviterUid, inviteeUid, relationType } = info;
  const isFromMe = inviterUid === currentUserId.peek();
  const other = isFromMe ? inviteeUid : inviterUid;
  // The map has the uid as a string key, hence String(). The person may be absent from it; the
  // dialog then leaves out the name and the id.
  const person = userInfo[String(other)];
  const title = lookupMessage(isFromMe ? 'relationship_invite_dialog_title_from_other' : 'relationship_invite_dialog_title_to_me');
  const { texts, state, again, profile, answer } = standingOf(info, isFromMe);
  const { top, ground, text } = looks[relationType] ?? coupleLook;

  await showAppDialog(
    (dialog) => {
      // Closes only after run has resolved; if it rejects, close is not reached and the dialog
      // stays open for another try.
      const doing = (run: () => Promise<unknown>) => async () => {
        await run();
        dialog.close();
      };
      // The page is opened without waiting for it, so the button's action ends at once.
      const showProfile = async () => {
        dialog.close();
        void openPage('myHome', { uid: other });
      };
      // The quiet button comes first and the wanted one second. Without an instead it reads
      // "close" and runs nothing, since doing closes the dialog anyway.
      const choices = (wanted: Choice, instead: Choice = { label: lookupMessage('close'), run: async () => {} }) => (
        <div class="flex gap-2.5 *:flex-1">
          <CapsuleButton look="quiet" class="px-2!" onPress={doing(instead.run)}>
            {instead.label}
          </CapsuleButton>
          <CapsuleButton class="px-2!" onPress={doing(wanted.run)}>
            {wanted.label}
          </CapsuleButton>
        </div>
      );
      // The 80px taken from the width are the two side margins of mx-10, 40px each. The isolate
      // class keeps the picture with -z-10 inside this card, behind the text but above the ground
      // colour; without it the picture could slip behind the card.
      return (
        <div
          class={`relative isolate mx-10 flex w-75 max-w-[calc(100cqw-80px)] flex-col items-center gap-1 overflow-hidden rounded-sheet px-6 pt-8 pb-6 text-center font-semibold text-xs ${ground} ${text}`}
        >
          <Picture name={top} fit="cover" class="absolute inset-x-0 top-0 -z-10 h-32 w-full opacity-30" />
          <CompactIconButton label={lookupMessage('close')} class="absolute! inset-e-3 top-3 size-8" onPress={() => dialog.close()}>
            <Picture name="assets/common/ic_general_close.webp" class="size-5" />
          </CompactIconButton>
          <h2 class="mb-3 text-base">{title}</h2>
          <AvatarImage uid={other} size={76} class="rounded-full border-2 border-white" />
          <bdi class="text-sm">{person?.nickname}</bdi>
          {person?.username && <span>{lookupMessage('relationship_show_id', { showId: person.username })}</span>}
          <div class="my-4 flex min-h-16 flex-col justify-center gap-1">
            {texts.map((line) => (
              <p key={line}>{line}</p>
            ))}
            {answer && (
              <CompactIconButton label={lookupMessage('relationship_rules_title')} class="mx-auto size-9" onPress={explainRelations}>
                <Picture name="assets/my/relationship_dialog_rule_ic.png" class="size-5" />
              </CompactIconButton>
            )}
          </div>
          <div class="w-full text-base">
            {state && <p class="grid h-12 place-items-center">{state}</p>}
            {answer &&
              choices(
                { label: lookupMessage('relationship_dialog_btn_accept'), run: () => reply(info, true) },
                { label: lookupMessage('relationship_dialog_btn_reject'), run: () => reply(info, false) },
              )}
            {profile && choices({ label: lookupMessage('relationship_btn_check'), run: showProfile })}
            {again &&
              choices({ label: lookupMessage('relationship_dialog_btn_resend'), run: () => sendInvitation(inviteeUid, relationType) })}
          </div>
        </div>
      );
    },
    { name: 'relation_invitation', label: title },
  );
}

/**
 * Called straight from its button and not through doing, so the invitation is still there
 * afterwards. The class whitespace-pre-line keeps the line breaks of the rules.
 */
const explainRelations = () =>
  showTwoButtonDialog({
    title: lookupMessage('relationship_rules_title'),
    message: <span class="whitespace-pre-line text-start">{lookupMessage('relationship_rules')}</span>,
    confirmLabel: lookupMessage('ok'),
    single: true,
  });

/**
 * Reached only from the answer buttons, which the sender never gets, so inviterUid is the other
 * person here. The message goes out only after the server has taken the acceptance, and it is
 * awaited, so the dialog closes after it.
 */
async function reply({ inviteId, inviterUid }: RelationInviteInfo, accept: boolean) {
  await runWithLoading(() => unaryCall(Friendship.method.respondRelationInvite, { inviteId, accept }));
  showLocalizedToast(accept ? 'relationship_accept_toast' : 'relationship_reject_toast');
  if (!accept) return;
  const content = { case: 'textMessage', value: { content: lookupMessage('relationship_accept_im_msg') } } as const;
  await sendMessage(userPeer(inviterUid), { content });
}
