import { openPage } from '#core/pages';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { showSheet } from '#ui/overlay';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';

interface GuideLineProps {
  picture: PictureName;
  text: PlainMessageKey;
  onTap: () => unknown;
}

const GuideLine = ({ picture, text, onTap }: GuideLineProps) => (
  <button
    type="button"
    class="pressable flex max-w-[calc(100%-60px)] items-center gap-2 rounded-lg bg-accent-bright/30 p-2 text-start font-bold text-white text-xs"
    onClick={() => void onTap()}
  >
    <Picture name={picture} class="size-6 shrink-0" />
    {lookupMessage(text)}
  </button>
);

/** Says that there is help for those who have never found a team this way. */
export const TutorialCard = () => (
  <GuideLine picture="assets/channel/ic_question_circle.webp" text="team_bot_team_tutorial" onTap={openTutorial} />
);

/** Leads players to prove how strong they are, so that their power shines on their seat. */
export const StrengthCard = () => (
  <GuideLine
    picture="assets/my/ic_ai_rewards.webp"
    text="channel_message_ai"
    onTap={() => openPage('gameORCGuide', { source: 'channel_message' })}
  />
);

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
const openTutorial = (): Promise<void> =>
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
