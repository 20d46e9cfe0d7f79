/*
 * Shows the games as a row of buttons and, below it, editors for the tags of the chosen game and
 * for the play time. One object from `createGameTagStep` holds the state: `GameRow` sets `gameId`,
 * the page draws from `game` and `playTime`, and edits go back through `changeGame` or the
 * `playTime` signal. Submitting checks the game, saves and moves on with `leadToPlayers`, which
 * the ways to skip use too.
 */
import { useSignal } from '@preact/signals';
import { useEffect, useState } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { ServiceError } from '#core/rpc';
import { pictureOfGame } from '#features/people/gamePictures';
import { lookupMessage, requestErrorText } from '#l10n';
import { LoadingView, NetworkErrorView } from '#ui/lists/StatePlaceholder';
import { runWithLoading, showToast } from '#ui/overlay';
import { ThemedTopBar, TopBarAction } from '#ui/pages/ThemedTopBar';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { TagCollectionEditor } from '../tags/TagCollectionEditor';
import { registrationProblem, sectionValidityMessage } from '../tags/validity';
import { createGameTagStep } from './gameTagStep';
import { leadToPlayers } from './leadToPlayers';

/** Asks a new person what they play, so that teammates can be found. */
export default function GameTagPage({ parameters, scope }: PageProps<'login/registerGameTag'>) {
  // Created once by the initialiser, so that choices and edits outlast the renders.
  const [step] = useState(() => createGameTagStep(parameters.other_games));
  const { games, game, playTime, maySkip } = step;
  const failure = useSignal<unknown>(undefined);

  // Clearing the failure first takes the error view away during a retry. Errors end in `failure`
  // instead of rejecting, which is why the effect may drop the promise.
  async function load() {
    failure.value = undefined;
    await step.load().catch((error) => {
      failure.value = error;
    });
  }
  useEffect(() => void load(), []);

  async function submit() {
    const problem = registrationProblem(game.value);
    // No game is no mistake here: it counts as skipping, and nothing is saved.
    if (problem === 'noGame') return leadToPlayers(scope);
    // Any other problem keeps the person on the page with a toast, about the missing lane or about
    // the section that is not valid yet.
    if (problem)
      return showToast(problem === 'noLane' ? lookupMessage('home_tab_game_choose_toast') : sectionValidityMessage(problem.section));
    try {
      await runWithLoading(step.save);
      // Reached only when saving succeeded. It is not awaited, so the `catch` below deals with the
      // saving alone.
      void leadToPlayers(scope, game.value?.id);
    } catch (error) {
      // After a service error the page stays with its edits, so the same button tries again.
      if (!(error instanceof ServiceError)) throw error;
      showToast(requestErrorText(error));
    }
  }

  // Without a game the button is ready, for it then reads as skip. With an incomplete game it only
  // looks faint and can still be pressed, so that `submit` can tell what is missing.
  const isReady = !game.value || !registrationProblem(game.value);
  // The bar offers to skip when a game is chosen and `maySkip` allows it, or when loading failed,
  // so that a broken connection holds nobody here. With no game chosen, the large button skips.
  // The `key` on the first editor gives each game a fresh one, so no inner state passes from one
  // game to the next.
  return (
    <div class="flex size-full flex-col">
      <ThemedTopBar
        title={lookupMessage('login_tag_matching')}
        leading={null}
        actions={
          ((game.value && maySkip.value) || failure.value !== undefined) && (
            <TopBarAction onPress={() => void leadToPlayers(scope)}>{lookupMessage('login_skip')}</TopBarAction>
          )
        }
      />
      <div class="min-h-0 flex-1 overflow-y-auto">
        <p class="px-8 text-center text-ink-quiet text-sm">{lookupMessage('home_tab_game_desc')}</p>
        <h2 class="px-4 pt-3 pb-2.5 font-bold text-sm">{lookupMessage('home_tab_game')}</h2>
        {failure.value !== undefined && <NetworkErrorView error={failure.value} onRetry={load} class="pt-8" />}
        {!failure.value && !games.value.length && <LoadingView class="grid h-48 place-items-center" />}
        <GameRow step={step} />
        <div class="px-4 py-2">
          {game.value && !game.value.sections.length && (
            <p class="grid min-h-9 place-items-center rounded-chip bg-fill font-semibold text-sm">
              {lookupMessage('login_reg_tag_nothing_display')}
            </p>
          )}
          {game.value && <TagCollectionEditor key={game.value.id} collection={game.value} onChange={step.changeGame} />}
          {game.value && playTime.value && (
            <div class="pt-3">
              <TagCollectionEditor
                collection={playTime.value}
                onChange={(changed) => {
                  playTime.value = changed;
                }}
              />
            </div>
          )}
        </div>
      </div>
      <div class="px-7.5 pt-2 pb-[calc(env(safe-area-inset-bottom)+24px)]">
        <CapsuleButton look={isReady ? 'dark' : 'quiet'} wide class={isReady ? '' : 'text-ink-faint'} onPress={submit}>
          {lookupMessage(game.value ? 'login_start' : 'login_skip')}
        </CapsuleButton>
      </div>
    </div>
  );
}

/**
 * The type is taken from `createGameTagStep`, so a change there shows up here when compiling.
 */
function GameRow({ step: { games, gameId } }: { step: ReturnType<typeof createGameTagStep> }) {
  return (
    <div class="scrollbar-none flex gap-2.25 overflow-x-auto px-4 pb-1">
      {games.value.map(({ id, localizedName }) => {
        // A game may have no picture; its button then shows the name alone.
        const picture = pictureOfGame(id);
        const isChosen = id === gameId.value;
        return (
          <button
            key={id}
            type="button"
            aria-pressed={isChosen}
            class={`pressable flex h-12 w-[calc(50%-19px)] shrink-0 items-center gap-1.5 rounded-card px-2 text-start font-bold text-xs transition-colors ${isChosen ? 'bg-accent text-on-accent' : 'bg-fill'}`}
            onClick={() => {
              gameId.value = id;
            }}
          >
            {picture && <Picture name={picture} class="size-8 shrink-0 rounded-chip" />}
            <span class="line-clamp-2">{localizedName}</span>
          </button>
        );
      })}
    </div>
  );
}
