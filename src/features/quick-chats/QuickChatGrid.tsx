import { useEffect } from 'preact/hooks';
import { lookupMessage } from '#l10n';
import { showRequestError } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { imageOf, keyOf, loadQuickChats, type QuickChat, soundOf } from './catalogue';
import { equipped, equipUsual } from './equipped';
import type { RoomQuickChats } from './quickChats';

interface GridProps {
  quickChats: RoomQuickChats;
  fromBall?: boolean;
}

/** What the person has at hand, each sent into the room with one tap. */
export function QuickChatGrid({ quickChats, fromBall }: GridProps) {
  useEffect(() => void loadQuickChats().then((loaded) => loaded && equipUsual(loaded.default)), []);
  if (!equipped.value.length) return <p class="text-ink-quiet text-xs">{lookupMessage('quick_chat_no_equipped_tips')}</p>;
  return (
    <div class="grid grid-cols-3 gap-2">
      {equipped.value.map((item) => (
        <QuickChatButton key={keyOf(item)} item={item} quickChats={quickChats} fromBall={fromBall} />
      ))}
    </div>
  );
}

function QuickChatButton({ item, quickChats, fromBall }: GridProps & { item: QuickChat }) {
  const isPlaying = quickChats.playing.value === keyOf(item);
  const voice = soundOf(item);
  return (
    <button
      type="button"
      aria-pressed={isPlaying}
      aria-label={voice ? undefined : lookupMessage('my_photo')}
      class={`pressable flex h-12 min-w-0 items-center justify-center gap-1 rounded-card-small px-2 font-semibold text-xs ${isPlaying ? 'bg-accent/20 text-accent' : 'bg-white/5'}`}
      onClick={() => quickChats.send(item, { fromBall }).catch(showRequestError)}
    >
      {isPlaying && <Picture name="assets/lottie/soundeffect/sound_wave/data.json" class="size-4 shrink-0" />}
      {voice ? (
        <span dir="auto" class="line-clamp-2">
          {voice.voiceName}
        </span>
      ) : (
        <NetworkImageView address={imageOf(item)} fit="contain" class="size-9" />
      )}
    </button>
  );
}
