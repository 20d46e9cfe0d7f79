import { logError, logInfo } from '#core/log';
import { type Scope, setScopedInterval } from '#core/scope';
import { setServerTime } from '#core/serverClock';
import type { Endpoint } from '#proto/network/network_pb';
import { serviceUrl } from './serviceUrl';

let urls: readonly string[] | undefined;
export function setConnectivityUrls(replacement: readonly string[]): void {
  urls = replacement;
}

/** Looks every quarter of an hour whether the service can be reached at all, past the connection for calls. */
export function checkConnectivity(scope: Scope): void {
  const checkAll = () => {
    for (const url of urls ?? [serviceUrl('/network/connectivity')]) void checkUrl(url);
  };
  checkAll();
  setScopedInterval(scope, checkAll, 900_000);
}

async function checkUrl(url: string) {
  const askedAt = Date.now();
  try {
    const response = await fetch(url);
    setServerTime(response.headers.get('date'), askedAt);
    logInfo('proxy_check', `ping ${url} status_code ${response.status}, cost ${Date.now() - askedAt}`);
  } catch (error) {
    logError('proxy_check', url, error);
  }
}

let lastProbe = Number.NEGATIVE_INFINITY;

/** Measures how long the way to each endpoint takes: name look-up, connection, encryption. */
export async function probeEndpoints(endpoints: readonly Endpoint[], now = Date.now()): Promise<void> {
  if (!endpoints.length || now - lastProbe < 120_000) return;
  lastProbe = now;
  await Promise.all(endpoints.map(probe));
}

async function probe({ address }: Endpoint) {
  const url = `https://${address}/?probe=${Date.now()}`;
  const start = performance.now();
  try {
    await fetch(url, { mode: 'no-cors' });
    const total = performance.now() - start;
    // Other origins show these times only where they allow it; they are 0 otherwise.
    const [entry] = performance.getEntriesByName(url) as PerformanceResourceTiming[];
    const dns = entry ? entry.domainLookupEnd - entry.domainLookupStart : 0;
    const tls = entry?.secureConnectionStart ? entry.connectEnd - entry.secureConnectionStart : 0;
    const tcp = entry ? entry.connectEnd - entry.connectStart - tls : 0;
    logInfo('NetworkFCMMetrics', `network_metrics ${address} ${[total, dns, tcp, tls].map(Math.round).join(',')}`);
  } catch (error) {
    logError('NetworkFCMMetrics', `${address} can't be reached`, error);
  }
}
