/*
 * Follows the playback position frame by frame while lyrics are loaded, and keeps the current
 * line, the next line and the countdown in signals. Those signals cause a render only when their
 * value changes. The finer progress within a line goes past Preact, straight into a CSS variable
 * on each word's span.
 */
import { useSignal } from '@preact/signals';
import { useEffect, useRef } from 'preact/hooks';
import { type LyricLine, lineAt, sungOf } from '../songs/lyrics';
import type { Karaoke } from './karaoke';

const DOTS = 5;

/** The words of the song as they are sung. The singer also sees the next line, and when to begin. */
export function LyricStrip({ karaoke }: { karaoke: Karaoke }) {
  const lyrics = karaoke.lyrics.value;
  const isMine = karaoke.isMine.value;
  // The line being sung and the one after it, always replaced as a pair.
  const lines = useSignal<{ now?: LyricLine | undefined; next?: LyricLine | undefined }>({});
  /** Seconds until the first word, while they are few. */
  const secondsLeft = useSignal(0);
  const words = useRef<HTMLParagraphElement>(null);

  useEffect(() => {
    // Words of the previous song must not stay while the new one has no line yet.
    lines.value = {};
    if (!lyrics) return;
    let frame = 0;
    const draw = () => {
      // Asked for before anything can return, so the loop goes on while there is no position;
      // `frame` holds the latest request for the cleanup to cancel.
      frame = requestAnimationFrame(draw);
      const position = karaoke.place()?.position;
      if (position === undefined) return;
      const found = lineAt(lyrics, position);
      // Compares the line object itself, so that a new result each frame doesn't render the strip
      // again.
      if (found.now !== lines.peek().now) lines.value = found;
      // Positions are in milliseconds. A first word at 12000 and a position of 9200 leave 2.8,
      // rounded up to 3, so 2 of the 5 dots are coloured. Earlier than five seconds before, the
      // cap keeps all dots white.
      const left = Math.ceil(((lyrics.lines[0]?.start ?? 0) - position) / 1000);
      secondsLeft.value = Math.max(0, Math.min(DOTS, left));
      for (const [index, part] of found.now?.parts.entries() ?? []) {
        // The spans stand in the order of the parts. Just after a line change they may still be
        // the old ones, or too few, until Preact has rendered; the next frame sets them again.
        const word = words.current?.children[index] as HTMLElement | undefined;
        word?.style.setProperty('--sung', `${Math.round(sungOf(part, position) * 100)}%`);
      }
    };
    draw();
    return () => cancelAnimationFrame(frame);
  }, [lyrics]);

  const { now, next } = lines.value;
  /** The singer waits for the first word. */
  const isWaiting = isMine && secondsLeft.value > 0;
  return (
    <div class="flex min-h-13 flex-col items-center justify-center gap-1 px-4 text-center">
      {isWaiting && (
        <div aria-hidden="true" class="flex gap-1.5">
          {Array.from({ length: DOTS }, (_, dot) => (
            <span key={dot} class={`size-2 rounded-full ${dot < DOTS - secondsLeft.value ? 'bg-[#71FCFF]' : 'bg-white'}`} />
          ))}
        </div>
      )}
      {now && (
        <p
          ref={words}
          dir="auto"
          data-lyrics
          class={`font-semibold leading-snug ${isWaiting ? 'text-xs opacity-50' : isMine ? 'text-lg' : 'text-base'}`}
        >
          {now.parts.map(({ start, text }) => (
            <span key={start} class="lyric-part">
              {text}
            </span>
          ))}
        </p>
      )}
      {isMine && !isWaiting && next && (
        <p dir="auto" class="font-semibold text-white/80 text-xs">
          {next.parts.map(({ text }) => text)}
        </p>
      )}
    </div>
  );
}
