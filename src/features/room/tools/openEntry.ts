import { pushRouteLink } from '#core/pages';
import { serviceUrl } from '#core/rpc/serviceUrl';
import { trackGameEntrance } from '#core/tracking/gameEntrance';
import { openWebPage } from '#features/web';
import type { Banner } from '#proto/topic_channel/banners_pb';

const HEIGHT = 570;
/** This one needs more room, whatever its link says. */
const HIGH = { bannerId: 540009n, height: 648 };

/** Opens what the service offers in a room: its own pages as a panel over the room. */
export function openEntry({ jumpUri, bannerId }: Pick<Banner, 'jumpUri' | 'bannerId'>): void {
  const link = new URL(jumpUri, serviceUrl('/'));
  trackGameEntrance(jumpUri, 'channel_more');
  if (link.searchParams.get('appIsFullScreen') === '1') return void pushRouteLink(jumpUri);
  const wanted = Number(link.searchParams.get('screenHeight')) || HEIGHT;
  link.searchParams.set('screenHeight', (bannerId === HIGH.bannerId ? HIGH.height : wanted).toFixed(1));
  if (link.protocol.startsWith('http')) void openWebPage(link.href, { halfScreen: true, showCorner: true, showHead: false });
  else void pushRouteLink(link.href);
}
