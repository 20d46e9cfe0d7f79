/*
 * Derives from the access token which entrances and which role the app shows. Both are computed
 * signals, so they follow each new token by themselves.
 */
import { computed } from '@preact/signals';
import { logWarn } from './log';
import { accessToken } from './session';

function scopesOf(token: string): readonly string[] {
  if (!token) return [];
  try {
    // `atob` doesn't know the `-` and `_` of base64url, so they are turned back first. A token
    // without dots leaves an empty text, on which `JSON.parse` throws.
    const claims = atob((token.split('.')[1] ?? '').replaceAll('-', '+').replaceAll('_', '/'));
    return JSON.parse(claims).scopes ?? [];
  } catch (error) {
    logWarn('token_scopes', 'the access token tells no scopes', error);
    return [];
  }
}

/** The entrances that the server has opened for the signed-in user. It checks them itself; here they decide what is shown. */
export const accessTokenScopes = computed(() => {
  const scopes = scopesOf(accessToken.value);
  const has = (scope: string) => scopes.includes(scope);
  return {
    closeFriendMentor: has('CLOSE_FRIEND_MENTOR'),
    companion: has('COMPANION'),
    hostCentre: has('ANCHOR_CENTER'),
    oldHostCentre: has('T_MATE'),
    agentCentre: has('AGENT_CENTER'),
    proUser: has('PRO_USER'),
    internalOperator: has('INTERNAL_OPERATOR'),
  };
});

export const userRole = computed(() => {
  const { agentCentre, hostCentre } = accessTokenScopes.value;
  // Who has both scopes is a `HOST_MANAGER`, since the agent's is looked at first.
  return agentCentre ? 'HOST_MANAGER' : hostCentre ? 'HOST' : 'COMMON';
});
