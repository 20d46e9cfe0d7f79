/*
 * Keeps one match for each room in the table game_set and tells the room what happens to it.
 * Reading compares the stored players with the seats, so somebody who got up is out of the match
 * even before that is written down. Changes go through `changeMatch`, which reads, applies the
 * change, settles a finished match, stores it and pushes the news, in one transaction. The games
 * themselves come in as `Rules`, whose states are kept as JSON.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { GameResultType, type GameSetInfoSchema, GameSetStatus, PlayerStatus, PushMessageSchema } from '#proto/minigame/minigame_pb';
import { each } from '#server/base/failures';
import { refusal } from '#server/base/refusal';
import type { Service } from '#server/base/service';
import { roomTabOf } from '#server/configuration/tabs';
import { pictureUrl } from '#server/pictures/pictures';
import { peopleByUid, userInfosOf } from '#server/profile/people';
import { rememberWinner } from '#server/room/life/winners';
import { roomOf } from '#server/room/rooms';
import { drawing } from './drawing';
import { ludo } from './ludo';
import type { Ranked, Rules } from './rules';
import { countMatch } from './seasons';

/**
 * Part of what is signed for an openId: another number here would give each player a new one.
 */
const COMPANY = 1;

/** What is played in which kind of room. */
const games: Readonly<Record<number, Rules>> = { 301: ludo, 302: drawing };
export const tabsWithMatches: readonly number[] = Object.keys(games).map(Number);

export interface Player {
  /**
   * A string, because the players are stored as JSON, which can't hold a bigint.
   */
  uid: string;
  isReady: boolean;
}

export interface Match {
  rules: Rules;
  /**
   * Goes up by one when a match ends, and is sent as the id of the set.
   */
  number: number;
  mode: string;
  /** The leader first */
  players: Player[];
  /** Only while it runs */
  state?: ReturnType<Rules['begin']>;
  /** Who has left it before its end */
  escaped: string[];
}

/** The name under which a game's maker knows a person. */
export const openIdOf = ({ seal }: Service, uid: bigint | string): string => seal.sign(`player ${COMPANY} ${uid}`).slice(0, 16);

/** The match of the room, without those who have left their seat. Nothing in a room without a game. */
function readMatch({ database, now }: Service, roomId: bigint): (Match & { isOutdated: boolean }) | undefined {
  const room = database.get<{ tab_id: bigint }>('SELECT tab_id FROM room WHERE id = ?', [roomId]);
  // A room that doesn't exist gives NaN here, which finds no rules, just like a room of another
  // kind.
  const rules = games[Number(room?.tab_id)];
  if (!rules) return undefined;
  const [usual] = Object.keys(rules.modes) as [string];
  const kept = database.get<{ number: bigint; tab_id: bigint; mode: string; players: string; state: string | null; escaped: string }>(
    'SELECT * FROM game_set WHERE room_id = ?',
    [roomId],
  );
  // The room may have played something else before.
  if (kept?.tab_id !== room?.tab_id) {
    // Also the way for a room that has stored nothing yet, which starts with number 1. After
    // another game the count goes on, so an old number doesn't come back. Nothing is written until
    // the first change.
    return { rules, number: Number(kept?.number ?? 0) + 1, mode: usual, players: [], escaped: [], isOutdated: false };
  }
  const seated = database.all<{ uid: bigint }>('SELECT uid FROM seat WHERE room_id = ? AND uid IS NOT NULL', [roomId]);
  const here = new Set(seated.map(({ uid }) => `${uid}`));
  const players: Player[] = JSON.parse(kept!.players);
  const stay = players.filter(({ uid }) => here.has(uid));
  // The rules may move the match on here, for instance to the next round when the drawer is gone.
  // This result is not stored yet; `isOutdated` tells the callers that it should be.
  const state = kept!.state ? rules.without(JSON.parse(kept!.state), (uid) => !here.has(uid), now()) : undefined;
  const gone = players.flatMap(({ uid }) => (here.has(uid) ? [] : [uid]));
  // Getting up before the start costs nothing, so it is noted only while a match runs.
  const escaped = state ? [...JSON.parse(kept!.escaped), ...gone] : [];
  return { rules, number: Number(kept!.number), mode: kept!.mode, players: stay, state, escaped, isOutdated: gone.length > 0 };
}

/** The match of the room as it stands. Whoever sits no more has left it, which may end it. */
export function matchOf(service: Service, roomId: bigint): Match | undefined {
  const match = readMatch(service, roomId);
  // The change itself does nothing: `changeMatch` reads again without those who are gone, and then
  // stores, settles and tells.
  return match?.isOutdated ? changeMatch(service, roomId, (outdated) => outdated) : match;
}

/** Lets everybody in a match know who has left their seat, and with it the match. */
export function keepPlayers(service: Service): void {
  // Gives a row for each missing player, so a room may come twice; the second time nothing is
  // outdated any more. Sets of a game that the room no longer plays are left out by the join. The
  // cast is needed since the JSON holds uids as strings.
  const outdated = service.database.all<{ room_id: bigint }>(
    `SELECT room_id FROM game_set JOIN room ON room.id = room_id AND room.tab_id = game_set.tab_id, json_each(players) AS player
     WHERE NOT EXISTS (SELECT 1 FROM seat WHERE seat.room_id = game_set.room_id AND uid = CAST(player.value ->> 'uid' AS INTEGER))`,
  );
  each(service, outdated, ({ room_id }) => matchOf(service, room_id));
}

