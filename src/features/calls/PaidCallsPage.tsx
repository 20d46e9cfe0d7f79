/*
 * Fetches recommended companions and lays them out as a row of cards that snap to the middle,
 * where the card in view plays its voice sample. The sample goes through one shared player, so a
 * card checks that the player holds its own sample before it stops anything. Pressing the call
 * button silences the sample, starts a paid call and, once that call is the current one, opens the
 * chat with the same person. The refresh button throws away the fetched list and its cards and
 * begins again.
 */
import { useSignal } from '@preact/signals';
import { openPage, type PageProps } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { toChatByUid } from '#features/chat';
import { playingVoice, stopVoice } from '#features/chat/media/voicePlayer';
import { Stars } from '#features/companions/skills/Stars';
import { Amount, SkillTags } from '#features/companions/skills/skillFacts';
import { playNote, VoiceNote } from '#features/posts/VoiceNote';
import { currentRoom } from '#features/room';
import { lookupMessage } from '#l10n';
import { Gender } from '#proto/core/enums_pb';
import { GameAccompany, type RecommendPayCall } from '#proto/game_accompany/game_accompany_pb';
import { Fetched } from '#ui/lists/Fetched';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { avatarUrl } from '#ui/pictures/addresses';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { VisibilityWatch } from '#ui/tell/VisibilityWatch';
import { startCall } from './calling';
import { currentCall } from './currentCall';

/** Companions who talk by the minute, one beside the other. */
export default function PaidCallsPage(_: PageProps<'paidVoiceCallUserList'>) {
  // Serves as the key of Fetched. Raising it from 0 to 1 makes Preact unmount the old list and
  // mount a new one, which fetches afresh; without the key a press on refresh would change
  // nothing.
  const round = useSignal(0);
  const refresh = () => {
    round.value++;
  };
  return (
    <div class="in-room relative isolate flex size-full flex-col text-white">
      <Picture name="assets/ladder_players/bg_paid_voice_call_list.jpg" fit="cover" class="absolute inset-0 -z-1 size-full" />
      <ThemedTopBar
        solid={0}
        title={lookupMessage('paid_voice_call_page_title')}
        actions={
          <CompactIconButton label={lookupMessage('state_error_btn_refresh_text')} class="size-10" onPress={refresh}>
            <Picture name="assets/ladder_players/ic_refresh_white.webp" class="size-6" />
          </CompactIconButton>
        }
      />
      <Fetched
        key={round.value}
        fetch={() => unaryCall(GameAccompany.method.getRecommendPayCallList, {}, { silent: true })}
        class="grid flex-1 place-items-center"
      >
        {({ voices }) => <People people={voices} />}
      </Fetched>
    </div>
  );
}

/**
 * Each card is as wide as the padded row, and the padding of 12% on both sides lets the edges of
 * its neighbours show. The uid is the key, so a card stays with its person.
 */
const People = ({ people }: { people: readonly RecommendPayCall[] }) =>
  people.length ? (
    <ul class="scrollbar-none flex flex-1 snap-x snap-mandatory items-center gap-3 overflow-x-auto px-[12%]">
      {people.map((person) => (
        <li key={person.uid} class="w-full shrink-0 snap-center">
          <PaidCallCard person={person} />
        </li>
      ))}
    </ul>
  ) : (
    <p class="flex flex-1 flex-col items-center justify-center gap-4 text-sm text-white/50">
      <Picture name="assets/ladder_players/img_paid_list_empty.webp" class="size-22.5" />
      {lookupMessage('paid_voice_call_page_empty')}
    </p>
  );

/**
 * The skill can be missing. The card then drops the voice and tags and falls back to a score and a
 * count of 0, but can still be called.
 */
