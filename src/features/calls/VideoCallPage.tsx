import type { Signal } from '@preact/signals';
import { useSignal, useSignalEffect } from '@preact/signals';
import { useEffect, useState } from 'preact/hooks';
import { clockText } from '#core/clock';
import { openPage, type PageProps } from '#core/pages';
import { currentUserId } from '#core/session';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { openCamera } from '#platform/camera/camera';
import { keepScreenOn } from '#platform/wakeLock';
import { CompactIconButton } from '#ui/CompactIconButton';
import { requestPermission } from '#ui/permissions';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { beautyLevel, MOST_BEAUTY } from './beauty';
import { HangUpButton, RingingAvatar, VolumeSlider } from './CallPanel';
import type { Call } from './call';
import { currentCall } from './currentCall';
import { CallMoney, CallTimeTips, RewardPanel } from './money';
import { openBeautyPanel } from './openBeautyPanel';
import { PersonFacts } from './PersonFacts';
import { VideoView } from './VideoView';

/** After so many seconds without a tap, only the other person is seen. */
const IDLE_S = 7;

/** A call with pictures; or, before any call, one's own picture to choose how it looks. */
export default function VideoCallPage({ parameters, page }: PageProps<'channel_video_1v1'>) {
  if (parameters.video_1v1_is_setting_beauty) return <BeautySetting close={() => page.close()} />;
  return <VideoCall close={() => page.close()} stay={(isOn) => (page.mayLeave = () => !isOn)} />;
}

function VideoCall({ close, stay }: { close: () => void; stay: (isOn: boolean) => void }) {
  const [call] = useState(() => currentCall.peek());
  useEffect(keepScreenOn, []);
  useSignalEffect(() => {
    const isOn = call !== undefined && currentCall.value === call;
    stay(isOn);
    if (!isOn) queueMicrotask(close);
  });
  return call ? <CallView call={call} /> : null;
}

function CallView({ call }: { call: Call }) {
  const { media, peer } = call;
  const areHidden = useSignal(false);
  const touched = useSignal(0);
  const isTalking = call.state.value === 'calling';
  useSignalEffect(() => {
    if (call.state.value !== 'calling' || areHidden.value) return undefined;
    touched.value; // each tap begins the wait anew
    const timer = setTimeout(() => {
      areHidden.value = true;
    }, IDLE_S * 1000);
    return () => clearTimeout(timer);
  });
  const own = media.camera.track.value;
  const theirs = media.picture.value;
  return (
    <div class="in-room relative flex size-full flex-col overflow-hidden bg-[#1B1528] text-white" onPointerDown={() => touched.value++}>
      {isTalking ? (
        <button
          type="button"
          aria-label={peer.name}
          class="absolute inset-0"
          onClick={() => {
            areHidden.value = false;
          }}
        >
          {theirs ? <VideoView track={theirs} label={peer.name} class="size-full" /> : <NoPicture uid={peer.uid} />}
        </button>
      ) : (
        own && <VideoView track={own} mirrored={media.camera.isFront.value} class="absolute inset-0 size-full" />
      )}
      {isTalking && !media.isTogether.value && (
        <p class="absolute inset-x-0 top-1/3 text-center">
          <span class="rounded-full bg-scrim px-4 py-2 text-sm">{lookupMessage('call_connecting')}</span>
        </p>
      )}

      <div class="pointer-events-none relative flex items-start justify-between gap-3 bg-linear-to-b from-black/50 px-4 pt-[calc(env(safe-area-inset-top)+12px)]">
        <div class="flex min-w-0 flex-col items-start gap-4 *:pointer-events-auto">
          <div class="flex gap-2">
            <CompactIconButton
              label={lookupMessage('tab_message')}
              onPress={() => void openPage('chat', { uid: peer.uid, type: 1, name: peer.name })}
            >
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
            {isTalking && !areHidden.value && (
              <CompactIconButton
                label={lookupMessage('call_hide_buttons')}
                class="size-10"
                onPress={() => {
                  areHidden.value = true;
                }}
              >
                <Picture name="assets/video_1v1/video_1v1_chat_hide.webp" class="size-6" />
              </CompactIconButton>
            )}
          </div>
          {isTalking && <RewardPanel call={call} />}
          {isTalking && <CallTimeTips call={call} />}
        </div>
        <div class="pointer-events-auto flex shrink-0 flex-col items-end gap-3">
          <CompactIconButton label={lookupMessage('am_fix_translation_315')} onPress={() => void openBeautyPanel()}>
            <Picture name="assets/video_1v1/video_1v1_set_beauty_entrance_btn.png" class="size-10" />
          </CompactIconButton>
          {isTalking && (
            <div class="relative h-40 w-28 overflow-hidden rounded-card border border-white/20 bg-deep shadow-float">
              {own && !media.isNarrow.value ? (
                <VideoView
                  track={own}
                  mirrored={media.camera.isFront.value}
                  label={lookupMessage('teammate_dialog_you')}
                  class="size-full"
                />
              ) : (
                <NoPicture uid={currentUserId.value} small />
              )}
            </div>
          )}
        </div>
      </div>

      <GivenGift call={call} />

      {!isTalking && (
        <div class="relative mt-10 flex flex-col items-center gap-2 text-center">
          <RingingAvatar uid={peer.uid} size={96} />
          <bdi class="mt-3 font-semibold text-xl">{peer.name}</bdi>
          {peer.person && <PersonFacts person={peer.person} />}
          <p class="text-sm text-white/70">{lookupMessage('invite_1v1_waiting_text')}</p>
          {!call.isPaying && call.info.value.rewardTips.length > 0 && (
            <p class="rounded-full bg-scrim px-4 py-1.5 text-gold text-xs">{lookupMessage('call_promised_gift')}</p>
          )}
        </div>
      )}

      {!areHidden.value && (
        <div class="relative mt-auto flex flex-col items-center gap-4 bg-linear-to-t from-black/60 px-4 pt-10 pb-[calc(env(safe-area-inset-bottom)+28px)]">
          {media.isNarrow.value && <p class="text-center text-xs">{lookupMessage('call_narrow')}</p>}
          {isTalking && (
            <>
              <CallMoney call={call} />
              <p role="timer" class="font-semibold text-base tabular-nums">
                {clockText(call.seconds.value)}
              </p>
            </>
          )}
          <div class="flex w-full max-w-80 justify-between">
            <Toggle label="voice_calling_btn_text_mic" on={media.isMicrophoneOn} picture="mic" />
            <Toggle label="voice_calling_btn_text_speaker" on={media.isSpeakerOn} picture="voice" />
            <Toggle label="call_camera" on={media.camera.isOn} picture="camera" />
          </div>
          {isTalking && <VolumeSlider media={media} />}
          <div class="grid w-full max-w-80 grid-cols-3 place-items-center">
            <span />
            <HangUpButton />
            <CompactIconButton
              label={lookupMessage('call_turn_camera')}
              onPress={() => {
                media.camera.isFront.value = !media.camera.isFront.peek();
              }}
            >
              <Picture name="assets/video_1v1/video_1v1_chatting_camera_change.webp" class="size-13" />
            </CompactIconButton>
          </div>
        </div>
      )}
    </div>
  );
}

