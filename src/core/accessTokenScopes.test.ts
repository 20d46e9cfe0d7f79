/*
 * Sets one access token after another and checks the role and the host entrance computed from it,
 * also for an empty and an unreadable one.
 */
import { expect, test } from 'vitest';
import { accessTokenScopes, userRole } from './accessTokenScopes';
import { accessToken } from './session';

/**
 * Only the middle part carries claims; the other two merely have to be there.
 */
const tokenWith = (claims: object) => `x.${Buffer.from(JSON.stringify(claims)).toString('base64url')}.x`;

test.each([
  ['an agent who is a host too', tokenWith({ scopes: ['AGENT_CENTER', 'ANCHOR_CENTER'] }), 'HOST_MANAGER'],
  ['a host', tokenWith({ scopes: ['ANCHOR_CENTER'], name: 'Zoë ~~~ÿÿÿ' }), 'HOST'],
  ['somebody without scopes', tokenWith({}), 'COMMON'],
  ['nobody', '', 'COMMON'],
  ['rubbish', 'rubbish', 'COMMON'],
])('%s has the role that the token gives', (_who, token, role) => {
  accessToken.value = token;
  expect(userRole.value).toBe(role);
  expect(accessTokenScopes.value.hostCentre).toBe(token.length > 20 && role !== 'COMMON');
});
