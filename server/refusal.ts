import { type Code, ConnectError } from '@connectrpc/connect';

/** A "no" that the person understands: the app shows `text`, and its code tells refusals apart by `reason`. */
export const refusal = (code: Code, reason: string, text: string) => new ConnectError(text, code, { 'x-reason': reason });
