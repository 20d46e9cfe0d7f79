import type { MessageInitShape } from '@bufbuild/protobuf';
import { Code, type HandlerContext } from '@connectrpc/connect';
import {
  GameResultType,
  type GameSetInfoSchema,
  GameSetStatus,
  MiniGame,
  PlayerStatus,
  PushMessageSchema,
} from '#proto/minigame/minigame_pb';
import { callerOf } from '#server/caller';
import { roomTabOf } from '#server/configuration/tabs';
import { pictureUrl } from '#server/pictures';
import { userInfosOf } from '#server/profile/people';
import { refusal } from '#server/refusal';
import { isManager, needPresence, roomOf } from '#server/room/rooms';
import type { Router, Service } from '#server/service';
import { drawing } from './drawing';
import { ludo } from './ludo';
import { rememberPlayers } from './recentPlayers';
import type { Rules } from './rules';

const COMPANY = 1;
const TOKEN_MS = 6 * 60 * 60_000;

/** What is played in which kind of room. */
const games: Readonly<Record<number, Rules>> = { 301: ludo, 302: drawing };

interface Player {
  uid: string;
  isReady: boolean;
}

export interface Match {
  rules: Rules;
  number: number;
  mode: string;
  /** The leader first */
  players: Player[];
  /** Only while it runs */
  state?: ReturnType<Rules['begin']>;
}

/** The name under which a game's maker knows a person. */
export const openIdOf = ({ seal }: Service, uid: bigint | string): string => seal.sign(`player ${COMPANY} ${uid}`).slice(0, 16);

/** The match of the room, without those who have left the room. Nothing in a room without a game. */
function readMatch({ database, now }: Service, roomId: bigint): (Match & { isOutdated: boolean }) | undefined {
  const room = database.get<{ tab_id: bigint }>('SELECT tab_id FROM room WHERE id = ?', [roomId]);
  const rules = games[Number(room?.tab_id)];
  if (!rules) return undefined;
  const [usual] = Object.keys(rules.modes) as [string];
  const kept = database.get<{ number: bigint; tab_id: bigint; mode: string; players: string; state: string | null }>(
    'SELECT * FROM game_set WHERE room_id = ?',
    [roomId],
  );
  // The room may have played something else before.
  if (kept?.tab_id !== room?.tab_id) return { rules, number: Number(kept?.number ?? 0) + 1, mode: usual, players: [], isOutdated: false };
  const here = new Set(database.all<{ uid: bigint }>('SELECT uid FROM presence WHERE room_id = ?', [roomId]).map(({ uid }) => `${uid}`));
  const players: Player[] = JSON.parse(kept!.players);
  const stay = players.filter(({ uid }) => here.has(uid));
  const state = kept!.state ? rules.without(JSON.parse(kept!.state), (uid) => !here.has(uid), now()) : undefined;
  return { rules, number: Number(kept!.number), mode: kept!.mode, players: stay, state, isOutdated: stay.length < players.length };
}

/** The match of the room as it stands. Whoever has left the room has left it, which may end it. */
export function matchOf(service: Service, roomId: bigint): Match | undefined {
  const match = readMatch(service, roomId);
  return match?.isOutdated ? changeMatch(service, roomId, (outdated) => outdated) : match;
}

