/*
 * Reads the championship's tables and shapes their rows into the messages that clients get. Small
 * lookups fetch a team, its members or a match. Lists of teams and of played games load their
 * players with one query, and describePlayers then looks up everything about these people at once,
 * so that no player costs a query. gameStateOf joins a team with its match, and userTeamInfo adds
 * the open prize to that. The statements here only read; changes are made elsewhere.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { timestampFromMs } from '@bufbuild/protobuf/wkt';
import { TeamGameResult, TeamGameStatus } from '#proto/champion/enums_pb';
import type { GetUserGameStatusRespSchema } from '#proto/champion/matches_pb';
import {
  type GameInfoSchema,
  GameStatus,
  type RewardInfoSchema,
  type TeamGameRecordSchema,
  type TeamInfoSchema,
  TeamRole,
  TeamStatus,
  type UserTeamInfoSchema,
} from '#proto/champion/team_pb';
import type { Service } from '#server/base/service';
import { named } from '#server/configuration/names';
import { pictureUrl } from '#server/pictures/pictures';
import { NEW_FOR_MS, peopleByUid } from '#server/profile/people';
import { RANKED_GAME } from '#server/profile/tags';
import {
  type Game,
  gameOf,
  type Mode,
  NEWCOMER_POINTS,
  READY_BEFORE_MS,
  REPORTS_FROM_MS,
  REPORTS_UNTIL_MS,
  SIGN_UP_ENDS_MS,
  signUpEndsAt,
} from './schedule';

/** How a game ended for a team, and how it stands */
export { TeamGameResult as Result, TeamGameStatus as State };

/**
 * A row of champion_team. Its integers are bigints, while the enums are numbers, so state and
 * result have to go through Number before a comparison: 1n === 1 is false.
 */
export interface Team {
  id: bigint;
  game_id: string;
  begins_at: bigint;
  leader_uid: bigint;
  created_at: bigint;
  /** Where it meets, once the game is near; else 0 */
  room_id: bigint;
  /** How its game stands: a `TeamGameStatus` */
  state: bigint;
  /** How its game ended: a `TeamGameResult` */
  result: bigint;
  /** Against whom it plays; else 0 */
  match_id: bigint;
  /** Since when nobody plays in it any more; it is only there to be looked at. Else 0 */
  ended_at: bigint;
}

/**
 * A row of champion_member. Its fee is set to 0 once a game has found a winner, so it holds only
 * what can still be paid back.
 */
export interface Member {
  uid: bigint;
  team_id: bigint;
  fee: bigint;
  joined_at: bigint;
}

/**
 * A row of champion_match. It is open while ended_at is 0. The winner tells something only after
 * that: ended with winner 0 means that nobody has won.
 */
export interface Match {
  id: bigint;
  game_id: string;
  begins_at: bigint;
  matched_at: bigint;
  ended_at: bigint;
  /** The team that has won, or 0 */
  winner: bigint;
  /** Its card in the conversation of both leaders, or 0 */
  message_id: bigint;
}

/** Its game, at the time for which it has signed up. */
export const gameOfTeam = ({ game_id, begins_at }: Pick<Team, 'game_id' | 'begins_at'>): Game => ({
  ...gameOf(game_id)!,
  beginsAt: Number(begins_at),
});
/**
 * The game_id has to be one that gameOf knows. If it finds none, reading the mode throws.
 */
export const modeOf = ({ game_id }: Pick<Team, 'game_id'>): Mode => gameOf(game_id)!.mode;

/**
 * Gives one row at most, so it counts on nobody being in two teams. Who is in none gets undefined.
 */
export const teamOf = ({ database }: Service, uid: bigint): Team | undefined =>
  database.get<Team>('SELECT champion_team.* FROM champion_team JOIN champion_member ON team_id = id WHERE uid = ?', [uid]);

/**
 * Finds ended teams too, as long as their row is kept.
 */
export const teamById = ({ database }: Service, id: bigint): Team | undefined =>
  database.get<Team>('SELECT * FROM champion_team WHERE id = ?', [id]);

/**
 * Two members can join in the same millisecond; rowid then keeps their order the same in each
 * reading.
 */
export const membersOf = ({ database }: Service, teamId: bigint): Member[] =>
  database.all<Member>('SELECT * FROM champion_member WHERE team_id = ? ORDER BY joined_at, rowid', [teamId]);

/**
 * The order of the checks matters: an ended team is disbanded whatever state its game was left in.
 * What is neither preparing, playing nor waiting for a judge counts as locked, so a team in
 * MATCHING is locked and so is one that has finished its round.
 */
