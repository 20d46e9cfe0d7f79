import type { Acquaintance } from './acquaintance';

/** Words to begin with: what the two have in common, and what others like about the person. */
export function Introduction({ inCommon, praise }: Acquaintance) {
  if (!inCommon.length && !praise.length) return null;
  return (
    <ul class="flex flex-wrap justify-center gap-1.5 text-xs">
      {inCommon.map((reason) => (
        <li key={reason} dir="auto" class="rounded-full bg-accent/20 px-2.5 py-1 text-accent-bright">
          {reason}
        </li>
      ))}
      {praise.map(({ text, count }) => (
        <li key={text} class="flex gap-1 rounded-full bg-white/10 px-2.5 py-1">
          👍 {text}
          {count > 1 && <span class="text-white/80">{count}</span>}
        </li>
      ))}
    </ul>
  );
}
