import { AvatarImage } from '#ui/pictures/AvatarImage';

interface AvatarCountRowProps {
  people: readonly { uid: bigint; url?: string }[];
  /** How many there are in all, as it shall be read; it may stand elsewhere. */
  count?: string;
}

/** The first three faces of many, and their number. */
export function AvatarCountRow({ people, count }: AvatarCountRowProps) {
  if (!people.length) return null;
  return (
    <div class="flex items-center gap-1">
      {people.slice(0, 3).map(({ uid, url }) => (
        <AvatarImage key={String(uid)} uid={uid} url={url} size={16} />
      ))}
      {count && <span class="rounded-full bg-ink/10 px-1.5 font-semibold text-2xs">{count}</span>}
    </div>
  );
}
