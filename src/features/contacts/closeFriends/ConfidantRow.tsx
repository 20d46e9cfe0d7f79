/*
 * Shows one confidant as a row with three places to press: the avatar opens the home page, the
 * middle unfolds the steps below, and the button opens a chat. The unfolded part is itself a
 * button that leads on to openCloseness. Status, award and steps are all read from the confidant
 * passed in, so unfolding needs no request.
 */
import { useSignal } from '@preact/signals';
import { openPage } from '#core/pages';
import { PersonName } from '#features/people/PersonName';
import { lookupMessage } from '#l10n';
import type { CloseFriendInfo } from '#proto/closefriend/closefriend_pb';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { openCloseness } from '../closeness';
import { OnlineAvatar } from '../OnlineAvatar';
import { Award } from './TaskCard';

/** Somebody whom the person takes along, or who does so with them, and what the two have reached. A tap tells it all. */
export function ConfidantRow({ confidant: { uid, nickname, gender, task } }: { confidant: CloseFriendInfo }) {
  // Each row has its own signal, so opening one doesn't shut another. The arrow and aria-expanded
  // follow it, and the steps are rendered only while it is true.
  const isOpen = useSignal(false);
  // The task may be missing: the row then says that it is unfinished, shows no award and unfolds
  // without steps. With a task, the wording of the award depends on allCompleted: an award of "50"
  // reads "· 50" while something is still to reach, and becomes part of the finished text
  // afterwards. Steps are keyed by taskName, so names should differ within one task.
  const steps = task?.statuses ?? [];
  return (
    <section class="mx-4 my-1.5 rounded-card bg-gold/10">
      <div class="flex min-h-18 items-center gap-3 px-3">
        <button
          type="button"
          aria-label={nickname}
          class="pressable"
          onClick={() => void openPage('myHome', { uid, name: nickname, gender })}
        >
          <OnlineAvatar uid={uid} size={48} />
        </button>
        <button
          type="button"
          aria-expanded={isOpen.value}
          class="pressable flex min-w-0 flex-1 items-center gap-2 text-start"
          onClick={() => {
            isOpen.value = !isOpen.value;
          }}
        >
          <span class="flex min-w-0 flex-1 flex-col gap-1">
            <PersonName uid={uid} name={nickname} class="font-semibold text-base" />
            <span class="text-2xs">
              <span class={task?.allCompleted ? 'text-accent' : 'text-ink-quiet'}>
                {lookupMessage(task?.allCompleted ? 'close_friend_task_finished1' : 'close_friend_task_unfinished')}
              </span>{' '}
              {task?.award && (
                <span class="text-gold">
                  {task.allCompleted ? lookupMessage('close_friend_task_finished2', { money: task.award }) : `· ${task.award}`}
                </span>
              )}
            </span>
          </span>
          <Picture
            name={isOpen.value ? 'assets/close_friend/ico_list_packup.webp' : 'assets/close_friend/ico_list_open.webp'}
            class="size-5 shrink-0 text-ink-quiet"
          />
        </button>
        <CapsuleButton size="small" look="dark" onPress={() => void openPage('chat', { uid, name: nickname })}>
          {lookupMessage('close_friend_list_item_play')}
        </CapsuleButton>
      </div>
      {isOpen.value && (
        <button type="button" class="pressable flex w-full flex-col gap-2 px-4 pb-4 text-start" onClick={() => void openCloseness(uid)}>
          {steps.map(({ taskName, iconUrl, complete, awardHtml }) => (
            <span key={taskName} class={`flex items-center gap-3 text-sm ${complete ? '' : 'text-ink-quiet'}`}>
              <Award address={iconUrl} award={awardHtml?.value} class={complete ? '' : 'opacity-50 grayscale'} />
              <span class="flex-1">{taskName}</span>
              {complete && <Picture name="assets/my/ic_choose_on.webp" class="size-4 shrink-0" />}
            </span>
          ))}
        </button>
      )}
    </section>
  );
}
