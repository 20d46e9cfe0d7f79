/*
 * Maps request paths to handlers, next to the interceptors that go with them. Callers see the map
 * as read-only and add to it through rpc, which returns the router for chaining.
 */
import type { DescMethod } from '@bufbuild/protobuf';
import { createMethodImplSpec, type Interceptor, type MethodImpl, type MethodImplSpec } from '@connectrpc/connect';

export type Router = ReturnType<typeof createRouter>;

/** Knows the handler of each method. Handlers and interceptors are Connect's own. */
export function createRouter(interceptors: Interceptor[] = []) {
  const methods = new Map<string, MethodImplSpec>();
  const router = {
    methods: methods as ReadonlyMap<string, MethodImplSpec>,
    interceptors,
    rpc<Method extends DescMethod>(method: Method, handler: MethodImpl<Method>) {
      // The key is the path as a call names it, like /Orvath.api.network.Network/PingPong.
      // Registering a method again replaces its handler.
      methods.set(`/${method.parent.typeName}/${method.name}`, createMethodImplSpec(method, handler));
      return router;
    },
  };
  return router;
}
