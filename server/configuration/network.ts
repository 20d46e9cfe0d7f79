import { create, type MessageInitShape, toBinary } from '@bufbuild/protobuf';
import { GetConfigRespSchema, Network, TLSConfigMode } from '#proto/network/network_pb';
import { addressOf } from '#server/base/connection/visitors';
import type { Handler, Router } from '#server/base/service';

/** How the app reaches this service: at the very address that it asked. */
function connectionConfig(host: string): MessageInitShape<typeof GetConfigRespSchema> {
  const here = { address: host, tlsConfig: { mode: TLSConfigMode.DISABLE } };
  return { timeToLive: 3600, pingInterval: 60, apiEndpoints: [here], pushEndpoints: [here], wsEndpoints: [here] };
}

export const serveConfig: Handler = ({ headers }, response) => {
  const config = create(GetConfigRespSchema, connectionConfig(headers.host ?? ''));
  response.writeHead(200, { 'Content-Type': 'application/proto' }).end(toBinary(GetConfigRespSchema, config));
};

/** Tells the app that it can reach the service, and from which address. */
export const serveConnectivity: Handler = (request, response) =>
  response.writeHead(200, { 'Content-Type': 'application/json' }).end(JSON.stringify({ data: { clientIp: addressOf(request) } }));

export function routes(router: Router) {
  router.rpc(Network.method.pingPong, ({ seq }) => ({ ack: seq }));
  router.rpc(Network.method.getConfig, (_request, context) => connectionConfig(context.requestHeader.get('host') ?? ''));
}
