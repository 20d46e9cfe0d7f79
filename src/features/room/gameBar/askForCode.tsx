/*
 * Runs the sheet in which a person enters or picks an ID, a name, a team code or a team link.
 * askForCode settles which kind is wanted and opens the sheet; the sheet passes the text to the
 * caller's deliver and closes with it once that has succeeded. Typed text and tapped entries meet
 * in the same inner function, so both are delivered, remembered and reported alike. The game of
 * the room decides the wording, the filter on typing and which remembered entries appear.
 */
import { useSignal } from '@preact/signals';
import { useEffect, useMemo } from 'preact/hooks';
import { myProfile } from '#features/account';
import { gameIdOfCard } from '#features/profile/gameCards/gameCard';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { readClipboard } from '#platform/clipboard';
import { GameType } from '#proto/channel/joining_pb';
import { ChannelType } from '#proto/core/enums_pb';
import { runWithLoading, showAppDialog, showLocalizedToast, showRequestError, showSheet } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { TextField } from '#ui/write/TextField';
import type { Room } from '../room';
import { isFoundByName, openGame } from './outsideGame';
import { type CodeKind, recentEntries } from './recentEntries';

interface Words {
  title: PlainMessageKey;
  tip?: PlainMessageKey;
  hint: PlainMessageKey;
}

/**
 * roomCode is no kind of its own: it lends its words to teamCode in Stumble Guys, while the kind
 * that is delivered and stored stays teamCode.
 */
const words: Readonly<Record<CodeKind | 'roomCode', Words>> = {
  gameId: { title: 'team_game_game_id_title', hint: 'team_game_game_id_hint' },
  gameName: { title: 'team_game_game_nike_name_title', hint: 'team_game_game_nike_name_hint' },
  teamCode: { title: 'team_game_team_code', tip: 'team_game_team_code_tip', hint: 'team_game_team_code_hint' },
  roomCode: { title: 'room_code', tip: 'room_code_subtitle', hint: 'room_code_input_tips' },
  teamLink: { title: 'channel_team_link_send_dialog_title', hint: 'channel_team_link_send_dialog_input_hint' },
};

/**
 * Bounds what can be typed for all kinds but links, which have no maximum.
 */
const LONGEST = 100;
/**
 * Checked on sending, not while typing, so that the person is told why the ID doesn't go through.
 */
const LONGEST_IN_TOURNAMENT = 15;

/** What of an entered text can be the wanted one: games number people and teams, and some add a zone in brackets. */
function limitFor(kind: CodeKind, game: GameType): ((text: string) => string) | undefined {
  // Names and links stay as typed. Having no filter also means that the field gets no numeric
  // keypad.
  if (kind === 'gameName' || kind === 'teamLink') return undefined;
  // Cuts at the first bracket, so "12345678 (2001)" becomes "12345678" and the zone's digits don't
  // run into the ID. Removing non-digits as below would give "123456782001".
  if (kind === 'gameId' && game === GameType.GAME_MLBB) return (text) => text.split('(', 1)[0]!.trim();
  // Drops whatever isn't a digit, so "ID 5123-456" becomes "5123456".
  return (text) => text.replace(/\D/g, '');
}

/**
 * The person's card for the room's game, or undefined while the profile or the room's details are
 * missing. It reads both signals by value, so a sheet that calls it while rendering follows later
 * changes.
 */
const ownCard = ({ info }: Room) => myProfile.value?.gameTags.find(({ id }) => id === info.more.value?.tagCollectionId);

/**
 * What was delivered: the text is the one that deliver accepted, and the kind tells how to read
 * it.
 */
export interface Code {
  kind: CodeKind;
  text: string;
}

/**
 * Asks for something that the others need to play along: it is entered, or picked from what was told before. What `deliver`
 * refuses can be corrected, and isn't proposed the next time.
 */
