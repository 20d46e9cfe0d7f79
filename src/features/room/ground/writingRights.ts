import { computed, signal } from '@preact/signals';
import { watch } from '#core/scope';
import { currentUserId } from '#core/session';
import { showLocalizedToast } from '#ui/overlay/toast';
import type { Ground } from './ground';

type Needed = 'game' | 'info' | 'joined' | 'on' | 'roles' | 'scope';

/** Whether the person may write in the room's chat now, and show pictures there. */
export function createWritingRights({ game, info, joined, on, roles, scope }: Pick<Ground, Needed>) {
  const isBanned = signal(false);
  watch(scope, () => {
    isBanned.value = joined.value.isSilenced;
  });
  on('channelForbidUser', ({ operation }) => {
    if (operation.value?.targetUids.includes(currentUserId.peek())) isBanned.value = operation.case === 'forbidUser';
  });
  const isSilenced = computed(() => isBanned.value && !roles.isManager.value);

  return {
    isSilenced,
    /** Managers may write in a closed chat too, but nobody while a game forbids it. */
    isOpenToMe: computed(() => !game.isChatClosed.value && !isSilenced.value && (!info.isChatClosed.value || roles.isManager.value)),
    /** Tells whoever can't write now why. */
    tellClosed: () => showLocalizedToast(isSilenced.peek() ? 'group_notice_muted' : 'channel_msg_forbid_chat'),
    mayShowPictures: computed(() => !info.areFiguresProhibited.value || roles.isManager.value),
  };
}
