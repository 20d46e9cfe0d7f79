/*
 * Takes a room's match from joining to its start, and hands out the signed tokens by which a
 * game's page is known. The calls that join, leave, start or switch the mode first ask
 * `needPresence`, then work out the new match inside `changeMatch`, where a refusal is thrown
 * before anything new is returned. The order of `players` matters throughout: the first one leads.
 * Once `start` has set `state`, joining and switching are refused, while leaving still works.
 */
import type { HandlerContext } from '@connectrpc/connect';
import { GamePlatformApi } from '#proto/kesto/game/game_platform_pb';
import { MiniGame } from '#proto/minigame/minigame_pb';
import { callerOf, languageOf } from '#server/base/caller';
import type { Router, Service } from '#server/base/service';
import { isManager, needPresence } from '#server/room/rights';
import { roomOf } from '#server/room/rooms';
import { changeMatch, type Match, matchOf, openIdOf, type Player, refuse, setInfoOf } from './gameSets';
import { rememberPlayers } from './recentPlayers';

/**
 * Six hours, counted from the moment the token is made.
 */
const TOKEN_MS = 6 * 60 * 60_000;

/**
 * Serves both for joining and for changing one's readiness, so it has to work for somebody who is
 * in the match already.
 */
export function join(service: Service, roomId: bigint, uid: bigint, isReady: boolean): void {
  if (!service.database.get('SELECT 1 FROM seat WHERE room_id = ? AND uid = ?', [roomId, uid])) {
    throw refuse('NOT_ON_MIC', 'Please take a seat first');
  }
  changeMatch(service, roomId, (match) => {
    if (match.state) throw refuse('GAME_STARTED', 'The game has started already');
    const others = match.players.filter((player) => player.uid !== `${uid}`);
    const most = Math.max(...match.rules.modes[match.mode]!);
    // Equal lengths mean that the caller isn't in yet. Where four is the most, a fifth person is
    // refused, but one of the four can still change their readiness.
    if (others.length === match.players.length && others.length >= most) throw refuse('GAME_FULL', 'The game is full');
    const player = { uid: `${uid}`, isReady };
    // Whoever is in already keeps their place in the list. Adding them at the end again would hand
    // the lead to somebody else.
    return { ...match, players: others.length < match.players.length ? setReady(match, uid, isReady) : [...others, player] };
  });
}

const setReady = ({ players }: Match, uid: bigint, isReady: boolean): Player[] =>
  players.map((player) => (player.uid === `${uid}` ? { ...player, isReady } : player));

/**
 * Before the start there is no state and only the list shrinks. During a game the rules take the
 * player out of the state as well, since it has a player list of its own.
 */
const leave = (service: Service, roomId: bigint, uid: bigint) =>
  changeMatch(service, roomId, (match) => ({
    ...match,
    players: match.players.filter((player) => player.uid !== `${uid}`),
    state: match.state && match.rules.without(match.state, (player) => player === `${uid}`, service.now()),
  }));

function start(service: Service, roomId: bigint, uid: bigint): void {
  changeMatch(service, roomId, (match) => {
    const { players, rules, mode } = match;
    if (players[0]?.uid !== `${uid}`) throw refuse('NOT_LEADER', 'Whoever joined first starts the game');
    // The number of players has to be one that the mode names, not just below its most, and the
    // leader has to be ready too.
    if (match.state || !rules.modes[mode]!.includes(players.length) || !players.every(({ isReady }) => isReady)) {
      throw refuse('NOT_READY', 'Not everybody is ready');
    }
    const uids = players.map((player) => player.uid);
    // Comes after the refusals, so that only players of a match that may start are written down.
    rememberPlayers(service, roomOf(service, roomId), uids);
    return { ...match, state: rules.begin(uids, mode, service.now()) };
  });
}

function switchMode(service: Service, roomId: bigint, uid: bigint, mode: string): void {
  changeMatch(service, roomId, (match) => {
    // In an empty match nobody leads, which leaves the switch to a manager.
    if (match.players[0]?.uid !== `${uid}` && !isManager(service, roomOf(service, roomId), uid)) {
      throw refuse('NOT_LEADER', 'Only room owner or admin can switch mode');
    }
    if (match.state) throw refuse('GAME_STARTED', 'The game has started already');
    // Looks at own keys only, so an inherited name such as `toString` isn't taken for a mode.
    // `join` and `start` look the mode up without checking it again.
    if (!Object.hasOwn(match.rules.modes, mode)) throw refuse('NO_SUCH_MODE', 'This game can’t be played like that');
    return { ...match, mode };
  });
}

/** Lets a game know who plays, and nothing else. */
function gameToken({ seal, now }: Service, uid: bigint): string {
  // The token reads uid, end time and signature, with dots between. `playerOf` has to rebuild the
  // signed text exactly, with the word `game` in front, so the two change together.
  const claims = `${uid}.${now() + TOKEN_MS}`;
  return `${claims}.${seal.sign(`game ${claims}`)}`;
}

export function playerOf({ seal, now }: Service, token: string): bigint | undefined {
  const [uid = '', until = '', signature = ''] = token.split('.');
  // The signature is checked before `BigInt` reads the uid, because `BigInt` throws on text that
  // isn't a number. A part that is missing counts as empty text.
  return seal.holds(`game ${uid}.${until}`, signature) && Number(until) > now() ? BigInt(uid) : undefined;
}

export function routes(router: Router, service: Service) {
  const method = MiniGame.method;
  router.rpc(method.getIdToken, (_request, context) => {
    const uid = callerOf(context);
    return { idToken: gameToken(service, uid), openId: openIdOf(service, uid) };
  });
  router.rpc(GamePlatformApi.method.getGameToken, (_request, context) => ({ token: gameToken(service, callerOf(context)) }));
  router.rpc(GamePlatformApi.method.initBaiShunConfig, ({ webGameChannelId }, context) => {
    const uid = callerOf(context);
    const config = { userId: openIdOf(service, uid), code: gameToken(service, uid), language: languageOf(context) };
    // An id of zero becomes empty text here, not `0`.
    return { config: { ...config, roomId: `${webGameChannelId || ''}` } };
  });
  router.rpc(method.getChannelCurrentGameSet, ({ channelId }, context) => {
    needPresence(service, channelId, callerOf(context));
    const match = matchOf(service, channelId);
    return { currentGameSet: match && setInfoOf(service, channelId, match) };
  });
  router.rpc(method.switchGameMode, ({ channelId, gameModeInfo }, context) => {
    const uid = callerOf(context);
    needPresence(service, channelId, uid);
    switchMode(service, channelId, uid, gameModeInfo?.gameParam ?? '');
    return {};
  });

  type Act = (service: Service, roomId: bigint, uid: bigint) => void;
  // Wraps an action into a handler that finds the caller, checks their presence in the room they
  // name, and answers with an empty message.
  const inRoom = (act: Act) => (asked: { channelId: bigint }, context: HandlerContext) => {
    const uid = callerOf(context);
    needPresence(service, asked.channelId, uid);
    act(service, asked.channelId, uid);
    return {};
  };
  const joinAs = (isReady: boolean) => inRoom((_, roomId, uid) => join(service, roomId, uid, isReady));
  router.rpc(method.join, joinAs(false));
  router.rpc(method.joinAndSetReady, joinAs(true));
  // The same as joining ready, so somebody who hasn't joined yet is added by this call.
  router.rpc(method.setReady, joinAs(true));
  router.rpc(method.cancelReady, joinAs(false));
  router.rpc(method.cancelJoin, inRoom(leave));
  router.rpc(method.exit, inRoom(leave));
  router.rpc(method.start, inRoom(start));
}
