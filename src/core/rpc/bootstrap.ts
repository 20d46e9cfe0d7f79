import { create, type DescMessage, fromBinary, type MessageShape, toBinary } from '@bufbuild/protobuf';
import { logError, logInfo } from '#core/log';
import { type Scope, setScopedTimeout } from '#core/scope';
import { openSettings } from '#core/store/settings';
import { appVersion } from '#core/version';
import { isOnline } from '#platform/connection/network';
import { EndpointSchema, type GetConfigResp, GetConfigRespSchema, Network } from '#proto/network/network_pb';
import { unaryCall } from './call';
import { checkConnectivity, probeEndpoints, setConnectivityUrls } from './diagnostics';
import { addressInUse, comparePings, setEndpoints, setPushEndpoint } from './endpoints';
import { serviceUrl } from './serviceUrl';

/** What the last start learnt, so that the next one can use it before the service answers. */
const cache = openSettings('product_config_resp/');
const cacheKey = 'config_resp';
const endpointKey = 'current_api_endpoint';

/**
 * Asks the service where it can be reached and how often to look after the connections, and does so again whenever
 * the answer has grown old. Until then calls go to where the page came from.
 */
export function keepConfiguration(scope: Scope): void {
  let pings: Scope | undefined;
  let stopRefresh: (() => void) | undefined;
  let retryDelay = 30;

  function apply(config: GetConfigResp) {
    setEndpoints(config.apiEndpoints, readCache(endpointKey, EndpointSchema)?.address);
    setPushEndpoint(config.wsEndpoints[0]);
    pings?.end();
    pings = scope.child('pings');
    keepPinging(pings, pingInterval(config) * 1000);
  }

  async function request(reason: string) {
    logInfo('network', `${reason} start requestConfig`);
    stopRefresh?.();
    try {
      const config = await fetchConfig();
      apply(config);
      cache.set(cacheKey, toBinary(GetConfigRespSchema, config));
      if (config.urlDialingTestConfig?.urls.length) setConnectivityUrls(config.urlDialingTestConfig.urls);
      void probeEndpoints(config.sniffingEndpoints);
      // A service that forgets to say how long must not be asked without a pause.
      stopRefresh = setScopedTimeout(scope, () => request('periodic_timer'), Math.max(config.timeToLive, 60) * 1000);
    } catch (error) {
      logError('network', '_requestConfig failed', error);
      stopRefresh = setScopedTimeout(scope, () => request('temporary_timer'), retryDelay * 1000);
      retryDelay += 5;
    }
  }

  const kept = readCache(cacheKey, GetConfigRespSchema);
  if (kept) apply(kept);
  void request('init');
  checkConnectivity(scope);
}

async function keepPinging(scope: Scope, ms: number) {
  if (isOnline.peek()) {
    await comparePings((connection, seq) => unaryCall(Network.method.pingPong, { seq }, { connection, silent: true }));
    cache.set(endpointKey, toBinary(EndpointSchema, create(EndpointSchema, { address: addressInUse() })));
  }
  setScopedTimeout(scope, () => keepPinging(scope, ms), ms);
}

/** Seconds between two looks at the connections. */
const pingInterval = ({ pingInterval, timeToLive }: Pick<GetConfigResp, 'pingInterval' | 'timeToLive'>): number =>
  pingInterval || timeToLive || 60;

function readCache<Schema extends DescMessage>(key: string, schema: Schema): MessageShape<Schema> | undefined {
  const bytes = cache.get(key);
  if (!(bytes instanceof Uint8Array)) return undefined;
  try {
    return fromBinary(schema, bytes);
  } catch (error) {
    logError('network', `get ${key} failed`, error);
    return undefined;
  }
}

async function fetchConfig(): Promise<GetConfigResp> {
  const url = serviceUrl(`/network/config?version=${appVersion}`);
  try {
    const response = await fetch(url, { headers: { Accept: 'application/proto' } });
    if (!response.ok) throw new Error(`status ${response.status}`);
    return fromBinary(GetConfigRespSchema, new Uint8Array(await response.arrayBuffer()));
  } catch (error) {
    logError('network', `get bootstrap config from ${url}, try grpc`, error);
    return unaryCall(Network.method.getConfig, create(Network.method.getConfig.input), { silent: true });
  }
}
