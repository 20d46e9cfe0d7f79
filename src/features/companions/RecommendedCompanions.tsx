/*
 * Draws one titled group of companions as a three-column grid of small cards. Each card takes its
 * texts, price and level straight from the group, and tapping either its face or the words below
 * opens the page of the companion's current skill through one handler. The card counts on a
 * current skill being there, because both the handler and the price line read it without a check.
 */
import { openPage } from '#core/pages';
import { OnlineAvatar } from '#features/contacts/OnlineAvatar';
import { GenderSign } from '#features/people/GenderSign';
import type { TagCompanionGroup } from '#proto/game_accompany/game_accompany_pb';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import { CompanionFace } from './CompanionFace';
import { Amount, levelMarks } from './skills/skillFacts';

/** Some companions who have something in common, side by side between the others. */
export const RecommendedCompanions = ({ group: { title, companionList } }: { group: TagCompanionGroup }) => (
  <section class="mx-4 my-2 rounded-card-small bg-gold/15 p-3">
    <h3 class="flex items-center gap-1 pb-2 font-bold text-sm">
      <Picture name="assets/ladder_players/recomend_player_mate_evaluate.webp" class="size-4" />
      {title}
    </h3>
    <div class="grid grid-cols-3 gap-2">
      {companionList.map(({ uid, nickname, userInfo, accompanyLevel, currentSkillIntroduction: skill }) => {
        // A companion without a level is looked up as type 0. The corner mark is drawn only when
        // the table has a picture for the type.
        const level = levelMarks[accompanyLevel?.type ?? 0];
        // The skill page needs both ids, as the same game can be offered by many companions.
        // Nothing waits for the page to close, hence the void.
        const openOffer = () => void openPage('ladderPlayers/skillDetail', { uid, collectionId: skill!.collectionId });
        return (
          <div key={uid} class="flex min-w-0 flex-col items-center gap-1 rounded-card-small bg-surface px-1 pt-2 pb-2">
            <CompanionFace uid={uid} name={nickname} onTap={openOffer}>
              <OnlineAvatar uid={uid} size={64} />
              {level && <Picture name={level} class="absolute -start-1 -top-1 size-5" />}
            </CompanionFace>
            <TapGuard class="flex w-full flex-1 flex-col items-center gap-1" onTap={openOffer}>
              <span class="flex max-w-full items-center gap-1 text-xs">
                <GenderSign gender={userInfo?.gender} class="size-3 shrink-0" />
                <bdi class="truncate">{nickname}</bdi>
              </span>
              <span class="flex max-w-full items-center text-2xs text-ink-quiet">
                <Amount value={skill!.price?.discountedPrice ?? 0} class="text-danger text-xs" />
                <span class="truncate">/{skill!.price?.unit}</span>
              </span>
            </TapGuard>
          </div>
        );
      })}
    </div>
  </section>
);
