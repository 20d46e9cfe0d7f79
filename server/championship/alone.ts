import type { MessageInitShape } from '@bufbuild/protobuf';
import { timestampFromMs } from '@bufbuild/protobuf/wkt';
import { Code } from '@connectrpc/connect';
import { ChampionService } from '#proto/champion/champion_pb';
import { TeammateMatchingStatus } from '#proto/champion/pushes_pb';
import { type GameRegisterInfoSchema, UserRegister } from '#proto/champion/seasons_pb';
import { callerOf } from '#server/base/caller';
import { each } from '#server/base/failures';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { addMember, createTeam, livesInWorld, needUnlocked, takeFee, tell, tellTeam } from './membership';
import { describeMembers, gameInfo, gameOfTeam, membersOf, modeOf, type Team, teamInfosOf } from './records';
import { endRegistration, type Registration, registrationOf } from './registrations';
import { AUTOMATCH_BEFORE_MS, type Game, gameOf, SIGN_UP_ENDS_MS } from './schedule';

/** Who is still alone then plays with others who are. */
const TEAM_UP_BEFORE_MS = SIGN_UP_ENDS_MS + 60_000;
const MOST_SHOWN = 50;

/** Signs somebody up who has no team yet: others can invite them, and shortly before the game they get teammates. */
export function registerAlone(service: Service, game: Game, uid: bigint): void {
  const { database, now } = service;
  if (game.round > 1) throw refusal(Code.FailedPrecondition, 'GAME_CLOSED', 'Your team can’t sign up for this game');
  database.transaction(() => {
    needUnlocked(service, uid, game.mode);
    endRegistration(service, uid);
    const fee = takeFee(service, uid, game, game.id);
    database.run('INSERT INTO champion_alone (uid, game_id, begins_at, fee, registered_at) VALUES (?, ?, ?, ?, ?)', [
      uid,
      game.id,
      game.beginsAt,
      fee,
      now(),
    ]);
  });
}

export function describeRegistration(
  service: Service,
  uid: bigint,
  language: string,
): MessageInitShape<typeof GameRegisterInfoSchema> | undefined {
  const registration = registrationOf(service, uid);
  return (
    registration && {
      info: gameInfo(gameOfTeam(registration), service.now(), language),
      registerTime: timestampFromMs(Number(registration.registered_at)),
      readyMatchTeammateTime: timestampFromMs(Number(registration.begins_at) - AUTOMATCH_BEFORE_MS),
      userRegisterStatus: UserRegister.USER_REGISTER_SUCCESS,
    }
  );
}

/** Who plays next in this team: somebody who has signed up for its game alone, else somebody of the world. Nobody waits for who is away. */
function playerFor(service: Service, { id, game_id }: Team): bigint | undefined {
  const { database } = service;
  const isWelcome = 'NOT EXISTS (SELECT 1 FROM champion_member JOIN apart USING (uid) WHERE team_id = ?1 AND other = person.uid)';
  const alone = database
    .all<{ uid: bigint }>(
      `SELECT uid FROM champion_alone AS person WHERE game_id = ?2 AND ${isWelcome}
       ORDER BY uid IN (SELECT uid FROM world_person), registered_at`,
      [id, game_id],
    )
    .find(({ uid }) => livesInWorld(service, uid) || service.isConnected(uid));
  const free = () =>
    database.get<{ uid: bigint }>(
      `SELECT uid FROM world_person AS person WHERE ${isWelcome} AND uid NOT IN (SELECT uid FROM champion_member)
         AND uid NOT IN (SELECT uid FROM champion_alone) AND uid NOT IN (SELECT owner_uid FROM room) ORDER BY random() LIMIT 1`,
      [id],
    );
  return (alone ?? free())?.uid;
}

/** Tells somebody whether teammates were found for them. */
export function tellOfTeammates(service: Service, team: Team, uid: bigint, areFound = true): void {
  const { TEAMMATE_MATCHING_STATUS_SUCCESS: success, TEAMMATE_MATCHING_STATUS_FAILED_EXPIRED: failed } = TeammateMatchingStatus;
  const value = { status: areFound ? success : failed, result: { team: teamInfosOf(service, [team])[0] } };
  tell(service, uid, { case: 'teammateMatchingNotify', value });
}

/** Gives the free places of a team to others, as many as there are. */
export function fillUp(service: Service, team: Team, most = Number.POSITIVE_INFINITY): void {
  const waited: bigint[] = [];
  const free = modeOf(team).capacity - membersOf(service, team.id).length;
  for (let places = Math.min(free, most); places > 0; places--) {
    const uid = playerFor(service, team); // who gets on with those before
    if (!uid) break;
    if (registrationOf(service, uid) && !livesInWorld(service, uid)) waited.push(uid);
    addMember(service, team, uid);
  }
  tellTeam(service, team);
  for (const uid of waited) tellOfTeammates(service, team, uid);
}

/** Somebody who has signed up alone gets a team. They lead it, since somebody has to. */
export function findTeammates(service: Service, { uid, game_id }: Registration): void {
  service.database.transaction(() => {
    const team = createTeam(service, gameOf(game_id)!, uid);
    fillUp(service, team);
    tellOfTeammates(service, team, uid);
  });
}

/** Before it is too late, those who are still alone are brought together. */
export function teamUpTheAlone(service: Service): void {
  const { database, now } = service;
  const late = database.all<Registration>('SELECT * FROM champion_alone WHERE begins_at <= ? ORDER BY registered_at', [
    now() + TEAM_UP_BEFORE_MS,
  ]);
  // Who is here leads a team.
  late.sort((one, other) => Number(service.isConnected(other.uid)) - Number(service.isConnected(one.uid)));
  each(service, late, function teamUp(registration) {
    if (!registrationOf(service, registration.uid)) return; // has just got into the team of another
    // Those of the world are there for others; and who comes back to a service that has slept through the game has missed it.
    if (livesInWorld(service, registration.uid) || Number(registration.begins_at) <= now()) endRegistration(service, registration.uid);
    else findTeammates(service, registration);
  });
}

export function routes(router: Router, service: Service) {
  // Whom the leader of a team can still invite
  router.rpc(ChampionService.method.getNoTeamUserList, ({ gameId }, context) => {
    const alone = service.database.all<{ uid: bigint }>(
      `SELECT uid FROM champion_alone WHERE game_id = ?1 AND uid <> ?2 AND uid NOT IN (SELECT other FROM apart WHERE apart.uid = ?2)
       ORDER BY registered_at DESC LIMIT ?3`,
      [gameId, callerOf(context), MOST_SHOWN],
    );
    const players = describeMembers(
      service,
      alone.map(({ uid }) => uid),
    );
    return { user: players.map(({ uid, displayInfo }) => ({ uid, displayInfo })) };
  });
}
