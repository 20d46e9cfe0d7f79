/*
 * Shows a battle between two rooms, first as a strip in the room and then as a celebration laid
 * over it. Both parts read the signals of room.battle, which pushes and the room's details fill,
 * and keep no state of their own. The strip picks one of three looks: searching, folded or full.
 * Taps write isFolded back, open the battle page or lead to a room or a person. When the countdown
 * stands at zero the strip asks the service for the end, while the celebration runs the timer that
 * takes itself away.
 */
import { useEffect } from 'preact/hooks';
import { clockText } from '#core/clock';
import { logInfo } from '#core/log';
import type { PkSide } from '#core/pkSides';
import { isRightToLeft, lookupMessage } from '#l10n';
import { type PkChannel, type PkInfo, PkMode } from '#proto/topic_channel/pk_pb';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { avatarUrl } from '#ui/pictures/addresses';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { openUserCard } from '../card/openUserCard';
import { lookInto } from '../enterInvited';
import { ScoreBar } from '../pk/ScoreBar';
import type { Room } from '../room';
import { closeBattlePage, openBattlePage } from './openBattlePage';

/** The two rooms that play against each other, or the search for another one. */
export function BattleStrip({ room }: { room: Room }) {
  const { running, isMatching, isFolded, secondsLeft, settle } = room.battle;
  const info = running.value;
  // A plain yes or no, so the effect below runs when the time is up and not on each tick. The
  // countdown counts only while a battle is there.
  const isDue = info !== undefined && secondsLeft.value === 0;
  useEffect(() => {
    if (!isDue) return undefined;
    // The second of waiting leaves room for the pkFinish push. If it comes in time, running is
    // emptied, isDue turns false and the cleanup drops the request.
    const timer = setTimeout(() => {
      // The result is not used here: settle empties running itself, but only if the answer says
      // finished and the same pkId is still running. A failure is merely logged, and the strip
      // stays until a push or new room details change running.
      settle(info.pkId).catch((error) => logInfo('channel_live_manager', `getPkResult failed at ${error}`));
    }, 1000);
    return () => clearTimeout(timer);
  }, [isDue]);
  // A running battle goes before a search. Both rooms must be present, since everything below
  // reads them without asking again; with one absent, the strip falls back to the search button or
  // to nothing.
  if (!info?.fromChannel || !info.toChannel) return isMatching.value ? <Matching /> : null;
  // The order is that of the battle, not "own room first": the challenger stays at index 0 on both
  // rooms' screens.
  const sides = [info.fromChannel, info.toChannel] as const;
  return isFolded.value ? <FoldedBattle room={room} sides={sides} /> : <Battle room={room} sides={sides} info={info} />;
}

/**
 * A tap only opens the battle page. The button goes when isMatching turns false: by a push, by the
 * start of a battle or when the search expires.
 */
const Matching = () => (
  <button
    type="button"
    class="pressable touch-target mx-3 mb-1 flex min-h-6 shrink-0 items-center gap-1 self-end rounded-full bg-[#260038] px-2 text-2xs text-white/60"
    onClick={openBattlePage}
  >
    <Picture name="assets/lottie/pk_game/pk_gameing/data.json" class="size-4" />
    {lookupMessage('channel_pk_game_matching')}
    <Picture name="assets/my/ic_general_arrows_unfold_white.webp" class="size-3" />
  </button>
);

/**
 * The position carries meaning: index 0 is fromChannel, red, at the start and "left" for the list
 * of givers; index 1 is toChannel, blue, at the end and "right". Swapping the two would mix up all
 * of these.
 */
type Sides = readonly [PkChannel, PkChannel];

/** The first room is red, the other one blue. */
const colours = ['bg-linear-to-r from-[#FF0936] to-[#FF6086]', 'bg-linear-to-r from-[#3B95FF] to-[#7F78FF]'] as const;
/**
 * Keeps the order of the sides, so that each score meets its own colour in ScoreBar.
 */
const scoresOf = ([one, other]: Sides) => [one.score, other.score] as const;

/**
 * Digits of equal width keep the row from shifting while the seconds run.
 */
