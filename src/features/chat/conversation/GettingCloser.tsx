import { useComputed, useSignalEffect } from '@preact/signals';
import { isForming } from '#features/championship/joining/invitation';
import { contactOf, presenceOf, Relation } from '#features/contacts';
import { FollowBackCard } from '#features/contacts/FollowBackCard';
import { FollowBanner } from '#features/contacts/FollowBanner';
import { comma, lookupMessage } from '#l10n';
import { WellKnownType } from '#proto/core/tags/tags_pb';
import { partOnDemand } from '#ui/partOnDemand';
import { isForPair, showPairLarge } from '../cards/emojiCards';
import { kinds } from '../store/kinds';
import { isMine, MessageStatus } from '../store/message';
import type { Conversation } from './conversation';
import { usePeerProfile } from './peerProfile';
import { QuickBar } from './QuickBar';
import { Tip, tipKindOf } from './tips';

const VideoOffer = partOnDemand(() => import('./VideoOffer'));
const InviteHere = partOnDemand(() => import('#features/championship/joining/InviteHere'));

/** What brings two people together below their messages. */
export function GettingCloser({ chat, uid }: { chat: Conversation; uid: bigint }) {
  const haveTalked = useComputed(() => {
    const said = chat.messages.value.filter((message) => !message.isLocal && kinds[message.kind].isSaid);
    return said.some(isMine) && !said.every(isMine);
  });
  const isBlocked = useComputed(() =>
    chat.messages.value.some((message) => message.kind === 'tip' && tipKindOf(message) === Tip.isBlocked),
  );
  // What the other one did to both is seen at once.
  useSignalEffect(() => {
    const latest = chat.unseen.value.findLast(isForPair);
    if (latest) showPairLarge(latest);
  });
  return (
    <>
      <FollowBackCard uid={uid} />
      {haveTalked.value && !isBlocked.value && <FollowBanner uid={uid} />}
      {haveTalked.value && contactOf(uid).value?.relation === Relation.FRIEND && presenceOf(uid).value?.isOnline && (
        <VideoOffer uid={uid} />
      )}
      <AwayTip chat={chat} uid={uid} />
      {isForming() && <InviteHere uid={uid} />}
      <QuickBar chat={chat} uid={uid} />
    </>
  );
}

/** Tells who has written and waits for an answer when the other one plays, or, if they aren't here, that it may take a while. */
function AwayTip({ chat, uid }: { chat: Conversation; uid: bigint }) {
  const cards = usePeerProfile(uid)?.gameTags ?? [];
  const latest = chat.messages.value.findLast(({ kind }) => kind !== 'tip');
  if (!latest || !isMine(latest) || latest.status === MessageStatus.failed) return null;
  if (chat.messages.value.some((message) => message.kind === 'tip' && tipKindOf(message) === Tip.cantAnswer)) return null;
  const [time] = cards.flatMap(({ sections }) => sections).filter(({ wellKnownType }) => wellKnownType === WellKnownType.PLAY_TIME);
  const times = time?.tagsSelectorInput?.tags.flatMap(({ selected, localizedName }) => (selected ? localizedName : [])) ?? [];
  const presence = presenceOf(uid).value;
  // Across a block, and for a while after it, the service tells nothing of when somebody was here.
  const isAway = presence?.isOnline === false && presence.lastTime > 0n;
  if (!times.length && !isAway) return null;
  return (
    <p class="px-6 py-1 text-center text-2xs text-ink-quiet">
      {times.length ? `${lookupMessage('playing_time')}: ${times.join(comma())}` : lookupMessage('reply_soon_when_online')}
    </p>
  );
}
