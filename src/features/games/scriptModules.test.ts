/*
 * Checks what runScript answers to a script's call: a refused call must reach no method, and a
 * malformed one must throw.
 */
import { expect, test } from 'vitest';
import { runScript } from './scriptModules';

// Every plain object inherits toString, so that row gets -4 only while modules are looked up as
// own properties.
test.each([
  [['setVoiceMode', 'OpenApi', ''], 0],
  [['setVoiceMode', 'OpenApi', 'x'], -4],
  [['foo', 'OpenApi', ''], -5],
  [['anything', 'UI', ''], -5],
  [['anything', 'toString', ''], -4],
])('a script that calls %j is answered with %i', (names, code) => {
  const heard: string[] = [];
  const answer = runScript({ OpenApi: { setVoiceMode: (params) => heard.push(params) }, UI: {} }, [...names, 7, '{"mode":0}', '']);
  expect(answer.code).toBe(code);
  expect(heard).toEqual(code ? [] : ['{"mode":0}']);
  expect(answer.result).toBe(code ? '' : '{"methodName":"setVoiceMode", "result":"success"}');
});

test('a call that lacks something fails', () => {
  expect(() => runScript({ UI: {} }, ['a', 'UI', '', 7, null, ''])).toThrow();
});
