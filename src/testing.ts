import { setMaxListeners } from 'node:events';
import { afterEach, vi } from 'vitest';
import { setServer } from '#core/rpc/endpoints';
import { interceptors } from '#core/rpc/interceptors';
import { ServiceError, StatusCode } from '#core/rpc/serviceError';
import { endSession } from '#core/session';
import { provideWebSocket } from '#server/base/connection/webSocketForNode';
import type { ServiceOptions } from '#server/base/service';
import { useService } from '#server/testing';

/** The service for the tests of one file, with the app's own calls going to it. Nobody stays signed in after a test. */
export async function connectToService(options: ServiceOptions = {}) {
  provideWebSocket();
  setMaxListeners(100); // a room asks for many things at once, and all calls end with it
  const service = await useService(options);
  setServer(service.address);
  afterEach(endSession);
  return service;
}

/** Waits until a check passes. Patient: the machine may have much else to do. */
export const until = (check: () => unknown) => vi.waitFor(check, { timeout: 30_000 });

/** The service does what it is asked for, and no answer comes; until the returned function is called. */
export function loseAnswers(): () => void {
  interceptors.unshift(async (_call, next) => {
    await next();
    throw new ServiceError(StatusCode.unavailable, 'the answer got lost');
  });
  return () => void interceptors.shift();
}