const Clock = ({ room }: { room: Room }) => (
  <span role="timer" class="tabular-nums">
    {clockText(room.battle.secondsLeft.value)}
  </span>
);

/** One low line, for who wants to see the room. */
const FoldedBattle = ({ room, sides }: { room: Room; sides: Sides }) => (
  <button
    type="button"
    aria-expanded={false}
    class="pressable touch-target mx-3 mb-1 flex min-h-5 shrink-0 items-center gap-1.5 text-2xs text-white"
    onClick={() => (room.battle.isFolded.value = false)}
  >
    <ScoreBar
      scores={scoresOf(sides)}
      colours={colours}
      least={36}
      edges={[8, 8]}
      class="h-3.5 flex-1 overflow-y-clip rounded-full text-[9px]"
    />
    <Picture name="assets/lottie/pk_game/pk_gameing/data.json" class="size-4" />
    <Clock room={room} />
    <Picture name="assets/my/ic_general_arrows_unfold_white.webp" class="size-3" />
  </button>
);

/** Both rooms with their points and who gives most. The other room is one tap away. */
const Battle = ({ room, sides, info: { pkId, pkMode } }: { room: Room; sides: Sides; info: PkInfo }) => (
  <section class="relative mx-3 mb-1 h-18 shrink-0 overflow-hidden rounded-chip bg-[#260038] bg-[radial-gradient(circle_at_0_0,#D20061,transparent_60%),radial-gradient(circle_at_100%_0,#0069D3,transparent_60%)] text-white rtl:bg-[radial-gradient(circle_at_100%_0,#D20061,transparent_60%),radial-gradient(circle_at_0_0,#0069D3,transparent_60%)]">
    <button
      type="button"
      aria-label={lookupMessage('in_channel_pk_contribution_list_title')}
      class="pressable absolute inset-x-10 bottom-3 flex h-5 text-xs"
      onClick={() => void import('../pk/PkGivers').then(({ openPkContribution }) => openPkContribution(room, sideOf(room, sides), pkId))}
    >
      <ScoreBar scores={scoresOf(sides)} colours={colours} least={80} edges={[38, 38]} class="h-5 w-full" />
    </button>
    {sides.map((side, index) => (
      <Side key={side.channelId} room={room} side={side} place={index ? 'end' : 'start'} />
    ))}
    <button
      type="button"
      aria-label={lookupMessage('in_channel_pk_start_rules')}
      class="pressable touch-target absolute! inset-x-0 top-0 mx-auto flex min-h-5 w-fit items-center gap-1 rounded-b-chip border border-white/20 border-t-0 bg-[#260038] px-2 text-2xs"
      onClick={openBattlePage}
    >
      <Picture name="assets/lottie/pk_game/pk_gameing/data.json" class="size-4" />
      <Clock room={room} />
      {pkMode === PkMode.PK_MODE_RANK_RACE && <b class="text-gold-pale italic">{lookupMessage('channel_pk_rank_race')}</b>}
      <Picture name="assets/channel/ic_bind_cp_help.webp" class="size-3" />
    </button>
    <CompactIconButton
      label={lookupMessage('channel_minimize_text')}
      class="absolute! inset-e-0 top-0 size-5 rounded-es-chip bg-white/20"
      onPress={() => (room.battle.isFolded.value = true)}
    >
      <Picture name="assets/common/ic_arrow_unfold.webp" class="size-3" />
    </CompactIconButton>
  </section>
);

/**
 * Tells on which side this room plays, so that the list opens with its own givers. With sides 5
 * and 7, room 7 gets "right" and room 5 "left"; an id that is neither would get "left" too.
 */
const sideOf = ({ id }: Room, [, second]: Sides): PkSide => (second.channelId === id ? 'right' : 'left');

/**
 * Offsets count from start and end, so they mirror by themselves in right-to-left languages. At 4
 * px a step the room picture begins at 12 and, being 44 wide, ends at 56; the name follows at 62,
 * and the giver at 46 overlaps the picture's corner. The classes are written out whole because
 * Tailwind finds only complete names in the source.
 */
