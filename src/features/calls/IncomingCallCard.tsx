/*
 * Shows a ringing call as a small card with the caller, what answering brings, and buttons to
 * refuse or accept. It holds no state and does not remove itself: the buttons pass on to
 * hangUpCall and acceptCall, and whoever renders the card decides how long it stays.
 */
import { lookupMessage } from '#l10n';
import { showLocalizedToast } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { MinuteIncome, RingingAvatar } from './CallPanel';
import type { Call } from './call';
import { acceptCall, hangUpCall } from './calling';
import { PersonFacts } from './PersonFacts';

/** Somebody calls, and would like to be seen. */
export function IncomingCallCard({ call }: { call: Call }) {
  // These are plain values set when the call was created, not signals, so the card does not follow
  // later changes to them.
  const { peer, price, income } = call;
  // The price picks one of two looks: above 0 the income by the minute is shown, and at 0 that
  // line goes and the accept button carries a badge instead.
  return (
    <div
      role="alert"
      aria-label={lookupMessage('call_video')}
      class="absolute inset-e-4 top-24 z-20 flex min-h-41.5 w-30 animate-pop-in flex-col items-center rounded-sheet bg-gradient-party deepened pt-3 pb-2.5 text-white shadow-float motion-reduce:animate-none"
    >
      <RingingAvatar uid={peer.uid} size={60} />
      <bdi class="mt-1.5 max-w-25 truncate font-semibold text-[11px]">{peer.name}</bdi>
      {peer.person && <PersonFacts person={peer.person} />}
      {price > 0 && (
        <p class="mt-1 flex items-center gap-1 rounded-full bg-black/20 px-2 py-0.5 text-2xs">
          {lookupMessage('pay_call_earn')} <MinuteIncome income={income} />
        </p>
      )}
      <div class="mt-auto flex items-center gap-1.5">
        <CompactIconButton
          label={lookupMessage('im_invite_refuse')}
          onPress={() => {
            // The toast comes first and the hang-up is not awaited, so the person sees an answer
            // to the press without waiting for it to finish.
            showLocalizedToast('am_fix_translation_278');
            void hangUpCall();
          }}
        >
          <Picture name="assets/video_1v1/video_1v1_recieve_call_reject.webp" class="size-8.5" />
        </CompactIconButton>
        <CompactIconButton label={lookupMessage('im_invite_accept')} onPress={acceptCall}>
          <Picture name="assets/video_1v1/video_1v1_recieve_call_accept.webp" class="h-8.5 w-15" />
          {!price && (
            <span class="absolute -inset-e-1.5 -top-1 rounded-full bg-linear-to-r from-[#FFAB73] to-[#FF3774] px-1.5 text-2xs">
              {lookupMessage('am_fix_translation_307')}
            </span>
          )}
        </CompactIconButton>
      </div>
    </div>
  );
}
