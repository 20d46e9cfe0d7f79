/*
 * Shows a video call from ringing to its end, or the beauty setting when the page is opened for
 * that. The outer part binds the page to one call, keeps the page from being left while that call
 * is current, and closes it afterwards. The inner part swaps its layout on the call's state: one's
 * own picture fills the screen while it rings, then the other person's does and one's own moves to
 * the corner. During the talk a timer hides the controls, and a tap on the picture brings them
 * back.
 */
import { useSignal, useSignalEffect } from '@preact/signals';
import { useEffect, useState } from 'preact/hooks';
import { openPage, type PageProps } from '#core/pages';
import { currentUserId } from '#core/session';
import { toChatByUid } from '#features/chat';
import { lookupMessage } from '#l10n';
import { keepScreenOn } from '#platform/wakeLock';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { BeautySetting } from './BeautySetting';
import { RingingAvatar } from './CallPanel';
import type { Call } from './call';
import { currentCall } from './currentCall';
import { GivenGift } from './GivenGift';
import { CallTimeTips, RewardPanel, topUp } from './money';
import { openBeautyPanel } from './openBeautyPanel';
import { PersonFacts } from './PersonFacts';
import { VideoCallControls } from './VideoCallControls';
import { VideoView } from './VideoView';

/** After so many seconds without a tap, only the other person is seen. */
const IDLE_S = 7;

/** A call with pictures; or, before any call, one's own picture to choose how it looks. */
export default function VideoCallPage({ parameters, page }: PageProps<'channel_video_1v1'>) {
  // The call settings open this page with the value 1. This way is taken before any call is looked
  // at, so it works without one.
  if (parameters.video_1v1_is_setting_beauty) return <BeautySetting close={() => page.close()} />;
  // Leaving is refused for as long as stay was last told true.
  return <VideoCall close={() => page.close()} stay={(isOn) => (page.mayLeave = () => !isOn)} />;
}

function VideoCall({ close, stay }: { close: () => void; stay: (isOn: boolean) => void }) {
  // Taken once, on the first render. If another call becomes current later, this page does not
  // switch to it but sees that its own is over and closes.
  const [call] = useState(() => currentCall.peek());
  // The function is the effect itself, so what it returns is run by Preact as the cleanup when the
  // page goes.
  useEffect(keepScreenOn, []);
  // Runs again whenever the current call changes. Without a call at the start, isOn is false
  // straight away and the page closes.
  useSignalEffect(() => {
    const isOn = call !== undefined && currentCall.value === call;
    // Has to come before the close below: it lifts the ban on leaving, which would otherwise still
    // hold when the page tries to go.
    stay(isOn);
    // Put off to a microtask so that the page is not closed in the middle of the effect.
    if (!isOn) queueMicrotask(close);
  });
  return call ? <CallView call={call} /> : null;
}

function CallView({ call }: { call: Call }) {
  const { media, peer } = call;
  const areHidden = useSignal(false);
  const touched = useSignal(0);
  const isTalking = call.state.value === 'calling';
  const { inviteUser, acceptUser } = call.info.value;
  // Looks at one's own side of the call: whoever called is inviteUser, whoever was called is
  // acceptUser. If that side is an anchor, the button to top up is left out.
  const isPaid = (call.isCaller ? inviteUser : acceptUser)?.isAnchor;
  // Waits 7 seconds, then hides the controls. A tap 5 seconds in clears the timer and sets a new
  // one, so they go at 12 seconds. Nothing is hidden while it rings, and while the controls are
  // hidden no timer runs; setting areHidden back to false starts the wait again.
  useSignalEffect(() => {
    if (call.state.value !== 'calling' || areHidden.value) return undefined;
    touched.value; // each tap begins the wait anew
    const timer = setTimeout(() => {
      areHidden.value = true;
    }, IDLE_S * 1000);
    return () => clearTimeout(timer);
  });
  // Either track can be undefined, for instance while a camera is off. The other's place is then
  // taken by an avatar; one's own is left empty while it rings.
  const own = media.camera.track.value;
  const theirs = media.picture.value;
  // The root counts each touch, wherever it lands, so using a button also prolongs the wait. The
  // full-size picture comes first among the children, so the controls lie over it. The top bar
  // lets touches through between its buttons, and they reach the picture beneath.
  return (
    <div class="in-room relative flex size-full flex-col overflow-hidden bg-[#1B1528] text-white" onPointerDown={() => touched.value++}>
      {isTalking ? (
        <button
          type="button"
          aria-label={peer.name}
          class="absolute inset-0"
          onClick={() => {
            // The touch that the root counts does not bring the controls back by itself; this
            // click does. It changes nothing if they are already shown.
            areHidden.value = false;
          }}
        >
          {theirs ? <VideoView track={theirs} label={peer.name} class="size-full" /> : <NoPicture uid={peer.uid} />}
        </button>
      ) : (
        own && <VideoView track={own} mirrored={media.camera.isFront.value} class="absolute inset-0 size-full" />
      )}
      {isTalking && !media.isTogether.value && (
        <p class="absolute inset-x-0 top-[42%] text-center">
          <span class="rounded-full bg-scrim px-4 py-2 text-sm">{lookupMessage('call_connecting')}</span>
        </p>
      )}

      <div class="pointer-events-none relative flex items-start justify-between gap-3 bg-linear-to-b from-black/50 px-4 pt-[calc(env(safe-area-inset-top)+12px)]">
        <div class="flex min-w-0 flex-col items-start gap-4 *:pointer-events-auto">
          <Ways call={call} onHide={areHidden.value ? undefined : () => (areHidden.value = true)} />
          {isTalking && <RewardPanel call={call} />}
          {isTalking && <CallTimeTips call={call} />}
        </div>
        <div class="pointer-events-auto flex shrink-0 flex-col items-end gap-3">
          <div class="flex gap-2">
            <CompactIconButton label={lookupMessage('am_fix_translation_315')} onPress={() => void openBeautyPanel()}>
              <Picture name="assets/video_1v1/video_1v1_set_beauty_entrance_btn.png" class="size-10" />
            </CompactIconButton>
            {!isPaid && (
              <CompactIconButton label={lookupMessage('present_recharge')} onPress={topUp}>
                <Picture name="assets/video_1v1/video_1v1_charge_entrance_btn.webp" class="size-10" />
              </CompactIconButton>
            )}
          </div>
          {isTalking && <OwnPicture media={media} />}
        </div>
      </div>

      <GivenGift call={call} />
      {!isTalking && <Ringing call={call} />}
      {!areHidden.value && <VideoCallControls call={call} />}
    </div>
  );
}

