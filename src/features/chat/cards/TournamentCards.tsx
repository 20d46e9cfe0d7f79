/*
 * Draws the chat cards for tournaments: an invitation into a team, a match between two teams and
 * an application to join a team. They share the frame TournamentGame, whose banner leads to the
 * championship page and whose text line holds time and mode. The invitation asks the server
 * whether joining is still possible before it opens that page with the packed invitation. The
 * match card compares the two sides to choose its hint and its button, and the application card
 * derives from status, begin time and leader what the viewer may do. These choices are made anew
 * at each render.
 */
import { type Timestamp, timestampDate } from '@bufbuild/protobuf/wkt';
import type { ComponentChildren } from 'preact';
import { dayText, twoDigits } from '#core/clock';
import { logWarn } from '#core/log';
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { correctedNow } from '#core/serverClock';
import { currentUserId } from '#core/session';
import { createNewMark } from '#core/store/newMark';
import { writeInvitation } from '#features/championship/joining/invitation';
import { refusalFor } from '#features/championship/joining/refusals';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import { ChampionService } from '#proto/champion/champion_pb';
import { ApplyStatus } from '#proto/messenger/champion_pb';
import { MarkupView } from '#ui/markup/MarkupView';
import { showLocalizedToast } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { copyToClipboard } from '#ui/tell/copyToClipboard';
import type { CardProps } from './card';

/**
 * A missing time gives an empty text, so the frame keeps its line with the icon and the mode.
 * Hours and minutes are those of the device's own time zone, because getHours and getMinutes read
 * local time.
 */
function timeText(time: Timestamp | undefined): string {
  if (!time) return '';
  const date = timestampDate(time);
  return `${dayText(date)} ${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`;
}

interface GameProps {
  /**
   * Empty when there is no picture to load, in which case the frame shows the bundled one.
   * MatchCard relies on this and passes an empty text.
   */
  banner: string;
  time: Timestamp | undefined;
  mode: string;
  children: ComponentChildren;
}
const TournamentGame = ({ banner, time, mode, children }: GameProps) => (
  <div class="w-62 max-w-full overflow-hidden rounded-chip bg-surface text-xs">
    <button
      type="button"
      aria-label={lookupMessage('championship_entrance_v2_title')}
      class="pressable block h-16 w-full"
      onClick={() => void openPage('championship')}
    >
      {banner ? (
        <NetworkImageView address={banner} class="size-full" />
      ) : (
        <Picture name="assets/championship/img_bg_competition_im.webp" fit="cover" class="size-full" />
      )}
    </button>
    <div class="flex flex-col gap-1.5 p-2">
      <p class="flex items-center gap-1">
        <Picture name="assets/championship/ic_championship_date_black.webp" class="size-4" />
        <bdi>{timeText(time)}</bdi> {mode}
      </p>
      {children}
    </div>
  </div>
);

/** Somebody has a place in their team for a tournament. */
export function TeamInviteCard({ value, mine }: CardProps<'championGameInvite'>) {
  const { teamId, gameId, gameBeginTime, gameFee, mode, teamSize, teamLeaderUid, teamLeaderNickname } = value;
  // The status is asked for at the tap, not at render, because the message may have been lying in
  // the chat for long. A refusal ends here with its toast, and a failed call rejects before
  // anything is opened.
  async function join() {
    const { status } = await unaryCall(ChampionService.method.getTeamInviteInfoV2, { teamId, gameId });
    const refusal = await refusalFor(status);
    if (refusal) return showLocalizedToast(refusal);
    // The server's answer only decides whether to go on; what the page receives comes from the
    // message itself. An absent mode or team size is passed on as an empty text.
    const invitation = writeInvitation({
      teamId,
      gameId,
      gameTime: timestampDate(gameBeginTime!),
      gameMode: mode?.value ?? '',
      teamSize: teamSize?.value ?? '',
      fee: gameFee,
    });
    await openPage('championship', { join_team: invitation });
  }
  return (
    <TournamentGame banner={value.shareIconUrl} time={gameBeginTime} mode={value.modeDesc?.value ?? ''}>
      <button
        type="button"
        class="pressable flex items-center gap-1 text-2xs"
        onClick={() => void openPage('myHome', { uid: teamLeaderUid })}
      >
        <AvatarImage uid={teamLeaderUid} size={16} class="rounded-full" />
        <bdi class="truncate">{teamLeaderNickname}</bdi>
      </button>
      <p class="text-ink-quiet">{lookupMessage('championship_share_im_content', { content: formatIgnoringPound(value.seasonName) })}</p>
      {!mine && (
        <CapsuleButton size="small" look="dark" class="self-end" onPress={join}>
          {lookupMessage('join_group')}
        </CapsuleButton>
      )}
    </TournamentGame>
  );
}

