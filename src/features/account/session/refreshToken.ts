import { openSettings } from '#core/store/settings';

const tokens = openSettings('user_info/');

/** What a sign-in is renewed with; empty when nobody is signed in. */
export const readRefreshToken = (): string => tokens.get('refresh_token', '');
export const writeRefreshToken = (token: string): void => tokens.set('refresh_token', token);
