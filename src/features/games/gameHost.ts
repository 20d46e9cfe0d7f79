import { signal } from '@preact/signals';
import { logInfo, logWarn } from '#core/log';
import { errorCodeText, ServiceError, unaryCall } from '#core/rpc';
import { type Scope, setScopedTimeout, watch } from '#core/scope';
import { currentUserId } from '#core/session';
import { myUserInfo } from '#features/account';
import { contactOf, followUser, isFollowing } from '#features/contacts';
import { openUserCard } from '#features/room/card/openUserCard';
import type { Room } from '#features/room/room';
import { holdMic } from '#features/room/seats/holdMic';
import { isTrusted } from '#features/web/trustedPages';
import { currentLanguage, type PlainMessageKey, requestErrorText } from '#l10n';
import { connectFrame, type FrameLine } from '#platform/webFrame';
import { ChannelAdminRole, Gender } from '#proto/core/enums_pb';
import { type GameSetInfo, GameSetStatus, MiniGame, PlayerStatus } from '#proto/minigame/minigame_pb';
import { runWithLoading, showRequestError, showToast } from '#ui/overlay';
import { avatarUrl } from '#ui/pictures/addresses';
import { gameStatusOf } from './sdkState';

const log = 'GamePluginController';
/** What the pages of games may count on; a game for a newer app says so. */
const ENGINE_VERSION = 1;
const APP_ID = 2;
const AUTO_JOIN_MS = 1000;

/** A text says why the game can't be played. */
export type GameState = 'asking' | 'loading' | 'playing' | PlainMessageKey;

const languages = ['ar', 'id', 'en'];
export const gameLanguage = (code: string): string => (code === 'zh' ? 'zh-TW' : languages.includes(code) ? code : 'en');

const permissions: Partial<Record<ChannelAdminRole, number>> = {
  [ChannelAdminRole.OWNER]: 500,
  [ChannelAdminRole.SUPER_ADMIN]: 400,
  [ChannelAdminRole.ADMIN]: 300,
};

interface Answer {
  ret: number;
  msg: string;
  result: Record<string, unknown>;
}
const success = (result: Record<string, unknown> = {}): Answer => ({ ret: 0, msg: 'ok', result });
const failure = (msg = '', result: Record<string, unknown> = {}): Answer => ({ ret: -1, msg, result });

