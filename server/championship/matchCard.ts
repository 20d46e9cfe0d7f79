/*
 * Builds the card that shows the leaders of two matched teams how to find each other, and keeps it
 * current. introduceLeaders sends it as a chat message and stores the message's id on the match;
 * refreshMatchCard later rebuilds the card from the database and replaces the content under that
 * id, so without a sent card it does nothing.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { timestampFromMs } from '@bufbuild/protobuf/wkt';
import type { ChampionMatchSchema } from '#proto/messenger/champion_pb';
import type { Service } from '#server/base/service';
import { changeContent, sendMessage, user } from '#server/chat/messages';
import { livesInWorld } from './membership';
import { gameRecords, type Match, matchOf, modeOf } from './records';

function cardOf(service: Service, match: Match): MessageInitShape<typeof ChampionMatchSchema> & { side: { leaderUid: bigint }[] } {
  const [record] = gameRecords(service, [match], 'en');
  // A side without a leader gets 0n, which introduceLeaders takes as nobody to write to. The game
  // ID is empty while the leader's profile has none.
  const side = (record?.team ?? []).map(({ id, leaderId = 0n, member = [] }) => ({
    teamId: id,
    leaderUid: leaderId,
    gameId: member.find(({ uid }) => uid === leaderId)?.gameProfile?.gameId ?? '',
  }));
  const { name, size } = modeOf(match);
  return {
    gameBeginTime: timestampFromMs(Number(match.begins_at)),
    mode: { value: name },
    teamSize: { value: size },
    side,
  };
}

/** Shows both leaders, in their conversation, how their teams find each other in the game. */
export function introduceLeaders(service: Service, matchId: bigint): void {
  const value = cardOf(service, matchOf(service, matchId)!);
  const leaders = value.side.map(({ leaderUid }) => leaderUid);
  // Whoever is of the world speaks first: else nobody would notice.
  const [receiver, sender] = leaders.toSorted((one, other) => Number(livesInWorld(service, one)) - Number(livesInWorld(service, other)));
  // People of the world are sorted last, so a receiver who is one means that both are, and nobody
  // real would read the card.
  if (!receiver || !sender || livesInWorld(service, receiver)) return;
  const payload = { content: { case: 'championMatch', value } } as const;
  const { messageId } = sendMessage(service, { sender: user(sender), receiver: user(receiver), payload });
  service.database.run('UPDATE champion_match SET message_id = ? WHERE id = ?', [messageId, matchId]);
}

/** Somebody has told how they are found there. */
export function refreshMatchCard(service: Service, matchId: bigint): void {
  const match = matchOf(service, matchId);
  if (match?.message_id) changeContent(service, match.message_id, { case: 'championMatch', value: cardOf(service, match) });
}
