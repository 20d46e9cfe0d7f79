import type { Message } from '@bufbuild/protobuf';
import { logError, logInfo } from '#core/log';
import type { HeaderMap } from '#platform/connection/frames';
import { recordCall } from './recentCalls';
import { ServiceError, statusName } from './serviceError';

interface OutgoingCall {
  path: string;
  request: Message;
  headers: HeaderMap;
}
export interface Answer<T = Message> {
  message: T;
  headers: HeaderMap;
}
/** Watches a call on its way out and back. */
type Interceptor = (call: OutgoingCall, next: () => Promise<Answer>) => Promise<Answer>;

const isNetworkCall = (path: string) => path.startsWith('/Orvath.api.network.Network/');

const recordCalls: Interceptor = async ({ path }, next) => {
  const start = Date.now();
  const record = (status: string) => recordCall({ path, start, elapsed: Date.now() - start, status });
  try {
    const answer = await next();
    record('OK');
    return answer;
  } catch (error) {
    if (error instanceof ServiceError && error.code > 0) record(statusName(error.code));
    throw error;
  }
};

/** What opens something, and what people write to each other: a log may be sent with a report. */
const secret = /password|token|secret|credential|^code$|^(content|htmlText|message|comments?|remark|keyword)$/i;
const textOf = (request: Message) =>
  JSON.stringify(request, function (this: { case?: string }, key, value) {
    if (key.startsWith('$')) return undefined;
    // Of several things that a field may hold, "case" tells which it is.
    if (secret.test(key === 'value' ? (this.case ?? key) : key) && value && typeof value !== 'object') return '…';
    if (value instanceof Uint8Array) return `${value.length} bytes`;
    return typeof value === 'bigint' ? String(value) : value;
  });

const logCalls: Interceptor = async ({ path, request, headers }, next) => {
  if (isNetworkCall(path) || path.startsWith('/Orvath.api.misc_v2.CartoonAvatar/GenerateCartoonAvatar')) return next();
  const id = headers.get('x-request-id') ?? '';
  logInfo('grpc_call', `[${id}] Unary method ${path}, sending request: ${textOf(request)}`);
  try {
    return await next();
  } catch (error) {
    logError('grpc_call', `[${id}] method ${path}`, error);
    throw error;
  }
};

const alwaysTraced = /^\/Orvath\.api\.auth\.Auth\/|\/QuickJoinChannel|\/LeaveChannel|GivingBackCoinsMysteryGift/;

/** Measures every twentieth call, and all that matter most, where the browser's own tools show them. */
const traceCalls: Interceptor = async ({ path }, next) => {
  if (isNetworkCall(path) || !(alwaysTraced.test(path) || Math.random() < 0.05)) return next();
  const start = performance.now();
  const finish = (detail: Record<string, string>) => performance.measure(traceName(path), { start, detail });
  try {
    const answer = await next();
    finish({ result: 'ok', protocol: answer.headers.get('x-ovel-protocol') ?? 'h2' });
    return answer;
  } catch (error) {
    const { code, message } = error instanceof ServiceError ? error : { code: 'unknown', message: 'unknown' };
    finish({ result: 'err', code: String(code), error: message.slice(0, 100) || '-' });
    throw error;
  }
};

export function traceName(path: string): string {
  const pieces = path.split('/').filter(Boolean);
  const method = pieces.at(-1) ?? 'unknown';
  const service = pieces.at(-2)?.split('.').at(-1) ?? '';
  const name = `grpc_${service}_${method}`.replace(/\W/g, '_').replace(/^_+/, '').slice(0, 100).replace(/_+$/, '');
  return name || 'unnamed';
}

/** From the outermost to the one next to the wire. */
export const interceptors: Interceptor[] = [recordCalls, logCalls, traceCalls];
