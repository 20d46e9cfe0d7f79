/*
 * Shows how a match ended, in a dialog whose picture, animations and melody follow from the
 * outcome for the signed-in person. showGameResult opens the dialog, and GameResult counts down
 * next to its close button. Players then picks one of two layouts: when sidesOf finds sides, two
 * Groups of Opponents face each other, otherwise there is a list of Ranked rows. Both layouts
 * share the gender ring, the season points and the follow button.
 */
import { useSignal } from '@preact/signals';
import { useEffect, useMemo } from 'preact/hooks';
import { currentUserId } from '#core/session';
import { FollowButton } from '#features/contacts/FollowButton';
import { lookupMessage } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import { type Melody, playOnce } from '#platform/ringTone';
import { Gender } from '#proto/core/enums_pb';
import { type ChannelGamePlayerResult, type ChannelGameResult, PlayerStatus } from '#proto/minigame/minigame_pb';
import { Animation } from '#ui/animation/Animation';
import { showAppDialog } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { useSecondsLeft } from '#ui/tell/secondsLeft';
import { badgeOf, type Outcome, outcomeOf, ranked, type Side, sidesOf } from './result';

/**
 * How long the dialog stays when nobody closes it.
 */
const SHOWN_MS = 10_000;

const victory: Melody = [
  [523, 0, 0.3],
  [659, 0.15, 0.3],
  [784, 0.3, 0.3],
  [1047, 0.45, 1.2],
];
const defeat: Melody = [
  [392, 0, 0.4],
  [330, 0.25, 0.4],
  [262, 0.5, 1],
];

/**
 * What lies beneath stays for as long as the dialog is open, while what lies above plays once and
 * is then removed. A scoreFail or a draw has the picture alone.
 */
const looks: Record<Outcome, { picture: PictureName; beneath?: PictureName; above?: PictureName }> = {
  win: {
    picture: 'assets/game/img_game_result_win.webp',
    beneath: 'assets/lottie/game/victory/bottom/data.json',
    above: 'assets/lottie/game/victory/top/data.json',
  },
  fail: { picture: 'assets/game/img_game_result_fail.webp', above: 'assets/lottie/game/fail/fail.json' },
  scoreFail: { picture: 'assets/game/img_game_result_score_fail.webp' },
  draw: { picture: 'assets/game/img_game_result_draw.webp' },
};

/** Tells everybody in the room how a match ended. It goes by itself, for the next one. */
export const showGameResult = (result: ChannelGameResult): Promise<void> =>
  showAppDialog((dialog) => <GameResult result={result} close={() => dialog.close()} />, {
    name: 'GameResultDialog',
    label: lookupMessage('channel_ranking_list_title'),
    dismissible: false, // a last tap at the game would send it away unseen
  });

function GameResult({ result, close }: { result: ChannelGameResult; close: () => void }) {
  const outcome = outcomeOf(result, currentUserId.peek());
  const { picture, beneath, above } = looks[outcome];
  const isCelebrated = useSignal(false);
  // The end is fixed at the first render. Without the memo each render, including the one for
  // every second that passes, would move it another ten seconds ahead.
  const seconds = useSecondsLeft(
    useMemo(() => Date.now() + SHOWN_MS, []),
    close,
  );
  // Every outcome but a win gets the defeat melody, a draw too. The empty list keeps it from
  // starting again with each render.
  useEffect(() => playOnce(outcome === 'win' ? victory : defeat), []);
  return (
    <div class="relative flex max-h-[85cqh] w-[calc(100cqw-48px)] max-w-90 flex-col">
      {beneath && <Animation name={beneath} class="pointer-events-none absolute inset-x-0 -top-20 mx-auto size-90" />}
      <Picture
        name={picture}
        class="relative z-1 mx-auto -mb-6 h-30 w-56 shrink-0 overflow-hidden rounded-card sideways:h-16 sideways:w-30"
      />
      <section class="relative flex min-h-0 flex-col gap-4 rounded-sheet bg-surface px-4 pt-10 pb-5 text-ink">
        <Players result={result} />
        <CapsuleButton look="dark" class="shrink-0" onPress={close}>
          {lookupMessage('close')}
          {seconds > 0 && ` (${seconds})`}
        </CapsuleButton>
      </section>
      {above && !isCelebrated.value && (
        <Animation
          name={above}
          loop={false}
          class={`pointer-events-none absolute inset-x-0 z-1 mx-auto ${outcome === 'win' ? '-top-10 size-90' : 'top-0 size-30'}`}
          onComplete={() => {
            // Takes the finished animation out of the dialog, so its last frame doesn't stay over
            // the players.
            isCelebrated.value = true;
          }}
        />
      )}
    </div>
  );
}

