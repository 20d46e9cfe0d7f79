import { signal } from '@preact/signals';
import type { Sender } from '#proto/channel/sender_pb';
import type { Ground } from '../ground/ground';

export interface FlyingText {
  readonly key: number;
  readonly sender: Sender;
  readonly text: string;
}

const LANES = 3;

/** The texts that cross the room's screen: one in each lane at a time, while the others wait. */
export function createFlyingTexts({ on }: Pick<Ground, 'on'>) {
  const lanes = signal<readonly (FlyingText | undefined)[]>(Array.from({ length: LANES }));
  const waiting: FlyingText[] = [];
  let lastKey = 0;

  const fill = () => {
    lanes.value = lanes.peek().map((text) => text ?? waiting.shift());
  };
  on('channelImMessage', ({ sender, message }) => {
    if (message?.content.case !== 'flyText' || !sender) return;
    waiting.push({ key: ++lastKey, sender, text: message.content.value.message });
    fill();
  });
  return {
    lanes,
    /** The text has passed: its lane is free for the next. */
    end({ key }: FlyingText) {
      lanes.value = lanes.peek().map((text) => (text?.key === key ? undefined : text));
      fill();
    },
  };
}
