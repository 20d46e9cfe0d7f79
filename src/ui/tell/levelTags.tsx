import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';

/** Labels beside a name grow with its letters: so many pixels while text has its usual size. */
export const withText = (pixels: number): string => `${pixels / 16}rem`;

interface UserLevelTagProps {
  level: number;
  /** The address of the level's own ground */
  picture?: string;
  height?: number;
}

/** A person's level, on the ground that belongs to it. Nothing at level 0. */
export function UserLevelTag({ level, picture = '', height = 16 }: UserLevelTagProps) {
  if (!level) return null;
  return (
    <span
      class="relative inline-grid shrink-0 place-items-center overflow-hidden rounded-full bg-linear-to-r from-[#1F74C4] to-link px-1.5 font-bold text-2xs text-white leading-none"
      style={{ height: withText(height), minWidth: withText(height * 2.2) }}
    >
      {picture ? <NetworkImageView address={picture} fit="fill" class="absolute! inset-0" /> : null}
      <span class="relative">Lv{level}</span>
    </span>
  );
}

interface Band {
  above: number;
  picture: PictureName;
  colours: string;
}

/** Dark enough for small white numbers */
const bands: readonly Band[] = [
  { above: 80, picture: 'assets/my/charm_5.webp', colours: '#DD2470, #7349F9' },
  { above: 60, picture: 'assets/my/charm_4.webp', colours: '#A33BD9, #C21BD9' },
  { above: 40, picture: 'assets/my/charm_3.webp', colours: '#9A45D6, #7F3BE0' },
  { above: 20, picture: 'assets/my/charm_2.webp', colours: '#1F74C4, #2A66E5' },
  { above: Number.NEGATIVE_INFINITY, picture: 'assets/my/charm_1.webp', colours: '#56709A, #4A6390' },
];

/** How many gifts a person was given, as a level. */
export function CharmLevelTag({ level, height = 16 }: { level: number; height?: number }) {
  const { picture, colours } = bands.find(({ above }) => level > above)!;
  return (
    <span
      class="inline-flex shrink-0 items-center gap-0.5 rounded-full border border-white/30 pe-1.5 ps-0.75 font-bold text-2xs text-white leading-none"
      style={{ height: withText(height), backgroundImage: `linear-gradient(to right, ${colours})` }}
    >
      <Picture name={picture} style={{ width: withText(height), height: withText(height) }} />
      {level}
    </span>
  );
}
