import { App } from '#proto/app/app_pb';
import type { ConfigType, GetConfigResp } from '#proto/app/configuration_pb';
import { logWarn } from './log';
import { unaryCall } from './rpc';
import { clientHeaders } from './rpc/headers';

const asked = new Map<string, Promise<GetConfigResp | undefined>>();

/** One section of what the service sets for all apps. It is asked for once in each language; nothing comes back while the service doesn't answer. */
export function configurationOf(type: ConfigType): Promise<GetConfigResp | undefined> {
  const section = `${type} ${clientHeaders()['Accept-Language']}`;
  const known = asked.get(section);
  if (known) return known;
  const answer = unaryCall(App.method.getConfig, { type }, { silent: true }).catch((error) => {
    asked.delete(section);
    logWarn('configuration', 'GetConfigReq error', error);
    return undefined;
  });
  asked.set(section, answer);
  return answer;
}
