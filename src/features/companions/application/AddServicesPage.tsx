/*
 * Lets somebody pick one game from a grid and leads them on to describe their skill in it. The
 * tiles join the games on offer with the person's own skills and those under review, and are keyed
 * to the page being on top and to the status. A tap goes through choose, which sets the choice or
 * explains why it can't; the button runs goOn, which checks rank and status before it opens the
 * skill editor. Afterwards somebody already hired is done, while others move on to the
 * application.
 */
import { useSignal } from '@preact/signals';
import { useMemo } from 'preact/hooks';
import { logWarn } from '#core/log';
import { openPage, type PageProps } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { RANKED_GAME } from '#features/people/rankedGame';
import { recordOfCard } from '#features/profile/gameCards/gameCard';
import { myGameCard } from '#features/profile/strength/strengthCheck';
import { lookupMessage } from '#l10n';
import { GameAccompany, RankLimitType } from '#proto/game_accompany/game_accompany_pb';
import { Fetched } from '#ui/lists/Fetched';
import { showLocalizedToast, showRequestError } from '#ui/overlay';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { SkillPicture } from '../skills/skillFacts';
import { createCompanionStatus, isHired, isUnderReview } from './status';

async function loadServices() {
  const [{ tags }, { skillIntroduction, reviewCollectionIds }] = await Promise.all([
    unaryCall(GameAccompany.method.getSkillConfig, {}, { silent: true }),
    unaryCall(GameAccompany.method.getSkillIntroduction, { uid: currentUserId.peek() }, { silent: true }),
  ]);
  const added = skillIntroduction.map(({ collectionId }) => collectionId);
  // Comparing 1 with 0 moves the ids that contain the ranked game's id to the front; sorting is
  // stable, so the others keep the order of the service. This looks for the id anywhere in the
  // text, while choose and mayPlay want it to match exactly.
  return tags
    .map(({ id, localizedName: name }) => ({ id, name, isAdded: added.includes(id), isReviewed: reviewCollectionIds.includes(id) }))
    .sort((a, b) => Number(b.id.includes(RANKED_GAME)) - Number(a.id.includes(RANKED_GAME)));
}
type Offered = Awaited<ReturnType<typeof loadServices>>[number];

/** Who is hired for the game with ranks has shown how strong they are: two screenshots tell it. */
const isPowerKnown = () => (recordOfCard(myGameCard.value)?.power ?? 0) >= 1;
/**
 * Sends somebody of unknown strength to the guide and looks at their card again once they are
 * back, so a strength gained there lets the same tap succeed.
 */
async function hasPower(): Promise<boolean> {
  if (isPowerKnown()) return true;
  showLocalizedToast('ladder_review_power_toast');
  await openPage('gameORCGuide', { source: 'ladder' });
  return isPowerKnown();
}

/** Whether somebody may be hired for the game with ranks; when it can't be asked, the examiner looks later. */
async function mayPlay(id: string): Promise<boolean> {
  if (id !== RANKED_GAME) return true;
  try {
    // Only an outright ban says no; the other limit types let the person go on.
    return (await unaryCall(GameAccompany.method.mlbbRankLimit, {}, { silent: true })).type !== RankLimitType.LIMIT_TYPE_BAN;
  } catch (error) {
    logWarn('companions', 'the rank is not looked at', error);
    return true;
  }
}