function Players({ result }: { result: ChannelGameResult }) {
  // Without sides to set against each other, everybody is listed in the order that ranked gives.
  const sides = sidesOf(result, currentUserId.value);
  if (!sides) {
    return (
      <ol class="-mx-4 min-h-0 overflow-y-auto">
        {ranked(result).map((one) => (
          <Ranked key={String(one.player?.uid)} result={result} one={one} />
        ))}
      </ol>
    );
  }
  // Only one against one stands side by side. As soon as either side has more players, one against
  // two for instance, the groups are stacked and the other picture stands between them.
  const isDuel = sides.every(({ players }) => players.length === 1);
  return (
    <div class={`flex min-h-0 items-center justify-evenly gap-2 overflow-y-auto ${isDuel ? '' : 'flex-col'}`}>
      <Group result={result} side={sides[0]} />
      <Picture
        name={isDuel ? 'assets/game/ic_game_result_1v1_vs.webp' : 'assets/game/ic_game_result_2v2_vs.webp'}
        class="size-10 shrink-0"
      />
      <Group result={result} side={sides[1]} />
    </div>
  );
}

const Group = ({ result, side: { players, team, isFirst } }: { result: ChannelGameResult; side: Side }) => {
  // The localized name goes first, and the plain description steps in when formatting leaves it
  // empty. The name is shown only above a side of several players; a lone player gets a larger
  // avatar instead.
  const name = team?.team && (formatIgnoringPound(team.team.localizableTeamDesc) || team.team.teamDesc);
  return (
    <div class="flex min-w-0 flex-col items-center gap-2">
      {players.length > 1 && name && (
        <b class={`rounded-full px-3 text-xs ${isFirst ? 'bg-golden text-on-gold' : 'bg-fill text-ink-quiet'}`}>{name}</b>
      )}
      <div class="flex flex-wrap justify-center gap-2">
        {players.map((one) => (
          <Opponent key={String(one.player?.uid)} result={result} one={one} size={players.length > 1 ? 50 : 80} />
        ))}
      </div>
    </div>
  );
};

/**
 * Any gender but MALE, also a missing one, gets the second colour.
 */
const ring = (gender: Gender | undefined) => ({ boxShadow: `0 0 0 2px ${gender === Gender.MALE ? '#49BAFB' : '#F8829D'}` });

/** Points of the season, where the service shows them: "List points: +12" */
function Points({ result, uid }: { result: ChannelGameResult; uid: bigint }) {
  // The map has its keys as strings, hence the template around the bigint. No entry, or one that
  // isn't to be shown, leaves the line out.
  const season = result.seasonRankInfo[`${uid}`];
  if (!season?.isShow) return null;
  // Only a gain needs a sign put before it: 12 becomes "+12", while 0 stays "0" and -5 brings its
  // own minus.
  const points = season.score > 0 ? `+${season.score}` : String(season.score);
  return (
    <span class="text-2xs text-ink-quiet">
      {lookupMessage('channel_game_rank_score')}: <bdi>{points}</bdi>
    </span>
  );
}

/**
 * There is no button for oneself, nor for uid 0n, which stands in where a result has no player.
 */
