/*
 * Shows a bare dialog with two choices, minimise or leave, and carries out the one tapped.
 * Minimising is the caller's own callback; leaving first checks that the match may be left, then
 * leaves the channel and makes its offers about the room just left.
 */
import { logWarn } from '#core/log';
import type { OpenPage } from '#core/pages';
import { lookupMessage } from '#l10n';
import { showAppDialog } from '#ui/overlay';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { currentRoom } from '../currentRoom';
import { leaveChannel } from '../entry/joining';
import { mayLeaveMatch } from '../entry/mayLeave';

/** Asks how the person wants to go: the room goes on playing, or they leave it. */
export const openExitMenu = (onMinimise: () => void): Promise<void> =>
  showAppDialog((menu) => <ExitMenu menu={menu} onMinimise={onMinimise} />, {
    name: 'channel_exit',
    label: lookupMessage('channel_exit_text'),
    bare: true,
  });

async function leave() {
  if (!(await mayLeaveMatch())) return;
  // Taken before leaving, because the offers below are about this room and it may no longer be the
  // current one afterwards.
  const room = currentRoom.peek();
  await leaveChannel();
  if (!room) return;
  // This offer is started and not waited for, so the party offer below need not wait for its end.
  void (await import('./favouriteTip')).proposeFavourite(room);
  await (await import('./partyGuide')).offerPartyAfter(room.info.micMode.peek());
}

function ExitMenu({ menu, onMinimise }: { menu: OpenPage<void>; onMinimise: () => void }) {
  // Builds a tap handler that closes the menu before it acts. The action's result is dropped, so
  // an action that can reject has to catch that itself, as the leaving one does.
  const choose = (action: () => unknown) => () => {
    menu.close();
    void action();
  };
  return (
    <div class="flex flex-col gap-16 text-white">
      <Choice
        picture="assets/channel/channel_min_button_ic.png"
        label={lookupMessage('channel_minimize_text')}
        class="starting:-translate-y-10"
        onTap={choose(onMinimise)}
      />
      <Choice
        picture="assets/channel/channel_exit_button_ic.png"
        label={lookupMessage('channel_exit_text')}
        class="starting:translate-y-10"
        onTap={choose(() => leave().catch((error) => logWarn('guide', 'nothing could be offered', error)))}
      />
    </div>
  );
}

interface ChoiceProps {
  picture: PictureName;
  label: string;
  /** Where it comes from. */
  class: string;
  onTap: () => void;
}

const Choice = ({ picture, label, class: from, onTap }: ChoiceProps) => (
  <button
    type="button"
    class={`pressable flex flex-col items-center gap-1 text-sm transition-[translate,opacity] duration-150 starting:opacity-50 ${from}`}
    onClick={onTap}
  >
    <Picture name={picture} class="size-18" />
    {label}
  </button>
);
