import type { DescService } from '@bufbuild/protobuf';
import { type Client, createClient, createRouterTransport } from '@connectrpc/connect';
import { createPerson, type NewPerson } from './account/accounts';
import { holderOf, openSession } from './account/sessions';
import { addRoutes } from './areas';
import { checkCaller } from './base/caller';
import { checkRequests } from './base/requests';
import type { Service, ServiceOptions } from './base/service';
import { startService } from './start';

/** The service for the model tests of one file; it closes after the last of them. */
export async function useService(options: ServiceOptions = {}) {
  const { afterAll } = await import('vitest'); // only here: journeys and benches, which have other runners, use this file as well
  const service = await startService(options);
  // Most people here have no app that is heard of: they stay in their rooms however slow the machine is.
  const staying = setInterval(
    () => service.database.run('UPDATE presence SET known_until = max(known_until, ?)', [service.now() + 10_000]),
    1000,
  );
  afterAll(() => {
    clearInterval(staying);
    return service.close();
  });
  return service;
}

/** Calls a service's methods in this process, as the person whose access token it is. */
export function callAs<D extends DescService>(service: Service, api: D, token = '', deviceId = 'test'): Client<D> {
  const transport = createRouterTransport((router) => addRoutes(router, service), {
    router: { interceptors: [checkCaller((accessToken) => holderOf(service, accessToken)), checkRequests(service.now)] },
    transport: {
      interceptors: [
        (next) => (request) => {
          // A call can name another caller: a client of their own for each of a thousand people would take too long.
          if (!request.header.has('authorization')) request.header.set('authorization', `Bearer ${token}`);
          if (!request.header.has('x-kesa-device-id')) request.header.set('x-kesa-device-id', deviceId);
          return next(request);
        },
      ],
    },
  });
  return createClient(api, transport);
}

/** A new person who is signed in, and calls the named APIs: `signedInPerson(service, {}, { chat: Messenger }).chat.sync(…)`. */
export function signedInPerson<Apis extends Record<string, DescService> = Record<never, never>>(
  service: Service,
  person: Partial<NewPerson> = {},
  apis?: Apis,
) {
  const uid = createPerson(service, { nickname: 'Ana', ...person });
  const device = `phone of ${uid}`;
  const token = openSession(service, uid, device).accessToken;
  const clients = Object.entries(apis ?? {}).map(([name, api]) => [name, callAs(service, api, token, device)]);
  return { uid, token, ...(Object.fromEntries(clients) as { [Name in keyof Apis]: Client<Apis[Name]> }) };
}
