/*
 * Shows controls that hold a choice or a measure, tied together by a few signals so that one
 * change can be watched in several of them. Signals made in the component start over when it is
 * mounted again, while the tab controllers belong to the module and outlive it. Most writes happen
 * at once through set; the night mode row waits first, and the row that fails writes nothing.
 */
import { useSignal } from '@preact/signals';
import { SectionList, SettingRow, SwitchRow } from '#ui/lists/rows';
import { BadgeTabBar } from '#ui/pages/BadgeTabBar';
import { createTabController } from '#ui/pages/tabs';
import { Picture } from '#ui/pictures/Picture';
import { Chip, GameTagChip } from '#ui/press/chips';
import { ImageCheckToggle } from '#ui/press/ImageCheckToggle';
import { Slider } from '#ui/press/Slider';
import { AvatarCountRow } from '#ui/tell/AvatarCountRow';
import { CountBadge, RedDot } from '#ui/tell/badges';
import { ProgressBar } from '#ui/tell/ProgressBar';
import { ProgressRing } from '#ui/tell/ProgressRing';
import { fail, Specimen, set, wait } from './Specimen';

/**
 * Each tab bar gets a controller of its own, so that choosing in one leaves the other two alone.
 */
const few = createTabController();
/**
 * Counted from 0, so 1 starts the large bar at its second tab, Party.
 */
const main = createTabController(1);
/**
 * Starts at the fifth of nine tabs, Gift shelf 5, which leaves tabs on both sides of the selected
 * one.
 */
const many = createTabController(4);

export function Choices() {
  // Shared by the night mode row and the Online chip, so switching either moves both. The chip's
  // handler holds !on.value as it was when drawn and relies on the redraw after each change to
  // offer the opposite next time.
  const on = useSignal(true);
  const agreed = useSignal(false);
  // Index into All, Music and Games. One number for the three chips means that selecting one
  // deselects the others.
  const chosen = useSignal(0);
  // Feeds two sliders and two progress bars. At 40 the film stands at 40 of 120, a third of its
  // length with 90 loaded, and the bars get 40 / 100 = 0.4. A film dragged to 120 hands them 1.2,
  // so part may go above 1; the bar marked as done is given 7.
  const level = useSignal(40);
  return (
    <>
      <Specimen name="SettingRow, SwitchRow in a SectionList" class="-mx-4">
        <SectionList>
          <SettingRow title="Language" value="English" onTap={() => {}} />
          <SettingRow title="Messages from people that you don't follow yet, with a long title" dot onTap={() => {}} />
          <SettingRow title="Version" value="1.0" />
          <SettingRow title="Not now" onTap={() => {}} disabled />
          <SwitchRow
            title="Night mode"
            caption="Nobody hears you come in."
            checked={on.value}
            onChange={async (next) => {
              // The signal changes only after these 800 ms, so checked keeps its old value while
              // the returned promise is pending.
              await wait(800);
              on.value = next;
            }}
          />
          <SwitchRow title="Fails when switched" checked={false} onChange={fail} />
        </SectionList>
      </Specimen>
      <Specimen name="Chip, dark and accent">
        {['All', 'Music', 'Games'].map((name, i) => (
          <Chip key={name} selected={chosen.value === i} onPress={set(chosen, i)}>
            {name}
          </Chip>
        ))}
        <Chip
          look="accent"
          selected={on.value}
          onPress={set(on, !on.value)}
          icon={<Picture name="assets/common/female.webp" class="size-4" />}
        >
          Online
        </Chip>
        <Chip selected={false} disabled onPress={() => {}}>
          Disabled
        </Chip>
      </Specimen>
      <Specimen name="ProgressRing">
        <ProgressRing part={0.1} />
        <ProgressRing part={0.45} class="size-[2.75em] text-2xs">
          45%
        </ProgressRing>
        <ProgressRing part={0.8} class="size-12 text-accent" />
      </Specimen>
      <Specimen name="GameTagChip, RedDot, CountBadge, AvatarCountRow">
        <GameTagChip icon={<Picture name="assets/common/female.webp" class="size-3" />}>Legend</GameTagChip>
        <GameTagChip highlighted icon={<Picture name="assets/common/female.webp" class="size-3" />}>
          Verified
        </GameTagChip>
        <RedDot />
        <RedDot size={10} />
        <CountBadge count={3} />
        <CountBadge count={99} />
        <CountBadge count={100} />
        <AvatarCountRow people={[{ uid: 1n }, { uid: 2n }, { uid: 3n }, { uid: 4n }]} count="1.2K" />
      </Specimen>
      <Specimen name="Slider: a volume, a film that is partly loaded, disabled" class="grid gap-4">
        <Slider label="Volume" value={level.value} onInput={(next) => set(level, next)()} />
        <Slider label="Film" valueText="0:30 / 2:00" max={120} value={level.value} loaded={90} onInput={(next) => set(level, next)()} />
        <Slider label="Not now" value={30} disabled onInput={() => {}} />
      </Specimen>
      <Specimen name="ProgressBar: plain, with a mark, done" class="grid gap-4">
        <ProgressBar label="Upload" part={level.value / 100} />
        <ProgressBar label="Treasure" part={level.value / 100} class="mt-4 h-2.5 bg-ink/15" fill="bg-linear-to-r from-gold to-pink">
          <b class="text-2xs">{level.value}</b>
        </ProgressBar>
        <ProgressBar label="Done" part={7} colour="#9770FF" />
      </Specimen>
      <Specimen name="ImageCheckToggle">
        <ImageCheckToggle value={agreed.value} onChange={set(agreed, !agreed.value)}>
          Share the result with everyone
        </ImageCheckToggle>
      </Specimen>
      <Specimen name="BadgeTabBar: spread, large, scrolling" class="grid gap-2">
        <BadgeTabBar spread controller={few} tabs={[{ label: 'Friends' }, { label: 'Following', dot: true }, { label: 'Fans' }]} />
        <BadgeTabBar large controller={main} tabs={[{ label: 'Rooms' }, { label: 'Party', dot: true }, { label: 'Games' }]} />
        <BadgeTabBar controller={many} tabs={Array.from({ length: 9 }, (_, i) => ({ label: `Gift shelf ${i + 1}` }))} />
      </Specimen>
    </>
  );
}
