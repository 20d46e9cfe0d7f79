/*
 * Draws a voice call from its signals: Waiting until it is taken up, Talking from then on. The
 * parts hold no state of their own. Buttons call acceptCall and hangUpCall, while the toggles and
 * the slider act on the call's media, and the signals bring the outcome back into view. The slider
 * stands at 0 while the speaker is off, without touching the stored volume. Some small parts are
 * exported for use elsewhere.
 */
import type { Signal } from '@preact/signals';
import { clockText } from '#core/clock';
import { currentUserId } from '#core/session';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { Slider } from '#ui/press/Slider';
import type { Call } from './call';
import { acceptCall, hangUpCall } from './calling';
import type { CallMedia } from './media';

/** A voice call: who waits for whom, or the two who talk, with what they can do. Paid calls glow, free ones are calm. */
export function CallPanel({ call }: { call: Call }) {
  // Governs the colours alone; Waiting looks at the kind again for its texts.
  const isPaid = call.kind === 'pay';
  // The state named 'calling' means that the two are already talking. Any other state, ringing on
  // either side included, falls to Waiting.
  return (
    <section
      aria-label={lookupMessage('home_paid_voice_call_entrance_title')}
      class={`rounded-card p-4 text-white shadow-float ${isPaid ? 'bg-linear-to-r from-[#BF8AE1] to-[#6B70FF]' : 'bg-deep'}`}
    >
      {call.state.value === 'calling' ? <Talking call={call} /> : <Waiting call={call} />}
    </section>
  );
}

/**
 * The order in each pair matters, as Waiting takes them apart by position: free first, paid
 * second.
 */
const waitingTexts: Readonly<Record<'invite' | 'isInvited', readonly [free: PlainMessageKey, paid: PlainMessageKey]>> = {
  invite: ['invite_1v1_waiting_text', 'invite_1v1_waiting_text_pay'],
  isInvited: ['being_invite_1v1_text', 'being_invite_1v1_text_pay'],
};

function Waiting({ call }: { call: Call }) {
  // In a paid call the income per minute is shown to the side that does not pay. The one who pays
  // sees the text alone.
  const { peer, kind, income, isPaying } = call;
  const isInvited = call.state.value === 'isInvited';
  // Whatever is not 'isInvited' uses the texts of the inviting side, so the table needs no entry
  // for further states.
  const [free, paid] = waitingTexts[isInvited ? 'isInvited' : 'invite'];
  // Both sides get the same button for ending: it takes back one's own invitation or turns down
  // another's. Accepting is offered to the invited side alone.
  return (
    <div class="flex items-center gap-3">
      <RingingAvatar uid={peer.uid} size={48} />
      <div class="min-w-0 flex-1">
        <bdi class="block truncate font-semibold text-base">{peer.name}</bdi>
        <p class="flex flex-wrap items-center gap-1 text-white/70 text-xs">
          {lookupMessage(kind === 'pay' ? paid : free)}
          {kind === 'pay' && !isPaying && <MinuteIncome income={income} />}
        </p>
      </div>
      <HangUpButton />
      {isInvited && (
        <CompactIconButton label={lookupMessage('im_invite_accept')} onPress={acceptCall}>
          <Picture name="assets/video_1v1/video_1v1_chatting_accept.webp" class="size-11" />
        </CompactIconButton>
      )}
    </div>
  );
}

/**
 * The fixed direction keeps the picture, the number and "/min" in this order in languages written
 * from right to left.
 */
export const MinuteIncome = ({ income }: { income: number }) => (
  <span dir="ltr" class="inline-flex items-center gap-0.5 font-semibold text-white">
    <Picture name="assets/ladder_players/ico_diamond_blue.webp" class="size-3.5" />
    {income}/min
  </span>
);

/** Somebody for whom it rings, or who waits. */
export const RingingAvatar = ({ uid, size }: { uid: bigint; size: number }) => (
  <span class="relative grid shrink-0 place-items-center" style={{ width: size, height: size }}>
    <span class="absolute inset-0 animate-ping rounded-full bg-white/30 motion-reduce:animate-none" />
    <AvatarImage uid={uid} size={size} class="relative rounded-full" />
  </span>
);