function PaidCallCard({ person }: { person: RecommendPayCall }) {
  const { uid, nickname, gender, currentSkillIntroduction: skill, payCallPrice, imgUrl } = person;
  const sample = skill?.audio?.url ?? '';
  // The comparison matters while swiping from one card to the next. If the new card has begun to
  // play before the old one learns that it is out of view, the player holds another address, and
  // the old card leaves it alone.
  const stopSample = () => playingVoice.peek() === sample && stopVoice();
  /** Whoever is looked at is heard, unless the person listens to somebody else. */
  function hear(isSeen: boolean) {
    // Room and call are looked at just once, when the card comes into view. A sample held back by
    // a room does not start by itself when the room is left; the card has to come into view again.
    // Peek is enough because this runs as a callback, not while rendering.
    if (!isSeen) stopSample();
    else if (sample && !currentRoom.peek() && !currentCall.peek()) playNote(sample).catch(() => {}); // the browser may want a touch first
  }
  // A missing score turns into NaN in Number, and the fallback makes that 0, so Stars gets a
  // usable number. A score of 4.5 passes unchanged.
  const score = Number(skill?.scoreDetail?.avgScoreComposite) || 0;
  async function pick() {
    // The sample has to stop before the call begins, or it could go on sounding while the call is
    // being set up.
    stopSample();
    await startCall(uid, 'pay', payCallPrice?.price ?? 0);
    // That startCall has completed does not prove there is a call, so the current call is compared
    // with this person. If none came about, or it is with somebody else, the list stays open and
    // no chat appears.
    if (currentCall.peek()?.peer.uid === uid) await toChatByUid(uid, { name: nickname });
  }
  // At 0.95 a card counts as seen when it is almost wholly in view. The narrow edges of its
  // neighbours do not reach that, so they stay silent.
  return (
    <VisibilityWatch over={0.95} onChange={hear}>
      <article class="flex flex-col overflow-hidden rounded-sheet border-2 border-[#B9ACFA] on-light bg-white">
        <button
          type="button"
          class="pressable relative h-74"
          onClick={() => {
            // Opening the details need not move the card out of view, so the sample is stopped
            // here and not left to the visibility watch.
            stopSample();
            void openPage('ladderPlayers/skillDetail', { uid, collectionId: skill?.collectionId });
          }}
        >
          <NetworkImageView address={imgUrl || avatarUrl('user', uid, '', { size: 'raw' })} class="size-full" />
          <span class="absolute inset-x-0 bottom-0 flex items-center gap-1 bg-linear-to-t from-black/80 p-3 pt-8 font-bold text-sm text-white">
            <Picture name={gender === Gender.FEMALE ? 'assets/common/female.webp' : 'assets/common/male.webp'} class="size-4" />
            <bdi class="truncate">{nickname}</bdi>
          </span>
        </button>
        {skill && (
          <div class="flex flex-wrap items-center gap-1 px-3 pt-3">
            {skill.audio?.url && <VoiceNote address={skill.audio.url} seconds={skill.audio.long} compact />}
            <SkillTags {...skill} />
          </div>
        )}
        <dl class="m-3 flex flex-col gap-3 rounded-card-small bg-[#F3F5FA] p-3 text-xs *:flex *:items-center *:justify-between">
          <div>
            <dt>{lookupMessage('ladder_player_detail_price')}</dt>
            <dd class="flex items-center gap-1">
              <Amount value={payCallPrice?.price ?? 0} class="text-danger text-lg" />
              <span class="text-deep/40 text-sm">/{payCallPrice?.unit}</span>
            </dd>
          </div>
          <div>
            <dt>{lookupMessage('accompany_comments_star_text')}:</dt>
            <dd class="flex items-center gap-1 font-semibold text-2xs text-gold">
              <Stars score={score} size={16} />({skill?.scoreDetail?.evaluationCount ?? 0})
            </dd>
          </div>
        </dl>
        <div class="px-3 pb-3">
          <CapsuleButton
            wide
            class="bg-linear-to-r! from-[#FF619A] to-[#B85FFF] text-white!"
            icon={<Picture name="assets/ladder_players/ic_paid_phone.webp" class="size-6" />}
            onPress={pick}
          >
            {lookupMessage('paid_voice_call_page_call_btn')}
          </CapsuleButton>
        </div>
      </article>
    </VisibilityWatch>
  );
}
