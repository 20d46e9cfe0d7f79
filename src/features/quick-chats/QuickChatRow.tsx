/*
 * Draws one quick chat as a row, with an action in front, a preview to tap and an optional part at
 * the end. The preview depends on the kind: a sound plays on the player that an ancestor supplies
 * through context, a picture opens in the viewer. Either tap first clears the item's unread mark,
 * on which the badge depends.
 */
import { type ComponentChildren, createContext } from 'preact';
import { useContext } from 'preact/hooks';
import { lookupMessage } from '#l10n';
import type { Voice } from '#proto/channelmusic/voice_ball_pb';
import { openPictureViewer } from '#ui/media/openPictureViewer';
import { showRequestError } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { clearUnread, hasUnread, imageOf, keyOf, type QuickChat, soundOf } from './catalogue';
import type { ClipPlayer } from './playing';

/** Tries a sound out on this device alone. */
export const Trial = createContext<ClipPlayer | undefined>(undefined);

/**
 * Serves both a single row and a whole category card; the class passed in only adds to the look,
 * for instance a position.
 */
export const NewBadge = ({ class: place = '' }: { class?: string }) => (
  <span class={`rounded-full bg-danger px-1.5 py-0.5 font-semibold text-2xs text-white leading-none ${place}`}>
    {lookupMessage('quick_chat_unread_text')}
  </span>
);

interface QuickChatRowProps {
  item: QuickChat;
  action: ComponentChildren;
  /**
   * Its presence also turns off touches on the preview. False counts as absent, so a caller can
   * pass `isSorting.value && grip`.
   */
  trailing?: ComponentChildren;
}

/** One quick chat to be tried out, with what can be done with it */
export const QuickChatRow = ({ item, action, trailing }: QuickChatRowProps) => (
  <div class="flex min-h-15 items-center gap-3 bg-surface px-3 py-2">
    {action}
    {/* Nothing plays or opens by a touch that was meant to drag. */}
    <div class={`contents ${trailing ? 'pointer-events-none' : ''}`}>
      <Preview item={item} />
    </div>
    {trailing}
  </div>
);

/**
 * Each kind is a component of its own, so the context is read for sounds only and a picture row
 * works without a player above it.
 */
function Preview({ item }: { item: QuickChat }) {
  const voice = soundOf(item);
  return voice ? <SoundPreview item={item} voice={voice} /> : <PicturePreview item={item} />;
}

const Badge = ({ item }: { item: QuickChat }) => (hasUnread([item]) ? <NewBadge /> : null);

function PicturePreview({ item }: { item: QuickChat }) {
  const address = imageOf(item);
  return (
    <button
      type="button"
      aria-label={lookupMessage('my_photo')}
      class="pressable flex min-w-0 flex-1 items-center gap-2"
      onClick={({ currentTarget }) => {
        clearUnread([item]);
        void openPictureViewer([address], { from: currentTarget });
      }}
    >
      <NetworkImageView address={address} fit="contain" class="size-16" />
      <Badge item={item} />
      <Picture name="assets/channel/ic_filled_eye.webp" class="ms-auto size-5 text-ink-quiet" />
    </button>
  );
}

function SoundPreview({ item, voice }: { item: QuickChat; voice: Voice }) {
  // The context has no default player: a row with a sound has to stand below a Trial.Provider, or
  // reading `playing` throws.
  const player = useContext(Trial)!;
  const { voiceName, voiceSubtitle, voiceUrl } = voice;
  const key = keyOf(item);
  // Rows below one provider share its player, so the key tells which of them is sounding; the
  // others stay unpressed.
  const isPlaying = player.playing.value === key;
  async function toggle() {
    clearUnread([item]);
    // A tap on the sounding row stops it. On any other row it starts that row's sound, and a
    // failed start is shown to the person instead of ending as an unhandled rejection.
    if (isPlaying) player.stop();
    else await player.play({ id: key, address: voiceUrl }).catch(showRequestError);
  }
  return (
    <button type="button" aria-pressed={isPlaying} class="pressable flex min-w-0 flex-1 items-center gap-2 text-start" onClick={toggle}>
      <span class="min-w-0 flex-1">
        <span class="flex items-center gap-2">
          <span dir="auto" class="truncate font-semibold text-sm">
            {voiceName}
          </span>
          <Badge item={item} />
        </span>
        {voiceSubtitle !== voiceName && <span class="line-clamp-2 text-ink-quiet text-xs">{voiceSubtitle}</span>}
      </span>
      <span class={`grid h-7 w-12 place-items-center rounded-full bg-accent text-on-accent ${isPlaying ? 'opacity-60' : ''}`}>
        <Picture name={isPlaying ? 'assets/lottie/soundeffect/sound_wave/data.json' : 'assets/channel/play_on.webp'} class="size-4" />
      </span>
    </button>
  );
}
