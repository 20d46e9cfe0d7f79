import { lookupMessage } from '#l10n';
import { TapGuard } from '#ui/press/TapGuard';
import type { Room } from '../room';
import { choicesText, modeOf } from './choicesText';

/** How the team of a room plays, and whom it looks for. Who may call for company can change it here. */
export function RoomChoices({ room }: { room: Room }) {
  const { info, publishing } = room;
  const sets = info.choices.value;
  if (!info.has('outsideGame') || !sets.length) return null;
  const text = (
    <>
      <b class="shrink-0 empty:hidden">{modeOf(sets)}</b>
      <span class="truncate">{choicesText(sets)}</span>
    </>
  );
  const look = 'me-auto flex min-h-4 min-w-0 items-center gap-1 rounded-chip bg-white/15 px-1.5 text-2xs';
  const isOwn = publishing.mayPublish.value;
  return (
    <div class="flex px-3 pb-1">
      {isOwn ? (
        <TapGuard
          label={`${lookupMessage('my_edit')}: ${modeOf(sets)} ${choicesText(sets)}`}
          class={`touch-target ${look}`}
          onTap={async () => (await import('../publishing/publishSheet')).editChoices(room)}
        >
          {text}
        </TapGuard>
      ) : (
        <p class={look}>{text}</p>
      )}
    </div>
  );
}
