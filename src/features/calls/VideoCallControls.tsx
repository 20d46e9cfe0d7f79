/*
 * Draws the lower part of a video call: a notice when the connection is narrow, money and time
 * once the two talk, and the buttons for sound, camera and hanging up. It keeps no state of its
 * own. The buttons flip signals that belong to the call's media, and the component draws itself
 * from those same signals, so the choices outlast it when the page hides and later shows it again.
 */
import type { Signal } from '@preact/signals';
import { clockText } from '#core/clock';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { HangUpButton, VolumeSlider } from './CallPanel';
import type { Call } from './call';
import { CallMoney } from './money';

/** What somebody can do while they are seen: at the lower edge, with how long the call lasts and what it costs. */
export function VideoCallControls({ call }: { call: Call }) {
  const { media } = call;
  // While it still rings, the cost, the clock and the volume slider are left out, but microphone,
  // speaker and camera can already be set.
  const isTalking = call.state.value === 'calling';
  // The empty span in the last row fills the first of three equal columns. Without it the hang-up
  // button would slide from the middle to the start.
  return (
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
  );
}

/**
 * The order in each pair matters: off is at index 0 and on at index 1, as Toggle picks them.
 */
const pictures = {
  mic: ['assets/video_1v1/video_1v1_chatting_mic_off.webp', 'assets/video_1v1/video_1v1_chatting_mic_on.webp'],
  voice: ['assets/video_1v1/video_1v1_chatting_voice_off.webp', 'assets/video_1v1/video_1v1_chatting_voice_on.webp'],
  camera: ['assets/video_1v1/video_1v1_chatting_camera_off.webp', 'assets/video_1v1/video_1v1_chatting_camera_on.webp'],
} as const satisfies Record<string, readonly [PictureName, PictureName]>;

/**
 * Works on the signal it is given, not on a copy, so a press changes the call's media directly and
 * picture and pressed state follow.
 */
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
