/*
 * Shows a sheet with numbered steps, a text and its pictures for each, in the order of the list
 * below. TutorialCard imports this module only when it is tapped, so the sheet's code isn't loaded
 * with the chat.
 */
import { lookupMessage } from '#l10n';
import { showSheet } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';

/**
 * The order gives the numbers people see, counted from 1. The pictures are a list because one step
 * has two. The const assertion keeps texts and paths as literal types, which lookupMessage and
 * Picture can check against the names they know; the texts also serve as keys, so they must
 * differ.
 */
const steps = [
  { text: 'team_tutorial_mlbb_step_0', pictures: ['assets/channel/ic_team_tutorial_mlbb_step_0.webp'] },
  { text: 'team_tutorial_mlbb_step_1', pictures: ['assets/channel/ic_team_tutorial_mlbb_step_1.webp'] },
  { text: 'team_tutorial_mlbb_step_2', pictures: ['assets/channel/ic_team_tutorial_mlbb_step_2.webp'] },
  {
    text: 'team_tutorial_mlbb_step_3',
    pictures: ['assets/channel/ic_team_tutorial_mlbb_step_3_1.webp', 'assets/channel/ic_team_tutorial_mlbb_step_3_2.webp'],
  },
  { text: 'team_tutorial_mlbb_step_4', pictures: ['assets/channel/ic_team_tutorial_mlbb_step_4.webp'] },
] as const;

/** How people who don't know each other come to play together. */
export const openTutorial = (): Promise<void> =>
  showSheet(
    () => (
      <ol class="flex flex-col gap-6 overflow-y-auto px-4 pb-6">
        {steps.map(({ text, pictures }, index) => (
          <li key={text} class="flex flex-col gap-3">
            <p class="flex gap-2 text-sm">
              <span class="grid size-5 shrink-0 place-items-center rounded-full bg-accent font-semibold text-on-accent text-xs">
                {index + 1}
              </span>
              {lookupMessage(text)}
            </p>
            {pictures.map((picture) => (
              <Picture key={picture} name={picture} class="h-auto w-full rounded-card-small" />
            ))}
          </li>
        ))}
      </ol>
    ),
    { name: 'team_tutorial', title: lookupMessage('team_tutorial_mlbb_title'), inRoom: true },
  );
