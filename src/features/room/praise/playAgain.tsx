/*
 * Offers to follow those from a game just played whom the person doesn't follow yet. The relations
 * are checked first, since the filter after it merely peeks at what is known of a contact. Those
 * left go to a sheet that waits its turn, and its component remembers who was unticked and follows
 * the rest one after another.
 */
import { useSignal } from '@preact/signals';
import { checkRelation, contactOf, followUser, isFollowing, Relation } from '#features/contacts';
import { RANKED_GAME } from '#features/people/rankedGame';
import { PowerBadge, RankBadge } from '#features/profile/gameCards/RankBadge';
import { rankIn } from '#features/profile/gameCards/ranks';
import { lookupMessage } from '#l10n';
import { showInTurn, showRequestError, showSheet } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { ImageCheckToggle } from '#ui/press/ImageCheckToggle';
import { currentRoom } from '../currentRoom';
import type { Seatmate } from './company';

const SOURCE = 'team_game_guide';
const MOST = 10;
/** Later they have forgotten with whom they played. */
const PATIENCE_MS = 8000;

/**
 * A contact of whom nothing is known counts as RELATION_UNDEFINED. Reading with peek subscribes to
 * nothing, so the list stays as it was when the check was done.
 */
const isStranger = ({ uid }: Seatmate) => !isFollowing(contactOf(uid).peek()?.relation ?? Relation.RELATION_UNDEFINED);

/** Whoever comes out of a long game is shown, once a day, with whom they have played and could play again. */
export async function proposeToFollow(teammates: readonly Seatmate[]): Promise<void> {
  // The checks run side by side. If one rejects, the whole proposal rejects and no sheet comes.
  await Promise.all(teammates.map(({ uid }) => checkRelation(uid, SOURCE)));
  // Cut after filtering, so followed teammates take no place: of 14 with 3 followed, 11 are left
  // and the first 10 are shown.
  const strangers = teammates.filter(isStranger).slice(0, MOST);
  if (!strangers.length) return;
  const onceADay = { key: 'team_game_guide_', nights: 1 };
  // `when` is a function, so the current room is looked up when it is called and not when the
  // sheet is queued.
  await showInTurn(() => showTeammates(strangers), { ...onceADay, patience: PATIENCE_MS, when: () => !currentRoom.peek() });
}

const showTeammates = (teammates: readonly Seatmate[]): Promise<void> =>
  showSheet((sheet) => <Teammates teammates={teammates} onDone={sheet.close} />, {
    name: 'team_game_guide',
    title: lookupMessage('team_game_on_mic_guide_title'),
  });

/** All are ticked at first; one button follows those who still are. */
function Teammates({ teammates, onDone }: { teammates: readonly Seatmate[]; onDone: () => void }) {
  // Holds the uids that were unticked, so an empty list means that all are ticked.
  const left = useSignal<readonly bigint[]>([]);
  const wanted = teammates.filter(({ uid }) => !left.value.includes(uid));
  async function follow() {
    try {
      // If the third of five fails, two are already followed and the sheet stays open, as onDone
      // is skipped. With nobody ticked the loop does nothing and the sheet closes.
      for (const { uid } of wanted) await followUser(uid, SOURCE);
      onDone();
    } catch (error) {
      showRequestError(error);
    }
  }
  return (
    <div class="flex flex-col gap-3 px-4 pb-6">
      <ul class="flex max-h-90 flex-col overflow-y-auto">
        {teammates.map(({ uid, nickname }) => {
          const isWanted = !left.value.includes(uid);
          return (
            <li key={uid}>
              <ImageCheckToggle
                value={isWanted}
                onChange={() => {
                  // A new array is assigned each time, because a signal tells its readers about a
                  // new value and not about a changed array.
                  left.value = isWanted ? [...left.peek(), uid] : left.peek().filter((other) => other !== uid);
                }}
              >
                <span class="flex min-h-16 min-w-0 flex-1 items-center gap-3">
                  <AvatarImage uid={uid} size={48} class="rounded-full" />
                  <span class="flex min-w-0 flex-1 flex-col gap-1">
                    <bdi class="truncate font-semibold">{nickname}</bdi>
                    <span class="flex flex-wrap gap-1 empty:hidden">
                      <RankBadge gameId={RANKED_GAME} uid={uid} />
                      <PowerBadge card={rankIn(RANKED_GAME, uid).value?.card} />
                    </span>
                  </span>
                </span>
              </ImageCheckToggle>
            </li>
          );
        })}
      </ul>
      <CapsuleButton wide onPress={follow}>
        {lookupMessage('follow')}
      </CapsuleButton>
    </div>
  );
}
