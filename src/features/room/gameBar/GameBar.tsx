/*
 * Renders a scrolling row of tools in rooms that have `outsideGame`, chosen by the game and by
 * whether the room is a competition. Ten seconds after the person sits down, `guide` either offers
 * to fill in a game card or points a hint at a tool. Hints and tools meet through `data-tool`:
 * `Tool` writes its name there and `guide` searches the bar for it. The modules behind the tools
 * are imported on tap.
 */
import type { JSX } from 'preact';
import { useEffect, useRef } from 'preact/hooks';
import { logWarn } from '#core/log';
import { topPage } from '#core/pages';
import { setScopedTimeout } from '#core/scope';
import { createNewMark, type NewMark } from '#core/store/newMark';
import { myProfile } from '#features/account';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { GameType } from '#proto/channel/joining_pb';
import { ChannelType } from '#proto/core/enums_pb';
import { showInTurn } from '#ui/overlay';
import { partOnDemand } from '#ui/partOnDemand';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { showAnchoredPopup } from '#ui/tell/anchoredPopup';
import { RedDot } from '#ui/tell/badges';
import type { Room } from '../room';
import { GameRoomId } from './GameRoomId';
import { idGuide, isCardGuideDue, linkGuide, noteCardGuide, skipForPractised } from './guides';
import { JoinTeam } from './JoinTeam';
import { isFoundByName } from './outsideGame';
import { recentEntries } from './recentEntries';
import { TeamInvite } from './TeamInvite';

const ballMark = createNewMark('game_tool_entrance_new', { ofDevice: true });

/** Only in the room of a tournament team */
const MatchStrip = partOnDemand(() => import('#features/championship/match/MatchStrip'));

/** Games whose teams and rooms others find by a code */
const joinedByCode: readonly GameType[] = [GameType.GAME_PUBG, GameType.GAME_FREE_FIRE, GameType.GAME_STUMBLE_GUYS];

const GUIDE_MS = 10_000;
const HINT_MS = 5_000;

/** Where people meet for a game outside the app: the way into the team, and what the others need to find one there. */
export function GameBar({ room }: { room: Room }) {
  const bar = useRef<HTMLDivElement>(null);
  const isTeam = room.info.has('outsideGame');
  // Calling `tell` with a kind merely builds the handler; loading and telling happen when that
  // handler runs.
  const tell = (wanted: 'identity' | 'teamCode' | 'teamLink') => async () => (await import('./tellCode')).tellCode(room, wanted);
  // Reduced to a boolean so that a move from one seat to another doesn't change the effect's
  // dependencies and restart the countdown.
  const isSeated = room.seats.mine.value !== undefined;
  useEffect(() => {
    // Failure is only logged, as the bar works without this knowledge.
    if (isTeam) skipForPractised().catch((error) => logWarn('guide', 'whether they have played before is not known', error));
  }, [room, isTeam]);
  useEffect(() => {
    if (!isTeam || !isSeated) return undefined;
    // The returned cancel function serves as the effect's cleanup, so standing up after 6 s means
    // no guide. The bar is passed as a function because its element may be gone by the time it is
    // needed.
    return setScopedTimeout(room.scope, () => void guide(room, () => bar.current, tell('identity')), GUIDE_MS);
  }, [room, isTeam, isSeated]);
  // Must stay below the hooks: they have to run in the same order on every render, whatever the
  // room is.
  if (!isTeam) return null;
  const game = room.info.game.value;

  return (
    <>
      {room.info.type === ChannelType.COMPETITION && <MatchStrip room={room} />}
      <div ref={bar} class="scrollbar-none fading-end flex shrink-0 gap-2 overflow-x-auto px-4 py-1">
        <JoinTeam room={room} />
        {game === GameType.GAME_AMONG_US && <GameRoomId room={room} />}
        <b class="shrink-0 self-center text-sm italic">{lookupMessage('send')}</b>
        {game !== GameType.GAME_STUMBLE_GUYS && (
          <Tool
            name="identity"
            label={isFoundByName(game) ? 'team_game_game_nike_name' : 'team_game_game_id'}
            picture="assets/channel/ic_game_id_send.webp"
            onTap={() => {
              // Who uses the tool no longer needs to be pointed to it, so its guide is cleared
              // here as well as when the hint is shown. The link tool does the same.
              idGuide.clear();
              return tell('identity')();
            }}
          />
        )}
        {joinedByCode.includes(game) && (
          <Tool
            label={game === GameType.GAME_STUMBLE_GUYS ? 'room_code' : 'team_game_team_code'}
            picture="assets/channel/ic_teamid.webp"
            onTap={tell('teamCode')}
          />
        )}
        {game === GameType.GAME_FREE_FIRE && (
          <Tool
            name="link"
            label="channel_team_link_entrance_text"
            picture="assets/channel/ic_teamlink.webp"
            onTap={() => {
              linkGuide.clear();
              return tell('teamLink')();
            }}
          />
        )}
        {room.info.type !== ChannelType.COMPETITION && (
          <Tool
            label="channel_game_bar_screenshot"
            picture="assets/im/dark/im_picture_nor_white.webp"
            onTap={async () => (await import('./sendScreenshot')).sendScreenshot(room)}
          />
        )}
        <Tool
          label="channel_game_tool_entrance_title"
          picture="assets/channel/channel_bottom_icon_voiceball.webp"
          isNew={ballMark.isDue()}
          onTap={async () => {
            ballMark.clear();
            const { openGameTools } = await import('#features/quick-chats/openGameTools');
            await openGameTools(room);
          }}
        />
      </div>
      <TeamInvite room={room} />
    </>
  );
}

