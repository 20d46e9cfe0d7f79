/*
 * Connects a room to the game page in an iframe, with messages going both ways. The state starts
 * at 'asking', moves to 'loading' once the address has passed its check, and to 'playing' when
 * loaded has opened the line and introduced the person. From then on watches pass on players,
 * results, visibility and voice levels, while receive answers the page's requests from one table.
 * The scope ends it all and closes the line.
 */
import { computed, type ReadonlySignal, signal } from '@preact/signals';
import { logInfo, logWarn } from '#core/log';
import { type Scope, watch } from '#core/scope';
import { currentUserId } from '#core/session';
import { myUserInfo } from '#features/account';
import type { Room } from '#features/room/room';
import { isTrusted } from '#features/web/trustedPages';
import { currentLanguage, type PlainMessageKey } from '#l10n';
import { connectFrame, type FrameLine } from '#platform/webFrame';
import { MicStatus } from '#proto/channel/enums_pb';
import { Gender } from '#proto/core/enums_pb';
import { type GameSetInfo, GameSetStatus, PlayerStatus } from '#proto/minigame/minigame_pb';
import { avatarUrl } from '#ui/pictures/addresses';
import { createRequests, permissionCodeOf } from './gameRequests';
import { offeredModules } from './scriptModules';
import { gameStatusOf } from './sdkState';
import { createGameTextField } from './textField';

const log = 'GamePluginController';

/** A text says why the game can't be played. */
export type GameState = 'asking' | 'loading' | 'playing' | PlainMessageKey;

const languages = ['ar', 'id', 'en'];
/**
 * Chinese goes out as 'zh-TW', the listed codes as they are, and any other, such as 'fr', as 'en'.
 */
const gameLanguage = (code: string): string => (code === 'zh' ? 'zh-TW' : languages.includes(code) ? code : 'en');

const describePlayers = ({ players }: GameSetInfo) =>
  players.map(({ uid, openId, gender, status, gameBit, nickname }) => ({
    openId,
    headerUrl: avatarUrl('user', uid, ''),
    sex: gender === Gender.MALE ? 0 : 1,
    isReady: status === PlayerStatus.READY,
    seq: gameBit,
    nickName: nickname,
  }));

interface Options {
  /** The page that the game is played on. */
  address: string;
  /** Whether the person looks at the room. */
  isVisible: ReadonlySignal<boolean>;
  scope: Scope;
}

