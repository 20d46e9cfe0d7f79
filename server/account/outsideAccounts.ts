/*
 * Turns a credential from an outside sign-in provider into a profile that the provider vouches
 * for. Google and Apple tokens are checked here against the provider's published keys, while
 * Facebook and LINE are asked to judge theirs. A credential that fails a check gets one common
 * refusal, which doesn't tell what was wrong. `signIn.ts` builds the receiver of a validated token
 * from the profile, and `describeInToken` packs the same profile into that token.
 */
import { createPublicKey, type JsonWebKey, verify } from 'node:crypto';
import { create, type MessageInitShape, toBinary } from '@bufbuild/protobuf';
import { AnySchema, anyPack } from '@bufbuild/protobuf/wkt';
import { Code } from '@connectrpc/connect';
import { SocialInfoSchema, SocialPlatform } from '#proto/core/user_pb';
import type { VerifySocialCredentialReq } from '#proto/security/security_pb';
import { refusal } from '#server/base/refusal';
import type { Service } from '#server/base/service';
import { readTestToken } from './testProvider';

export type OutsideProfile = MessageInitShape<typeof SocialInfoSchema> & { platform: SocialPlatform; userIdentifier: string };

/**
 * Read once, when the module loads: a changed variable counts only after a restart.
 */
const { GOOGLE_CLIENT_ID, APPLE_CLIENT_ID, FACEBOOK_APP_ID, LINE_CHANNEL_ID, LINE_CHANNEL_SECRET } = process.env;

/**
 * LINE needs both its values: without the secret, its id counts as missing too, and `lineLogin` is
 * refused.
 */
const real = {
  google: GOOGLE_CLIENT_ID,
  apple: APPLE_CLIENT_ID,
  facebook: FACEBOOK_APP_ID,
  line: LINE_CHANNEL_SECRET && LINE_CHANNEL_ID,
};

/** The providers that can be asked here, with the id under which each knows this app. Test accounts are there until one is real. */
export const outsideClientIds = { ...real, test: Object.values(real).some(Boolean) ? undefined : 'vemo' };

const refused = () => refusal(Code.InvalidArgument, 'INVALID_CREDENTIAL', 'Your other account could not be confirmed');

/**
 * The signal comes after the spread, so no request can lift the limit of ten seconds. Running out
 * of time rejects with the error of `fetch`, not with the refusal.
 */
async function ask<T>(address: string, request?: RequestInit): Promise<T> {
  const answer = await fetch(address, { ...request, signal: AbortSignal.timeout(10_000) });
  if (!answer.ok) throw refused();
  return answer.json() as Promise<T>;
}

interface Claims {
  iss: string;
  aud: string;
  /** Seconds */
  exp: number;
  sub: string;
  name?: string;
  email?: string;
  picture?: string;
}

function decoded<T>(part = ''): T {
  try {
    return JSON.parse(Buffer.from(part, 'base64url').toString());
  } catch {
    throw refused();
  }
}

/** Reads an identity token after checking that its issuer signed it, for this app, and not long ago. */
async function readIdentityToken(token: string, issuer: string, keysAddress: string, clientId: string | undefined): Promise<Claims> {
  const [header, payload, signature = ''] = token.split('.');
  const { kid, alg } = decoded<{ kid: string; alg: string }>(header);
  // Fetched for each token, so a key that the issuer has just changed is known at once.
  const { keys } = await ask<{ keys: (JsonWebKey & { kid: string })[] }>(keysAddress);
  const key = keys.find((known) => known.kid === kid);
  // The token names its own algorithm, so it must not choose how it is verified: anything but
  // RS256 ends here.
  if (!key || alg !== 'RS256') throw refused();
  // The signature covers both parts as they were sent, still encoded and with the dot between
  // them.
  const signed = Buffer.from(`${header}.${payload}`);
  if (!verify('RSA-SHA256', signed, createPublicKey({ key, format: 'jwk' }), Buffer.from(signature, 'base64url'))) throw refused();
  const claims = decoded<Claims>(payload);
  // `exp` counts seconds and the clock milliseconds: 1,700,000,000 becomes 1,700,000,000,000
  // before they are compared. A provider without an id here is refused as well.
  if (!clientId || claims.aud !== clientId || claims.iss !== issuer || claims.exp * 1000 < Date.now()) throw refused();
  return claims;
}

