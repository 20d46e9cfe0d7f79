/*
 * Lets the person write or edit the team card of a game, which is either given with the page or
 * chosen in its upper part. The game id selects the card, the editor changes that card in place,
 * and publishing sends it and closes the page without waiting for the end.
 */
import { useSignal } from '@preact/signals';
import { useMemo } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { finishRecording } from '#features/chat/input/voiceRecorder';
import { GameGround } from '#features/people/GameGround';
import { lookupMessage } from '#l10n';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CardEditor } from './CardEditor';
import { ChooseGameCard } from './ChooseGameCard';
import { cardText, chooseGame, ownCardOf, publishCard } from './ownCard';

/** Says whom one looks for in a game. */
export default function TeamCardPage({ parameters: { collectionId = '', topicId = 0n, is_post }, page }: PageProps<'editPlaymatePost'>) {
  // A game given with the page is fixed, as the chooser appears only without one.
  const gameId = useSignal(collectionId);
  // While the id is empty this is a card without a game, so text can be entered before a game is
  // chosen.
  const card = useMemo(() => ownCardOf(gameId.value), [gameId.value]);
  // Needs a game as well as a text, and spaces alone are no text.
  const isReady = gameId.value !== '' && cardText(card).trim() !== '';

  async function publish() {
    // Publishing waits for a recording still under way; a falsy answer keeps the page open.
    if (!(await finishRecording())) return;
    void publishCard(card);
    page.close();
  }
  return (
    <div class="in-room relative isolate flex size-full flex-col bg-night text-white [--top-bar-ground:transparent]">
      <GameGround game={gameId.value} />
      <ThemedTopBar title={lookupMessage('play_wall_release_page_title')} />
      <div class="flex min-h-0 flex-1 flex-col gap-4 overflow-y-auto px-4 pb-6">
        {!collectionId && (
          <>
            <h2 class="font-semibold text-sm">{lookupMessage('play_wall_release_page_choose_card')}</h2>
            <ChooseGameCard
              chosen={gameId.value}
              onChoose={(id) => {
                // Runs only on the step from no game to a game, and before the id changes, because
                // the change makes the page take another card. Switching between two games skips
                // it.
                if (!gameId.value) chooseGame(id);
                gameId.value = id;
              }}
            />
          </>
        )}
        <CardEditor card={card} scope={page.scope} topicId={topicId} />
      </div>
      <div class="p-4 pb-[max(16px,env(safe-area-inset-bottom))]">
        <CapsuleButton
          wide
          class="bg-white! text-deep! disabled:bg-white/10! disabled:text-white/30!"
          disabled={!isReady}
          onPress={publish}
        >
          {lookupMessage(card.post.value && !is_post ? 'play_wall_release_page_repost' : 'play_wall_release_page_post')}
        </CapsuleButton>
      </div>
    </div>
  );
}
