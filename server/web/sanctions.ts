import type { IncomingMessage, ServerResponse } from 'node:http';

/** Where those who look after order decide about rooms: a service of its own, with its numbers for this app and its rooms. */
const { SANCTION_PAGE, SANCTION_APP_ID = '', SANCTION_ROOM_TYPE_ID = '' } = process.env;

export const sanctionsPath = '/sanctions/';

/** Leads from a room's settings to its page there: "/sanctions/room/600001". */
export function serveSanctions(request: IncomingMessage, response: ServerResponse): void {
  const [, displayId] = /^\/sanctions\/room\/(\d{1,18})$/.exec(request.url ?? '') ?? [];
  if (!displayId || !SANCTION_PAGE) {
    response.writeHead(404, { 'Content-Type': 'text/plain; charset=utf-8' });
    return void response.end(displayId ? 'No page for sanctions is set up.' : 'Not found');
  }
  const query = `nextstep=sanction&appId=${SANCTION_APP_ID}&objTypeId=${SANCTION_ROOM_TYPE_ID}&belongObjId=${displayId}`;
  response.writeHead(302, { Location: `${SANCTION_PAGE}/#/login?${query}`, 'Cache-Control': 'no-store' }).end();
}
