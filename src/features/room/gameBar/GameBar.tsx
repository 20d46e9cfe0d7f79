import { signal } from '@preact/signals';
import { useEffect, useRef } from 'preact/hooks';
import { topPage } from '#core/pages';
import { preferenceStore } from '#core/store/settings';
import { myProfile } from '#features/account';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { GameType } from '#proto/channel/joining_pb';
import { MicMode } from '#proto/core/enums_pb';
import { showAnchoredPopup } from '#ui/anchoredPopup';
import { RedDot } from '#ui/badges';
import { showLocalizedToast, showRequestError } from '#ui/overlay';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { recommendBall } from '../guides/ball';
import type { Room } from '../room';
import { askForCode } from './askForCode';
import { GameRoomId } from './GameRoomId';
import { isCardGuideDue, isIdGuideDue, isLinkGuideDue, noteCardGuide, noteIdGuide, noteIdSent, noteLinkGuide } from './guides';
import { JoinTeam } from './JoinTeam';
import { isFoundByName } from './outsideGame';
import { sendScreenshot } from './sendScreenshot';

const IS_BALL_NEW = 'game_tool_entrance_new';
const isBallNew = signal(preferenceStore.get(IS_BALL_NEW, true));

const GUIDE_MS = 10_000;

/** Where people meet for a game outside the app: the way into the team, and what the others need to find one there. */
export function GameBar({ room }: { room: Room }) {
  const bar = useRef<HTMLDivElement>(null);
  const isTeam = room.info.micMode.value === MicMode.HIGH_AUDIO_QUALITY_MODE;
  const isSeated = room.seats.mine.value !== undefined;
  useEffect(() => {
    if (!isTeam || !isSeated) return undefined;
    const timer = setTimeout(() => void guide(room, bar.current!), GUIDE_MS);
    return () => clearTimeout(timer);
  }, [room, isTeam, isSeated]);
  if (!isTeam) return null;
  const game = room.info.game.value;

  const tell = (wanted: Parameters<typeof askForCode>[1]) => async () => {
    if (!room.chat.isOpenToMe.peek()) return showLocalizedToast('channel_msg_forbid_chat');
    const told = await askForCode(room, wanted);
    if (!told) return;
    try {
      await room.chat.tellCode(told.kind === 'gameName' ? 'gameId' : told.kind, told.text);
      if (wanted !== 'identity') return;
      noteIdSent();
      await recommendBall(room);
    } catch (error) {
      showRequestError(error);
    }
  };

  return (
    <div ref={bar} class="scrollbar-none flex shrink-0 gap-2 overflow-x-auto px-4 py-1">
      <JoinTeam room={room} />
      <Tool
        name="identity"
        label={isFoundByName(game) ? 'team_game_game_nike_name' : 'team_game_game_id'}
        picture="assets/channel/ic_game_id_send.webp"
        onTap={tell('identity')}
      />
      <Tool
        label={game === GameType.GAME_STUMBLE_GUYS ? 'room_code' : 'team_game_team_code'}
        picture="assets/channel/ic_teamid.webp"
        onTap={tell('teamCode')}
      />
      {game === GameType.GAME_AMONG_US && <GameRoomId room={room} />}
      {game === GameType.GAME_FREE_FIRE && (
        <Tool
          name="link"
          label="channel_team_link_entrance_text"
          picture="assets/channel/ic_teamlink.webp"
          onTap={() => {
            noteLinkGuide();
            return tell('teamLink')();
          }}
        />
      )}
      <Tool label="channel_game_bar_screenshot" picture="assets/im/dark/im_picture_nor_white.webp" onTap={() => sendScreenshot(room)} />
      <Tool
        label="channel_game_tool_entrance_title"
        picture="assets/channel/channel_bottom_icon_voiceball.webp"
        isNew={isBallNew.value}
        onTap={async () => {
          isBallNew.value = false;
          preferenceStore.set(IS_BALL_NEW, false);
          const { openGameTools } = await import('#features/quick-chats/openGameTools');
          await openGameTools(room);
        }}
      />
    </div>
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
    class="pressable touch-target relative flex h-7 shrink-0 items-center gap-1 whitespace-nowrap rounded-full bg-white/10 px-2.5 text-2xs"
    onClick={() => void onTap()}
  >
    <Picture name={picture} class="size-3" />
    {lookupMessage(label)}
    {isNew && <RedDot size={8} class="absolute inset-e-0 top-0" />}
  </button>
);

const hasCard = ({ info }: Room) => myProfile.peek()?.gameTags.some(({ id }) => id === info.more.peek()?.tagCollectionId);

/** Helps who has just sat down with players: to a card of the game, or to be found there. */
async function guide(room: Room, bar: HTMLElement): Promise<void> {
  const game = room.info.game.peek();
  const collectionId = room.info.more.peek()?.tagCollectionId;
  if (topPage.peek()?.name !== 'channel_live' || !collectionId) return;
  const pointAt = (name: string, text: PlainMessageKey) =>
    showAnchoredPopup(bar.querySelector(`[data-tool="${name}"]`)!, lookupMessage(text), { duration: 5000 });
  if (!hasCard(room)) {
    if (!isCardGuideDue(game)) return;
    noteCardGuide(game);
    await (await import('#features/profile/gameCards/editGameCard')).editCardOf(collectionId);
  } else if (isIdGuideDue(game)) {
    noteIdGuide();
    pointAt('identity', 'channel_guide_send_game_id');
  } else if (isLinkGuideDue(game)) {
    noteLinkGuide();
    pointAt('link', 'channel_team_link_guide_desc');
  }
}
