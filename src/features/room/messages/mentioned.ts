import { signal } from '@preact/signals';
import { mentionedPeople } from '#core/mentions';
import { topPage } from '#core/pages';
import { setScopedTimeout, watch } from '#core/scope';
import { currentUserId } from '#core/session';
import type { Ground } from '../ground/ground';

const SHOWN_MS = 5_000;

/** Who has mentioned the person while they were on another page. They are told when they look at the room again. */
export function createMentioned({ on, scope }: Pick<Ground, 'on' | 'scope'>) {
  const by = signal<readonly string[]>([]);
  const isRoomShown = () => topPage.value?.name === 'channel_live';

  on('channelImMessage', ({ sender, message }) => {
    if (isRoomShown() || !sender || message?.content.case !== 'atText') return;
    if (!mentionedPeople(message.content.value.message).includes(currentUserId.peek())) return;
    by.value = [...new Set([...by.peek(), sender.nickname])];
  });
  watch(scope, () => {
    if (!by.value.length || !isRoomShown()) return undefined;
    return setScopedTimeout(
      scope,
      () => {
        by.value = [];
      },
      SHOWN_MS,
    );
  });
  return { by };
}