export function setInfoOf(service: Service, roomId: bigint, match: Match): MessageInitShape<typeof GameSetInfoSchema> {
  const { rules, mode, state, players } = match;
  const tab = roomTabOf(roomOf(service, roomId).tab_id)!;
  const people = peopleByUid(service, players, ({ uid }) => BigInt(uid));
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
      gameExtraProperties: JSON.stringify({ ranking: `/omcCommonality/games/ranking/?game=${tab.id}`, ...rules.properties }),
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

/** Whoever has left before the end is last, however many did. */
function tellResult(service: Service, roomId: bigint, ranking: readonly Ranked[], escaped: readonly string[]): void {
  const people = userInfosOf(service, [...ranking.map(({ uid }) => uid), ...escaped].map(BigInt));
  // The ranking comes with the best first; the winner and the tie below rely on that.
  const best = ranking[0]?.score;
  const isDuel = ranking.length + escaped.length === 2;
  // When one of two has left, there is no second score to compare, and whoever stayed wins.
  const isTie = isDuel && ranking[1]?.score === best;
  const tabId = Number(roomOf(service, roomId).tab_id);
  // Who has as much shares the place.
  const stayed = ranking.map((one) => ({ ...one, order: ranking.findIndex(({ score }) => score === one.score) + 1, hasLeft: false }));
  // With one player left and two escaped, both of these are third.
  const left = escaped.map((uid) => ({ uid, score: 0, hits: 0, order: ranking.length + escaped.length, hasLeft: true }));
  const placed = [...stayed, ...left];
  // Takes escaped players too, so that leaving counts in the season.
  const season = countMatch(service, tabId, placed);
  if (ranking[0] && !isTie) rememberWinner(service, roomId, BigInt(ranking[0].uid));
  push(service, roomId, {
    case: 'settleGameResult',
    value: {
      gameId: tabId,
      gameOpt: { withScore: true },
      gameResultType: isTie ? GameResultType.GAME_RESULT_TIE : isDuel ? GameResultType.GAME_RESULT_WIN : GameResultType.GAME_RESULT_RANK,
      seasonRankInfo: Object.fromEntries(Array.from(season, ([uid, { points }]) => [uid, { score: points, isShow: true }])),
      gamePlayerResults: placed.map(({ uid, score, order, hits: hitNum, hasLeft }) => {
        const { nickname, gender } = people.find((one) => `${one.uid}` === uid) ?? {};
        return {
          player: { uid: BigInt(uid), openid: openIdOf(service, uid), nickname, gender, status: hasLeft ? PlayerStatus.ESCAPE : undefined },
          data: {
            order,
            win: !hasLeft && score === best,
            score,
            hitNum,
            exp: season.get(uid)?.exp,
            mvp: !isDuel && uid === ranking[0]!.uid,
          },
        };
      }),
    },
  });
}

export const refuse = (reason: string, text: string) => refusal(Code.FailedPrecondition, reason, text);

/** Changes the match and tells the room, with the result when it is over. */
export function changeMatch(service: Service, roomId: bigint, change: (match: Match) => Match): Match {
  // Reading and writing belong together: a change made from an older reading would undo another
  // one. If `change` throws, nothing has been stored or told yet.
  return service.database.transaction(() => {
    const before = readMatch(service, roomId);
    if (!before) throw refuse('NO_GAME', 'There is no game in this room');
    let match = change(before);
    // Those whom the change itself took out of a running match. Players without a seat are missing
    // from `before.players` already and stand in its `escaped`.
    const left = before.players.flatMap(({ uid }) => (before.state && !match.players.some((player) => player.uid === uid) ? [uid] : []));
    match = { ...match, escaped: match.state ? [...match.escaped, ...left] : [] };
    // Undefined while the match goes on. An empty ranking means that nobody is left: the match
    // ends below, but there is no result to tell.
    const ranking = match.state && match.rules.ranking(match.state);
    if (ranking) {
      if (ranking.length) tellResult(service, roomId, ranking, match.escaped);
      // Must follow `tellResult`, which still needs the escaped. Who stayed keeps a place at the
      // table, but has to get ready again.
      match = {
        ...match,
        state: undefined,
        escaped: [],
        number: match.number + 1,
        players: match.players.map(({ uid }) => ({ uid, isReady: false })),
      };
    }
    // The values have no column names, so their order must be that of the table.
    service.database.run('INSERT OR REPLACE INTO game_set VALUES (?, ?, ?, ?, ?, ?, ?)', [
      roomId,
      roomOf(service, roomId).tab_id,
      match.number,
      match.mode,
      JSON.stringify(match.players),
      match.state ? JSON.stringify(match.state) : null,
      JSON.stringify(match.escaped),
    ]);
    // Pages of a polled game fetch its state themselves, so an ordinary move isn't pushed. A
    // start, an end or somebody's leaving is, because it changes more than the page of the game
    // shows.
    const isSeenAnyway = match.rules.isPolled && before.state && match.state && !before.isOutdated && !left.length;
    if (!isSeenAnyway) push(service, roomId, { case: 'gameSetUpdate', value: setInfoOf(service, roomId, match) });
    return match;
  });
}