/** Lets somebody choose a game that they want to be hired for. */
export default function AddServicesPage({ page, scope }: PageProps<'ladderPlayers/center/add'>) {
  const chosen = useSignal('');
  const { status, failure, refresh } = useMemo(() => createCompanionStatus(scope), []);

  // The order of the checks matters. A game that was added says so even while another is under
  // review, and one game under review blocks the tiles of all games not added yet, not just its
  // own. The strength is asked about last, and only for the ranked game. Choosing the same game
  // twice clears the choice; it is read with peek after the wait, so it is the current one that
  // counts.
  async function choose({ id, isAdded }: Offered, services: readonly Offered[]) {
    if (isAdded) showLocalizedToast('ladder_players_add_skill_page_skill_added');
    else if (services.some(({ isReviewed }) => isReviewed)) showLocalizedToast('ladder_players_add_skill_page_has_reviewing_skill_toast');
    else if (id !== RANKED_GAME || (await hasPower())) chosen.value = chosen.peek() === id ? '' : id;
    else showLocalizedToast('ladder_review_power_toast');
  }
  async function goOn() {
    // Read once, so that a tile tapped during the waits below doesn't change which skill is
    // opened.
    const id = chosen.peek();
    if (!(await mayPlay(id))) return showLocalizedToast('ladder_skill_select_toast');
    // The status is asked for anew, as it may have changed since the page was opened. A failed
    // refresh doesn't throw: it fills failure and leaves the earlier status standing, so the error
    // is shown only when no status has arrived yet.
    await refresh();
    if (!status.value) return showRequestError(failure.value);
    if (isUnderReview(status.value)) return showLocalizedToast('ladder_toast_review');
    // When the editor gives back nothing truthy, the person stays here and the choice is kept.
    if (!(await openPage('ladderPlayers/skillDetail/editAdd', { tagCollection: id }))) return;
    // Somebody hired has no application to send and returns to where they came from. For others
    // the application takes the place of this page, so that going back from there doesn't lead
    // here.
    if (isHired(status.value)) page.close();
    else void openPage('ladderPlayers/center/photo', {}, { replace: true });
  }

  return (
    <div class="flex size-full flex-col bg-fill">
      <ThemedTopBar title={lookupMessage('ladder_players_add_skill_page_title')} />
      <div class="min-h-0 flex-1 overflow-y-auto px-4 py-2.5">
        <Fetched fetch={loadServices} keys={[page.isOnTop.value, status.value]} class="my-auto">
          {(services) => (
            <ul class="grid grid-cols-2 gap-2">
              {services.map((service) => (
                <li key={service.id}>
                  <ServiceTile service={service} isChosen={chosen.value === service.id} onPress={() => void choose(service, services)} />
                </li>
              ))}
            </ul>
          )}
        </Fetched>
      </div>
      <footer class="bg-surface px-6 pt-3 pb-[max(20px,env(safe-area-inset-bottom))]">
        <CapsuleButton wide disabled={!chosen.value} onPress={goOn}>
          {lookupMessage('login_next')}
        </CapsuleButton>
      </footer>
    </div>
  );
}

/**
 * A marked tile is veiled but can still be pressed, because choose answers the tap with the
 * reason.
 */
function ServiceTile({ service, isChosen, onPress }: { service: Offered; isChosen: boolean; onPress: () => void }) {
  const { id, name, isAdded, isReviewed } = service;
  // Added wins when a game is both added and under review. With neither, this is false and no veil
  // is drawn.
  const mark = isAdded ? 'ladder_players_add_skill_page_skill_added' : isReviewed && 'ladder_players_add_skill_page_skill_reviewing';
  return (
    <button
      type="button"
      aria-pressed={isChosen}
      class={`pressable relative flex size-full flex-col items-center gap-2 overflow-hidden rounded-card border-2 bg-surface p-4 ${isChosen ? 'border-ink' : 'border-transparent'}`}
      onClick={onPress}
    >
      <SkillPicture collectionId={id} class="size-16" />
      <span class="line-clamp-2 text-balance text-center font-semibold text-sm">{name}</span>
      {id === RANKED_GAME && !isAdded && !isPowerKnown() && (
        <span class="-mt-1 text-ink-quiet text-xs">{lookupMessage('ladder_needs_screenshots')}</span>
      )}
      {mark && (
        <span class="absolute inset-0 bg-surface/60">
          <span class="absolute start-0 top-0 rounded-ee-card bg-ink px-2 py-0.5 font-bold text-2xs text-surface">
            {lookupMessage(mark)}
          </span>
        </span>
      )}
    </button>
  );
}