/** The leaders of two teams find each other here for their game. */
export function MatchCard({ message, value: { gameBeginTime, mode, teamSize, side } }: CardProps<'championMatch'>) {
  // The server's id of the message is part of the key, so a reminder sent for one match leaves the
  // buttons of other matches as they are.
  const reminded = createNewMark(`championship_match_reminded_${message.serverId}`);
  // Sides are told apart by their leader, and the other one is then found by object identity, so
  // this line has to come first.
  const own = side.find(({ leaderUid }) => leaderUid === currentUserId.value);
  const other = side.find((one) => one !== own);
  const guide = lookupMessage('championship_match_message_content_v2', { nvn: teamSize?.value ?? '', mode: mode?.value ?? '' });
  // One's own missing game id outranks the other side's: if neither has sent one, the viewer is
  // told about their own first. Only when both ids are there does the hint stay empty and the
  // guide stand alone.
  const hint = !own?.gameId
    ? lookupMessage('championship_match_message_hint_no_send_id')
    : other?.gameId
      ? ''
      : lookupMessage('championship_match_message_hint_enemy_no_send_id');
  // Clears the mark before the request goes out, so the change doesn't wait for the server. A
  // failed call is caught and logged, and the mark stays cleared.
  async function remind() {
    reminded.clear();
    const request = { teamId: other?.teamId, uid: other?.leaderUid };
    await unaryCall(ChampionService.method.sendGameIDRemindNotify, request).catch((error) =>
      logWarn('championship', 'sendGameIdRemindNotify failed', error),
    );
  }
  return (
    <TournamentGame banner="" time={gameBeginTime} mode="">
      <b class="font-bold text-2xs">{lookupMessage('championship_match_message_subtitle')}</b>
      <MarkupView html={hint + guide} class="text-ink-quiet" />
      <div class="flex items-center gap-2 rounded-sm bg-fill px-1.5 py-1">
        <AvatarImage uid={other?.leaderUid ?? 0n} size={24} class="rounded-full" />
        <span class="flex min-w-0 flex-1 flex-col">
          {other?.gameId ? (
            <>
              <span class="text-2xs text-ink-quiet">{lookupMessage('champion_enemy_id_title')}</span>
              <b class="truncate font-bold tabular-nums">{other.gameId}</b>
            </>
          ) : (
            <span class="text-ink-faint">{lookupMessage('championship_match_message_no_upload_game_id')}</span>
          )}
        </span>
        {other?.gameId ? (
          <CapsuleButton size="small" look="dark" onPress={() => copyToClipboard(other.gameId, 'champion_copy_mlbb_id')}>
            {lookupMessage('championship_match_message_copy')}
          </CapsuleButton>
        ) : (
          <CapsuleButton size="small" look="quiet" disabled={!reminded.isDue()} onPress={remind}>
            {lookupMessage(reminded.isDue() ? 'championship_match_message_game_id_remind' : 'championship_match_message_game_id_reminded')}
          </CapsuleButton>
        )}
      </div>
    </TournamentGame>
  );
}

/** What each side reads below an application that isn't decided */
const hintFor = (isOpen: boolean, isLeader: boolean): PlainMessageKey => {
  // A closed application reads the same for both sides, which is why the role is looked at only
  // afterwards.
  if (!isOpen) return 'championship_application_message_hint_invalid';
  return isLeader ? 'championship_application_message_hint_available_leader' : 'championship_application_message_hint_available';
};

/** Somebody would like to play in the other one's team, whose leader agrees or not. */
export function TeamApplicationCard({ value }: CardProps<'championTeamApply'>) {
  const { headerImg, gameInfo, title, uid, applyId, applyStatus, teamLeader } = value;
  // Without a begin time the game counts as not begun. The comparison uses the corrected clock
  // instead of the device's own, so a wrongly set device doesn't open or close applications by
  // itself.
  const hasBegun = gameInfo?.gameBeginTime !== undefined && timestampDate(gameInfo.gameBeginTime).getTime() < correctedNow();
  // Being available isn't enough. An application still marked available whose game began a minute
  // ago gives hasBegun true and isOpen false, so the two buttons vanish and the hint for invalid
  // ones appears.
  const isOpen = applyStatus === ApplyStatus.APPLY_STATUS_AVAILABLE && !hasBegun;
  // Approved and refused each have a closing word of their own. Any other status gets a hint
  // instead, chosen by hintFor.
  const isAgreed = applyStatus === ApplyStatus.APPLY_STATUS_APPROVE;
  const isRefused = applyStatus === ApplyStatus.APPLY_STATUS_REJECT;
  const isLeader = teamLeader === currentUserId.value;
  // Calling answer while rendering only builds the handler; nothing is sent until the press. The
  // module that answers is imported at that moment, so merely showing the card doesn't load it.
  const answer = (agrees: boolean) => async () =>
    (await import('#features/championship/joining/applications')).answerApplication(applyId, agrees);
  return (
    <TournamentGame banner={headerImg} time={gameInfo?.gameBeginTime} mode={formatIgnoringPound(gameInfo?.gameDesc)}>
      <p class="flex items-center gap-1.5">
        <AvatarImage uid={uid} size={20} class="rounded-full" />
        {formatIgnoringPound(title) || lookupMessage('championship_application_message_default_content')}
      </p>
      {isOpen && isLeader && (
        <p class="flex justify-end gap-2">
          <CapsuleButton size="small" look="quiet" onPress={answer(false)}>
            {lookupMessage('chat_group_decline')}
          </CapsuleButton>
          <CapsuleButton size="small" look="dark" onPress={answer(true)}>
            {lookupMessage('championship_application_message_button_agree')}
          </CapsuleButton>
        </p>
      )}
      {isAgreed || isRefused ? (
        <p class="text-end font-semibold text-ink-quiet">
          {lookupMessage(isAgreed ? 'championship_application_message_button_agreed' : 'championship_application_message_button_rejected')}
        </p>
      ) : (
        <p class="text-2xs text-ink-quiet">{lookupMessage(hintFor(isOpen, isLeader))}</p>
      )}
    </TournamentGame>
  );
}
