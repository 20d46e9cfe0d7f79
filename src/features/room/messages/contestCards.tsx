/*
 * Draws the chat's cards about contests, from the value of one message and, where needed, the
 * room. The two result cards share one tappable frame, which brings the title and pictures; each
 * adds its own outcome and what a tap opens. The tournament cards have layouts of their own, with
 * a button that leads to the guide or tells the player's identity to the room. None of them keeps
 * state, and the PK details, the guide and the telling of codes are loaded only on a tap.
 */
import type { ComponentChildren } from 'preact';
import type { PkSide } from '#core/pkSides';
import { lookupMessage } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import { Picture } from '#ui/pictures/Picture';
import { formatCharm } from '#ui/tell/compactNumber';
import { openBattlePage } from '../battle/openBattlePage';
import { teamName } from '../pk/PkBoard';
import type { CardProps } from './MessageCard';
import { Face, MessageBubble, PersonName } from './MessageRow';

// What the chat tells of contests: between seats, between rooms, and in the tournament.

const teamColours: Record<PkSide, string> = { left: 'text-team-blue', right: 'text-team-red' };

/** How a PK has ended; a tap shows more. */
const ResultCard = ({ onTap, children }: { onTap: () => unknown; children: ComponentChildren }) => (
  <button
    type="button"
    class="pressable relative flex min-h-20.5 w-72 items-center overflow-hidden rounded-card-small p-2 text-start text-white/80 text-xs"
    onClick={() => void onTap()}
  >
    <Picture name="assets/channel/in_channel_pk_result_msg_bg.webp" fit="cover" class="absolute inset-0 size-full" />
    <span class="relative min-w-0 flex-1">
      <b class="block font-semibold text-sm">{lookupMessage('in_channel_pk_result_screen_msg_title')}</b>
      {children}
    </span>
    <Picture name="assets/channel/in_channel_pk_result_msg_ic.png" class="relative size-16 shrink-0" />
  </button>
);

export function PkResultCard({ room, value: { id, winner } }: CardProps<'pkResult'>) {
  // A draw has no winner, so the name stays unset and the sentence below isn't built.
  const name = winner && teamName(winner);
  // The sentence is translated with the name already in it and then cut at that name, so that the
  // name alone can be bold and coloured wherever a language puts it. For a name N, "x N y" gives
  // "x " and " y". Only the first two pieces are used, which relies on the name occurring once.
  // Without a winner both stay undefined.
  const [before, after] = name ? lookupMessage('in_channel_pk_result_screen_msg_content_has_winner', { teamName: name }).split(name) : [];
  // The tap passes the message's id on, so the details belong to this PK and not to whichever is
  // the latest.
  return (
    <ResultCard onTap={() => import('../pk/PkResult').then(({ showPkResult }) => showPkResult(room, id))}>
      {winner ? (
        <>
          {before}
          <b class={`font-semibold ${teamColours[winner]}`}>{name}</b>
          {after}
        </>
      ) : (
        lookupMessage('in_channel_pk_result_screen_msg_content_draw')
      )}
    </ResultCard>
  );
}

/** How the room has done against another one. */
export function BattleResultCard({ room, value: { fromChannel, toChannel } }: CardProps<'battleResult'>) {
  // The message names the two rooms by direction, not by whose chat shows it, so the sides are
  // swapped when this room is the second. If the first isn't this room, the second is taken as its
  // own without a further check.
  const [own, other] = fromChannel?.channelId === room.id ? [fromChannel, toChannel] : [toChannel, fromChannel];
  // A missing side or score counts as zero. Scores are bigints, hence the 0n: 1200n against 900n
  // leaves 300n, a victory; 900n against 1200n leaves -300n, a defeat.
  const lead = (own?.score ?? 0n) - (other?.score ?? 0n);
  const outcome = lead > 0n ? 'cross_room_pk_victory' : lead < 0n ? 'cross_room_pk_fail' : 'cross_room_pk_draw';
  return (
    <ResultCard onTap={openBattlePage}>
      <b class="block font-semibold">{lookupMessage(outcome)}</b>
      {/* Each apart, so that the other room's points stand beside its name in every direction */}
      <span class="flex gap-1 whitespace-nowrap">
        <bdi>{formatCharm(own?.score ?? 0n)}</bdi>:<bdi>{formatCharm(other?.score ?? 0n)}</bdi>
        <bdi class="truncate">{other?.channelName}</bdi>
      </span>
    </ResultCard>
  );
}

/** How the game of the room's tournament team stands */
export const ChampionshipCard = ({ value: { text, hasGuide } }: CardProps<'championship'>) => (
  <MessageBubble class="flex max-w-[72%] flex-col items-start gap-2 p-2 text-gold text-xs">
    {text}
    {hasGuide && (
      <button
        type="button"
        class="pressable touch-target font-semibold text-link"
        onClick={async () => (await import('#features/championship/guide')).showGuide()}
      >
        {lookupMessage('championship_channel_beginner_guide')}
      </button>
    )}
  </MessageBubble>
);

/** Opponents in the tournament want to know how they find the team in the game. */
export const IdWantedCard = ({ room, value: { sender, content } }: CardProps<'idWanted'>) => (
  <div class="flex w-70 max-w-full flex-col gap-1 rounded-card-small border border-[#147C83]/50 bg-linear-to-b from-[#08252E] to-[#104551] p-3 text-white text-xs">
    <span class="flex items-center gap-1">
      <Face uid={sender?.uid ?? 0n} gender={sender?.gender} kind="user" class="shrink-0" />
      <PersonName uid={sender?.uid ?? 0n} name={sender?.nickname ?? ''} />
    </span>
    {formatIgnoringPound(content)}
    <button
      type="button"
      class="pressable touch-target self-end rounded-full bg-accent px-3 py-1 font-semibold text-on-accent"
      onClick={async () => (await import('../gameBar/tellCode')).tellCode(room, 'identity')}
    >
      {lookupMessage('championship_remind_message_button')}
    </button>
  </div>
);
