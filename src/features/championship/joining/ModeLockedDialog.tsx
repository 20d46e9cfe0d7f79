/*
 * Shows a dialog with the tasks that unlock a game mode, each with its progress and either a done
 * mark or a button leading to where it can be done. The dialog hands each task a way to close it,
 * so that following a link also dismisses the dialog.
 */
import { pushRouteLink } from '#core/pages';
import { lookupMessage } from '#l10n';
import type { GameMode, GameModeUnlockTask } from '#proto/champion/game_mode_pb';
import { showAppDialog } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';

/** Tells what one has to do before one can play in a mode. */
export function showModeLocked({ desc, unlockStatus }: GameMode): Promise<void> {
  // Missing names become empty strings, so the title can be built from an incomplete description.
  const names = { teamMode: desc?.modeName?.value ?? '', teamSize: desc?.modeLabel?.value ?? '' };
  // Used twice: as the heading and as the dialog's accessible label.
  const title = lookupMessage('championship_unlock_task_dialog_content', names);
  return showAppDialog(
    (dialog) => (
      <div class="relative mx-10 rounded-sheet bg-white px-4 pt-12 pb-6 text-deep">
        <div class="absolute end-2 top-2">
          <CompactIconButton label={lookupMessage('close')} class="size-10" onPress={() => dialog.close()}>
            <Picture name="assets/channel/ic_search_close1.webp" class="size-6" />
          </CompactIconButton>
        </div>
        <h2 class="text-center font-semibold text-base">{title}</h2>
        <ul class="mt-4 flex flex-col gap-4">
          {unlockStatus?.task.map((task) => (
            <Task key={task.taskDesc?.value} task={task} close={() => dialog.close()} />
          ))}
        </ul>
      </div>
    ),
    { name: 'championship_mode_locked', label: title },
  );
}

/**
 * A finished task shows a tick in place of the button. The button takes its label from the task,
 * or the general "go" text if that label is missing or empty.
 */
function Task({ task, close }: { task: GameModeUnlockTask; close: () => void }) {
  // Progress appears only if the task asks for it: 3 of 5 reads (3/5), and missing numbers count
  // as 0.
  const { taskDesc, isDone, isShowProgress, progress, jumpLink, jumpButtonDesc } = task;
  function go() {
    // Without a link the tap does nothing and the dialog stays open.
    if (!jumpLink) return;
    // Closed before the route is pushed, so the dialog does not stay over the page that opens.
    close();
    void pushRouteLink(jumpLink);
  }
  return (
    <li class="flex items-center gap-2 rounded-card-small bg-fill px-3 py-2.5 font-semibold text-xs">
      <span class="min-w-0 flex-1">
        {taskDesc?.value}
        {isShowProgress && (
          <bdi dir="ltr" class="text-deep/70">
            {' '}
            ({progress?.current ?? 0}/{progress?.total ?? 0})
          </bdi>
        )}
      </span>
      {isDone ? (
        <Picture name="assets/championship/ic_task_done.webp" class="size-6" />
      ) : (
        <CapsuleButton size="small" class="min-w-16 bg-deep! text-white!" onPress={go}>
          {jumpButtonDesc?.value || lookupMessage('go')}
        </CapsuleButton>
      )}
    </li>
  );
}
