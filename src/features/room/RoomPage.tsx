/*
 * Draws a live room in two stages. Until useEntry yields a room, a bare frame shows a way back and
 * either a spinner or the failure with a retry; after that RoomScreen takes over. RoomScreen reads
 * the signals of the room to choose which blocks stand in its column, and puts the layers above
 * that column in the order of their list. Chat, bottom bar, spoken news and layers wait for
 * useDrawn, so the stage and the games come first. Most blocks sit in a SafePart of their own and
 * get the same room object, through which they share their state.
 */
import type { ComponentChildren } from 'preact';
import { useEffect } from 'preact/hooks';
import type { OpenPage, PageProps } from '#core/pages';
import { LargeGift } from '#features/gifts/effects/GiftEffects';
import { GiftLayer } from '#features/gifts/GiftLayer';
import { LatestGift } from '#features/gifts/records/LatestGift';
import { FilmPlace } from '#features/room-media/films/FilmPlace';
import { lookupMessage } from '#l10n';
import { LoadingMark } from '#ui/lists/LoadingMark';
import { SafePart } from '#ui/lists/SafePart';
import { NetworkErrorView } from '#ui/lists/StatePlaceholder';
import { partOnDemand } from '#ui/partOnDemand';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { SpokenNews } from '#ui/tell/SpokenNews';
import { useDrawn } from '#ui/useDrawn';
import { ActivityColumn } from './activities/ActivityColumn';
import { RoomBackground } from './background/RoomBackground';
import { BattleCelebration, BattleStrip } from './battle/BattleStrip';
import { BoxOpening } from './boxes/BoxEntrance';
import { EntranceLayer, EntranceName } from './entrances/EntranceLayer';
import { useEntry } from './entry/useEntry';
import { GameBar } from './gameBar/GameBar';
import { ChatInput } from './messages/ChatInput';
import { ChatLines } from './messages/ChatLines';
import { UnfoldChat } from './messages/ChatPill';
import { FlyingTexts } from './messages/FlyingTexts';
import { LatestGuest } from './messages/LatestGuest';
import { spokenLine } from './messages/spokenLine';
import { PacketEntrance } from './packets/PacketEntrance';
import { HourRain, LastHourLeaders } from './rankings/LastHour';
import type { Room } from './room';
import { SeatArea } from './seats/SeatArea';
import { BottomBar } from './tools/BottomBar';
import { RoomTips } from './top/RoomTips';
import { RoomTopBar } from './top/RoomTopBar';
import { SoundNotice } from './top/SoundNotice';
import { useTitleHint } from './top/titleHint';

/**
 * Both kinds of game take the free height of the column, hence the growing empty box as second
 * argument. BeanBubble is a layer with no place in the column, so it has none.
 */
const WebGame = partOnDemand(() => import('./WebGame'), <div class="flex-1" />);
const BeanBubble = partOnDemand(() => import('./beans/BeanBubble'));
const GameArea = partOnDemand(() => import('#features/games/GameArea'), <div class="flex-1" />);

/** What plays alone on the screen of the room. */
const Moment = ({ room }: { room: Room }) => {
  // A single value decides, so two of these can never be on the screen together. Reading it here
  // draws the layer anew whenever the moment changes; with a value that isn't named below, nothing
  // is drawn.
  const playing = room.moments.current.value;
  if (playing === 'gift') return <LargeGift room={room} />;
  if (playing === 'battle') return <BattleCelebration room={room} />;
  if (playing === 'box') return <BoxOpening room={room} />;
  return playing === 'ride' ? <EntranceLayer room={room} /> : null;
};

/** What lies over the room, the lowest first. This order alone decides: nothing in the room has a z-index against it. */
const layers = [BeanBubble, Moment, HourRain, FlyingTexts, GiftLayer, ChatInput];

/** The room: what lies over what, from the background to the bottom bar. Closing the page leaves the room running. */
export default function RoomPage({ parameters, page }: PageProps<'channel_live'>) {
  // The same hook serves both stages: enter is the retry of the error view, and giveUp is what the
  // back button calls while there is no room yet. Once the room is there, leaving goes through
  // page.close() and page.mayLeave instead.
  const { room, failure, enter, giveUp } = useEntry(parameters, page);
  // Who was lost and let in anew is in another `Room`: nothing on the screen may hold on to the one before.
  if (room) return <RoomScreen key={room.joinedAt} room={room} page={page} />;
  // Reached only without a room. The spinner stays for as long as no failure is set, so an attempt
  // that is still going on and one that hasn't begun look the same.
  return (
    <Frame>
      <div class="flex h-11 shrink-0 items-center px-3 pt-[env(safe-area-inset-top)] box-content">
        <CompactIconButton label={lookupMessage('control_back')} onPress={giveUp}>
          <Picture name="assets/login/ico_back_white.webp" class="size-6" />
        </CompactIconButton>
      </div>
      <div class="grid flex-1 place-items-center pb-11">
        {failure.value ? <NetworkErrorView error={failure.value} onRetry={enter} /> : <LoadingMark size={32} />}
      </div>
    </Frame>
  );
}

