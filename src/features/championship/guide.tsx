/*
 * Builds a dialog of three numbered steps, each with a localized text and one or more pictures.
 * The caller may name a game mode, which goes into the second step's text and is then picked out
 * again there for colouring. Stressed does that picking out by splitting the finished text, so
 * message and highlight have to use the same string.
 */
import { lookupMessage } from '#l10n';
import { showAppDialog } from '#ui/overlay';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';

interface Step {
  text: string;
  /** Stands out in the text */
  stress?: string;
  /**
   * Shown from top to bottom under the text. Each name is also the list key, so a step must not
   * hold the same picture twice.
   */
  pictures: readonly PictureName[];
}

/**
 * Stands in when the caller passes no mode.
 */
const USUAL_MODE = '2V2 Brawl';

/** Tells how two teams who have found each other come to play. */
export function showGuide(stress = USUAL_MODE): Promise<void> {
  // In the second step the same string fills the message's mode and serves as stress. If the two
  // differed, Stressed would not find the words to colour. The texts serve as list keys below, so
  // they have to be distinct.
  const steps: readonly Step[] = [
    {
      text: lookupMessage('champion_announcement_playing_guide_dialog_new_step_1'),
      pictures: ['assets/championship/bg_championship_guide_step_1_1.webp'],
    },
    {
      text: lookupMessage('champion_announcement_playing_guide_dialog_new_step_2', { mode: stress }),
      stress,
      pictures: [
        'assets/championship/bg_championship_guide_step_2_1_default.webp',
        'assets/championship/bg_championship_guide_step_2_2.webp',
      ],
    },
    {
      text: lookupMessage('champion_announcement_playing_guide_dialog_new_step_3'),
      pictures: ['assets/championship/bg_championship_guide_step_3_1.webp'],
    },
  ];
  return showAppDialog(
    (dialog) => (
      <div class="relative mx-4 flex max-h-[80dvh] flex-col gap-4 rounded-sheet bg-white pt-4 text-deep">
        <CompactIconButton label={lookupMessage('close')} class="absolute! inset-e-3 top-3 size-6" onPress={() => dialog.close()}>
          <Picture name="assets/channel/ic_team_tutorial_dialog_close.webp" class="size-6" />
        </CompactIconButton>
        <h2 class="px-10 text-center font-bold text-base">{lookupMessage('champion_announcement_playing_guide_dialog_title')}</h2>
        <ol class="flex min-h-0 flex-col gap-4 overflow-y-auto px-8 pb-5 font-bold text-sm">
          {steps.map((step, index) => (
            <li key={step.text} class="flex shrink-0 flex-col gap-2">
              <span class="flex gap-2">
                <span class="grid size-6 shrink-0 place-items-center rounded-full bg-deep text-white">{index + 1}</span>
                <Stressed {...step} />
              </span>
              {step.pictures.map((picture) => (
                <Picture key={picture} name={picture} class="h-auto w-full rounded-card-small" />
              ))}
            </li>
          ))}
        </ol>
      </div>
    ),
    { name: 'championship_guide', label: lookupMessage('champion_announcement_playing_guide_dialog_title') },
  );
}

/**
 * Colours the stressed words inside a translated sentence, wherever the language puts them.
 */
function Stressed({ text, stress }: Step) {
  // With the stress "2V2 Brawl", "Pick 2V2 Brawl now" splits into "Pick " and " now", and the
  // coloured span goes between them. This counts on the stress occurring once in the text. Without
  // a stress the whole text is the first piece and the second is undefined, which renders nothing.
  const [before, after] = stress ? text.split(stress) : [text];
  return (
    <span>
      {before}
      {stress && <span class="text-accent">{stress}</span>}
      {after}
    </span>
  );
}
