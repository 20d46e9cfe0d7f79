import { randomUUID } from 'node:crypto';
import type { DescMethod } from '@bufbuild/protobuf';
import { Code, ConnectError, type ContextValues, createContextKey, type HandlerContext, type Interceptor } from '@connectrpc/connect';
import { findLanguage, type LanguageCode } from '#l10n/languageNames';
import { App } from '#proto/app/app_pb';
import { Auth } from '#proto/auth/auth_pb';
import { I18n } from '#proto/i18n/i18n_pb';
import { Network } from '#proto/network/network_pb';
import { Profile } from '#proto/profile/profile_pb';
import { Security } from '#proto/security/security_pb';
import { Base } from '#proto/vemo/base/base_pb';
import { refusal } from './refusal';

/** All that can be asked before one is signed in. Every other method has a caller. */
const openMethods = new Set<DescMethod>([
  ...Network.methods,
  ...I18n.methods,
  ...Auth.methods.filter((method) => method !== Auth.method.cancelAccount && method !== Auth.method.signOut),
  ...Security.methods.filter((method) => method !== Security.method.bindMobilePhone),
  App.method.getConfig,
  App.method.getAppConfigure,
  App.method.checkForUpdates,
  App.method.checkOpenScreenAds,
  App.method.getUniformConf,
  Profile.method.getOnlineCustomerServiceInfo,
  Base.method.actionLog,
]);

export const isOpen = (method: DescMethod): boolean => openMethods.has(method);

const callerKey = createContextKey(0n, { description: 'who calls' });

export const callerIn = (values: ContextValues): bigint => values.get(callerKey);
/** The id of the signed-in person who makes this call. */
export const callerOf = (context: HandlerContext): bigint => callerIn(context.values);

export const tokenIn = (authorization: string | null = ''): string => authorization?.replace(/^Bearer /, '') ?? '';
export const tokenOf = (headers: Headers): string => tokenIn(headers.get('authorization'));

/** Turns the access token of each call into its caller, or refuses the call. */
export const checkCaller =
  (holderOf: (accessToken: string) => bigint | undefined): Interceptor =>
  (next) =>
  (request) => {
    const token = tokenOf(request.header);
    const uid = token ? holderOf(token) : undefined;
    if (uid) request.contextValues.set(callerKey, uid);
    else if (!isOpen(request.method)) throw new ConnectError('Please sign in', Code.Unauthenticated);
    return next(request);
  };

/** The device that the call comes from; empty when it doesn't say. */
export const deviceOf = (context: HandlerContext): string => context.requestHeader.get('x-kesa-device-id')?.slice(0, 100) ?? '';

const addressHeader = 'x-vemo-address';
/** Notes where a call comes from, over whatever its caller says. */
export const setAddress = (headers: Headers, address: string): void => headers.set(addressHeader, address);
export const addressIn = ({ requestHeader }: HandlerContext): string => requestHeader.get(addressHeader) ?? '';

/** The language that the person reads the app in: always one of the app's own, whatever the caller says. */
export const languageOf = ({ requestHeader }: HandlerContext): LanguageCode =>
  findLanguage([requestHeader.get('accept-language')?.slice(0, 10) ?? '']) ?? 'en';

/** The app's own ids have 32 characters. What they name is kept, payments for ever. */
export const LONGEST_ID = 100;

/** Names this very request, also when it comes twice. Callers choose the id, so it counts only together with who calls what. */
export function requestOf({ values, method, requestHeader }: HandlerContext): string {
  const id = requestHeader.get('x-request-id') || randomUUID();
  if (id.length > LONGEST_ID) throw refusal(Code.InvalidArgument, 'REQUEST_ID', 'The name of this request is too long');
  return `${values.get(callerKey)} ${method.parent.name}.${method.name} ${id}`;
}
