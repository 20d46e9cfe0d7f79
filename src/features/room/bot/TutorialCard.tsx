import { openPage } from '#core/pages';
import { lookupMessage, type PlainMessageKey } from '#l10n';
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
  <GuideLine
    picture="assets/channel/ic_question_circle.webp"
    text="team_bot_team_tutorial"
    onTap={async () => (await import('./tutorial')).openTutorial()}
  />
);

/** Leads players to prove how strong they are, so that their power shines on their seat. */
export const StrengthCard = () => (
  <GuideLine
    picture="assets/my/ic_ai_rewards.webp"
    text="channel_message_ai"
    onTap={() => openPage('gameORCGuide', { source: 'channel_message' })}
  />
);
