import { lookupMessage } from '#l10n';
import { TapGuard } from '#ui/press/TapGuard';
import { CallsChip } from '../inviting/CallsChip';
import type { Room } from '../room';
import { choicesText, modeOf } from './choicesText';

/** Where people come to play: how their team plays, whom it looks for, and who else calls for players. */
export const RoomChoices = ({ room }: { room: Room }) =>
  room.info.has('players') && (
    <div class="flex items-center justify-end gap-2 px-3 pb-1 empty:hidden">
      {room.info.has('outsideGame') && <Choices room={room} />}
      <CallsChip room={room} />
    </div>
  );

/** Who may call for company can change it here. */
function Choices({ room }: { room: Room }) {
  const { info, publishing } = room;
  const sets = info.choices.value;
  if (!sets.length) return null;
  const text = (
    <>
      <b class="shrink-0 empty:hidden">{modeOf(sets)}</b>
      <span class="truncate">{choicesText(sets)}</span>
    </>
  );
  const look = 'me-auto flex min-h-4 min-w-0 items-center gap-1 rounded-chip bg-white/15 px-1.5 text-2xs';
  if (!publishing.mayPublish.value) return <p class={look}>{text}</p>;
  return (
    <TapGuard
      label={`${lookupMessage('my_edit')}: ${modeOf(sets)} ${choicesText(sets)}`}
      class={`touch-target ${look}`}
      onTap={async () => (await import('../publishing/publishSheet')).editChoices(room)}
    >
      {text}
    </TapGuard>
  );
}
