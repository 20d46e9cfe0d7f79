/*
 * Builds the table of handlers, keyed by the names a mini game calls, through which the game acts
 * on the room around it. A handler takes an unchecked argument, looks at the room as it is at that
 * moment and turns to the services, the room or the host. Seat requests and login come back as an
 * Answer, while loading, readiness and failure go to the host. Once the game reports that it is
 * ready, a timer arms a watcher that joins the match for a seated person.
 */
import { type Signal, signal } from '@preact/signals';
import { logInfo, logWarn } from '#core/log';
import { errorCodeText, ServiceError, unaryCall } from '#core/rpc';
import { type Scope, setScopedTimeout, watch } from '#core/scope';
import { currentUserId } from '#core/session';
import { checkRelation, contactOf, followUser, isFollowing } from '#features/contacts';
import { openUserCard } from '#features/room/card/openUserCard';
import { mayLeaveMatch } from '#features/room/entry/mayLeave';
import type { Room } from '#features/room/room';
import { holdMic } from '#features/room/seats/holdMic';
import { type PlainMessageKey, requestErrorText } from '#l10n';
import type { Heard } from '#platform/audio-room/way';
import { App } from '#proto/app/app_pb';
import { ChannelAdminRole } from '#proto/core/enums_pb';
import { GameSetStatus, MiniGame } from '#proto/minigame/minigame_pb';
import { runWithLoading, showRequestError, showToast } from '#ui/overlay';
import { type OfferedModules, runScript } from './scriptModules';

const log = 'GamePluginController';
const APP_ID = 2;
const AUTO_JOIN_MS = 1000;
const LONGEST_FEEDBACK = 1000;

/**
 * Roles that are missing here count as 200. The seat decides first: an owner on a seat gets 500,
 * an owner without one gets 100.
 */
const permissions: Partial<Record<ChannelAdminRole, number>> = {
  [ChannelAdminRole.OWNER]: 500,
  [ChannelAdminRole.SUPER_ADMIN]: 400,
  [ChannelAdminRole.ADMIN]: 300,
};

/** What the person may do in the room, as games know it. */
export const permissionCodeOf = ({ seats, roles }: Room): number => (seats.mine.value ? (permissions[roles.mine.value] ?? 200) : 100);

interface Answer {
  ret: number;
  msg: string;
  result: Record<string, unknown>;
}
const success = (result: Record<string, unknown> = {}): Answer => ({ ret: 0, msg: 'ok', result });
const failure = (msg = '', result: Record<string, unknown> = {}): Answer => ({ ret: -1, msg, result });

/** Whom the person hears in each of the ways that games know. */
const voiceModes: Readonly<Record<number, (uids: bigint[]) => Heard>> = {
  1: () => ({ uids: [], only: true }),
  2: (uids) => ({ uids, only: true }),
  3: (uids) => ({ uids, only: false }),
};

/**
 * What the surroundings of the game lend to the requests. The scope bounds the watcher and the
 * timer of the automatic join.
 */
interface Host {
  scope: Scope;
  tell(method: string, argument?: unknown): void;
  /** The game has everything that it needs. */
  isReady: Signal<boolean>;
  /** Of loading, in percent */
  progress: Signal<number>;
  fail(reason: PlainMessageKey): void;
}

