/*
 * Draws one kind of medals as a strip of its levels that scrolls sideways and starts at the
 * current one. currentLevel picks the position that is both centred and drawn at full size, and a
 * tap on a medal passes its own position to showMedalLevels.
 */
import { useLayoutEffect, useRef } from 'preact/hooks';
import type { AchievementMedalTypeItem } from '#proto/profile/medals_pb';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { currentLevel, isObtained } from './medals';
import { showMedalLevels } from './showMedal';

/** All levels of one kind of medals, with the latest in the middle. */
export function KindCard({ kind }: { kind: AchievementMedalTypeItem }) {
  const strip = useRef<HTMLOListElement>(null);
  const current = currentLevel(kind);
  // Runs before the first paint, so the strip isn't seen jumping from its start, and only once, so
  // a later draw doesn't undo the person's own scrolling. An index without a child, as in an empty
  // list, does nothing.
  useLayoutEffect(() => strip.current?.children[current]?.scrollIntoView({ behavior: 'instant', inline: 'center', block: 'nearest' }), []);
  // Size and colour tell different things: only the current level has full size, while any medal
  // not obtained is grey.
  return (
    <section class="relative h-46.5 overflow-hidden rounded-card border border-gold-pale/30 bg-gradient-deep">
      <Picture name="assets/home/personal_medal_achievement_star_bg_top.png" class="absolute inset-x-0 top-0 w-full opacity-60" />
      <h2 class="relative flex items-center justify-center gap-1.5 pt-3 font-medium text-gold-pale text-xs">
        <Picture name="assets/my/medal_detail_top_star.png" class="size-4" />
        {kind.typeName}
        <Picture name="assets/my/medal_detail_top_star.png" class="size-4" />
      </h2>
      <ol ref={strip} class="scrollbar-none relative flex h-35 items-center gap-3 overflow-x-auto px-6">
        {kind.list.map((medal, index) => (
          <li key={index} class="shrink-0">
            <button
              type="button"
              class={`pressable relative flex flex-col items-center ${index === current ? '' : 'scale-75'} ${isObtained(medal) ? '' : 'grayscale'}`}
              onClick={() => void showMedalLevels(kind, index)}
            >
              <NetworkImageView address={medal.medalConfig?.iconUrl ?? ''} shown={{ width: 100 }} fit="contain" class="size-22" />
              <span class="max-w-24 truncate font-bold text-gold-pale text-2xs">{medal.medalConfig?.name}</span>
            </button>
          </li>
        ))}
      </ol>
    </section>
  );
}