/** Ways to talk in other words, to give something, and to see nothing but each other. */
function Ways({ call: { peer, state }, onHide }: { call: Call; onHide: (() => void) | undefined }) {
  // Messages can be opened while it still rings, but gifts and hiding wait for the talk. Once the
  // controls are hidden no onHide is passed, so that one button goes and the other two stay.
  const isTalking = state.value === 'calling';
  return (
    <div class="flex gap-2">
      <CompactIconButton label={lookupMessage('tab_message')} onPress={() => void toChatByUid(peer.uid, { name: peer.name })}>
        <Picture name="assets/channel/ic_36_room_message_new.png" class="size-10" />
      </CompactIconButton>
      {isTalking && (
        <CompactIconButton
          label={lookupMessage('channel_send_gift')}
          onPress={() => void openPage('chat/present', { present: String(peer.uid) })}
        >
          <Picture name="assets/channel/ic_36_room_gift.webp" class="size-10" />
        </CompactIconButton>
      )}
      {isTalking && onHide && (
        <CompactIconButton label={lookupMessage('call_hide_buttons')} class="size-10" onPress={onHide}>
          <Picture name="assets/video_1v1/video_1v1_chat_hide.webp" class="size-6" />
        </CompactIconButton>
      )}
    </div>
  );
}

/** In the corner: what the other one sees */
function OwnPicture({ media }: Pick<Call, 'media'>) {
  // A camera that is on is not enough: on a narrow connection the avatar is drawn although the
  // track exists. The front camera is shown mirrored, the back one as it is.
  const own = media.camera.track.value;
  return (
    <div class="relative h-40 w-28 overflow-hidden rounded-card border border-white/20 bg-deep shadow-float">
      {own && !media.isNarrow.value ? (
        <VideoView track={own} mirrored={media.camera.isFront.value} label={lookupMessage('teammate_dialog_you')} class="size-full" />
      ) : (
        <NoPicture uid={currentUserId.value} small />
      )}
    </div>
  );
}

/** Who is called, until they answer */
const Ringing = ({ call }: { call: Call }) => (
  <div class="relative mt-10 flex flex-col items-center gap-2 text-center">
    <RingingAvatar uid={call.peer.uid} size={96} />
    <bdi class="mt-3 font-semibold text-xl">{call.peer.name}</bdi>
    {call.peer.person && <PersonFacts person={call.peer.person} />}
    <p class="text-sm text-white/70">{lookupMessage('invite_1v1_waiting_text')}</p>
    {!call.isPaying && call.info.value.rewardTips.length > 0 && (
      <p class="rounded-full bg-scrim px-4 py-1.5 text-gold text-xs">{lookupMessage('call_promised_gift')}</p>
    )}
  </div>
);

/**
 * Stands in for a missing picture in two sizes: an avatar of 48 for one's own corner, and 120 when
 * it fills the screen for the other person.
 */
const NoPicture = ({ uid, small }: { uid: bigint; small?: boolean }) => (
  <span class="flex size-full flex-col items-center justify-center gap-2 px-2 text-center">
    <AvatarImage uid={uid} size={small ? 48 : 120} class="rounded-full" />
    <span class={`text-white/70 ${small ? 'text-2xs' : 'text-sm'}`}>{lookupMessage('am_fix_translation_298')}</span>
  </span>
);
