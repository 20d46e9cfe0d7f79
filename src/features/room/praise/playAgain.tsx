import { checkRelation, contactOf, isFollowing, Relation } from '#features/contacts';
import { FollowButton } from '#features/contacts/FollowButton';
import { lookupMessage } from '#l10n';
import { showInTurn, showSheet } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { currentRoom } from '../currentRoom';
import type { Seatmate } from './company';

const SOURCE = 'team_game_guide';
const MOST = 10;

const isStranger = ({ uid }: Seatmate) => !isFollowing(contactOf(uid).peek()?.relation ?? Relation.RELATION_UNDEFINED);

/** Whoever comes out of a long game is shown, once a day, with whom they have played and could play again. */
export async function proposeToFollow(teammates: readonly Seatmate[]): Promise<void> {
  await Promise.all(teammates.map(({ uid }) => checkRelation(uid, SOURCE)));
  const strangers = teammates.filter(isStranger).slice(0, MOST);
  if (!strangers.length) return;
  await showInTurn(() => showTeammates(strangers), { key: 'team_game_guide_', nights: 1, when: () => !currentRoom.peek() });
}

const showTeammates = (teammates: readonly Seatmate[]): Promise<void> =>
  showSheet(
    () => (
      <ul class="flex max-h-90 flex-col overflow-y-auto px-4 pb-6">
        {teammates.map(({ uid, nickname }) => (
          <li key={uid} class="flex min-h-16 items-center gap-3">
            <AvatarImage uid={uid} size={48} class="rounded-full" />
            <span dir="auto" class="min-w-0 flex-1 truncate font-semibold text-sm">
              {nickname}
            </span>
            <FollowButton uid={uid} source={SOURCE} />
          </li>
        ))}
      </ul>
    ),
    { name: 'team_game_guide', title: lookupMessage('team_bot_follow_hint') },
  );
