/*
 * Lists players without a team for the game of a team's card and lets the person invite them from
 * their rows. The list is fetched once the section is drawn; a tap runs invite, which notes the
 * player in the module-wide signal and then sends the card. Rows read that same signal, so an
 * invited player's button turns into one that opens the chat. The notes outlive the component and
 * are dropped when the session ends.
 */
import { signal } from '@preact/signals';
import { unaryCall } from '#core/rpc';
import { sessionScope } from '#core/session';
import { toChatByUid, userPeer } from '#features/chat';
import { OnlineAvatar } from '#features/contacts/OnlineAvatar';
import { RankBadge } from '#features/profile/gameCards/RankBadge';
import { lookupMessage } from '#l10n';
import type { NoTeamUser } from '#proto/champion/applications_pb';
import { ChampionService } from '#proto/champion/champion_pb';
import { useFetched } from '#ui/lists/useFetched';
import { showLocalizedToast, showToast } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import type { ShareContent } from './content';
import { sendToAll } from './sendToAll';

const LIMIT = 5;
const MINUTE_MS = 60_000;
/** Who was invited to which team for which game, and when */
const invited = signal<ReadonlyMap<string, number>>(new Map());

/** Players who have signed up for the same game and still look for a team. */
export function TeamlessPlayers({ content }: { content: Extract<ShareContent, { kind: 'team' }> }) {
  const gameId = content.card.gameId ?? '';
  const players = useFetched(() => unaryCall(ChampionService.method.getNoTeamUserList, { gameId }, { silent: true }))?.user;
  // Nothing is drawn while the answer is still out, nor when it holds no players.
  if (!players?.length) return null;
  // Team and game are part of the key, so a player invited to one team can still be invited to
  // another.
  const keyOf = (uid: bigint) => `${content.card.teamId} ${gameId} ${uid}`;

  async function invite({ uid, displayInfo }: NoTeamUser) {
    const key = keyOf(uid);
    if (invited.peek().has(key)) return showLocalizedToast('championship_user_invited_toast');
    // Counts invitations of the last minute across all teams and games. With five sent at 0, 10,
    // 20, 30 and 40 seconds, a sixth at 50 is refused; at 60 the first no longer counts and there
    // is room again.
    const latest = [...invited.peek().values()].filter((at) => at > Date.now() - MINUTE_MS);
    if (latest.length >= LIMIT) return showToast(lookupMessage('championship_invite_limited_toast', { limit: LIMIT }), { large: true });
    const name = displayInfo?.nickname ?? '';
    const session = sessionScope();
    // Clearing is registered with the session while the map is still empty, so later invitations
    // don't register it again.
    if (!invited.peek().size)
      session.own(() => {
        invited.value = new Map();
      });
    // Noted before it arrives: without a network that takes longer than until the next tap.
    invited.value = new Map(invited.peek()).set(key, Date.now());
    const [reached] = await sendToAll(content, [{ peer: userPeer(uid, name), name }]);
    // A failed invitation is taken out, which brings back the invite button and frees its place in
    // the limit. The map is read anew, as others may have been added during the wait. Once the
    // session has ended, the map may belong to the next one and is left alone.
    if (!reached && !session.ended) invited.value = new Map([...invited.peek()].filter(([other]) => other !== key));
  }
  return (
    <section aria-label={lookupMessage('share_section_title_tournament_players')} class="shrink-0 rounded-sheet bg-fill px-4 pb-2">
      <h3 class="flex min-h-12 items-center font-bold text-sm">{lookupMessage('share_section_title_tournament_players')}</h3>
      <ul>
        {players.map((player) => (
          <PlayerRow key={player.uid} player={player} isInvited={invited.value.has(keyOf(player.uid))} onInvite={() => invite(player)} />
        ))}
      </ul>
    </section>
  );
}

interface PlayerRowProps {
  player: NoTeamUser;
  isInvited: boolean;
  onInvite: () => unknown;
}

const PlayerRow = ({ player: { uid, displayInfo }, isInvited, onInvite }: PlayerRowProps) => (
  <li class="flex min-h-14 items-center gap-3">
    <OnlineAvatar uid={uid} size={48} />
    <span class="flex min-w-0 flex-1 flex-col gap-0.5">
      <bdi class="own-end truncate font-semibold text-sm">{displayInfo?.nickname}</bdi>
      <span class="flex items-center gap-1">
        {displayInfo?.freshmanDecoration && <Picture name="assets/championship/ic_new_user_badge.webp" class="size-4" />}
        <RankBadge gameId="mobile_legends" uid={uid} />
      </span>
    </span>
    <CapsuleButton size="small" look="outline" onPress={isInvited ? () => toChatByUid(uid, { name: displayInfo?.nickname }) : onInvite}>
      {lookupMessage(isInvited ? 'championship_competition_chat' : 'channel_game_invite_button')}
    </CapsuleButton>
  </li>
);