function describe(service: Service, roomId: bigint, match: Match): MessageInitShape<typeof GameSetInfoSchema> {
  const { rules, mode, state, players } = match;
  const tab = roomTabOf(roomOf(service, roomId).tab_id)!;
  const people = new Map(
    userInfosOf(
      service,
      players.map(({ uid }) => BigInt(uid)),
    ).map((person) => [person.uid, person]),
  );
  return {
    setId: BigInt(match.number),
    channelId: roomId,
    roomId: Number(roomId),
    baseInfo: {
      cpId: COMPANY,
      gameId: tab.id,
      version: '1',
      localizedName: tab.name,
      packageName: `vemo.${tab.id}`,
      pictureUrl: pictureUrl(tab.icon),
      gameMain: { url: rules.page },
      engineVer: 1,
      engineType: 1,
      gameExtraProperties: rules.properties && JSON.stringify(rules.properties),
    },
    modeInfo: { modeKey: mode, gameParam: mode, playerLimitList: [...rules.modes[mode]!] },
    status: state ? GameSetStatus.STARTED : GameSetStatus.NOT_STARTED,
    leader: BigInt(players[0]?.uid ?? 0),
    players: players.map(({ uid, isReady }, index) => ({
      uid: BigInt(uid),
      nickname: people.get(BigInt(uid))?.nickname ?? '',
      gender: people.get(BigInt(uid))?.gender,
      openId: openIdOf(service, uid),
      status: isReady ? PlayerStatus.READY : PlayerStatus.IDLE,
      gameBit: index,
    })),
  };
}

const push = (service: Service, roomId: bigint, event: MessageInitShape<typeof PushMessageSchema>['event']) =>
  service.pushToRoom(roomId, PushMessageSchema, { event });

function tellResult(service: Service, roomId: bigint, ranking: readonly { uid: string; score: number }[]): void {
  const people = userInfosOf(
    service,
    ranking.map(({ uid }) => BigInt(uid)),
  );
  push(service, roomId, {
    case: 'settleGameResult',
    value: {
      gameId: Number(roomOf(service, roomId).tab_id),
      gameResultType: GameResultType.GAME_RESULT_RANK,
      gamePlayerResults: ranking.map(({ uid, score }, index) => ({
        player: { uid: BigInt(uid), openid: openIdOf(service, uid), nickname: people.find((one) => `${one.uid}` === uid)?.nickname },
        data: { order: index + 1, win: index === 0, score },
      })),
    },
  });
}

/** Changes the match and tells the room, with the result when it is over. */
export function changeMatch(service: Service, roomId: bigint, change: (match: Match) => Match): Match {
  return service.database.transaction(() => {
    const before = readMatch(service, roomId);
    if (!before) throw refuse('NO_GAME', 'There is no game in this room');
    let match = change(before);
    const ranking = match.state && match.rules.ranking(match.state);
    if (ranking) {
      tellResult(service, roomId, ranking);
      match = { ...match, state: undefined, number: match.number + 1, players: match.players.map(({ uid }) => ({ uid, isReady: false })) };
    }
    service.database.run('INSERT OR REPLACE INTO game_set VALUES (?, ?, ?, ?, ?, ?)', [
      roomId,
      roomOf(service, roomId).tab_id,
      match.number,
      match.mode,
      JSON.stringify(match.players),
      match.state ? JSON.stringify(match.state) : null,
    ]);
    const isSeenAnyway = match.rules.isPolled && before.state && match.state && !before.isOutdated;
    if (!isSeenAnyway) push(service, roomId, { case: 'gameSetUpdate', value: describe(service, roomId, match) });
    return match;
  });
}

const refuse = (reason: string, text: string) => refusal(Code.FailedPrecondition, reason, text);

export function join(service: Service, roomId: bigint, uid: bigint, isReady: boolean): void {
  if (!service.database.get('SELECT 1 FROM seat WHERE room_id = ? AND uid = ?', [roomId, uid])) {
    throw refuse('NOT_ON_MIC', 'Please take a seat first');
  }
  changeMatch(service, roomId, (match) => {
    if (match.state) throw refuse('GAME_STARTED', 'The game has started already');
    const others = match.players.filter((player) => player.uid !== `${uid}`);
    const most = Math.max(...match.rules.modes[match.mode]!);
    if (others.length === match.players.length && others.length >= most) throw refuse('GAME_FULL', 'The game is full');
    const player = { uid: `${uid}`, isReady };
    return { ...match, players: others.length < match.players.length ? setReady(match, uid, isReady) : [...others, player] };
  });
}

