/*
 * Sets up one quick order for the page's lifetime and picks what to show from two of its signals.
 * While the order loads, has failed or is ready, `state` decides between a loading view, an error
 * with retry, and the form of wishes. As soon as `matching` holds an order, the form gives way to
 * the offers, and the top bar swaps its help for a countdown and a cancel button. Sending and
 * cancelling change only the order's signals, and the page follows them.
 */
import { useMemo } from 'preact/hooks';
import { goBack, type PageProps } from '#core/pages';
import { loadGames } from '#features/teams';
import { lookupMessage } from '#l10n';
import { LoadingView, NetworkErrorView } from '#ui/lists/StatePlaceholder';
import { showRequestError } from '#ui/overlay';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { QuickOrderHelp } from './QuickOrderHelp';
import { Matching } from './QuickOrderOffers';
import { Wishes } from './QuickOrderWishes';
import { countdownText, createQuickOrder } from './quickOrder';

/** Says what kind of companion one wishes for, and shows who is free to play. */
export default function QuickOrderPage({ scope }: PageProps<'flashOrderMatch'>) {
  // The empty dependency list keeps one order for all renders, so the wishes and a running
  // countdown survive each redraw. Neither request is awaited: `load` reports its outcome through
  // `state` and `failure` instead of rejecting.
  const order = useMemo(() => {
    const made = createQuickOrder(scope);
    void made.load();
    void loadGames();
    return made;
  }, []);
  // These are signals, not values. Reading `.value` in the markup below is what makes the page
  // redraw, once a second while the countdown runs.
  const { state, matching, secondsLeft } = order;
  return (
    <div class="relative flex size-full flex-col bg-night text-white [--top-bar-ground:transparent]">
      <Picture name="assets/ladder_players/ladder_match_bg.webp" fit="cover" class="absolute size-full" />
      <div class="relative flex min-h-0 flex-1 flex-col">
        <div class="in-room contents">
          <ThemedTopBar
            title={
              <span class="flex flex-col items-center">
                {lookupMessage(matching.value ? 'flash_order_match_page_title' : 'ladder_order_match_title')}
                {matching.value && (
                  <span role="timer" class="flex items-center gap-1 font-semibold text-xs">
                    <Picture name="assets/ladder_players/discover_record.webp" class="size-4" />
                    {countdownText(secondsLeft.value)}
                  </span>
                )}
              </span>
            }
            onBack={goBack}
            actions={
              !matching.value ? (
                <QuickOrderHelp />
              ) : (
                <CapsuleButton
                  size="small"
                  look="outline"
                  class="border-white/50! px-3! text-white!"
                  onPress={() => order.cancel().catch(showRequestError)}
                >
                  {lookupMessage('cancel')}
                </CapsuleButton>
              )
            }
          />
          {state.value === 'loading' && <LoadingView class="my-auto" />}
          {state.value === 'failed' && <NetworkErrorView error={order.failure.value} onRetry={order.load} class="my-auto" />}
          {state.value === 'ready' && !matching.value && <Wishes order={order} />}
        </div>
        {/* The cards of companions are white. */}
        {matching.value && <Matching order={order} />}
      </div>
    </div>
  );
}
