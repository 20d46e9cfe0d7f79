/*
 * Turns pushes about somebody's team into what they see: banners, toasts, the dialog with the
 * opponents and the offer to fill up the team. One subscription runs each push through separate
 * checks, so a single event can do several things: a team ended by its leader closes the room and
 * shows a banner. Dialogs wait for their turn, after asking the server for what the push doesn't
 * carry. `isFull` is shared by the whole module: team updates write it, and the offer sets it anew
 * and then depends on it.
 */
import { timestampMs } from '@bufbuild/protobuf/wkt';
import { openPage } from '#core/pages';
import { subscribePush } from '#core/push';
import { unaryCall } from '#core/rpc';
import { type Scope, setScopedTimeout, watch } from '#core/scope';
import { onThisClock } from '#core/serverClock';
import { currentUserId, sessionScope } from '#core/session';
import { sessionIdOf, userPeer } from '#features/chat';
import { chats, togglePinned } from '#features/chat/store/chats';
import { currentRoomId } from '#features/room';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import { vibrate } from '#platform/vibrate';
import { ChampionService } from '#proto/champion/champion_pb';
import {
  type ChampionPushMessage,
  ChampionPushMessageSchema,
  type MatchResult_Success,
  TeammateMatchingStatus as Status,
  type TeamNotFullRemind,
  type UserTeamDismissNotification,
  UserTeamDismissType,
} from '#proto/champion/pushes_pb';
import { runWithLoading, showInTurn, showLocalizedToast, showRequestError } from '#ui/overlay';
import { showNotice } from '#ui/overlay/banner';
import { Picture } from '#ui/pictures/Picture';
import { BannerCard } from '#ui/tell/BannerCard';
import { dayTimeText } from '../GameTime';

/**
 * Used for the banners and also as the time `keepInSight` waits for a conversation.
 */
const SHOWN_MS = 10_000;

/** What has become of the person's team without them */
function newsOf({ event }: ChampionPushMessage): string | undefined {
  if (event.case === 'userKicked') {
    const { leaderNickname: nickname, payBackFee, isKeepRegister } = event.value;
    // Who keeps their registration reads only by whom they were put out. The other text is also
    // given the fee that is paid back.
    return isKeepRegister
      ? lookupMessage('championship_notification_user_kicked_keep_register_content', { nickname })
      : lookupMessage('championship_notification_user_kicked_app', { leader_nickname: nickname, season_fee: payBackFee });
  }
  if (event.case === 'gameResult') return formatIgnoringPound(event.value.localizableContent);
  // A team that can't play ends as well: that comes as the result of its game.
  if (event.case !== 'userTeamDismiss' || event.value.dismissType !== UserTeamDismissType.USER_TEAM_DISMISS_TYPE_QUIT) return undefined;
  const { member = [], leaderId } = event.value.currentGameStatus?.team ?? {};
  if (leaderId === currentUserId.peek()) return undefined; // it was them
  // If the leader isn't among the members, the news is still told, with an empty name.
  const nickname = member.find(({ uid }) => uid === leaderId)?.nickname ?? '';
  return lookupMessage('championship_notification_user_team_dismiss_by_leader', { nickname });
}

/** Who was put out of a team reads at once in which season they need another. */
const titleOf = ({ event }: ChampionPushMessage): string | undefined =>
  event.case === 'userKicked' && event.value.seasonName
    ? lookupMessage('championship_notification_user_kicked_keep_register_title', {
        season_name: formatIgnoringPound(event.value.seasonName),
      })
    : undefined;

/** Nothing more happens in the room of a team that its leader has ended. */
async function leaveTeamRoom({ dismissType, currentGameStatus }: UserTeamDismissNotification): Promise<void> {
  const roomId = currentGameStatus?.team?.tempChannelId;
  // Only who is still in that very room is taken out of it. A missing room id and 0n both count as
  // no room.
  if (dismissType !== UserTeamDismissType.USER_TEAM_DISMISS_TYPE_QUIT || !roomId || roomId !== currentRoomId.peek()) return;
  await (await import('#features/room/entry/joining')).leaveChannel();
}

/** Whether the person's team has found all its players meanwhile */
let isFull = false;

/** Tells what happens to somebody's team: who was put out, how a game went, who one plays against, and that places are free. */
export function tellOfTeam(scope: Scope): void {
  subscribePush(
    ChampionPushMessageSchema,
    (push) => {
      const { event } = push;
      if (event.case === 'userTeamUpdate') {
        const { member = [], capacity = 0 } = event.value.userTeamInfo?.team ?? {};
        // With 4 of 5 players this is false, with 5 of 5 true. An update without a team compares 0
        // with 0 and gives true.
        isFull = member.length >= capacity;
      }
      if (event.case === 'userTeamDismiss') void leaveTeamRoom(event.value);
      const text = newsOf(push);
      // An undefined title falls back to the default of `showTeamNews`, so only those put out of a
      // team with a known season get one of their own.
      if (text) showTeamNews(scope, text, titleOf(push));
      if (event.case === 'matchResult' && event.value.result.case === 'success') void presentOpponents(event.value.result.value);
      if (event.case === 'notFullRemind') void offerPlayers(scope, event.value);
      if (event.case === 'teammateMatchingNotify') tellOfAutomatch(scope, event.value.status);
    },
    scope,
  );
}

/**
 * Statuses without an entry show no toast. Success has none either and gets a banner instead.
 */