function statusOf({ state, ended_at }: Team): TeamStatus {
  if (ended_at) return TeamStatus.TEAM_STATUS_DISBAND;
  if (Number(state) === TeamGameStatus.TEAM_GAME_STATUS_PREPARE) return TeamStatus.TEAM_STATUS_PREPARE;
  const plays = [TeamGameStatus.TEAM_GAME_STATUS_PLAYING, TeamGameStatus.TEAM_GAME_STATUS_WAITING_JUDGE].includes(Number(state));
  return plays ? TeamStatus.TEAM_STATUS_PLAYING : TeamStatus.TEAM_STATUS_LOCK;
}

type TeamInit = MessageInitShape<typeof TeamInfoSchema>;

/**
 * The common shape of current members, of people in an old lineup and of people who have no team
 * yet, so that describePlayers can treat them alike.
 */
interface Player {
  uid: bigint;
  team_id: bigint;
  /** 1 for the leader */
  leads: bigint;
  joined_at: bigint;
}

/**
 * One row from person_tags. A field is null when the stored JSON has nothing at its path, and
 * somebody without such a row has no card at all.
 */
interface GameCard {
  uid: bigint;
  gameId: string | null;
  gameNickname: string | null;
  rank: string | null;
  power: bigint | null;
  isUnproven: bigint | null;
}

/** What players tell of themselves in the game, and how strong they are there */
const gameCardsOf = ({ database }: Service, uids: string) =>
  new Map(
    database
      .all<GameCard>(
        `SELECT uid, chosen ->> '$.game_id[0]' AS gameId, chosen ->> '$.game_nickname[0]' AS gameNickname, chosen ->> '$.rank[0]' AS rank,
           CAST(record ->> '$.power' AS INTEGER) AS power, record ->> '$.isUnproven' AS isUnproven
         FROM person_tags WHERE collection = ? AND uid IN (SELECT value FROM json_each(?))`,
        [RANKED_GAME, uids],
      )
      .map((card) => [card.uid, card]),
  );

/** Tells of players, each team's leader first; and, to those who have to find each other in the game, how they are called there. */
function describePlayers(service: Service, all: readonly Player[], { names = false } = {}) {
  // The lookups run once, for everybody in the list. The function returned at the end only picks
  // from them, so it can be called for each team without another query. It knows just the people
  // who were in that list.
  const people = peopleByUid(service, all, ({ uid }) => uid);
  // JSON.stringify throws on bigints, so the array is put together by hand: 5n and 7n become
  // [5,7]. Nobody gives [], for which json_each yields no rows.
  const uids = `[${all.map(({ uid }) => uid).join()}]`;
  const cards = gameCardsOf(service, uids);
  // New is an account created less than NEW_FOR_MS ago; one exactly that old isn't new any more.
  const newcomers = new Set(
    service.database
      .all<{ uid: bigint }>('SELECT uid FROM account WHERE uid IN (SELECT value FROM json_each(?)) AND created_at > ?', [
        uids,
        service.now() - NEW_FOR_MS,
      ])
      .map(({ uid }) => uid),
  );
  // The sort works on a copy and is stable: the leader moves to the front and the others keep
  // their order. With leads of 0, 1, 0 the second comes first, then the first, then the third.
  return (players: readonly Player[]): NonNullable<TeamInit['member']> =>
    players
      .toSorted((one, other) => Number(other.leads - one.leads))
      .map(({ uid, leads, joined_at }) => {
        // Somebody whom peopleByUid doesn't find is still listed, with these defaults, so the
        // number of members stays right.
        const { gender = 0, nickname = '' } = people.get(uid) ?? {};
        const card = cards.get(uid);
        // A power of 0 is treated like a missing one. The certificate needs a power and no
        // isUnproven; a card without that mark counts as proven. The names from the game go out
        // only if the caller has asked for them.
        return {
          uid,
          role: leads ? TeamRole.TEAM_ROLE_LEADER : TeamRole.TEAM_ROLE_MEMBER,
          nickname,
          joinTime: timestampFromMs(Number(joined_at)),
          gameProfile: names ? { gameId: card?.gameId ?? '', gameNickname: card?.gameNickname ?? '' } : undefined,
          displayInfo: {
            gender,
            nickname,
            online: service.isConnected(uid),
            mlbbRankTag: card?.rank ?? '',
            mlbbPower: card?.power ? String(card.power) : '',
            aiCert: Boolean(card?.power && !card.isUnproven),
            freshmanDecoration: newcomers.has(uid) ? {} : undefined,
          },
        };
      });
}

