/*
 * Keeps a list of open calls from pushes: hear adds or renews one and sets a timer for its end,
 * while a close event or that timer takes it out through forget.
 */
import { signal } from '@preact/signals';
import { subscribePush } from '#core/push';
import { setScopedTimeout } from '#core/scope';
import { onThisClock } from '#core/serverClock';
import { InviteEventSchema, type InviteInfo } from '#proto/game/invite/invite_pb';
import type { Ground } from '../ground/ground';

/** Friends who want players in their rooms, the latest first, for as long as they wait. */
export function createCalls({ id: channelId, scope }: Pick<Ground, 'id' | 'scope'>) {
  const all = signal<readonly InviteInfo[]>([]);
  const forget = (isOver: (call: InviteInfo) => boolean) => {
    all.value = all.peek().filter((call) => !isOver(call));
  };

  function hear(call: InviteInfo) {
    // Created at 1000 s with 300 s to live, a call ends at 1300 s by the server, which is moved to
    // this clock before subtracting.
    const left = onThisClock((Number(call.createTime) + call.expireTime) * 1000) - Date.now();
    if (left <= 0 || call.targetChannelId === channelId) return;
    const isNew = ({ initiatorUid }: InviteInfo) => initiatorUid !== call.initiatorUid;
    all.value = [call, ...all.peek().filter(isNew)]; // a renewed one lasts longer than the first
    // Compares the object, not its id, so the timer of a replaced call leaves the renewed one
    // alone.
    setScopedTimeout(scope, () => forget((one) => one === call), left);
  }

  subscribePush(
    InviteEventSchema,
    ({ event }) => {
      if (event.case === 'create' && event.value.info) hear(event.value.info);
      if (event.case === 'close') forget(({ inviteId }) => inviteId === event.value.inviteId);
    },
    scope,
  );
  return { all };
}