const failures: { readonly [Each in Status]?: PlainMessageKey } = {
  [Status.TEAMMATE_MATCHING_STATUS_FAILED]: 'championship_team_match_fail_toast_end',
  [Status.TEAMMATE_MATCHING_STATUS_FAILED_CANCEL]: 'championship_team_match_fail_toast_cancel',
  [Status.TEAMMATE_MATCHING_STATUS_FAILED_EXPIRED]: 'championship_team_match_fail_toast_not_team',
};

function tellOfAutomatch(scope: Scope, status: Status) {
  const failure = failures[status];
  if (failure) showLocalizedToast(failure);
  if (status === Status.TEAMMATE_MATCHING_STATUS_SUCCESS)
    showTeamNews(scope, lookupMessage('championship_team_match_success_dialog_title'));
}

/**
 * The default title is looked up on each call, and also when undefined is passed.
 */
export function showTeamNews(scope: Scope, text: string, title = lookupMessage('championship_notification_name_app')) {
  const draw = (close: () => void) => <TeamNews key={text} title={title} text={text} close={close} />;
  void showNotice(draw, { kind: 'news', ms: SHOWN_MS, about: scope });
}

/**
 * Length of the vibration, in milliseconds.
 */
const MATCH_MS = 500;

/** Two leaders have to find each other in the game: their conversation stays on top. */
function keepInSight(uid: bigint) {
  const session = sessionIdOf(userPeer(uid));
  // The conversation may not be in the list yet, so this waits for it, but no longer than ten
  // seconds. It belongs to the session and ends with it.
  const looking = sessionScope().child(`conversation with ${uid}`);
  setScopedTimeout(looking, looking.end, SHOWN_MS);
  watch(looking, () => {
    const chat = chats.value.get(session);
    if (!chat) return;
    // Ended only after the watcher has returned, as it is still running here. From then on, the
    // change that pinning makes to the list doesn't call it again.
    queueMicrotask(looking.end);
    // Toggling works both ways: a conversation that is pinned already would be released.
    if (!chat.isPinned) void togglePinned(chat);
  });
}

async function presentOpponents({ enemy }: MatchResult_Success) {
  // Comes before the request, so that it is felt at once and not after the answer.
  vibrate(MATCH_MS);
  // The push is used only for the opponents. The own team and the mode for the dialog come from
  // this answer.
  const { team, gameRecord } = await unaryCall(ChampionService.method.getUserGameStatus, {}, { silent: true });
  // Only the leader has the conversation pinned. For the other members the dialog is all that
  // happens.
  if (enemy && team?.leaderId === currentUserId.peek()) keepInSight(enemy.leaderId);
  const { showMatch } = await import('./MatchDialog');
  if (team && enemy) await showInTurn(() => showMatch(team, enemy, gameRecord?.info?.mode?.value ?? ''), { kind: 'news' });
}

/** The leader can have players found, and who has no team yet a whole one; the others read that some are missing. */
async function offerPlayers(scope: Scope, { gameBeginTime, gameRound }: TeamNotFullRemind) {
  const { registerInfo } = await unaryCall(ChampionService.method.getScheduleV3, {}, { silent: true });
  const alone = registerInfo?.info;
  // Who has registered without a team needs no second request: the empty object leaves `team` and
  // `gameRecord` undefined.
  const { team, gameRecord } = alone ? {} : await unaryCall(ChampionService.method.getUserGameStatus, {}, { silent: true });
  const begins = new Date(timestampMs(gameBeginTime!));
  // Without a team in the answer the comparison fails too, so that person gets the banner and not
  // the offer.
  if (!alone && team?.leaderId !== currentUserId.peek()) {
    const values = { game_time: dayTimeText(begins), game_round: gameRound };
    return showTeamNews(scope, lookupMessage('championship_notification_team_not_full_remind', values));
  }
  // Set from the fresh answer, since the value may stem from an earlier team. For someone alone it
  // becomes false. A push that arrives from here on can still turn it true before the offer is
  // shown.
  isFull = team !== undefined && team.member.length >= team.capacity;
  const game = alone ?? gameRecord?.info;
  const gameId = game?.id ?? '';
  // Neither depends on the other, so the dialog's code and the list of players are loaded side by
  // side.
  const [{ offerAutomatch }, { user }] = await Promise.all([
    import('./AutomatchDialog'),
    unaryCall(ChampionService.method.getNoTeamUserList, { gameId }, { silent: true }),
  ]);
  const offer = async () => {
    const isWanted = await offerAutomatch(`${dayTimeText(begins)} ${game?.teamSize?.value} ${game?.mode?.value}`, user);
    if (!isWanted) return;
    // Matching starts only after a yes. A failure is shown, as the person has asked for it, while
    // the requests before it are silent.
    await runWithLoading(() => unaryCall(ChampionService.method.matchGame, { gameId })).catch(showRequestError);
  };
  // The offer may have to wait behind other dialogs, so it depends on a condition rather than on a
  // check made now: it is dropped once the team is full or the game has begun. The begin is the
  // server's time and is converted before it is compared with `Date.now()`.
  await showInTurn(offer, { kind: 'news', when: () => !isFull && Date.now() < onThisClock(begins.getTime()) });
}

const TeamNews = ({ title, text, close }: { title: string; text: string; close: () => void }) => (
  <BannerCard
    onDismiss={close}
    onOpen={() => {
      // The banner goes first, so that it doesn't stay on top of the page that opens.
      close();
      void openPage('championship');
    }}
  >
    <Picture name="assets/championship/img_championship_trophy.webp" class="size-10 shrink-0" />
    <span class="flex min-w-0 flex-1 flex-col gap-1">
      <b class="font-semibold text-sm">{title}</b>
      <span class="line-clamp-3 text-ink-quiet text-xs">{text}</span>
    </span>
  </BannerCard>
);
