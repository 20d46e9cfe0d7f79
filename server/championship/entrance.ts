import { Auth, JumpType } from '#proto/auth/auth_pb';
import { ChampionService } from '#proto/champion/champion_pb';
import { callerOf, languageOf } from '#server/base/caller';
import type { Router, Service } from '#server/base/service';
import { named } from '#server/configuration/names';
import { isPlaying, isPreparing } from './membership';
import { State, teamOf } from './records';
import { gamesAhead, modes, SIGN_UP_ENDS_MS } from './schedule';

const MINUTE_MS = 60_000;

/** "Your game in 5 min" */
export const timeText = (name: string, ms: number, language: string): string =>
  named(name, language).replace('{n}', `${Math.max(1, Math.ceil(ms / MINUTE_MS))}`);

/** How the tournament stands for somebody, in a line: their own game, or else the next that anybody can play. */
function standingOf(service: Service, uid: bigint, language: string): string {
  const now = service.now();
  const team = teamOf(service, uid);
  if (team && isPlaying(team)) return named('Your team plays now', language);
  const isSignedUp = team && isPreparing(team);
  const begins = isSignedUp ? Number(team.begins_at) : gamesAhead(modes[0]!, now)[0]!.beginsAt;
  return timeText(isSignedUp ? 'Your game in {n} min' : 'Next game in {n} min', begins - now, language);
}

/** Whether somebody's team waits for them at this moment. Who has told how their game went has nothing left to do. */
function isCalled(service: Service, uid: bigint): boolean {
  const team = teamOf(service, uid);
  if (!team) return false;
  const isSoon = Math.abs(Number(team.begins_at) - service.now()) < SIGN_UP_ENDS_MS;
  return isPreparing(team) ? isSoon : isPlaying(team) && Number(team.state) !== State.TEAM_GAME_STATUS_WAITING_JUDGE;
}

export function routes(router: Router, service: Service) {
  // Where somebody is led who opens the app without having come for anything else.
  router.rpc(Auth.method.getJumpInfo, (_request, context) => ({
    jumpType: JumpType.OpenAppPage,
    url: isCalled(service, callerOf(context)) ? 'ombrel://championship' : '',
  }));
  router.rpc(ChampionService.method.getEntranceV2, (_request, context) => {
    const language = languageOf(context);
    const buttonText = { value: named('Play the tournament', language) };
    return {
      entrance: {
        colorfulTextV2: { value: standingOf(service, callerOf(context), language) },
        disableShowPoint: true,
        buttons: [{ buttonText, jumpLink: 'ombrel://championship' }],
      },
    };
  });
}