/** The room as a game sees it: what it is told, and what it may ask. It knows players by open ids alone. */
export function createGameHost(room: Room, { address, isVisible, scope }: Options) {
  const { seats, game, sound } = room;
  const state = signal<GameState>('asking');
  const progress = signal(0);
  const isReady = signal(false);
  let line: FrameLine | undefined;

  // Before the page has loaded there is no line, and whatever is told is dropped rather than kept
  // for later.
  const tell = (method: string, argument?: unknown) => line?.post({ method, argument });
  const field = createGameTextField(tell, scope);
  const requests = {
    ...createRequests(room, {
      scope,
      tell,
      isReady,
      progress,
      // Leaving 'playing' for a message makes the view replace the frame with that text and a
      // retry button.
      fail(reason) {
        state.value = reason;
      },
    }),
    ...field.requests,
  };

  /** Whoever has no seat gets one with the game's own button. */
  const isJoinable = computed(() =>
    seats.all.value.some(({ micUid, micStatus }) => (micUid ? micUid === currentUserId.value : micStatus !== MicStatus.LOCK)),
  );

  /** Keeps the game told who plays, and what the person can do next. */
  function update(info: GameSetInfo) {
    const { state: sdkState, tips, maySwitch } = gameStatusOf(info, currentUserId.value, isJoinable.value);
    sound.hear(); // the game chooses anew for each turn
    tell('setPermission', permissionCodeOf(room));
    tell('setUserList', describePlayers(info));
    // Only between matches: during one, a mute that the game has set must hold, and the mode stays
    // as it was told.
    if (info.status !== GameSetStatus.STARTED) {
      const mode = info.modeInfo?.gameParam ?? '';
      room.microphone.isMutedByGame.value = false;
      tell('setModeInfo', mode);
      tell('setExtRoomInfoCallback', mode);
      tell('setShowSwitchMode', maySwitch);
      tell('showTips', tips);
    }
    tell('setGameSDKState', sdkState);
  }

  async function receive(message: unknown) {
    if (scope.ended || typeof message !== 'object' || message === null) return;
    const { id, method, argument } = message as { id?: unknown; method?: unknown; argument?: unknown };
    // Object.hasOwn leaves out inherited names, so a page that asks for 'toString' doesn't reach a
    // method of the object itself.
    if (typeof method !== 'string' || !Object.hasOwn(requests, method)) return logInfo(log, 'a game asks for what isn’t there');
    logInfo(log, method);
    try {
      // The id goes back with the answer, so that the page can match it to its call; await takes
      // plain values and promises alike.
      line?.post({ answerTo: id, value: await (requests as Readonly<Record<string, (argument: unknown) => unknown>>)[method]!(argument) });
    } catch (error) {
      logWarn(log, `${method} failed`, error);
      line?.post({ answerTo: id, failed: true });
    }
  }

  // A check that fails counts as a no, so the state never stays at 'asking' for it.
  isTrusted(address)
    .catch(() => false)
    .then((answer) => {
      state.value = answer ? 'loading' : 'game_load_game_error';
    });

  /** The page of the game is there; it gets to know the person, and then what happens. */
  function loaded(frame: HTMLIFrameElement) {
    // An iframe fires load again when its page navigates. By then the state is 'playing', and no
    // second line is opened.
    if (state.peek() !== 'loading' || scope.ended) return;
    const info = game.set.peek()?.baseInfo;
    // The line has to come first, or the introduction below would be lost.
    line = connectFrame(frame, address, receive);
    const me = myUserInfo.peek();
    tell('setName', me?.nickname ?? '');
    tell('setSex', me?.gender === Gender.MALE ? 0 : 1);
    tell('setAvatar', avatarUrl('user', currentUserId.peek(), ''));
    tell('setRoomType', 0);
    tell('setLanguage', gameLanguage(currentLanguage.peek()));
    tell('setAppLanguage', currentLanguage.peek());
    tell('setGameInfo', [info?.gameId, info?.cpId]);
    for (const [name, methods] of Object.entries(offeredModules)) tell('create', [name, '', methods]);
    tell('startGame');
    // Set after 'startGame', as it sets off the watch that tells the visibility.
    state.value = 'playing';
    tellSize(frame);
  }

  /** The place that the game has, which changes when it gets the whole screen. */
  function tellSize({ clientWidth, clientHeight }: HTMLIFrameElement) {
    // The edges are in device pixels, the rectangle in CSS pixels: a frame 360 wide at a ratio of
    // 2 has gameRight 720.
    const ratio = devicePixelRatio;
    const edges = { gameLeft: 0, gameRight: clientWidth * ratio, gameTop: 0, gameBottom: clientHeight * ratio };
    tell('setRect', [0, 0, clientWidth, clientHeight]);
    tell('invokeMethod', ['UI', '', 'onWinSizeChanged', JSON.stringify(edges)]);
  }

  // Undoes what the game did to the room, which may live on after it. 'closeGame' has to go out
  // before the line closes.
  scope.own(() => {
    room.microphone.isMutedByGame.value = false;
    if (!room.scope.ended) sound.hear();
    tell('closeGame');
    line?.close();
  });

  // Everything that update reads counts too, so a new user id or a change in isJoinable also tells
  // the game anew.
  watch(scope, () => {
    const info = game.set.value;
    if (isReady.value && info) update(info);
  });
  watch(scope, () => {
    if (game.result.value) tell('goToReadyPage');
  });
  watch(scope, () => {
    if (state.value === 'playing') tell('setVisible', isVisible.value);
  });
  const volumes = new Map<bigint, number>();
  watch(scope, () => {
    const players = isReady.value ? (game.set.value?.players ?? []) : [];
    for (const { micId, micUid } of seats.all.value) {
      const volume = micUid && isReady.value ? sound.levelOf(micUid).value : 0;
      // Only changes are told. An empty seat has volume 0 and no entry, which reads as 0 too, so
      // it is passed over.
      if (volume === (volumes.get(micUid) ?? 0)) continue;
      volumes.set(micUid, volume);
      const openId = players.find(({ uid }) => uid === micUid)?.openId ?? '';
      tell('setMicVolumeChange', { openId, micId, volume, isTalking: volume > 1 });
    }
  });

  return { state, progress, field, loaded, tellSize };
}