/** The room as a game sees it: what it is told, and what it may ask. It knows players by open ids alone. */
export function createGameHost(room: Room, address: string, scope: Scope) {
  const { seats, roles, game } = room;
  const state = signal<GameState>('asking');
  const progress = signal(0);
  const isReady = signal(false);
  let line: FrameLine | undefined;

  const tell = (method: string, argument?: unknown) => line?.post({ method, argument });
  const set = () => game.set.peek();
  const isSeated = () => seats.mine.value !== undefined;
  const permissionCode = () => (isSeated() ? (permissions[roles.mine.value] ?? 200) : 100);
  const playerOf = (openId: unknown) => set()?.players.find((player) => player.openId === openId);

  const players = ({ players }: GameSetInfo) =>
    players.map(({ uid, openId, gender, status, gameBit, nickname }) => ({
      openId,
      headerUrl: avatarUrl('user', uid, ''),
      sex: gender === Gender.MALE ? 0 : 1,
      isReady: status === PlayerStatus.READY,
      seq: gameBit,
      nickName: nickname,
    }));

  /** Keeps the game told who plays, and what the person can do next. */
  function update(info: GameSetInfo) {
    const { state: sdkState, tips, maySwitch } = gameStatusOf(info, currentUserId.value, isSeated());
    tell('setPermission', permissionCode());
    tell('setUserList', players(info));
    if (info.status !== GameSetStatus.STARTED) {
      tell('setModeInfo', info.modeInfo?.gameParam ?? '');
      tell('setShowSwitchMode', maySwitch);
      tell('showTips', tips);
    }
    tell('setGameSDKState', sdkState);
  }

  async function getMic(): Promise<Answer> {
    const withPermission = (answer: Answer): Answer => ({
      ...answer,
      result: { ...answer.result, permissionCode: `${permissionCode()}` },
    });
    try {
      if (!(await holdMic(room))) return withPermission(failure('mic is full'));
      return withPermission(success({ micId: seats.mine.peek()?.micId }));
    } catch (error) {
      if (!(error instanceof ServiceError)) throw error;
      showRequestError(error);
      return withPermission(failure(requestErrorText(error)));
    }
  }

  const match = () => ({ channelId: room.id, gameSetId: set()?.setId ?? 0n });

  /** Tells the service what the person wants of the match. */
  async function act(call: () => Promise<unknown>): Promise<void> {
    try {
      await call();
    } catch (error) {
      void game.refresh();
      logWarn(log, 'nothing came of a button', error);
      if (error instanceof ServiceError && errorCodeText(error) === 'ERROR_NOT_ENOUGH_CRYSTAL') showRequestError(error);
    }
  }

  const { join, setReady, cancelReady, cancelJoin, start, joinAndSetReady } = MiniGame.method;
  /** The buttons of games by their numbers. */
  const buttons = [
    async () => (await getMic()).ret === 0 && act(() => unaryCall(join, match())),
    () => act(() => unaryCall(setReady, match())),
    () => unaryCall(cancelReady, match()),
    () => unaryCall(cancelJoin, match()),
    () => act(() => unaryCall(start, match())),
  ];

  async function login(argument: unknown): Promise<Answer> {
    const [cpId, gameId] = Array.isArray(argument) ? argument : [];
    if (!Number.isInteger(cpId) || !Number.isInteger(gameId)) throw new Error('which game?');
    const before = set();
    const { openId, idToken } = await unaryCall(MiniGame.method.getIdToken, { cpId, gameId });
    // The room plays something else by now.
    if (before?.baseInfo?.gameId !== set()?.baseInfo?.gameId) return failure();
    return success({ openId, code: idToken, roomId: before?.roomId, appId: APP_ID });
  }

  /** Whoever comes to play and has a seat is in the game without asking, once. */
  const mayJoin = signal(false);
  function joinByItself() {
    mayJoin.value = false;
    const info = set();
    const most = Math.max(0, ...(info?.modeInfo?.playerLimitList ?? []));
    const isIn = info?.players.some(({ uid }) => uid === currentUserId.peek());
    if (!info || isIn || info.status === GameSetStatus.STARTED || (most > 0 && info.players.length >= most)) return;
    void act(() => unaryCall(joinAndSetReady, match()));
  }

  /** All that a game may ask for. */
  const requests: Readonly<Record<string, (argument: unknown) => unknown>> = {
    getMic,
    getMyMicInfo: () => failure('', { micId: seats.mine.peek()?.micId ?? -1 }),
    login,
    async sdkButtonClicked(number) {
      const press = buttons[Number(number)];
      if (!press) throw new Error('no such button');
      await press();
    },
    isFollowUsers: (openIds) =>
      Object.fromEntries(
        (Array.isArray(openIds) ? openIds : []).map((openId) => {
          const relation = contactOf(playerOf(openId)?.uid ?? 0n).value?.relation;
          return [openId, relation !== undefined && isFollowing(relation)];
        }),
      ),
    async followUser(openId) {
      const player = playerOf(openId);
      if (player) await runWithLoading(() => followUser(player.uid, 'mini_game')).catch(showRequestError);
    },
    showCard(text) {
      const uid = playerOf(text)?.uid ?? /^\d{1,19}(?=@|$)/.exec(String(text))?.[0];
      if (uid) void openUserCard(room, BigInt(uid));
    },
    showToast: (text) => void (typeof text === 'string' && showToast(text.slice(0, 200))),
    setGameLoadProgress(percent) {
      progress.value = Math.min(100, Math.max(0, Number(percent) || 0));
    },
    onGameLoadSuccess: () => void tell('setPermission', permissionCode()),
    onGameLoadFail() {
      state.value = 'game_load_game_error';
    },
    tokenError() {
      state.value = 'game_load_player_error';
    },
    gameAllReady() {
      isReady.value = true;
      const allow = () => {
        mayJoin.value = true;
      };
      setScopedTimeout(scope, allow, AUTO_JOIN_MS);
    },
  };

  async function receive(message: unknown) {
    if (scope.ended || typeof message !== 'object' || message === null) return;
    const { id, method, argument } = message as { id?: unknown; method?: unknown; argument?: unknown };
    if (typeof method !== 'string' || !Object.hasOwn(requests, method)) return logInfo(log, 'a game asks for what isn’t there');
    logInfo(log, method);
    try {
      line?.post({ answerTo: id, value: await requests[method]!(argument) });
    } catch (error) {
      logWarn(log, `${method} failed`, error);
      line?.post({ answerTo: id, failed: true });
    }
  }

  const fail = (reason: PlainMessageKey) => {
    state.value = reason;
  };
  if ((set()?.baseInfo?.engineVer ?? 0) > ENGINE_VERSION) fail('game_load_engine_error');
  else {
    isTrusted(address).then(
      (answer) => {
        state.value = answer ? 'loading' : 'game_load_game_error';
      },
      () => fail('game_load_game_error'),
    );
  }

  /** The page of the game is there; it gets to know the person, and then what happens. */
  function loaded(frame: HTMLIFrameElement) {
    if (state.peek() !== 'loading' || scope.ended) return;
    const info = set()?.baseInfo;
    line = connectFrame(frame, address, receive);
    const me = myUserInfo.peek();
    tell('setName', me?.nickname ?? '');
    tell('setSex', me?.gender === Gender.MALE ? 0 : 1);
    tell('setAvatar', avatarUrl('user', currentUserId.peek(), ''));
    tell('setRect', [0, 0, frame.clientWidth, frame.clientHeight]);
    tell('setRoomType', 0);
    tell('setLanguage', gameLanguage(currentLanguage.peek()));
    tell('setGameInfo', [info?.gameId, info?.cpId]);
    tell('startGame');
    state.value = 'playing';
  }
  scope.own(() => {
    tell('closeGame');
    line?.close();
  });

  watch(scope, () => {
    const info = game.set.value;
    if (isReady.value && info) update(info);
    return undefined;
  });
  watch(scope, () => {
    if (mayJoin.value && isSeated()) joinByItself();
    return undefined;
  });
  watch(scope, () => {
    if (game.result.value) tell('goToReadyPage');
    return undefined;
  });

  return { state, progress, loaded };
}
