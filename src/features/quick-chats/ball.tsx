import { render } from 'preact';
import { logWarn } from '#core/log';
import { watch } from '#core/scope';
import { keptSignal } from '#core/store/keptSignal';
import type { Room } from '#features/room/room';
import { lookupMessage } from '#l10n';
import { type FloatingWindow, hasFloatingWindows, openFloatingWindow } from '#platform/floatingWindow';
import { showLocalizedToast, showSheet, showTwoButtonDialog } from '#ui/overlay';
import { VoiceBall } from './VoiceBall';

const SIZE = { width: 300, height: 420 };

/** The person wants the ball in rooms for games. */
export const isBallOn = keptSignal('float_setting_key', false);

/** Games take the person out of the app, so the room has to come along. */
export const offersBall = ({ info }: Room): boolean => info.has('outsideGame');

/** Turning it off is asked once more, since people miss it in the middle of a game. */
export async function switchBall(on: boolean, room?: Room): Promise<void> {
  if (on) {
    isBallOn.value = true;
    showLocalizedToast('float_ball_system_setting_open_success');
    if (room && offersBall(room)) await floatBall(room);
    return;
  }
  const isSure = await showTwoButtonDialog({
    title: lookupMessage('float_ball_setting_switch_off_dialog_title'),
    message: lookupMessage('float_ball_setting_switch_off_dialog_content'),
    confirmLabel: lookupMessage('float_ball_setting_switch_off_dialog_positive'),
    cancelLabel: lookupMessage('float_ball_setting_switch_off_dialog_negative'),
  });
  if (!isSure) return;
  isBallOn.value = false;
  floating?.close();
}

let floating: FloatingWindow | undefined;

/** Lets the ball stay on top of all other windows, where the browser has such a window and the person has just tapped. */
export async function floatBall(room: Room): Promise<void> {
  if (!hasFloatingWindows || floating || room.scope.ended) return;
  try {
    const opened = await openFloatingWindow(SIZE, () => {
      floating = undefined;
      render(null, opened.place);
    });
    floating = opened;
    render(<VoiceBall room={room} />, opened.place);
    room.scope.own(opened.close);
    watch(room.scope, () => {
      if (!offersBall(room)) opened.close(); // the room is for something else now
    });
  } catch (error) {
    logWarn('float_ball', 'the browser opens no window of its own now', error);
  }
}

/** The ball's content over the app's own pages. */
export const openBallSheet = (room: Room): Promise<void> =>
  showSheet((sheet) => <VoiceBall room={room} onLeft={sheet.close} />, {
    name: 'voice_ball',
    inRoom: true,
    title: lookupMessage('channel_game_tool_voice_ball_title'),
  });