/**
 * Until media reports both as together, the middle says that it is connecting instead of showing
 * the clock. Both sides take their sound level from the same media, by uid. The muted mark is
 * passed for the other person alone, since one's own microphone shows in its toggle.
 */
function Talking({ call }: { call: Call }) {
  const { peer, media } = call;
  return (
    <>
      <div class="flex items-center justify-between">
        <Side uid={currentUserId.value} name={lookupMessage('teammate_dialog_you')} level={media.levelOf(currentUserId.value).value} />
        <p role="timer" class="text-center font-semibold text-xl tabular-nums">
          {media.isTogether.value ? clockText(call.seconds.value) : <span class="text-sm">{lookupMessage('call_connecting')}</span>}
        </p>
        <Side uid={peer.uid} name={peer.name} level={media.levelOf(peer.uid).value} isMuted={media.isOtherMuted.value} />
      </div>
      <div class="mt-3 flex items-start justify-around">
        <AudioToggle label="voice_calling_btn_text_mic" on={media.isMicrophoneOn} picture="voice" />
        <span class="flex flex-col items-center gap-1 text-xs">
          <HangUpButton />
          <span aria-hidden="true">{lookupMessage('voice_calling_btn_text_hang_up')}</span>
        </span>
        <AudioToggle label="voice_calling_btn_text_speaker" on={media.isSpeakerOn} picture="speaker" />
      </div>
      <VolumeSlider media={media} />
    </>
  );
}

/**
 * The ring starts above level 10, so faint sound leaves the picture plain. It widens with the
 * level: 20 gives 3px, 60 gives 5px. A shadow takes no room in the layout, so the names below
 * don't jump.
 */
const Side = ({ uid, name, level, isMuted }: { uid: bigint; name: string; level: number; isMuted?: boolean }) => (
  <div class="flex w-24 flex-col items-center gap-1">
    <span
      class="relative rounded-full transition-shadow duration-200"
      style={{ boxShadow: level > 10 ? `0 0 0 ${2 + level / 20}px rgb(65 255 188 / 0.6)` : undefined }}
    >
      <AvatarImage uid={uid} size={48} class="rounded-full" />
      {isMuted && <Picture name="assets/channel/ic_room_micoff.webp" class="absolute -inset-e-1 -bottom-1 size-5" />}
    </span>
    <bdi class="max-w-full truncate text-xs">{name}</bdi>
  </div>
);

/** How loudly the other person is heard */
export const VolumeSlider = ({ media }: { media: CallMedia }) => (
  <Slider
    label={lookupMessage('call_volume')}
    min={10}
    value={media.isSpeakerOn.value ? media.volume.value : 0}
    class="mx-auto mt-0! block w-full max-w-80"
    onInput={media.setVolume}
  />
);

/**
 * Passes no call along, so hangUpCall itself determines which one ends. It fits only where the
 * current call is shown.
 */
export const HangUpButton = () => (
  <CompactIconButton label={lookupMessage('voice_calling_btn_text_hang_up')} onPress={() => void hangUpCall()}>
    <Picture name="assets/video_1v1/video_1v1_chatting_reject.webp" class="size-11" />
  </CompactIconButton>
);

/**
 * Off comes first and on second, because AudioToggle picks by index 0 or 1.
 */
const pictures = {
  voice: ['assets/channel_1v1/ico_voice_off.png', 'assets/channel_1v1/ico_voice_on.png'],
  speaker: ['assets/channel_1v1/ico_speaker_off.png', 'assets/channel_1v1/ico_speaker_on.png'],
} as const satisfies Record<string, readonly [PictureName, PictureName]>;

/**
 * Reads and writes the one signal it is given, so the picture, the pressed state and the setting
 * can't drift apart.
 */
const AudioToggle = ({ label, on, picture }: { label: PlainMessageKey; on: Signal<boolean>; picture: keyof typeof pictures }) => (
  <span class="flex flex-col items-center gap-1 text-xs">
    <CompactIconButton
      label={lookupMessage(label)}
      pressed={on.value}
      onPress={() => {
        // peek takes the value at the moment of the tap, not the one from the last render.
        on.value = !on.peek();
      }}
    >
      <Picture name={pictures[picture][on.value ? 1 : 0]} class="size-11" />
    </CompactIconButton>
    <span aria-hidden="true">{lookupMessage(label)}</span>
  </span>
);
