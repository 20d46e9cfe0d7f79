import type { ComponentChildren } from 'preact';
import { showRequestError } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';

interface SoundButtonProps {
  isPlaying: boolean;
  /** What a screen reader says, where the content has no text of its own. */
  label?: string | undefined;
  onPress: () => Promise<void>;
  children: ComponentChildren;
}

/** Lets the whole room hear or see something. Another tap stops it, however soon it comes. */
export const SoundButton = ({ isPlaying, label, onPress, children }: SoundButtonProps) => (
  <button
    type="button"
    aria-pressed={isPlaying}
    aria-label={label}
    class={`pressable flex min-h-12 min-w-0 items-center justify-center gap-1 rounded-card-small px-2 font-semibold text-xs ${isPlaying ? 'bg-accent/20 text-accent' : 'bg-white/5'}`}
    onClick={() => void onPress().catch(showRequestError)}
  >
    {isPlaying && <Picture name="assets/lottie/soundeffect/sound_wave/data.json" class="size-4 shrink-0" />}
    {children}
  </button>
);
