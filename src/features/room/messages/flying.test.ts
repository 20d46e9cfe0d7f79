import { create } from '@bufbuild/protobuf';
import { expect, test } from 'vitest';
import { type ChannelImMessageNotify, ChannelImMessageNotifySchema } from '#proto/channel/room_events_pb';
import type { OnRoomEvent } from '../roomEvents';
import { createFlyingTexts } from './flying';

test('three texts cross the screen at a time, and the next takes the lane that is free', () => {
  let push = (_: ChannelImMessageNotify) => {};
  const flying = createFlyingTexts(((_: string, handler: typeof push) => {
    push = handler;
  }) as OnRoomEvent);
  const shown = () => flying.lanes.value.map((text) => text?.text);
  for (const message of ['one', 'two', 'three', 'four']) {
    push(create(ChannelImMessageNotifySchema, { sender: { uid: 5n }, message: { content: { case: 'flyText', value: { message } } } }));
  }
  expect(shown()).toEqual(['one', 'two', 'three']);
  flying.end(flying.lanes.value[1]!);
  flying.end(flying.lanes.value[0]!);
  expect(shown()).toEqual([undefined, 'four', 'three']);
});