/** People who may come into a team */
export function describeMembers(service: Service, uids: readonly bigint[]) {
  // These people have no team, so the zeros only complete the shape. They make everybody a plain
  // member who joined at the epoch, and since nobody leads, the order of uids is kept.
  const players = uids.map((uid) => ({ uid, team_id: 0n, leads: 0n, joined_at: 0n }));
  return describePlayers(service, players)(players);
}
export const describeMember = (service: Service, uid: bigint) => describeMembers(service, [uid])[0]!;

/** How strong a team is: as its members are on average, as far as they have shown it */
function strengthOf(members: NonNullable<TeamInit['member']>): string {
  // Members without a known power are dropped instead of counting as 0, which would pull the
  // average down. Powers of 3000, none and 4001 give 7001 / 2 = 3500.5, rounded to 3501.
  const known = members.flatMap(({ displayInfo }) => Number(displayInfo?.mlbbPower) || []);
  // Without a known power nothing may reach reduce, which throws on an empty array that has no
  // starting value.
  return known.length ? String(Math.round(known.reduce((sum, power) => sum + power) / known.length)) : '';
}

export function teamInfosOf(service: Service, teams: readonly Team[], asked?: { names: boolean }): TeamInit[] {
  // Loads the members of all teams together; leads is worked out in SQL, by comparing each uid
  // with the leader's. The teams are told apart again below.
  const players = service.database.all<Player>(
    `SELECT uid, team_id, joined_at, uid = leader_uid AS leads FROM champion_member JOIN champion_team ON team_id = id
     WHERE team_id IN (SELECT value FROM json_each(?)) ORDER BY joined_at`,
    [`[${teams.map(({ id }) => id).join()}]`],
  );
  const describe = describePlayers(service, players, asked);
  // Keeps the order of the teams given. One that has no members left still gets its entry, with an
  // empty list.
  return teams.map((team) => {
    const member = describe(players.filter(({ team_id }) => team_id === team.id));
    // One newcomer is enough for the extra points, and several don't add up. The newcomers are
    // recognized by the decoration that describePlayers has given them.
    return {
      id: team.id,
      capacity: modeOf(team).capacity,
      leaderId: team.leader_uid,
      gameModeId: BigInt(modeOf(team).id),
      seasonRound: gameOfTeam(team).round,
      createTime: timestampFromMs(Number(team.created_at)),
      tempChannelId: team.room_id,
      status: statusOf(team),
      member,
      teamPower: strengthOf(member),
      freshmanExtraRp: member.some(({ displayInfo }) => displayInfo?.freshmanDecoration) ? NEWCOMER_POINTS : undefined,
    };
  });
}

/**
 * Each check relies on the ones before it having failed, so every stretch includes its beginning
 * and excludes its end. At beginsAt itself the game is already PLAYING, and at beginsAt +
 * REPORTS_UNTIL_MS it is FINISHED.
 */
function gameStatusAt(beginsAt: number, now: number): GameStatus {
  if (now < beginsAt - READY_BEFORE_MS) return GameStatus.GAME_STATUS_BOOKING;
  if (now < beginsAt) return GameStatus.GAME_STATUS_READY;
  if (now < beginsAt + REPORTS_FROM_MS) return GameStatus.GAME_STATUS_PLAYING;
  return now < beginsAt + REPORTS_UNTIL_MS ? GameStatus.GAME_STATUS_JUDGING : GameStatus.GAME_STATUS_FINISHED;
}

/**
 * Everything but the status and the translated name is fixed by the game itself; the status
 * depends on the now passed in. The endTime is the deadline for reports, the same moment at which
 * the status turns to FINISHED.
 */
export const gameInfo = ({ id, mode, round, beginsAt }: Game, now: number, language: string): MessageInitShape<typeof GameInfoSchema> => ({
  id,
  teamCapacity: mode.capacity,
  beginTime: timestampFromMs(beginsAt),
  readyTime: timestampFromMs(beginsAt - READY_BEFORE_MS),
  endTime: timestampFromMs(beginsAt + REPORTS_UNTIL_MS),
  forbidSignUp: timestampFromMs(signUpEndsAt({ beginsAt })),
  joinChannelTime: timestampFromMs(beginsAt - SIGN_UP_ENDS_MS),
  status: gameStatusAt(beginsAt, now),
  roundIndex: round,
  mode: { value: named(mode.name, language) },
  teamSize: { value: mode.size },
  gameModeId: BigInt(mode.id),
});

/** What everybody pays who signs up for this game: only its first round costs something. */
export const feeOf = ({ mode, round }: Game): number => (round === 1 ? mode.fee : 0);