const places = {
  start: { room: 'inset-s-3', name: 'inset-s-15.5', giver: 'inset-s-11.5' },
  end: { room: 'inset-e-3', name: 'inset-e-15.5 text-end', giver: 'inset-e-11.5' },
};

/**
 * Returns loose pieces without a box around them: they are placed against the section in Battle,
 * which must stay "relative". The name starts at 62 px and is half the width less 70 px, so it
 * ends 8 px before the middle.
 */
function Side({ room, side: { channelId, channelName, pkMvpUser }, place }: { room: Room; side: PkChannel; place: 'start' | 'end' }) {
  // Decides which of the two buttons works. The picture of a room leads there only if it is the
  // other one, and the card of a giver opens only on this room's side, because openUserCard is
  // given this room.
  const isHere = channelId === room.id;
  return (
    <>
      <button
        type="button"
        disabled={isHere}
        aria-label={channelName}
        class={`pressable absolute bottom-2 flex disabled:opacity-100 ${places[place].room}`}
        onClick={() => void lookInto(channelId)}
      >
        <AvatarImage uid={channelId} url={avatarUrl('channel', channelId, '')} size={44} class="rounded-chip border border-white/20" />
      </button>
      <span aria-hidden class={`absolute top-5.5 w-[calc(50%-70px)] truncate text-2xs text-white/80 ${places[place].name}`}>
        <bdi class="own-end">{channelName}</bdi>
      </span>
      {pkMvpUser && (
        <button
          type="button"
          disabled={!isHere}
          aria-label={pkMvpUser.nickname}
          class={`pressable absolute bottom-1 flex disabled:opacity-100 ${places[place].giver}`}
          onClick={() => void openUserCard(room, pkMvpUser.uid)}
        >
          <AvatarImage uid={pkMvpUser.uid} size={25} class="rounded-full border border-gold-pale" />
        </button>
      )}
    </>
  );
}

/** A battle begins, or somebody gives first, for all to see. */
export function BattleCelebration({ room: { battle } }: { room: Room }) {
  const what = battle.celebration.value;
  // The time on screen starts here, when the celebration is drawn, and not when the push arrives.
  // One that is never drawn is dropped by battle.ts after 15 s.
  useEffect(() => {
    // Only a start closes the page; a first gift leaves it open.
    if (what?.kind === 'start') closeBattlePage();
    const timer = what && setTimeout(battle.endCelebration, what.lengthMs);
    // Each celebration is a new object, so a change of it clears the old timer, which could
    // otherwise end the next one too early. With nothing to show the timer is undefined, and
    // clearing that does nothing.
    return () => clearTimeout(timer);
  }, [what]);
  // Stands below the effect because hooks must run in the same order on each render, also when
  // there is nothing to show.
  if (!what) return null;
  return (
    <div role="status" class="pointer-events-none absolute inset-0 grid place-items-center bg-black/80">
      {what.kind === 'start' ? (
        <div class="relative grid animate-pop-in place-items-center">
          <Picture
            name={
              isRightToLeft.value ? 'assets/lottie/pk_game/pk_game_start_rtl/data.json' : 'assets/lottie/pk_game/pk_game_start/data.json'
            }
            class="size-80"
          />
          <div class="absolute inset-x-0 bottom-8 flex justify-between px-6 text-white">
            {[what.info.fromChannel, what.info.toChannel].map(
              (channel) =>
                channel && (
                  <span key={channel.channelId} class="flex w-28 flex-col items-center gap-1 text-center text-xs">
                    <AvatarImage uid={channel.channelId} url={avatarUrl('channel', channel.channelId, '')} size={64} class="rounded-card" />
                    <span dir="auto" class="line-clamp-2">
                      {channel.channelName}
                    </span>
                  </span>
                ),
            )}
          </div>
        </div>
      ) : (
        <div class="relative grid animate-pop-in place-items-center">
          <Picture name="assets/lottie/pk_game/pk_game_first_gift/data.json" class="size-50" />
          <AvatarImage uid={what.uid} size={56} class="absolute! bottom-4 rounded-full border-2 border-white" />
        </div>
      )}
    </div>
  );
}