const setReady = ({ players }: Match, uid: bigint, isReady: boolean): Player[] =>
  players.map((player) => (player.uid === `${uid}` ? { ...player, isReady } : player));

const leave = (service: Service, roomId: bigint, uid: bigint) =>
  changeMatch(service, roomId, (match) => ({
    ...match,
    players: match.players.filter((player) => player.uid !== `${uid}`),
    state: match.state && match.rules.without(match.state, (player) => player === `${uid}`, service.now()),
  }));

export function start(service: Service, roomId: bigint, uid: bigint): void {
  changeMatch(service, roomId, (match) => {
    const { players, rules, mode } = match;
    if (players[0]?.uid !== `${uid}`) throw refuse('NOT_LEADER', 'Whoever joined first starts the game');
    if (match.state || !rules.modes[mode]!.includes(players.length) || !players.every(({ isReady }) => isReady)) {
      throw refuse('NOT_READY', 'Not everybody is ready');
    }
    const uids = players.map((player) => player.uid);
    rememberPlayers(service, roomOf(service, roomId), uids);
    return { ...match, state: rules.begin(uids, mode, service.now()) };
  });
}

function switchMode(service: Service, roomId: bigint, uid: bigint, mode: string): void {
  changeMatch(service, roomId, (match) => {
    if (match.players[0]?.uid !== `${uid}` && !isManager(service, roomOf(service, roomId), uid)) {
      throw refuse('NOT_LEADER', 'Only room owner or admin can switch mode');
    }
    if (match.state) throw refuse('GAME_STARTED', 'The game has started already');
    if (!Object.hasOwn(match.rules.modes, mode)) throw refuse('NO_SUCH_MODE', 'This game can’t be played like that');
    return { ...match, mode };
  });
}

/** Lets a game know who plays, and nothing else. */
function gameToken({ seal, now }: Service, uid: bigint): string {
  const claims = `${uid}.${now() + TOKEN_MS}`;
  return `${claims}.${seal.sign(`game ${claims}`)}`;
}

export function playerOf({ seal, now }: Service, token: string): bigint | undefined {
  const [uid = '', until = '', signature = ''] = token.split('.');
  return seal.holds(`game ${uid}.${until}`, signature) && Number(until) > now() ? BigInt(uid) : undefined;
}

export function routes(router: Router, service: Service) {
  const method = MiniGame.method;
  router.rpc(method.getIdToken, (_request, context) => {
    const uid = callerOf(context);
    return { idToken: gameToken(service, uid), openId: openIdOf(service, uid) };
  });
  router.rpc(method.getChannelCurrentGameSet, ({ channelId }) => {
    const match = matchOf(service, channelId);
    return { currentGameSet: match && describe(service, channelId, match) };
  });
  router.rpc(method.switchGameMode, ({ channelId, gameModeInfo }, context) => {
    const uid = callerOf(context);
    needPresence(service, channelId, uid);
    switchMode(service, channelId, uid, gameModeInfo?.gameParam ?? '');
    return {};
  });

  type Act = (service: Service, roomId: bigint, uid: bigint) => void;
  const inRoom = (act: Act) => (asked: { channelId: bigint }, context: HandlerContext) => {
    const uid = callerOf(context);
    needPresence(service, asked.channelId, uid);
    act(service, asked.channelId, uid);
    return {};
  };
  const joinAs = (isReady: boolean) => inRoom((_, roomId, uid) => join(service, roomId, uid, isReady));
  router.rpc(method.join, joinAs(false));
  router.rpc(method.joinAndSetReady, joinAs(true));
  router.rpc(method.setReady, joinAs(true));
  router.rpc(method.cancelReady, joinAs(false));
  router.rpc(method.cancelJoin, inRoom(leave));
  router.rpc(method.exit, inRoom(leave));
  router.rpc(method.start, inRoom(start));
}