/** The games that have been played, with both teams as they were then. */
export function gameRecords(
  service: Service,
  matches: readonly Match[],
  language: string,
): MessageInitShape<typeof TeamGameRecordSchema>[] {
  // Takes the players from the lineup, not from champion_member, so later changes in a team don't
  // alter its old games. The lineup has no time of joining, so matched_at stands in for it.
  const players = service.database.all<Player & { match_id: bigint }>(
    `SELECT uid, team_id, match_id, leads, matched_at AS joined_at FROM champion_lineup JOIN champion_match ON match_id = id
     WHERE match_id IN (SELECT value FROM json_each(?)) ORDER BY champion_lineup.rowid`,
    [`[${matches.map(({ id }) => id).join()}]`],
  );
  const describe = describePlayers(service, players, { names: true });
  return matches.map((match) => {
    const game = gameOfTeam(match);
    const own = players.filter(({ match_id }) => match_id === match.id);
    // A Set keeps the order of insertion, so the teams appear as they first occur in the lineup.
    // Compensation shows only for a game that has ended without a winner; it is what feeOf gives,
    // hence 0 after the first round.
    return {
      id: match.id,
      info: gameInfo(game, service.now(), language),
      team: [...new Set(own.map(({ team_id }) => team_id))].map((id) => ({
        id,
        capacity: game.mode.capacity,
        leaderId: own.find(({ leads, team_id }) => leads && team_id === id)?.uid,
        gameModeId: BigInt(game.mode.id),
        seasonRound: game.round,
        member: describe(own.filter(({ team_id }) => team_id === id)),
      })),
      winTeamId: match.winner,
      matchTime: timestampFromMs(Number(match.matched_at)),
      finishTime: match.ended_at ? timestampFromMs(Number(match.ended_at)) : undefined,
      reportDeadline: timestampFromMs(Number(match.begins_at) + REPORTS_UNTIL_MS),
      compensationAmethyst: match.ended_at && !match.winner ? feeOf(game) : 0,
    };
  });
}

export const matchOf = ({ database }: Service, id: bigint): Match | undefined =>
  database.get<Match>('SELECT * FROM champion_match WHERE id = ?', [id]);

/** Crystals as a reward; none is no reward. */
export const crystals = (amount: number, language: string): MessageInitShape<typeof RewardInfoSchema> => {
  const [name, num] = [named('Crystals', language), String(amount)];
  const item = { name: { value: name }, num: { value: num }, imageUrl: pictureUrl('crystal-ball') };
  // With an amount of 0 the list is empty, so whoever takes its first entry gets undefined.
  return { item: amount ? [{ ...item, nameI18n: { defaultValue: name }, numI18n: { defaultValue: num } }] : [] };
};

/** What somebody has won with their team, and gets when it ends. */
export const prizeOf = ({ database }: Service, uid: bigint): number =>
  Number(
    database.get<{ sum: bigint }>('SELECT coalesce(sum(amount), 0) AS sum FROM champion_prize WHERE uid = ? AND paid_at = 0', [uid])!.sum,
  );

/** How the game of a team stands, as its members see it. */
export function gameStateOf(service: Service, team: Team, language: string): MessageInitShape<typeof GetUserGameStatusRespSchema> {
  // A match_id of 0 is falsy, so a team without opponents isn't looked up.
  const match = team.match_id ? matchOf(service, team.match_id) : undefined;
  const [played] = match ? gameRecords(service, [match], language) : [];
  const game = gameOfTeam(team);
  const isFailed = Number(team.state) === TeamGameStatus.TEAM_GAME_STATUS_MATCHING_FAILED;
  // Before there is a match, the record holds just the game's times. If no opponents were found,
  // it names the fee as compensation, since there is no match from which gameRecords could tell
  // that.
  return {
    team: teamInfosOf(service, [team], { names: true })[0],
    gameRecord: played ?? { info: gameInfo(game, service.now(), language), compensationAmethyst: isFailed ? feeOf(game) : 0 },
    gameResult: Number(team.result) as TeamGameResult,
    gameStatus: Number(team.state) as TeamGameStatus,
  };
}

export function userTeamInfo(service: Service, team: Team, uid: bigint, language: string): MessageInitShape<typeof UserTeamInfoSchema> {
  // The same state under other names: its game fields become the last ones here.
  const { gameRecord, gameResult, gameStatus, ...state } = gameStateOf(service, team, language);
  // Only prizes not paid yet are summed, so the reward drops to none once they are.
  const reward = crystals(prizeOf(service, uid), language);
  return { team: state.team, reward, lastGameRecord: gameRecord, lastGameResult: gameResult, lastGameStatus: gameStatus };
}
