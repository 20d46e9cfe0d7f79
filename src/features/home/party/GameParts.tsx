import { CompanionEntries } from './CompanionEntries';
import { GameEntrances } from './GameEntrances';
import { StandbyRooms } from './StandbyRooms';
import { TeamCards } from './TeamCards';
import { TeammateEntrance } from './TeammateEntrance';
import { TournamentEntrance } from './TournamentEntrance';

/** What stands over the rooms with a game. `round` counts how often home was refreshed. */
export default function GameParts({ round }: { round: number }) {
  return (
    <>
      <GameEntrances />
      <TeammateEntrance round={round} />
      <TournamentEntrance round={round} />
      <TeamCards round={round} />
      <CompanionEntries />
      <StandbyRooms round={round} />
    </>
  );
}
