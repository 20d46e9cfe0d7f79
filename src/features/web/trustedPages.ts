import { logInfo } from '#core/log';
import { unaryCall } from '#core/rpc';
import { serviceUrl } from '#core/rpc/serviceUrl';
import { App } from '#proto/app/app_pb';

const configKey = 'WEB_PAGES';
let trusted: Promise<readonly string[]> | undefined;

async function load(): Promise<readonly string[]> {
  const { config } = await unaryCall(App.method.getAppConfigure, { keys: [configKey] }, { silent: true });
  return JSON.parse(new TextDecoder().decode(config[configKey]) || '[]');
}

/** Whether an address lies below one of the given ones, which may leave out the service's own. */
export function isBelow(address: string, starts: readonly string[]): boolean {
  const home = serviceUrl('/');
  if (!URL.canParse(address, home)) return false;
  const { origin, pathname } = new URL(address, home);
  return starts.some((start) => {
    const allowed = new URL(start, home);
    return allowed.origin === origin && pathname.startsWith(allowed.pathname);
  });
}

/** Whether the service lets this page ask things of the app: read who is signed in, take payments … */
export async function isTrusted(address: string): Promise<boolean> {
  trusted ??= load().catch((error) => {
    trusted = undefined;
    throw error;
  });
  const answer = isBelow(address, await trusted);
  logInfo('QZ_Web_View', `${answer ? 'opens the bridge to' : 'no bridge to'} ${address.split(/[?#]/, 1)[0]}`);
  return answer;
}
