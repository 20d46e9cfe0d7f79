import { serviceUrl } from '../rpc/serviceUrl';
import { track } from './track';

/** Notes that somebody follows a link to a game, or to another page of its kind. The tabs that open beside it tell nothing. */
export function trackGameEntrance(link: string, from: 'channel_activity_banner' | 'channel_more' | 'channel_screen' | 'game_danmu'): void {
  const source = URL.canParse(link, serviceUrl('/')) ? new URL(link, serviceUrl('/')) : undefined;
  source?.searchParams.delete('tabs');
  track('click_game_entrance', { source: source?.href ?? link, from });
}