const profileOf = (platform: SocialPlatform, { sub, name, email, picture }: Claims): OutsideProfile => ({
  platform,
  userIdentifier: sub,
  nickname: name ?? '',
  email: email ?? '',
  avatarUrl: picture ?? '',
});

/** Whose outside account it is, as its provider confirms. */
export async function verifyOutsideAccount(
  service: Service,
  { credential }: VerifySocialCredentialReq,
  host: string,
): Promise<OutsideProfile> {
  const { google, apple, facebook, line, test } = outsideClientIds;
  switch (credential.case) {
    case 'googleSignIn': {
      const { idToken } = credential.value;
      const tester = test && readTestToken(service, idToken);
      // "Ana" and "ana" are one tester, but the nickname keeps its spelling. The undefined
      // platform keeps testers apart from Google's accounts.
      if (tester) return { platform: SocialPlatform.SOCIAL_PLATFORM_UNDEFINED, userIdentifier: tester.toLowerCase(), nickname: tester };
      const keys = 'https://www.googleapis.com/oauth2/v3/certs';
      return profileOf(SocialPlatform.GOOGLE, await readIdentityToken(idToken, 'https://accounts.google.com', keys, google));
    }
    case 'signInWithApple': {
      const token = credential.value.credential.case === 'identityToken' ? credential.value.credential.value : '';
      const issuer = 'https://appleid.apple.com';
      return profileOf(SocialPlatform.APPLE, await readIdentityToken(token, issuer, `${issuer}/auth/keys`, apple));
    }
    case 'facebookLoginIn': {
      // Each path ends in `?` or `&`, so that the token can follow: `app?` becomes
      // `app?access_token=…`.
      const graph = <T>(path: string) =>
        ask<T>(`https://graph.facebook.com/${path}access_token=${encodeURIComponent(credential.value.accessToken)}`);
      // A token that was issued to another app names a person just as well, so its app is compared
      // first.
      if (!facebook || (await graph<{ id: string }>('app?')).id !== facebook) throw refused();
      const { id, name, email } = await graph<{ id: string; name?: string; email?: string }>('me?fields=id,name,email&');
      return { platform: SocialPlatform.FACEBOOK, userIdentifier: id, nickname: name ?? '', email: email ?? '' };
    }
    case 'lineLogin': {
      if (!line) throw refused();
      // LINE compares this with the address at which the sign-in began, so both must match
      // exactly. `localhost:8080` gives http, a public host https.
      const redirect = `${/^(localhost|127\.)/.test(host) ? 'http' : 'https'}://${host}/signed-in.html`;
      const post = (body: Record<string, string>) => ({ method: 'POST', body: new URLSearchParams({ ...body, client_id: line }) });
      // The code is exchanged for an identity token, which LINE then verifies itself: no signature
      // is checked here.
      const { id_token } = await ask<{ id_token: string }>(
        'https://api.line.me/oauth2/v2.1/token',
        post({
          grant_type: 'authorization_code',
          code: credential.value.code,
          redirect_uri: redirect,
          client_secret: LINE_CHANNEL_SECRET ?? '',
        }),
      );
      return profileOf(SocialPlatform.LINE, await ask<Claims>('https://api.line.me/oauth2/v2.1/verify', post({ id_token })));
    }
    default:
      throw refused();
  }
}

/** How a token tells the app about its owner: as the subject in its second part. */
export function describeInToken(profile: OutsideProfile): string {
  // `Any` carries the name of the message type along with its bytes. The leading dot leaves the
  // first part empty, so that the payload stands second, as in a JWT.
  const packed = toBinary(AnySchema, anyPack(SocialInfoSchema, create(SocialInfoSchema, profile)));
  return `.${Buffer.from(JSON.stringify({ sub: Buffer.from(packed).toString('base64url') })).toString('base64url')}`;
}
