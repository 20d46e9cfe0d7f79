/*
 * Runs requestPermission against a mocked platform and dialog. Each row gives the platform's
 * answers in order, the dialog text expected, what the dialog resolves to and the final result; a
 * second answer is for asking again after the dialog was confirmed.
 */
import { expect, test, vi } from 'vitest';
import { lookupMessage } from '#l10n';
import { requestPermission } from './permissions';

/**
 * Vitest moves the mocks above the imports, so what they use has to be hoisted too.
 */
const { askPermission, showTwoButtonDialog } = vi.hoisted(() => ({ askPermission: vi.fn(), showTwoButtonDialog: vi.fn() }));
vi.mock('#platform/permissions', () => ({ askPermission }));
vi.mock('./overlay', () => ({ showTwoButtonDialog }));
vi.mock('#l10n', () => ({ lookupMessage: (key: string) => key }));

test.each([
  ['given at once', 'camera', ['granted'], undefined, undefined, true],
  ['refused, explained, given', 'camera', ['denied', 'granted'], 'permission_tips_camera', true, true],
  ['refused, explained, refused', 'camera', ['denied', 'denied'], 'permission_tips_camera', true, false],
  ['blocked, changed in the settings', 'microphone', ['blocked', 'granted'], 'permission_setting_microphone', true, true],
  ['blocked, left so', 'microphone', ['blocked'], 'permission_setting_microphone', false, false],
  ['refused without an explanation', 'notifications', ['denied'], undefined, undefined, false],
] as const)('%s', async (_what, kind, answers, text, confirms, given) => {
  askPermission.mockReset();
  showTwoButtonDialog.mockReset().mockResolvedValue(confirms);
  for (const answer of answers) askPermission.mockResolvedValueOnce(answer);
  expect(await requestPermission(kind)).toBe(given);
  // A question too many or too few shows here: a blocked permission whose dialog is declined is
  // asked for once.
  expect(askPermission).toHaveBeenCalledTimes(answers.length);
  expect(showTwoButtonDialog.mock.calls).toEqual(text ? [[{ message: lookupMessage(text) }]] : []);
});