interface ToolProps {
  /** For what points at it */
  name?: string;
  label: PlainMessageKey;
  picture: PictureName;
  isNew?: boolean;
  onTap: () => Promise<void>;
}

const Tool = ({ name, label, picture, isNew, onTap }: ToolProps) => (
  <button
    type="button"
    data-tool={name}
    class="pressable touch-target flex min-h-7 shrink-0 items-center gap-1 whitespace-nowrap rounded-full bg-white/10 px-2.5 text-2xs"
    onClick={() => void onTap()}
  >
    <Picture name={picture} class="size-3" />
    {lookupMessage(label)}
    {isNew && <RedDot size={8} class="absolute inset-e-0 top-0" />}
  </button>
);

/**
 * Undefined while there is no profile, which counts as having no card. A missing collection id has
 * to be ruled out before the call, as `guide` does.
 */
const hasCard = ({ info }: Room) => myProfile.peek()?.gameTags.some(({ id }) => id === info.more.peek()?.tagCollectionId);

/**
 * Ties a popup to its turn, its target and its mark. `tool` must equal the `name` of a `Tool`, or
 * `guide` finds nothing to point at.
 */
interface Hint {
  as: 'gameId' | 'teamLink';
  /** The tool that it points at */
  tool: string;
  content: JSX.Element;
  mark: NewMark;
}

/**
 * One hint at most for each run, with the id first: if both guides are due, the link has to wait
 * for a later run.
 */
function hintFor(game: GameType, tellId: () => void): Hint | undefined {
  if (idGuide.isDueFor(game)) return { as: 'gameId', tool: 'identity', content: <IdHint onTap={tellId} />, mark: idGuide };
  if (linkGuide.isDueFor(game)) return { as: 'teamLink', tool: 'link', content: <LinkHint />, mark: linkGuide };
  return undefined;
}

const IdHint = ({ onTap }: { onTap: () => void }) => (
  <button type="button" class="pressable flex w-46.5 max-w-full flex-col gap-1 text-start text-xs" onClick={onTap}>
    <Picture name="assets/channel/img_guide_gameid_no_content.webp" class="aspect-[186/155] h-auto w-full" />
    <span>
      {lookupMessage('channel_guide_send_game_id')}{' '}
      <b class="inline-block whitespace-nowrap rounded-full bg-accent-bright px-2 py-0.5 text-deep">{lookupMessage('go')} &gt;</b>
    </span>
  </button>
);

const LinkHint = () => (
  <span class="flex w-40.5 max-w-full flex-col gap-1 text-xs">
    <Picture name="assets/channel/img_guide_team_link.webp" class="aspect-[162/94] h-auto w-full" />
    {lookupMessage('channel_team_link_guide_desc')}
  </span>
);

/** Helps who has just sat down with players: to a card of the game, or to be found there. */
async function guide(room: Room, bar: () => HTMLElement | null, tellId: () => Promise<void>): Promise<void> {
  const game = room.info.game.peek();
  const collectionId = room.info.more.peek()?.tagCollectionId;
  // Reads everything afresh when asked, since a turn may come late: by then the bar may be
  // unmounted, another page on top, or the seat given up.
  const when = () => bar() !== null && topPage.peek()?.name === 'channel_live' && room.seats.mine.peek() !== undefined;
  // The id comes from `info.more`, which may still be empty; then neither card nor hint is offered
  // in this run.
  if (!collectionId) return;
  if (!hasCard(room)) {
    const askForCard = async () => {
      // Noted when the question really opens, so one whose turn is refused doesn't count as shown.
      noteCardGuide(game);
      // The first recent entry is offered as the identity, by name or by id depending on the game;
      // it is undefined if there is none.
      const identity = recentEntries(isFoundByName(game) ? 'gameName' : 'gameId', game).all.peek()[0];
      await (await import('#features/profile/gameCards/editGameCard')).editCardOf(collectionId, { inRoom: true, identity });
    };
    const isMatchNear = room.info.type === ChannelType.COMPETITION; // no minutes for a card then
    // The card is checked again in `when`, as it may have been made while the question waited.
    // Whoever lacks one gets no hint in this run, even if the question isn't due.
    if (!isMatchNear && isCardGuideDue(game)) await showInTurn(askForCard, { as: 'gameCard', when: () => when() && !hasCard(room) });
    return;
  }
  const hint = hintFor(game, () => void tellId());
  // The promise settles when the popup closes, which holds the turn until then. If the tool isn't
  // in the bar it settles at once and the mark stays, leaving the hint due.
  const point = () =>
    new Promise<void>((onClose) => {
      const tool = bar()?.querySelector(`[data-tool="${hint?.tool}"]`);
      if (!tool || !hint) return onClose();
      hint.mark.clear();
      showAnchoredPopup(tool, hint.content, { duration: HINT_MS, onClose });
    });
  if (hint) await showInTurn(point, { as: hint.as, when });
}