/** All that a game may ask the room for, by the names that games know. */
export function createRequests(
  room: Room,
  { scope, tell, isReady, progress, fail }: Host,
): Readonly<Record<string, (argument: unknown) => unknown>> {
  const { seats, game, microphone, sound } = room;
  // Peeked anew at each use, so a handler works on the match of now and the watcher below does not
  // depend on the match.
  const set = () => game.set.peek();
  // Games know people by openId, the services by uid. Only players of the current match can be
  // translated.
  const playerOf = (openId: unknown) => set()?.players.find((player) => player.openId === openId);
  const match = () => ({ channelId: room.id, gameSetId: set()?.setId ?? 0n });

  // The permission code is computed after holdMic has settled, so a seat just gained counts: an
  // ordinary member without a seat had 100 and now gets "200".
  async function getMic(): Promise<Answer> {
    const withPermission = ({ result, ...answer }: Answer): Answer => ({
      ...answer,
      result: { ...result, permissionCode: `${permissionCodeOf(room)}` },
    });
    try {
      if (!(await holdMic(room))) return withPermission(failure('mic is full'));
      return withPermission(success({ micId: seats.mine.peek()?.micId }));
    } catch (error) {
      // Only refusals by the service become an answer; other errors reject to the caller.
      if (!(error instanceof ServiceError)) throw error;
      showRequestError(error);
      return withPermission(failure(requestErrorText(error)));
    }
  }

  /** After a refusal the match may not be what the person saw. */
  const refreshAfter = (call: Promise<unknown>) =>
    call.catch((error) => {
      // Not awaited: the caller gets the error without waiting for the refresh.
      void game.refresh();
      throw error;
    });

  /** Tells the service what the person wants of the match. */
  async function act(call: () => Promise<unknown>): Promise<void> {
    try {
      await refreshAfter(call());
    } catch (error) {
      logWarn(log, 'nothing came of a button', error);
      // The error ends here, so the press still resolves for the game. Of the refusals only a lack
      // of crystals is shown; the others are just logged.
      if (error instanceof ServiceError && errorCodeText(error) === 'ERROR_NOT_ENOUGH_CRYSTAL') showRequestError(error);
    }
  }

  const { join, setReady, cancelReady, cancelJoin, start, joinAndSetReady } = MiniGame.method;
  /** The buttons of games by their numbers. */
  const buttons = [
    async () => (await getMic()).ret === 0 && act(() => unaryCall(join, match())),
    () => act(() => unaryCall(setReady, match())),
    () => refreshAfter(unaryCall(cancelReady, match())),
    async () => (await mayLeaveMatch()) && refreshAfter(unaryCall(cancelJoin, match())),
    () => act(() => unaryCall(start, match())),
  ];

  async function login(argument: unknown): Promise<Answer> {
    // Expects the pair [cpId, gameId]. Anything but two whole numbers throws before the service is
    // asked.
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
    // Cleared before the checks, so a full or started match uses up the attempt too, and a later
    // change of seat does not join.
    mayJoin.value = false;
    const info = set();
    // The highest limit counts: with [2, 4] a fourth player still joins, a fifth does not. An
    // empty or absent list gives 0, which is taken as no limit.
    const most = Math.max(0, ...(info?.modeInfo?.playerLimitList ?? []));
    const isIn = info?.players.some(({ uid }) => uid === currentUserId.peek());
    if (!info || isIn || info.status === GameSetStatus.STARTED || (most > 0 && info.players.length >= most)) return;
    void act(() => unaryCall(joinAndSetReady, match()));
  }
  watch(scope, () => {
    // Either may come first: somebody seated joins when the delay is over, somebody without a seat
    // once they have one.
    if (mayJoin.value && seats.mine.value) joinByItself();
  });

  function setVoiceMode(wanted: unknown) {
    // Object() turns null and undefined into an empty object, so they end at the check below
    // instead of throwing.
    const { mode, openIdList } = Object(wanted);
    if (!Number.isInteger(mode) || !Array.isArray(openIdList)) return;
    // Unknown openIds drop out: if only the first of two is a player, with uid 7, mode 2 gives
    // uids [7n] and only: true.
    sound.hear(voiceModes[mode]?.(openIdList.flatMap((openId) => playerOf(openId)?.uid ?? [])));
  }
  // Scripts pass JSON text, while the handler of the same name takes the value itself.
  const modules: OfferedModules = { OpenApi: { setVoiceMode: (params: string) => setVoiceMode(JSON.parse(params)) }, UI: {} };

  return {
    getMic,
    getMyMicInfo: () => failure('', { micId: seats.mine.peek()?.micId ?? -1 }),
    login,
    async sdkButtonClicked(number) {
      // The place in the list is the number that the game sends, so reordering changes what a
      // press does. Buttons 2 and 3 do without act, so their refusals reject to the game.
      const press = buttons[Number(number)];
      if (!press) throw new Error('no such button');
      await press();
    },
    async setExtRoomInfo(text) {
      const { extRoomInfo, playerNumList } = JSON.parse(String(text));
      if (typeof extRoomInfo !== 'string' || !Array.isArray(playerNumList)) return;
      // The mode stays as it is; only its parameter and player limits are replaced.
      const modeKey = set()?.modeInfo?.modeKey ?? '';
      await unaryCall(MiniGame.method.switchGameMode, {
        ...match(),
        gameModeInfo: { modeKey, gameParam: extRoomInfo, playerLimitList: playerNumList },
      }).catch(showRequestError);
    },
    async isFollowUsers(openIds) {
      const answers = (Array.isArray(openIds) ? openIds : []).map(async (openId) => {
        const uid = playerOf(openId)?.uid ?? 0n;
        // Asks the service only about people whose relation is not known here yet.
        const relation = (contactOf(uid).peek() ?? (await checkRelation(uid, 'mini_game')))?.relation;
        return [openId, relation !== undefined && isFollowing(relation)];
      });
      // The lookups run side by side, and one that fails rejects the whole answer.
      return Object.fromEntries(await Promise.all(answers));
    },
    async followUser(openId) {
      const player = playerOf(openId);
      if (player) await runWithLoading(() => followUser(player.uid, 'mini_game')).catch(showRequestError);
    },
    showCard(text) {
      // Takes the openId of a player, or a text that starts with a uid: "42@x" opens 42, "42x"
      // opens nothing. More than 19 digits do not match.
      const uid = playerOf(text)?.uid ?? /^\d{1,19}(?=@|$)/.exec(String(text))?.[0];
      if (uid) void openUserCard(room, BigInt(uid));
    },
    showToast: (text) => void (typeof text === 'string' && showToast(text.slice(0, 200))),
    setVoiceMode,
    /** Closes the microphone for a while, such as until it is the person's turn. Then it is as they had left it. */
    setMyMicEnable(enable) {
      // Anything but a real true mutes, even 1 or "true".
      microphone.isMutedByGame.value = enable !== true;
    },
    invokeMethod: (call) => runScript(modules, call),
    async feedback(text) {
      const comments = String(text).slice(0, LONGEST_FEEDBACK);
      await unaryCall(App.method.feedback, { catelog: 'minigame', comments, occurredAt: BigInt(Date.now()) }, { silent: true });
    },
    setGameLoadProgress(percent) {
      // What is not a number counts as 0, and the rest is held within 0 to 100: "45" gives 45, 130
      // gives 100.
      progress.value = Math.min(100, Math.max(0, Number(percent) || 0));
    },
    onGameLoadSuccess() {
      progress.value = 100;
      tell('setPermission', permissionCodeOf(room));
    },
    onGameLoadFail: () => fail('game_load_game_error'),
    tokenError: () => fail('game_load_player_error'),
    gameAllReady() {
      isReady.value = true;
      const allow = () => {
        mayJoin.value = true;
      };
      // Tied to the scope, so that nobody is joined to a match after it has ended.
      setScopedTimeout(scope, allow, AUTO_JOIN_MS);
    },
    ...Object.fromEntries(
      ['onGameLoading', 'onGameStart', 'onGameExit', 'onGameJoinFail', 'onGameEventNotify'].map((name) => [name, () => logInfo(log, name)]),
    ),
  };
}