export async function askForCode(
  room: Room,
  wanted: 'identity' | 'teamCode' | 'teamLink',
  deliver: (code: Code) => Promise<void>,
): Promise<Code | undefined> {
  // Read once: the kind is fixed when the sheet opens.
  const game = room.info.game.peek();
  // An identity is a name where players are found by name and a number elsewhere: Roblox gives
  // gameName, PUBG gives gameId. The other two wishes are kinds already.
  const kind = wanted !== 'identity' ? wanted : isFoundByName(game) ? 'gameName' : 'gameId';
  const { title } = words[kind === 'teamCode' && game === GameType.GAME_STUMBLE_GUYS ? 'roomCode' : kind];
  // The sheet gets its result through onSent, which runs after deliver has succeeded. A returned
  // code has therefore been delivered already, and callers needn't send it again.
  const text = await showSheet<string>((sheet) => <CodeSheet room={room} kind={kind} deliver={deliver} onSent={sheet.close} />, {
    name: 'channel_team_game_id',
    title: lookupMessage(title),
    inRoom: true,
  });
  return text ? { kind, text } : undefined;
}

interface CodeSheetProps {
  room: Room;
  kind: CodeKind;
  deliver: (code: Code) => Promise<void>;
  /**
   * Called with the delivered text; it closes the sheet and thereby settles the promise in
   * askForCode.
   */
  onSent: (text: string) => void;
}

function CodeSheet({ room, kind, deliver, onSent }: CodeSheetProps) {
  const game = room.info.game.value;
  const { title, tip, hint } = words[kind === 'teamCode' && game === GameType.GAME_STUMBLE_GUYS ? 'roomCode' : kind];
  // Each call of recentEntries reads the store and makes a new signal. Kept across renders, the
  // list drawn here is the one that add and remove change.
  const recent = useMemo(() => recentEntries(kind, game), [kind, game]);
  const value = useSignal('');
  const text = value.value.trim();
  useEffect(() => {
    // The clipboard is read for links alone, once when the sheet appears.
    if (kind !== 'teamLink') return;
    // Games copy it, so that it can be pasted here.
    void readClipboard().then((copied) => {
      // The read takes a while, so the copied link fills the field just when it is still empty and
      // never replaces what was typed meanwhile.
      if (copied.startsWith('https://')) value.value ||= copied;
    });
  }, []);
  const card = ownCard(room);
  // Cards hold identities, so codes and links have no entry of the person's own.
  const own = kind === 'gameId' || kind === 'gameName' ? card && gameIdOfCard(card) : undefined;
  const limit = limitFor(kind, game);
  const isTournament = room.info.type === ChannelType.COMPETITION && kind === 'gameId';
  async function tell(code: string) {
    try {
      // The order matters: a rejection skips both lines below, so the text is not remembered and
      // the sheet stays open with the field as it was.
      await runWithLoading(() => deliver({ kind, text: code }));
      // The card's own ID has its entry already; remembering it too would use up one of the few
      // places.
      if (code !== own) recent.add(code);
      onSent(code);
    } catch (error) {
      showRequestError(error);
    }
  }
  function send() {
    // The button is disabled without text, but the Enter key gets here all the same.
    if (!text) return undefined;
    // Counts the trimmed text: 15 characters pass, 16 bring up the message and nothing is
    // delivered.
    if (isTournament && text.length > LONGEST_IN_TOURNAMENT) return showLocalizedToast('team_game_game_id_championship_too_long');
    return tell(text);
  }
  // Decides on two things: whether the list is drawn, and whether Mobile Legends players are
  // offered help with finding their ID.
  const hasNone = !own && !recent.all.value.length;
  return (
    <div class="flex flex-col gap-4 px-4 pb-6">
      {tip && <p class="text-ink-quiet text-xs">{lookupMessage(tip)}</p>}
      {isTournament && <p class="text-ink-quiet text-xs">{lookupMessage('team_game_game_id_championship_hint')}</p>}
      {!hasNone && (
        <ul class="flex flex-wrap gap-2">
          {own && <Entry text={own} isOwn onPick={tell} />}
          {recent.all.value.map((entry) => entry !== own && <Entry key={entry} text={entry} onPick={tell} onRemove={recent.remove} />)}
        </ul>
      )}
      {hasNone && kind === 'gameId' && game === GameType.GAME_MLBB && (
        <button
          type="button"
          class="pressable touch-target self-start rounded-full bg-fill px-3 py-1.5 text-xs"
          onClick={() => void explainId(room)}
        >
          {lookupMessage('channel_game_mlbb_id_guide')}
        </button>
      )}
      <TextField
        value={value}
        label={lookupMessage(title)}
        hint={lookupMessage(hint)}
        limit={limit}
        inputMode={limit && 'numeric'}
        maxLength={kind === 'teamLink' ? undefined : LONGEST}
        type={kind === 'teamLink' ? 'url' : 'text'}
        autoFocus
        onEnter={send}
      />
      <CapsuleButton wide disabled={!text} onPress={send}>
        {lookupMessage('send')}
      </CapsuleButton>
    </div>
  );
}

