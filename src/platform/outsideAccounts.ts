import { randomId } from './randomId';

/** The accounts elsewhere with which one can sign in here. "test" is the local service's own. */
export type OutsidePlatform = 'google' | 'facebook' | 'apple' | 'line' | 'test';

/** What a provider gives as proof of who somebody is; each gives other parts of it. */
export interface OutsideCredential {
  idToken: string;
  accessToken: string;
  /** The person's id at the provider */
  openId: string;
  code: string;
}

interface Provider {
  /** Its page that asks the person */
  page: string;
  ask: Record<string, string>;
}

const providers: Record<OutsidePlatform, Provider> = {
  google: {
    page: 'https://accounts.google.com/o/oauth2/v2/auth',
    ask: { response_type: 'id_token token', scope: 'openid email profile', prompt: 'select_account' },
  },
  facebook: { page: 'https://www.facebook.com/v19.0/dialog/oauth', ask: { response_type: 'token', scope: 'email,public_profile' } },
  apple: { page: 'https://appleid.apple.com/auth/authorize', ask: { response_type: 'code id_token', response_mode: 'fragment' } },
  line: { page: 'https://access.line.me/oauth2/v2.1/authorize', ask: { response_type: 'code', scope: 'profile openid' } },
  test: { page: '/test-account', ask: {} },
};

/**
 * Asks a provider who the person is, in a window of its own. Nothing comes back when they leave that window. Call it
 * straight from a tap: browsers open no window later. `clientId` is the name under which the provider knows this app.
 */
export async function obtainOutsideCredential(platform: OutsidePlatform, clientId: string): Promise<OutsideCredential | undefined> {
  const { page, ask } = providers[platform];
  const state = randomId();
  const address = new URL(page, location.origin);
  address.search = `${new URLSearchParams({
    ...ask,
    client_id: clientId,
    redirect_uri: `${location.origin}/signed-in.html`,
    state,
    nonce: randomId(),
  })}`;
  const answer = await openAndWait(address, state);
  const error = answer?.get('error');
  if (error && !/denied|cancel/.test(error)) throw new Error(error);
  if (!answer || error) return undefined;
  const given = (name: string) => answer.get(name) ?? '';
  const accessToken = given('access_token');
  return {
    idToken: given('id_token'),
    accessToken,
    openId: platform === 'facebook' ? await facebookId(accessToken) : '',
    code: given('code'),
  };
}

async function facebookId(accessToken: string): Promise<string> {
  const answer = await fetch(`https://graph.facebook.com/me?fields=id&access_token=${encodeURIComponent(accessToken)}`);
  return ((await answer.json()) as { id: string }).id;
}

function openAndWait(address: URL, state: string): Promise<URLSearchParams | undefined> {
  const opened = window.open(address, '_blank', 'popup,width=480,height=680');
  if (!opened) return Promise.reject(new Error('the browser opened no window'));
  const channel = new BroadcastChannel('outside-account');
  return new Promise((resolve) => {
    const finish = (answer?: URLSearchParams) => {
      clearInterval(timer);
      channel.close();
      resolve(answer);
    };
    channel.onmessage = ({ data }) => {
      const answer = new URLSearchParams(data);
      if (answer.get('state') === state) finish(answer);
    };
    // Some providers cut their window off from this one, so that it always looks closed: only who is back here has left it.
    let back = 0;
    const timer = setInterval(() => {
      back = opened.closed && document.hasFocus() ? back + 1 : 0;
      if (back > 3) finish();
    }, 500);
  });
}