/**
 * Shared by both stages, so the ground stays the same when the room replaces the spinner. It is
 * the positioned parent for what lies absolutely in it, such as the background, and cuts off
 * whatever reaches past its edges.
 */
const Frame = ({ children }: { children: ComponentChildren }) => (
  <div class="in-room relative flex size-full flex-col overflow-hidden bg-panel text-ink">{children}</div>
);

/**
 * Builds the column from top to bottom and then the layers. It may treat the room as fixed for its
 * whole life, because RoomPage gives it a key from joinedAt and so mounts it afresh for another
 * entry.
 */
function RoomScreen({ room, page }: { room: Room; page: OpenPage }) {
  useTitleHint(room, page);
  // Hooks the chat input into leaving the page. With the input open, the first attempt to leave
  // only closes it and answers false; the next one finds it closed and answers true, so a person
  // who is writing goes back one step at a time.
  useEffect(() => {
    page.mayLeave = () => {
      // Has to be read before close() below, since the answer is about how things stood when
      // leaving was asked for. Only undefined counts as closed: an input that is open but still
      // empty holds the page back too.
      const isWriting = room.input.open.peek() !== undefined;
      room.input.close();
      return !isWriting;
    };
  }, [room, page]);
  // These three flags are independent and together choose the blocks. A web game, for instance,
  // has isWebGame true: WebGame brings its own seats, Chat is left out, and LatestGuest tells who
  // came. With hasGame the chat gets a low height that shrinks readily, and without it the chat
  // takes the space that is left.
  const hasGame = room.game.set.value !== undefined;
  const isWebGame = room.info.kind.value === 'webGame';
  const isFullScreen = room.game.isFullScreen.value;
  // On a phone that is held sideways the lower bar leads to the chat.
  const chatPlace = hasGame
    ? 'h-37 min-h-15 shrink-9 [@media(height<660px)]:h-20 sideways:hidden'
    : 'min-h-[min(96px,11vh)] flex-1 lowest:min-h-20 sideways:invisible sideways:min-h-0';
  // While this is false, empty boxes stand for the chat and the bottom bar. The one for the chat
  // carries the same chatPlace classes, so the blocks above don't jump when the lines come in.
  const isDrawn = useDrawn().value;
  return (
    <Frame>
      <RoomBackground room={room} />
      <div class="relative isolate flex min-h-0 flex-1 flex-col pt-[env(safe-area-inset-top)]">
        <RoomTopBar room={room} onMinimise={() => page.close()} />
        <SoundNotice room={room} />
        {!isFullScreen && (
          <SafePart name="stage of the room">
            <BattleStrip room={room} />
            <FilmPlace room={room} />
            <div class={hasGame ? 'contents sideways:hidden' : 'contents'}>
              <SeatArea room={room} />
            </div>
          </SafePart>
        )}
        {hasGame && (
          <SafePart name="game of the room">
            <GameArea room={room} page={page} />
          </SafePart>
        )}
        {isWebGame && (
          <SafePart name="web game of the room">
            <WebGame room={room} />
          </SafePart>
        )}
        {!hasGame && <LatestGift room={room} />}
        <LastHourLeaders room={room} />
        <RoomTips room={room} />
        {!isFullScreen && <GameBar room={room} />}
        {!isFullScreen && !isWebGame && (isDrawn ? <Chat room={room} hasGame={hasGame} class={chatPlace} /> : <div class={chatPlace} />)}
        {(isFullScreen || isWebGame) && <LatestGuest room={room} />}
        {isDrawn && <SpokenNews items={room.chat.lines} wordsOf={spokenLine} />}
        {isDrawn ? <BottomBar room={room} /> : <div class="min-h-15 shrink-0 pb-[env(safe-area-inset-bottom)]" />}
      </div>
      {isDrawn &&
        layers.map((Layer, place) => (
          <SafePart key={place} name="layer of the room" instead={() => null}>
            <Layer room={room} />
          </SafePart>
        ))}
    </Frame>
  );
}

/**
 * Chooses what hangs beside the lines. ActivityColumn brings its own PacketEntrance, so only the
 * branch with a game adds one here; put outside the choice, it would appear twice in a room
 * without a game.
 */
const Chat = ({ room, hasGame, class: className }: { room: Room; hasGame: boolean; class: string }) => (
  <SafePart name="chat of the room">
    <ChatLines room={room} class={className}>
      {hasGame ? (
        <>
          <UnfoldChat room={room} />
          <div class="absolute inset-e-24 top-0">
            <PacketEntrance room={room} />
          </div>
        </>
      ) : (
        <ActivityColumn room={room} />
      )}
      <EntranceName room={room} />
    </ChatLines>
  </SafePart>
);
