/*
 * Draws tasks and what they bring: a card that unfolds into the steps for confidants, a plain card
 * for a single task, and the round award picture that the steps here share with the confidant
 * rows. The steps come from fetchTasks and the earned total from a request of its own, so either
 * may arrive first; the steps decide whether the card is there at all.
 */
import { useSignal } from '@preact/signals';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { lookupMessage } from '#l10n';
import { CloseFriend, type CloseFriendTaskConfig, TaskType } from '#proto/closefriend/closefriend_pb';
import { useFetched } from '#ui/lists/useFetched';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { fetchTasks } from './lists';

/** A picture of something to reach, with what it brings over its lower edge */
export const Award = ({ address, award = '', class: look = '' }: { address: string; award?: string | undefined; class?: string }) => (
  <span class={`relative grid size-10 shrink-0 place-items-center rounded-full bg-surface ${look}`}>
    <NetworkImageView address={address} class="size-7" />
    {award && (
      <b class="absolute -bottom-1 whitespace-nowrap rounded-full bg-golden px-1.5 font-semibold text-2xs text-on-accent leading-3.5">
        {award}
      </b>
    )}
  </span>
);

/** What two confidants can reach together, step by step, and what it has brought. Shut until somebody wants to know. */
export function TaskCard() {
  // This hook and the two fetches below have to stay above the early return, so that the same
  // hooks run in the same order on each render, with or without steps.
  const isOpen = useSignal(false);
  // Just the normal group belongs in this card; the page shows the newcomer, special and customer
  // groups through SingleTask.
  const steps = useFetched(fetchTasks)?.get(TaskType.TASK_TYPE_NORMAL);
  // Reads the uid with peek(), so without subscribing to it. The total is an extra: as long as
  // there is no answer, or none with benefitHtml, the card appears without its income line.
  const earned = useFetched(() => unaryCall(CloseFriend.method.getUserTotalBenefit, { uid: currentUserId.peek() }, { silent: true }));
  // Covers tasks that haven't arrived, a missing group and an empty one alike. The earned total
  // isn't shown by itself either.
  if (!steps?.length) return null;
  return (
    <section class="mx-4 my-1.5 rounded-card bg-fill">
      <button
        type="button"
        aria-expanded={isOpen.value}
        class="pressable flex min-h-18 w-full items-center gap-3 p-3 text-start"
        onClick={() => {
          // While open, each step after the first draws a line from the middle of its own row
          // upwards by the height of that row, which ties its picture to the one before. Three
          // steps therefore get two lines.
          isOpen.value = !isOpen.value;
        }}
      >
        <Picture name="assets/close_friend/ico_friendtask.webp" class="size-10 shrink-0" />
        <span class="min-w-0 flex-1">
          <b class="line-clamp-2 font-semibold text-sm">{lookupMessage('close_friend_apprentices_task_title')}</b>
          <span class="block text-ink-quiet text-xs">{lookupMessage('close_friend_apprentices_task_content')}</span>
          {earned?.benefitHtml && (
            <span class="text-gold text-xs">{lookupMessage('close_friend_income', { money: earned.benefitHtml.value })}</span>
          )}
        </span>
        <Picture
          name={isOpen.value ? 'assets/close_friend/ico_list_packup.webp' : 'assets/close_friend/ico_list_open.webp'}
          class="size-5 shrink-0 text-ink-quiet"
        />
      </button>
      {isOpen.value && (
        <ol class="px-4 pb-4">
          {steps.map(({ taskName, taskIconUrl, label, awardHtml }, index) => (
            <li key={taskName} class="relative flex items-center gap-3 py-2 text-sm">
              {index > 0 && <span class="absolute inset-s-4.75 bottom-1/2 -z-0 h-full w-0.5 bg-gold/30" />}
              <Award address={taskIconUrl} award={awardHtml?.value} />
              <span class="flex-1">{label}</span>
            </li>
          ))}
        </ol>
      )}
    </section>
  );
}

/** Something to gain with newcomers or customers */
export const SingleTask = ({ task: { taskIconUrl, awardHtml, titleHtml, label } }: { task: CloseFriendTaskConfig }) => (
  <section class="mx-4 my-1.5 flex items-center gap-3 rounded-card bg-gold/10 p-3">
    <NetworkImageView address={taskIconUrl} class="size-10 shrink-0" />
    <span class="min-w-0 flex-1">
      <b class="flex items-start justify-between gap-2 font-semibold text-sm">
        {titleHtml?.value}
        <span class="shrink-0 text-gold">{awardHtml?.value}</span>
      </b>
      <span class="block text-ink-quiet text-xs">{label}</span>
    </span>
  </section>
);
