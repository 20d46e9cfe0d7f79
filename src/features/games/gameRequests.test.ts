/*
 * Checks what a game's requests do to the room's sound and microphone. The room holds only the
 * parts that these requests touch, but the microphone is a real one, so the last test covers how
 * both mutes work together.
 */
import { create } from '@bufbuild/protobuf';
import { signal } from '@preact/signals';
import { expect, test, vi } from 'vitest';
import { createScope } from '#core/scope';
import type { Ground } from '#features/room/ground/ground';
import type { Room } from '#features/room/room';
import { createMicrophone } from '#features/room/seats/microphone/microphone';
import { type MicSpace, MicSpaceSchema } from '#proto/channel/mic_space_pb';
import { GameSetInfoSchema } from '#proto/minigame/minigame_pb';
import { createRequests } from './gameRequests';

const scope = createScope('game');
/**
 * The signed-in person needs a seat here for the microphone to open at all.
 */
const seat = signal<MicSpace | undefined>(create(MicSpaceSchema, { micId: 3, micUid: 1n }));
const microphone = createMicrophone({ seats: { mine: seat }, scope } as unknown as Ground);
const hear = vi.fn();
const players = [
  { uid: 1n, openId: 'ana' },
  { uid: 2n, openId: 'ben' },
];
const room = {
  seats: { mine: seat },
  game: { set: signal(create(GameSetInfoSchema, { players })) },
  microphone,
  sound: { hear },
} as unknown as Room;
const host = { scope, tell() {}, isReady: signal(false), progress: signal(0), fail() {} };
const requests = createRequests(room, host);

// Open ids become uids on the way: 'ben' turns into 2n, and an id that no player has is dropped.
test.each([
  [0, ['ben'], undefined],
  [1, [], { uids: [], only: true }],
  [2, ['ben', 'a stranger'], { uids: [2n], only: true }],
  [3, ['ben'], { uids: [2n], only: false }],
])('in voice mode %i with %j the person hears %o', async (mode, openIdList, heard) => {
  const call = ['setVoiceMode', 'OpenApi', '', 1, JSON.stringify({ mode, openIdList }), ''];
  expect(await requests.invokeMethod!(call)).toMatchObject({ code: 0 });
  expect(hear).toHaveBeenLastCalledWith(heard);
});

test('a microphone that the game closes stays closed until the game opens it', () => {
  microphone.setSelfMute(false);
  requests.setMyMicEnable!(false);
  // While the game keeps it closed, the person's own attempt to open it returns false and changes
  // nothing.
  expect([microphone.setSelfMute(false), microphone.isOpen.value]).toEqual([false, false]);
  requests.setMyMicEnable!(true);
  expect(microphone.isOpen.value).toBe(true);
  microphone.setSelfMute(true);
  // The person's own mute outlasts whatever the game switches.
  for (const enable of [true, false, true]) requests.setMyMicEnable!(enable);
  expect(microphone.isOpen.value).toBe(false);
});
