/*
 * Renders a row that scrolls sideways, with up to three groups: the person's games, one's own
 * greetings, and opening lines. The games come from the profile and show whenever there are some.
 * Greetings and lines are fetched by an effect once isWanted holds, land in two signals, and
 * render the row again as they arrive. A tap on one sends it straight away, and the button at the
 * end clears the mark for this person.
 */
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { logWarn } from '#core/log';
import { createNewMark } from '#core/store/newMark';
import { pictureOfGame } from '#features/people/gamePictures';
import { chosenTags } from '#features/profile/gameCards/gameCard';
import { openGameCard } from '#features/profile/gameCards/openGameCard';
import { lookupMessage } from '#l10n';
import type { SayHiContentConfig } from '#proto/messenger/say_hi_pb';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { TapGuard } from '#ui/press/TapGuard';
import { fetchGreetings, greetingText, isVoice, sendGreeting } from '../greetings/greetings';
import { sendText } from '../sending/sendText';
import type { Conversation } from './conversation';
import { findOpeners } from './openers';
import { usePeerProfile } from './peerProfile';

/**
 * Keyed by card id, for chips where space is short: a card with the id 'lol' reads LOL, and an id
 * that isn't listed keeps its localizedName. The chosen rank tags follow, joined with dots.
 */
const shortNames: Readonly<Record<string, string>> = { mobile_legends: 'MLBB', lol: 'LOL', cod: 'COD' };

/** What helps to begin a conversation with somebody: the games that they play, and first lines to send with a tap. */
export function QuickBar({ chat, uid }: { chat: Conversation; uid: bigint }) {
  const profile = usePeerProfile(uid);
  // The uid is part of the key, so closing the lines for one person leaves them in place for
  // others.
  const mark = createNewMark(`im_random_${uid}`);
  const openers = useSignal<readonly string[]>([]);
  const greetings = useSignal<readonly SayHiContentConfig[]>([]);
  const reader = profile?.userInfo?.gender;
  const games = profile?.gameTags ?? [];
  // Three things must hold: the gender is known, which also means that the profile has arrived,
  // the mark is due, and the person hasn't said anything here yet. Sending a first message makes
  // isSilent false and so takes the lines away.
  const isWanted = reader !== undefined && mark.isDue() && chat.isSilent.value;
  // Only isWanted is a dependency. The gender and games are read from the same profile, so both
  // are there when it turns true, and a later render with a new games array doesn't fetch again.
  useEffect(() => {
    if (!isWanted) return;
    void findOpeners(reader, games).then((lines) => {
      openers.value = lines;
    });
    // This runs beside findOpeners and not after it, so when the greetings fail, that is logged
    // and the opening lines still show.
    fetchGreetings(true).then(
      (ready) => {
        greetings.value = ready;
      },
      (error) => logWarn('chat', 'the own greetings are not known', error),
    );
  }, [isWanted]);
  // Either source is enough: no openers and two greetings give 2 > 0. isWanted is checked again
  // because the signals keep what was fetched after the lines are no longer wanted.
  const offersLines = isWanted && openers.value.length + greetings.value.length > 0;
  // With games but no lines the row stays, without the button that closes it, since that belongs
  // to the lines alone.
  if (!games.length && !offersLines) return null;

  return (
    <div class="scrollbar-none fading-end flex shrink-0 items-center gap-2 overflow-x-auto px-4 py-1.5 text-xs *:shrink-0">
      {games.map((card) => {
        const picture = pictureOfGame(card.id);
        return (
          <button
            key={card.id}
            type="button"
            class="pressable touch-target after:top-0 flex h-7.5 items-center gap-1.5 rounded-full bg-surface ps-1 pe-3 font-semibold"
            onClick={() => void openGameCard(card, uid)}
          >
            {picture && <Picture name={picture} class="size-5.5 rounded-full" />}
            {[shortNames[card.id] ?? card.localizedName, ...chosenTags(card, 'rank')].join(' · ')}
          </button>
        );
      })}
      {offersLines &&
        greetings.value.map((greeting) => (
          <TapGuard
            key={greeting.configId}
            class="touch-target flex h-7.5 items-center gap-1.5 rounded-full bg-accent/20 px-3"
            onTap={() => sendGreeting(greeting, uid)}
          >
            <Picture
              name={isVoice(greeting) ? 'assets/im/chatting_float_sayhi_voice.webp' : 'assets/im/chatting_float_sayhi_pic.webp'}
              class="size-3.5"
            />
            <bdi class="max-w-30 truncate">{greetingText(greeting)}</bdi>
          </TapGuard>
        ))}
      {offersLines &&
        openers.value.map((line) => (
          <TapGuard key={line} class="touch-target h-7.5 rounded-full bg-accent/20 px-3" onTap={() => sendText(chat, line)}>
            {line}
          </TapGuard>
        ))}
      {offersLines && (
        <CompactIconButton label={lookupMessage('cancel')} onPress={mark.clear}>
          <Picture name="assets/im/im_random_msg_close.webp" class="size-7.5" />
        </CompactIconButton>
      )}
    </div>
  );
}
