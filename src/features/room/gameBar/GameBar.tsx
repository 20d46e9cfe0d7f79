import { signal, useSignal } from '@preact/signals';
import { useEffect, useRef } from 'preact/hooks';
import { topPage } from '#core/pages';
import { preferenceStore } from '#core/store/settings';
import { myProfile } from '#features/account';
import { gameIdOfCard } from '#features/profile/gameCards/gameCard';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { GameType } from '#proto/channel/joining_pb';
import { MicMode } from '#proto/core/enums_pb';
import { showAnchoredPopup } from '#ui/anchoredPopup';
import { RedDot } from '#ui/badges';
import { CapsuleButton } from '#ui/CapsuleButton';
import { showLocalizedToast, showRequestError, showSheet } from '#ui/overlay';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { TextField } from '#ui/TextField';
import type { Room } from '../room';
import { isCardGuideDue, isIdGuideDue, noteCardGuide, noteIdGuide, noteIdSent } from './guides';

const IS_BALL_NEW = 'game_tool_entrance_new';
const isBallNew = signal(preferenceStore.get(IS_BALL_NEW, true));

const GUIDE_MS = 10_000;
const LONGEST = 40;
const named: readonly GameType[] = [GameType.GAME_ROBLOX, GameType.GAME_COD, GameType.GAME_AMONG_US];

/** Where people meet for a game outside the app: tells the others how to find one there. */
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
  const isNamed = named.includes(room.info.game.value);

  async function sendGameId() {
    const card = ownCard(room);
    const text = await askForText(
      isNamed ? 'team_game_game_nike_name_title' : 'team_game_game_id_title',
      isNamed ? 'team_game_game_nike_name_hint' : 'team_game_game_id_hint',
      card && gameIdOfCard(card),
    );
    if (!text) return;
    noteIdSent();
    await room.chat.tellCode('gameId', text).catch(showRequestError);
  }
  async function sendTeamCode() {
    const text = await askForText('team_game_team_code_title', 'team_game_team_code_hint');
    if (text) await room.chat.tellCode('teamCode', text).catch(showRequestError);
  }
  const ifAllowed = (action: () => Promise<void>) => () =>
    room.chat.isOpenToMe.peek() ? void action() : showLocalizedToast('channel_msg_forbid_chat');

  return (
    <div ref={bar} class="flex shrink-0 gap-2 px-4 pb-1">
      <Tool
        label={isNamed ? 'team_game_game_nike_name' : 'team_game_game_id'}
        picture="assets/channel/ic_game_id_send.webp"
        onTap={ifAllowed(sendGameId)}
      />
      <Tool label="team_game_team_code" picture="assets/channel/ic_game_id_send.webp" onTap={ifAllowed(sendTeamCode)} />
      <Tool
        label="channel_game_tool_entrance_title"
        picture="assets/channel/channel_bottom_icon_voiceball.webp"
        isNew={isBallNew.value}
        onTap={() => {
          isBallNew.value = false;
          preferenceStore.set(IS_BALL_NEW, false);
          void import('#features/quick-chats/openGameTools').then(({ openGameTools }) => openGameTools(room));
        }}
      />
    </div>
  );
}

interface ToolProps {
  label: PlainMessageKey;
  picture: PictureName;
  isNew?: boolean;
  onTap: () => void;
}

const Tool = ({ label, picture, isNew, onTap }: ToolProps) => (
  <button
    type="button"
    class="pressable touch-target relative flex h-6 items-center gap-1 rounded-full bg-white/10 px-2.5 text-2xs"
    onClick={onTap}
  >
    <Picture name={picture} class="size-3" />
    {lookupMessage(label)}
    {isNew && <RedDot size={8} class="absolute inset-e-0 top-0" />}
  </button>
);

const askForText = (title: PlainMessageKey, hint: PlainMessageKey, known = ''): Promise<string | undefined> =>
  showSheet<string>((sheet) => <CodeField title={title} hint={hint} known={known} onSend={sheet.close} />, {
    name: 'channel_team_game_id',
    title: lookupMessage(title),
    inRoom: true,
  });

interface CodeFieldProps {
  title: PlainMessageKey;
  hint: PlainMessageKey;
  known: string;
  onSend: (text: string) => void;
}

function CodeField({ title, hint, known, onSend }: CodeFieldProps) {
  const value = useSignal(known);
  const text = value.value.trim();
  return (
    <div class="flex flex-col gap-4 px-4 pb-6">
      <TextField value={value} label={lookupMessage(title)} hint={lookupMessage(hint)} maxLength={LONGEST} autoFocus />
      <CapsuleButton wide disabled={!text} onPress={() => onSend(text)}>
        {lookupMessage('send')}
      </CapsuleButton>
    </div>
  );
}

const ownCard = ({ info }: Room) => myProfile.peek()?.gameTags.find(({ id }) => id === info.more.peek()?.tagCollectionId);

/** Helps who has just sat down with players: to a card of the game, or to be found there. */
async function guide(room: Room, bar: HTMLElement): Promise<void> {
  const game = room.info.game.peek();
  const collectionId = room.info.more.peek()?.tagCollectionId;
  if (topPage.peek()?.name !== 'channel_live' || !collectionId) return;
  if (ownCard(room)) {
    if (!isIdGuideDue(game)) return;
    noteIdGuide();
    showAnchoredPopup(bar.firstElementChild!, lookupMessage('channel_guide_send_game_id'), { duration: 5000 });
  } else if (isCardGuideDue(game)) {
    noteCardGuide(game);
    await (await import('#features/profile/gameCards/editGameCard')).editCardOf(collectionId);
  }
}
