import { useSignal } from '@preact/signals';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import { CloseFriend, TaskType } from '#proto/closefriend/closefriend_pb';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { useFetched } from '#ui/useFetched';

/** What two confidants can reach together, step by step. Shut until somebody wants to know. */
export function TaskCard() {
  const isOpen = useSignal(false);
  const answer = useFetched(() => unaryCall(CloseFriend.method.getCloseFriendTaskConfig, {}, { silent: true }));
  const steps = answer?.taskConfigGroups.flatMap(({ taskType, list }) => (taskType === TaskType.TASK_TYPE_NORMAL ? list : []));
  if (!steps?.length) return null;
  return (
    <section class="mx-4 my-1.5 rounded-card bg-fill">
      <button
        type="button"
        aria-expanded={isOpen.value}
        class="pressable flex min-h-18 w-full items-center gap-3 p-3 text-start"
        onClick={() => {
          isOpen.value = !isOpen.value;
        }}
      >
        <Picture name="assets/close_friend/ico_friendtask.webp" class="size-10 shrink-0" />
        <span class="min-w-0 flex-1">
          <b class="line-clamp-2 font-semibold text-sm">{lookupMessage('close_friend_apprentices_task_title')}</b>
          <span class="text-ink-quiet text-xs">{lookupMessage('close_friend_apprentices_task_content')}</span>
        </span>
        <Picture
          name={isOpen.value ? 'assets/close_friend/ico_list_packup.webp' : 'assets/close_friend/ico_list_open.webp'}
          class="size-5 shrink-0 text-ink-quiet"
        />
      </button>
      {isOpen.value && (
        <ol class="px-4 pb-4">
          {steps.map(({ taskName, taskIconUrl, label }, index) => (
            <li key={taskName} class="relative flex items-center gap-3 py-2 text-sm">
              {index > 0 && <span class="absolute inset-s-4 bottom-1/2 -z-0 h-full w-0.5 bg-gold/30" />}
              <span class="relative grid size-8.5 shrink-0 place-items-center rounded-full bg-surface">
                <NetworkImageView address={taskIconUrl} class="size-6" />
              </span>
              <span class="flex-1">{label}</span>
            </li>
          ))}
        </ol>
      )}
    </section>
  );
}
