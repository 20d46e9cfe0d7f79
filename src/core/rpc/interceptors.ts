import type { Message } from '@bufbuild/protobuf';
import type { HeaderMap } from '#platform/connection/frames';

export interface OutgoingCall {
  path: string;
  request: Message;
  headers: HeaderMap;
}
export interface Answer<T = Message> {
  message: T;
  headers: HeaderMap;
}

/** Watches a call on its way out and back. */
export type Interceptor = (call: OutgoingCall, next: () => Promise<Answer>) => Promise<Answer>;
export const interceptors: Interceptor[] = [];
