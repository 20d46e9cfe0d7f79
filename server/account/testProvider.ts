/*
 * Plays a sign-in provider in two halves that share one token format. The request handler shows a
 * form asking for a name and, once a usable name comes back, redirects to the app with a signed
 * token. The reader later checks the signature on such a token and hands back the name inside.
 * Both halves rely on the same service: its seal signs and checks, its clock sets and tests the
 * expiry.
 */
import type { IncomingMessage, ServerResponse } from 'node:http';
import { findLanguage } from '#l10n/languageNames';
import type { Service } from '#server/base/service';
import { named } from '#server/configuration/names';

/** Stands where Google and the like stand, so that their way in can be walked on one machine. */
export const testProviderPath = '/test-account';

const LONGEST_NAME = 24;
const LIFETIME_MS = 10 * 60_000;

interface TestClaims {
  name: string;
  exp: number;
}

/**
 * The redirect and the state come from the query and land in double-quoted attributes, where a
 * quote turned into &#34; can't end the value.
 */
const escaped = (text: string) => text.replace(/[&<>"]/g, (char) => `&#${char.charCodeAt(0)};`);

/**
 * Without an action or a method, the browser sends the form by GET to the same path, with a new
 * query. The hidden fields carry the redirect and the state over to that second request.
 */
const form = (redirect: string, state: string, language: string) => `<!doctype html>
<html lang="${language}" dir="${language === 'ar' || language === 'ur' ? 'rtl' : 'ltr'}">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${named('Test account', language)}</title>
<style>
  body { font: 16px system-ui; color: #1d2d46; max-width: 320px; margin: 15vh auto 0; padding: 0 24px }
  input, button { font: inherit; width: 100%; box-sizing: border-box; padding: 12px 16px; border: 0; border-radius: 12px; margin-top: 12px }
  input { background: #f3f5fa } button { background: #1d2d46; color: white; font-weight: 600; border-radius: 24px }
</style>
<h1>${named('Test account', language)}</h1>
<p>${named('Vemo would like to know who you are. The same name leads back to the same account.', language)}</p>
<form>
  <input name="name" aria-label="${named('Name', language)}" placeholder="${named('Name', language)}" required maxlength="${LONGEST_NAME}" autofocus>
  <input type="hidden" name="redirect_uri" value="${escaped(redirect)}">
  <input type="hidden" name="state" value="${escaped(state)}">
  <button>${named('Continue', language)}</button>
</form>`;

/**
 * "de-CH, de;q=0.9" becomes de-CH, de and q=0.9: the weights stay in the list as entries, and
 * nothing here sorts by them.
 */
const languageOf = ({ headers }: IncomingMessage) => findLanguage((headers['accept-language'] ?? '').split(/[,;]\s*/)) ?? 'en';

export const serveTestProvider = (service: Service) => (request: IncomingMessage, response: ServerResponse) => {
  const asked = new URL(request.url ?? '', 'http://service').searchParams;
  const [name = '', redirect = '', state = ''] = ['name', 'redirect_uri', 'state'].map((key) => asked.get(key) ?? '');
  // Measured before trimming, and again here because a request needn't come from the form with its
  // maxlength.
  const isTooLong = name.length > LONGEST_NAME;
  // Only this app may learn who somebody is.
  if (!URL.canParse(redirect) || new URL(redirect).host !== request.headers.host) {
    response.writeHead(400, { 'Content-Type': 'text/plain' }).end('This address is not known here');
  } else if (!name.trim() || isTooLong) {
    response.writeHead(200, { 'Content-Type': 'text/html; charset=utf-8' }).end(form(redirect, state, languageOf(request)));
  } else {
    const claims: TestClaims = { name: name.trim(), exp: service.now() + LIFETIME_MS };
    const payload = Buffer.from(JSON.stringify(claims)).toString('base64url');
    // The signature covers the leading "test." too. Base64url has no dots, so the payload stays in
    // one piece when the token is split.
    const answer = new URLSearchParams({ state, id_token: `test.${payload}.${service.seal.sign(`test.${payload}`)}` });
    response.writeHead(302, { Location: `${new URL(redirect).href}#${answer}` }).end();
  }
};

/** The name in a token of the test provider; undefined when the token isn't one, or is too old. */
export function readTestToken({ seal, now }: Service, token: string): string | undefined {
  const [kind, payload = '', signature = ''] = token.split('.');
  // The signature is checked before the payload is parsed, so text that wasn't signed never
  // reaches JSON.parse.
  if (kind !== 'test' || !seal.holds(`test.${payload}`, signature)) return undefined;
  const { name, exp }: TestClaims = JSON.parse(Buffer.from(payload, 'base64url').toString());
  // A token is already too old at the very millisecond of its expiry.
  return exp > now() ? name : undefined;
}
