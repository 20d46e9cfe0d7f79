/*
 * Draws the sheet on which somebody picks friends, followed people and groups, and enters the id
 * or nickname that the others need to find them in the game. Pressing the button runs send, which
 * checks the id and the pause, hands the picked targets to inviteToRoom, closes the sheet and then
 * lets prepareTeam ready the room. The time of the last sending lives outside the component, so
 * the pause holds across sheets and rooms.
 */
import { useSignal } from '@preact/signals';
import { useMemo, useState } from 'preact/hooks';
import type { Scope } from '#core/scope';
import { myProfile } from '#features/account';
import { Relation } from '#features/contacts';
import { gameIdOfCard } from '#features/profile/gameCards/gameCard';
import { ChooseTargets } from '#features/share/ChooseTargets';
import { createChoice } from '#features/share/choice';
import { followContactTargets, groupTargets, outsideOf } from '#features/share/targets';
import { lookupMessage } from '#l10n';
import { MicStatus } from '#proto/channel/enums_pb';
import { runWithLoading, showLocalizedToast, showRequestError, showSheet } from '#ui/overlay';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { TextField } from '#ui/write/TextField';
import { isFoundByName } from '../gameBar/outsideGame';
import { recentEntries } from '../gameBar/recentEntries';
import type { Room } from '../room';
import { holdMic } from '../seats/holdMic';
import { inviteToRoom } from './inviteToRoom';

/**
 * Cut last, after an id has lost what follows a bracket and all but letters and digits:
 * 'Ann-12(EU)' becomes 'Ann12'. A nickname is only cut.
 */
const LONGEST_ID = 20;
const PAUSE_MS = 20_000;
/**
 * Minus infinity makes the first difference infinite, so the first sending never falls into the
 * pause.
 */
let lastSent = Number.NEGATIVE_INFINITY;

/**
 * Calls friends and groups into the room of a team that plays outside of Vemo. They also learn how to find the person in
 * the game, and by which link they get into the team there.
 */
export const openInviteTeam = (room: Room, teamLink = ''): Promise<void> =>
  showSheet((sheet) => <InviteTeam room={room} teamLink={teamLink} scope={sheet.scope} onDone={() => sheet.close()} />, {
    name: 'invite_team',
    title: lookupMessage('invite_by_id_dialog_title', { game: room.info.tabName.peek() }),
    topGap: 40,
  });

interface InviteTeamProps {
  room: Room;
  teamLink: string;
  scope: Scope;
  onDone: () => void;
}

function InviteTeam({ room, teamLink, scope, onDone }: InviteTeamProps) {
  const [choice] = useState(createChoice);
  // Made once per sheet and bound to its scope. Calling these in each render would start new lists
  // every time a target is picked.
  const [{ friends, followed }] = useState(() => ({
    friends: followContactTargets(Relation.FRIEND, scope),
    followed: followContactTargets(Relation.FOLLOWING, scope),
  }));
  const game = room.info.game.value;
  const isByName = isFoundByName(game);
  // Names and ids are remembered under separate keys and per game, so a nickname is never offered
  // where an id is wanted.
  const ids = useMemo(() => recentEntries(isByName ? 'gameName' : 'gameId', game), [game]);
  const card = myProfile.peek()?.gameTags.find(({ id }) => id === room.info.more.peek()?.tagCollectionId);
  // The id on the person's own card for this game wins, then the latest remembered entry, else the
  // field starts empty. Only the first render's value counts; later ones don't overwrite what has
  // been typed.
  const gameId = useSignal((card && gameIdOfCard(card)) || ids.all.peek()[0] || '');
  const isIdMissing = useSignal(false);
  const count = choice.targets.value.length;

  /** Makes ready what the others need: free seats, and the number by which they find the person in the game. */
  async function prepareTeam() {
    const { seats, roles, chat } = room;
    const isLocked = seats.all.peek().some(({ micStatus }) => micStatus === MicStatus.LOCK);
    // Only a manager unlocks the seats, and before the person looks for one. Failing to get a seat
    // afterwards shows a toast but doesn't stop the rest.
    if (isLocked && roles.isManager.peek()) await seats.setAll(MicStatus.NORMAL);
    if (!seats.mine.peek() && !(await holdMic(room))) showLocalizedToast('channel_up_mic_fail_toast');
    // Stands before the check of the chat, so the id is remembered even when the person can't
    // write there.
    ids.add(gameId.peek());
    if (!chat.isOpenToMe.peek()) return;
    await chat.tellCode('gameId', gameId.peek());
    if (teamLink) await chat.tellCode('teamLink', teamLink);
  }

  async function send() {
    isIdMissing.value = !gameId.peek();
    // Thrown outside the try, so it reaches the button instead of being shown as a failed request.
    if (isIdMissing.peek()) throw new Error('the others could not find the person'); // shakes the button
    // Sent at 0, a second try at 19,999 ms is turned away and one at 20,000 ms goes through.
    if (Date.now() - lastSent < PAUSE_MS) return showLocalizedToast('invite_send_limit_20s');
    try {
      await runWithLoading(() =>
        inviteToRoom(
          room,
          choice.targets.peek().map(({ peer }) => peer),
        ),
      );
      // Set only once the request has succeeded, so a failed one can be repeated at once.
      lastSent = Date.now();
      onDone();
      // Runs after the sheet has closed. If it fails the error is still shown, but the invitations
      // are out and the pause stays.
      await prepareTeam();
    } catch (error) {
      showRequestError(error);
    }
  }

  return (
    <div class="flex min-h-0 flex-1 flex-col">
      <ChooseTargets
        choice={choice}
        scope={scope}
        game={room.info.more.value?.tagCollectionId}
        sections={[
          { title: lookupMessage('share_section_title_friends'), targets: outsideOf(room, friends.value ?? []) },
          { title: lookupMessage('follow'), targets: outsideOf(room, followed.value ?? []) },
          { title: lookupMessage('share_section_title_group'), targets: groupTargets() },
        ]}
      >
        <div class="flex flex-col gap-2 rounded-sheet bg-fill p-4">
          <TextField
            value={gameId}
            label={lookupMessage(isByName ? 'my_nickname' : 'team_game_game_id')}
            showLabel
            hint={lookupMessage('channel_invite_set_fill')}
            error={isIdMissing.value && !gameId.value ? lookupMessage('channel_invite_set_fill') : undefined}
            limit={(text) => (isByName ? text : text.split('(', 1)[0]!.replace(/[^a-zA-Z0-9]/g, '')).slice(0, LONGEST_ID)}
          />
          <p class="text-ink-quiet text-xs">{lookupMessage('channel_invite_set_hint')}</p>
        </div>
      </ChooseTargets>
      <div class="shrink-0 px-6 pt-2 pb-6">
        <CapsuleButton wide disabled={!count} onPress={send}>
          {lookupMessage('send')} {count > 0 && `(${count})`}
        </CapsuleButton>
      </div>
    </div>
  );
}