const GIFT_MS = 3500;

/** A gift from one of the two to the other. It goes by itself. */
function GivenGift({ call: { gift: given } }: { call: Call }) {
  const shown = given.value;
  useEffect(() => {
    if (!shown) return undefined;
    const timer = setTimeout(() => {
      given.value = undefined;
    }, GIFT_MS);
    return () => clearTimeout(timer);
  }, [shown]);
  if (!shown?.gift) return null;
  const { gift, amount, senderId, senderNickname, receivers } = shown;
  return (
    <div
      key={`${senderId} ${gift.giftId} ${amount}`}
      role="status"
      class="pointer-events-none absolute inset-0 grid animate-pop-in place-content-center place-items-center gap-3"
    >
      <NetworkImageView address={gift.imageUri} fit="contain" class="size-40 drop-shadow-lg" />
      <p class="flex max-w-80 flex-wrap items-center justify-center gap-1 rounded-full bg-scrim px-5 py-2 text-sm">
        <bdi class="max-w-28 truncate">{senderNickname}</bdi> {lookupMessage('present_giving')}{' '}
        <bdi class="max-w-28 truncate">{Object.values(receivers)[0]}</bdi>
        <b dir="ltr" class="text-gift">
          x{amount}
        </b>
      </p>
    </div>
  );
}

const NoPicture = ({ uid, small }: { uid: bigint; small?: boolean }) => (
  <span class="flex size-full flex-col items-center justify-center gap-2 px-2 text-center">
    <AvatarImage uid={uid} size={small ? 48 : 120} class="rounded-full" />
    <span class={`text-white/70 ${small ? 'text-2xs' : 'text-sm'}`}>{lookupMessage('am_fix_translation_298')}</span>
  </span>
);

const pictures = {
  mic: ['assets/video_1v1/video_1v1_chatting_mic_off.webp', 'assets/video_1v1/video_1v1_chatting_mic_on.webp'],
  voice: ['assets/video_1v1/video_1v1_chatting_voice_off.webp', 'assets/video_1v1/video_1v1_chatting_voice_on.webp'],
  camera: ['assets/video_1v1/video_1v1_chatting_camera_off.webp', 'assets/video_1v1/video_1v1_chatting_camera_on.webp'],
} as const satisfies Record<string, readonly [PictureName, PictureName]>;

const Toggle = ({ label, on, picture }: { label: PlainMessageKey; on: Signal<boolean>; picture: keyof typeof pictures }) => (
  <CompactIconButton
    label={lookupMessage(label)}
    pressed={on.value}
    onPress={() => {
      on.value = !on.peek();
    }}
  >
    <Picture name={pictures[picture][on.value ? 1 : 0]} class="size-13" />
  </CompactIconButton>
);

/** The own picture alone, to see what the beauty filter makes of it. */
function BeautySetting({ close }: { close: () => void }) {
  const [camera] = useState(() => openCamera({ softness: () => beautyLevel.value / MOST_BEAUTY, onTrouble: close }));
  useEffect(() => {
    void requestPermission('camera').then((isAllowed) => {
      if (!isAllowed) return close();
      camera.isOn.value = true;
      return openBeautyPanel();
    });
    return camera.close;
  }, []);
  const picture = camera.track.value;
  return (
    <div class="in-room relative size-full bg-[#1B1528] text-white">
      {picture && <VideoView track={picture} mirrored class="absolute inset-0 size-full" />}
      <div class="relative flex justify-between px-4 pt-[calc(env(safe-area-inset-top)+12px)]">
        <CompactIconButton label={lookupMessage('am_fix_translation_286')} class="size-10" onPress={close}>
          <Picture name="assets/channel/ico_nav_back_white.webp" class="size-6" />
        </CompactIconButton>
        <CompactIconButton label={lookupMessage('am_fix_translation_315')} onPress={() => void openBeautyPanel()}>
          <Picture name="assets/video_1v1/video_1v1_set_beauty_entrance_btn.png" class="size-10" />
        </CompactIconButton>
      </div>
    </div>
  );
}
