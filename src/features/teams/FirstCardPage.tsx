/*
 * Puts the card editor for a single game on a page that can be skipped. The editor writes into the
 * same card object that is published later, so nothing has to be collected from it first.
 * Publishing closes the page with true as soon as the sending has begun, and skipping closes it
 * with false.
 */
import { useEffect, useMemo } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { finishRecording } from '#features/chat/input/voiceRecorder';
import { offerNearbyOn } from '#features/home/nearby/city';
import { GameGround } from '#features/people/GameGround';
import { RANKED_GAME } from '#features/people/rankedGame';
import { lookupMessage } from '#l10n';
import { ThemedTopBar, TopBarAction } from '#ui/pages/ThemedTopBar';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CardEditor } from './CardEditor';
import { cardText, ownCardOf, publishCard } from './ownCard';

/** Asks a new person whom they look for in their game. Closes with whether they said it. */
export default function FirstCardPage({ parameters: { collectionId }, page }: PageProps<'registerPlaymateInformation'>) {
  // An empty id falls back to the ranked game just like a missing one, hence `||`. The memo keeps
  // one card across renders.
  const card = useMemo(() => ownCardOf(collectionId || RANKED_GAME), [collectionId]);

  // What offerNearbyOn returns becomes the effect's cleanup, so it has to be a function or
  // nothing.
  useEffect(() => offerNearbyOn('register_teammate', page), []);

  async function publish() {
    // A recording still under way has to end before the card is published. If that gives a falsy
    // answer, the page stays open with all that was entered.
    if (!(await finishRecording())) return;
    // Not awaited, so the page doesn't stay open for a long upload.
    void publishCard(card);
    page.close(true);
  }
  return (
    <div class="in-room relative isolate flex size-full flex-col bg-night text-white [--top-bar-ground:transparent]">
      <GameGround game={card.gameId} />
      <ThemedTopBar
        actions={<TopBarAction onPress={() => page.close(false)}>{lookupMessage('playmate_register_info_skip')}</TopBarAction>}
      />
      <div class="flex min-h-0 flex-1 flex-col gap-4 overflow-y-auto px-4 pb-6">
        <h2 class="text-balance px-2 text-center font-bold text-2xl">{lookupMessage('playmate_register_info_match_desc')}</h2>
        <CardEditor card={card} scope={page.scope} />
      </div>
      <div class="p-4 pb-[max(16px,env(safe-area-inset-bottom))]">
        <CapsuleButton
          wide
          class="bg-white! text-deep! disabled:bg-white/10! disabled:text-white/30!"
          disabled={!cardText(card).trim()}
          onPress={publish}
        >
          {lookupMessage('playmate_register_info_start')}
        </CapsuleButton>
      </div>
    </div>
  );
}
