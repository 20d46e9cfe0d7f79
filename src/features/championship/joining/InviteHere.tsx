/*
 * Offers a one-tap invitation inside a conversation, and renders nothing unless the person leads a
 * team that is still preparing and has a place for the other one. The team's state is fetched on
 * mount and again after each championship push, so the offer appears and vanishes as the team
 * changes. A tap sends the team's card to the other person, at most once a minute for each of
 * them.
 */
import { timestampDate, timestampMs } from '@bufbuild/protobuf/wkt';
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { subscribePush } from '#core/push';
import { unaryCall } from '#core/rpc';
import { createScope } from '#core/scope';
import { correctedNow } from '#core/serverClock';
import { currentUserId } from '#core/session';
import { shareWith } from '#features/share';
import { lookupMessage } from '#l10n';
import { ChampionService } from '#proto/champion/champion_pb';
import { ChampionPushMessageSchema } from '#proto/champion/pushes_pb';
import { TeamStatus } from '#proto/champion/team_pb';
import { useFetched } from '#ui/lists/useFetched';
import { showLocalizedToast } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import { GameTime } from '../GameTime';
import { invitationCard } from './invitation';

const AGAIN_MS = 60_000;
/**
 * The time of the last invitation by user id. It lives outside the component, so leaving the
 * conversation and coming back does not reset the wait.
 */
const invitedAt = new Map<bigint, number>();

/** In a conversation: invites the other one into the team that the person leads, with one tap. */
export default function InviteHere({ uid }: { uid: bigint }) {
  // Merely a counter: raising it makes the fetch below run again.
  const round = useSignal(0);
  const status = useFetched(() => unaryCall(ChampionService.method.getUserGameStatus, {}, { silent: true }), [round.value]);
  // The other one may come into the team meanwhile, or somebody else take the last place.
  useEffect(() => {
    // Ends with the component, which also ends the push subscription.
    const scope = createScope('team to invite into');
    subscribePush(ChampionPushMessageSchema, () => void round.value++, scope);
    return scope.end;
  }, []);
  const { team, gameRecord } = status ?? {};
  // False until the status has arrived, so nothing flashes up before it is known.
  const isOpen = team?.leaderId === currentUserId.value && team.status === TeamStatus.TEAM_STATUS_PREPARE;
  // A team of 2 with capacity 2 is full and gets no offer, nor does somebody who is already a
  // member.
  if (!isOpen || team.member.length >= team.capacity || team.member.some((member) => member.uid === uid)) return null;
  const beginTime = gameRecord?.info?.beginTime;
  // Compared with the corrected clock because the start time comes from the service. A game
  // without a start time passes.
  if (beginTime && timestampMs(beginTime) <= correctedNow()) return null;

  async function invite() {
    // After 59,999 ms a tap is still refused, at 60,000 ms it goes through. Somebody not yet
    // invited counts as invited at 0, which is long ago. The device clock is enough here, as both
    // times come from it.
    if (Date.now() - (invitedAt.get(uid) ?? 0) < AGAIN_MS) return showLocalizedToast('championship_invite_frequent');
    // Noted before the sending is awaited, so a second tap during it is already refused.
    invitedAt.set(uid, Date.now());
    const members = team!.member.map((member) => member.uid);
    await shareWith(uid, '', {
      kind: 'team',
      link: '',
      text: '',
      members: () => members,
      capacity: team!.capacity,
      card: invitationCard(team!, gameRecord?.info),
    });
  }
  return (
    <div class="px-4 pt-1.5">
      <TapGuard class="flex min-h-7.5 w-fit items-center gap-1 rounded-chip bg-surface px-2 text-xs" onTap={invite}>
        <Picture name="assets/championship/img_trophy.webp" class="size-4" />
        <b class="font-semibold text-accent">
          {beginTime && <GameTime at={timestampDate(beginTime)} />} {lookupMessage('championship_round')} {gameRecord?.info?.roundIndex}
        </b>
        {lookupMessage('championship_im_invite_button')}
      </TapGuard>
    </div>
  );
}
