/*
 * Draws a panel, during a game, through which two teams exchange the IDs they need to find each
 * other: it shows the ID of the opponents' leader to copy, or a button that asks for it, and
 * prompts the person for their own if it is missing. Everything except the pressed reminder is
 * derived from the `own` that is passed in. Sending an ID or a reminder changes nothing in that
 * data here, so an ID appears only when a newer `own` brings it.
 */
import { useSignal } from '@preact/signals';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { pinChat, toChatByUid, userPeer } from '#features/chat';
import { lookupMessage } from '#l10n';
import { ChampionService } from '#proto/champion/champion_pb';
import { TeamGameStatus as State } from '#proto/champion/enums_pb';
import { type TeamMember, TeamRole, type UserTeamInfo } from '#proto/champion/team_pb';
import { showRequestError } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { copyToClipboard } from '#ui/tell/copyToClipboard';
import { showValueEditSheet } from '#ui/write/ValueEditSheet';

/**
 * The limit, in characters, that the sheet for the person's own ID is given.
 */
const LONGEST_ID = 15;

/** Opens the conversation with the opponents' leader, which stays at the top of the list. */
function toLeader({ uid, nickname: name }: TeamMember): void {
  // Neither call is awaited, so the conversation doesn't wait for the pin.
  void pinChat(userPeer(uid));
  void toChatByUid(uid, { name });
}

/** While a game is played: how its teams find each other there. The leader of the opponents can be asked, and wants to know as well. */
export function MeetOpponents({ own: { team, lastGameRecord, lastGameStatus } }: { own: UserTeamInfo }) {
  // Lives as long as this panel is mounted. It has to stand above the early return, as hooks must
  // run on every render.
  const isReminded = useSignal(false);
  // The record lists the teams of the game, the own one among them. The first with another id is
  // the opponent.
  const enemy = lastGameRecord?.team.find(({ id }) => id !== team?.id);
  const leader = enemy?.member.find(({ role }) => role === TeamRole.TEAM_ROLE_LEADER);
  if (lastGameStatus !== State.TEAM_GAME_STATUS_PLAYING || !enemy || !leader) return null;
  // Missing and empty IDs both end up as an empty string, so the markup needs only one test for
  // them.
  const { gameId = '' } = leader.gameProfile ?? {};
  const players = lastGameRecord?.team.flatMap(({ member }) => member) ?? [];
  // Looked up among all players of the game's record, not in `team`. While it is undefined or
  // empty, the prompt to send it is shown.
  const ownId = players.find(({ uid }) => uid === currentUserId.value)?.gameProfile?.gameId;
  // Only the own leader reads the hint that the opponents haven't sent theirs, and only after
  // sending their own ID.
  const isAsked = team?.leaderId === currentUserId.value;

  async function remind() {
    // Set before the request, so that a second press finds the button disabled while the first is
    // still on its way.
    isReminded.value = true;
    // The assertions hold because `remind` is reached only from the markup below the early return.
    // The compiler doesn't carry that check into a function declaration.
    const request = { teamId: enemy!.id, uid: leader!.uid };
    await unaryCall(ChampionService.method.sendGameIDRemindNotify, request).catch((error) =>
      logWarn('championship', 'sendGameIdRemindNotify failed', error),
    );
  }
  async function tellId() {
    const title = lookupMessage('championship_reserve_dialog_game_id');
    const id = await showValueEditSheet({ title, value: '', kind: 'text', maxLength: LONGEST_ID });
    // An empty result sends nothing. A failure is shown here, since the person has just typed
    // something, while a failed reminder is only logged.
    if (id) await unaryCall(ChampionService.method.sendGameID, { gameProfile: { gameId: id } }).catch(showRequestError);
  }
  return (
    <div class="flex flex-col gap-2 text-xs">
      {!ownId && (
        <p class="flex items-center gap-2 text-gold">
          <span class="flex-1">{lookupMessage('championship_team_game_id_hint_me_not_send')}</span>
          <CapsuleButton size="small" onPress={tellId}>
            {lookupMessage('championship_remind_message_button')}
          </CapsuleButton>
        </p>
      )}
      {ownId && !gameId && isAsked && (
        <p class="flex gap-1 text-gold">
          <Picture name="assets/championship/report_orange.webp" class="size-4 shrink-0" />
          {lookupMessage('championship_team_game_id_hint_opponent_not_send')}
        </p>
      )}
      <p class="flex items-center gap-2">
        <span class="min-w-0 flex-1">
          <span class="block text-white/60">{lookupMessage('champion_enemy_id_title')}</span>
          <b class="font-semibold tabular-nums">{gameId || lookupMessage('championship_match_message_no_upload_game_id')}</b>
        </span>
        {gameId ? (
          <CapsuleButton size="small" onPress={() => copyToClipboard(gameId, 'champion_copy_mlbb_id')}>
            {lookupMessage('championship_copy_id')}
          </CapsuleButton>
        ) : (
          <CapsuleButton size="small" look="quiet" disabled={isReminded.value} onPress={remind}>
            {lookupMessage(isReminded.value ? 'championship_match_message_game_id_reminded' : 'championship_match_message_game_id_remind')}
          </CapsuleButton>
        )}
        <CapsuleButton size="small" look="quiet" onPress={() => toLeader(leader)}>
          {lookupMessage('championship_to_chat')}
        </CapsuleButton>
      </p>
    </div>
  );
}