const Follow = ({ uid, brief }: { uid: bigint; brief?: boolean }) =>
  uid && uid !== currentUserId.value ? <FollowButton uid={uid} source="mini_game" onlyToFollow brief={brief} /> : null;

interface OneProps {
  result: ChannelGameResult;
  one: ChannelGamePlayerResult;
}

/**
 * One player of a side, with the badge that badgeOf picks by the type of result, if it picks one.
 */
function Opponent({ result, one, size }: OneProps & { size: number }) {
  const { uid = 0n, nickname, gender } = one.player ?? {};
  const badge = badgeOf(result.gameResultType, one);
  return (
    <div class="flex w-25 min-w-0 flex-col items-center gap-1 text-center">
      <span class="relative">
        <AvatarImage uid={uid} size={size} class="rounded-full" style={ring(gender)} />
        {badge && <Picture name={badge} class="absolute inset-x-0 -bottom-1 mx-auto h-5 w-14" />}
      </span>
      <bdi class="mt-1 line-clamp-2 font-semibold text-xs">{nickname}</bdi>
      <Points result={result} uid={uid} />
      <Follow uid={uid} />
    </div>
  );
}

/**
 * Found by place minus one, so the order matters; from the fourth place on there is no medal.
 */
const medals: readonly PictureName[] = [
  'assets/game/img_game_result_score_champion.webp',
  'assets/game/img_game_result_score_second.webp',
  'assets/game/img_game_result_score_third.webp',
];

function Ranked({ result, one: { player, data } }: OneProps) {
  const { uid = 0n, nickname, gender, status } = player ?? {};
  // Missing data and an order of 0, which protobuf gives for an unset number, both count as the
  // first place.
  const place = data?.order || 1;
  const hasLeft = status === PlayerStatus.ESCAPE;
  // Whoever left the match gets the bare number in place of a medal, even among the first three,
  // and the escape picture over the avatar.
  const medal = hasLeft ? undefined : medals[place - 1];
  return (
    <li class={`flex min-h-18 items-center gap-3 px-4 @max-[340px]:gap-2 ${uid === currentUserId.value ? 'bg-accent/10' : ''}`}>
      {medal ? <Picture name={medal} class="size-8 shrink-0" /> : <b class="w-8 shrink-0 text-center text-ink-quiet text-lg">{place}</b>}
      <span class="relative shrink-0">
        <AvatarImage uid={uid} size={42} class="rounded-full" style={ring(gender)} />
        {hasLeft && <Picture name="assets/game/ico_game_escape.webp" class="absolute inset-0 size-10.5" />}
        {data?.mvp && <Picture name="assets/game/ic_game_mvp.webp" class="absolute inset-x-0 -bottom-1 mx-auto h-4 w-12" />}
      </span>
      <span class="flex min-w-0 flex-1 flex-col">
        <bdi class="line-clamp-2 font-semibold text-sm">{nickname}</bdi>
        <Points result={result} uid={uid} />
        <Figures hits={data?.hitNum ?? 0} exp={data?.exp ?? 0} />
      </span>
      {result.gameOpt?.withScore && (
        <b class="text-sm">
          {data?.score} {result.gameOpt.scoreUnit}
        </b>
      )}
      <Follow uid={uid} brief />
    </li>
  );
}

/**
 * The comparisons give false for a 0, which Preact leaves out; a bare number before the && would
 * print the 0 itself. With neither hits nor exp the whole row goes.
 */
const Figures = ({ hits, exp }: { hits: number; exp: number }) =>
  hits > 0 || exp > 0 ? (
    <span class="flex items-center gap-1 text-2xs text-ink-quiet">
      {hits > 0 && <Picture name="assets/game/ic_game_kill.webp" class="size-4" />}
      {hits > 0 && hits}
      {exp > 0 && <Picture name="assets/game/ico_game_exp.webp" class="size-4" />}
      {exp > 0 && exp}
    </span>
  ) : null;
