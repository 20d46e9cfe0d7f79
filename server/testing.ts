import type { DescService } from '@bufbuild/protobuf';
import { type Client, createClient, createRouterTransport } from '@connectrpc/connect';
import { createPerson, type NewPerson } from './account/accounts';
import { holderOf, openSession } from './account/sessions';
import { addRoutes } from './areas';
import { checkCaller } from './caller';
import type { Service } from './service';

/** Calls a service's methods in this process, as the person whose access token it is. */
export function callAs<D extends DescService>(service: Service, api: D, token = '', deviceId = 'test'): Client<D> {
  const transport = createRouterTransport((router) => addRoutes(router, service), {
    router: { interceptors: [checkCaller((accessToken) => holderOf(service, accessToken))] },
    transport: {
      interceptors: [
        (next) => (request) => {
          request.header.set('authorization', `Bearer ${token}`);
          request.header.set('x-kesa-device-id', deviceId);
          return next(request);
        },
      ],
    },
  });
  return createClient(api, transport);
}

/** A new person who is signed in. */
export function signedInPerson(service: Service, person: Partial<NewPerson> = {}) {
  const uid = createPerson(service, { nickname: 'Ana', ...person });
  return { uid, token: openSession(service, uid, 'test').accessToken };
}
