import { randomInt } from 'node:crypto';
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
import { needPresence, roomOf } from '#server/room/rooms';
import type { Router, Service } from '#server/service';
import { isWon, type Race, walk, without } from './race';
import { rememberPlayers } from './recentPlayers';

const MOST_PLAYERS = 4;
const COMPANY = 1;
const TURN_MS = 15_000;
const TOKEN_MS = 6 * 60 * 60_000;

/** The kinds of rooms whose game is there, with the page that it is played on. */
const games: Readonly<Record<number, { page: string }>> = { 301: { page: '/omcCommonality/games/ludo/' } };

interface Player {
  uid: string;
  isReady: boolean;
}

export interface Match {
  number: number;
  players: Player[];
  race?: Race;
  turnUntil: number;
}

/** The name under which a game's maker knows a person. */
export const openIdOf = ({ seal }: Service, uid: bigint | string): string => seal.sign(`player ${COMPANY} ${uid}`).slice(0, 16);

/** The match of the room, without those who have left the room. */
export function matchOf({ database }: Service, roomId: bigint): Match {
  const kept = database.get<{ number: bigint; players: string; race: string | null; turn_until: bigint }>(
    'SELECT * FROM game_set WHERE room_id = ?',
    [roomId],
  );
  if (!kept) return { number: 1, players: [], turnUntil: 0 };
  const here = new Set(database.all<{ uid: bigint }>('SELECT uid FROM presence WHERE room_id = ?', [roomId]).map(({ uid }) => `${uid}`));
  const race: Race | undefined = kept.race ? JSON.parse(kept.race) : undefined;
  return {
    number: Number(kept.number),
    players: (JSON.parse(kept.players) as Player[]).filter(({ uid }) => here.has(uid)),
    race: race && without(race, (uid) => !here.has(uid)),
    turnUntil: Number(kept.turn_until),
  };
}

function describe(service: Service, roomId: bigint, match: Match): MessageInitShape<typeof GameSetInfoSchema> | undefined {
  const tab = roomTabOf(roomOf(service, roomId).tab_id);
  const game = tab && games[tab.id];
  if (!game) return undefined;
  const people = new Map(
    userInfosOf(
      service,
      match.players.map(({ uid }) => BigInt(uid)),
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
      packageName: 'ludo',
      pictureUrl: pictureUrl(tab.icon),
      gameMain: { url: game.page },
      engineVer: 1,
      engineType: 1,
    },
    modeInfo: { modeKey: 'race', playerLimitList: [2, 3, 4] },
    status: match.race ? GameSetStatus.STARTED : GameSetStatus.NOT_STARTED,
    leader: BigInt(match.players[0]?.uid ?? 0),
    players: match.players.map(({ uid, isReady }, index) => ({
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

/** Changes the match and tells the room. A race that is won, or has one racer left, ends with its result. */
export function changeMatch(service: Service, roomId: bigint, change: (match: Match) => Match): Match {
  const { database, now } = service;
  return database.transaction(() => {
    let match = change(matchOf(service, roomId));
    const { race } = match;
    if (race && (isWon(race) || race.racers.length < 2)) {
      const order = [...race.racers].sort((one, other) => other.place - one.place);
      push(service, roomId, {
        case: 'settleGameResult',
        value: {
          gameId: Number(roomOf(service, roomId).tab_id),
          gameResultType: GameResultType.GAME_RESULT_RANK,
          gamePlayerResults: order.map(({ uid, place }, index) => ({
            player: { uid: BigInt(uid), openid: openIdOf(service, uid), nickname: userInfosOf(service, [BigInt(uid)])[0]?.nickname },
            data: { order: index + 1, win: index === 0, score: place },
          })),
        },
      });
      match = { number: match.number + 1, players: match.players.map(({ uid }) => ({ uid, isReady: false })), turnUntil: 0 };
    }
    const turnUntil = match.race ? now() + TURN_MS : 0;
    database.run('INSERT OR REPLACE INTO game_set VALUES (?, ?, ?, ?, ?)', [
      roomId,
      match.number,
      JSON.stringify(match.players),
      match.race && JSON.stringify(match.race),
      turnUntil,
    ]);
    const info = describe(service, roomId, match);
    if (info) push(service, roomId, { case: 'gameSetUpdate', value: info });
    return { ...match, turnUntil };
  });
}

const refuse = (reason: string, text: string) => refusal(Code.FailedPrecondition, reason, text);

function join(service: Service, roomId: bigint, uid: bigint, isReady: boolean): void {
  if (!service.database.get('SELECT 1 FROM seat WHERE room_id = ? AND uid = ?', [roomId, uid])) {
    throw refuse('NOT_ON_MIC', 'Please take a seat first');
  }
  changeMatch(service, roomId, (match) => {
    if (match.race) throw refuse('GAME_STARTED', 'The game has started already');
    const others = match.players.filter((player) => player.uid !== `${uid}`);
    if (others.length === match.players.length && others.length >= MOST_PLAYERS) throw refuse('GAME_FULL', 'The game is full');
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
    race: match.race && without(match.race, (racer) => racer === `${uid}`),
  }));

function start(service: Service, roomId: bigint, uid: bigint): void {
  changeMatch(service, roomId, (match) => {
    const { players } = match;
    if (players[0]?.uid !== `${uid}`) throw refuse('NOT_LEADER', 'Whoever joined first starts the game');
    if (match.race || players.length < 2 || !players.every(({ isReady }) => isReady)) {
      throw refuse('NOT_READY', 'Not everybody is ready');
    }
    rememberPlayers(
      service,
      roomOf(service, roomId),
      players.map((player) => player.uid),
    );
    return { ...match, race: { racers: players.map((player) => ({ uid: player.uid, place: 0 })), turn: 0, die: 0 } };
  });
}

/** Throws the die for whose turn it is. Somebody who takes too long is helped by whoever looks on. */
export function throwDie(service: Service, roomId: bigint, uid: bigint): void {
  const { race, turnUntil } = matchOf(service, roomId);
  const isTurn = race?.racers[race.turn]?.uid === `${uid}`;
  if (race && (isTurn || service.now() >= turnUntil)) {
    changeMatch(service, roomId, (match) => ({ ...match, race: match.race && walk(match.race, randomInt(1, 7)) }));
  }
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
  router.rpc(method.getChannelCurrentGameSet, ({ channelId }) => ({
    currentGameSet: describe(service, channelId, matchOf(service, channelId)),
  }));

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