/** "https://ff…8xK2q" */
function shortened(text: string): string {
  // The part before the first dot. Together with the last five characters it stands for a long
  // link; texts of up to 12 characters and those that don't begin with "http" are shown whole.
  const [head] = text.split('.', 1);
  return text.startsWith('http') && text.length > 12 ? `${head}…${text.slice(-5)}` : text;
}

interface EntryProps {
  text: string;
  /** From the person's own game card, where it stays */
  isOwn?: boolean;
  onPick: (text: string) => unknown;
  /**
   * Left out for the entry from the card, which then has no button for removing it.
   */
  onRemove?: (text: string) => void;
}

/** Something told before: a tap tells it again. */
const Entry = ({ text, isOwn, onPick, onRemove }: EntryProps) => (
  <li class={`flex h-8 items-center rounded-full font-semibold text-xs ${isOwn ? 'bg-golden text-on-gold' : 'bg-fill'}`}>
    <button type="button" class="pressable touch-target max-w-60 truncate px-3" onClick={() => onPick(text)}>
      <bdi>{shortened(text)}</bdi>
    </button>
    {onRemove && (
      <CompactIconButton label={`${lookupMessage('control_remove')}: ${text}`} class="-ms-2 me-1" onPress={() => onRemove(text)}>
        <Picture name="assets/channel/tag_delete.webp" class="size-4 text-ink-quiet" />
      </CompactIconButton>
    )}
  </li>
);

/** Shows where the game keeps a player's number. */
const explainId = (room: Room): Promise<void> =>
  showAppDialog(
    (dialog) => (
      <div class="relative flex w-80 max-w-[calc(100cqw-48px)] flex-col gap-4 rounded-sheet bg-surface p-6 text-center text-ink">
        <CompactIconButton label={lookupMessage('close')} class="absolute! inset-e-3 top-3" onPress={() => dialog.close()}>
          <Picture name="assets/channel/ic_search_close1.webp" class="size-5 text-ink-faint" />
        </CompactIconButton>
        <h2 class="px-6 font-semibold text-base">{lookupMessage('game_send_mlbb_dialog_title')}</h2>
        <p class="text-ink-quiet text-sm">{lookupMessage('game_send_mlbb_dialog_content')}</p>
        <Picture name="assets/channel/guide_mlbb_tips.webp" class="h-auto w-full rounded-card-small" />
        <CapsuleButton
          wide
          look="dark"
          onPress={() => {
            dialog.close();
            // Besides leading to the game, this reports the start to the service; a failure of
            // that report is logged, not shown.
            openGame(room);
          }}
        >
          {lookupMessage('game_send_mlbb_dialog_btn')}
        </CapsuleButton>
      </div>
    ),
    { name: 'MlbbIdGuideDialog', label: lookupMessage('game_send_mlbb_dialog_title') },
  );
