import type { IncomingMessage, ServerResponse } from 'node:http';
import type { Service } from '#server/base/service';

/** Where those who look after order decide about rooms and people: a service of its own, with its numbers for this app and for both. */
const { SANCTION_PAGE, SANCTION_APP_ID = '', SANCTION_ROOM_TYPE_ID = '', SANCTION_USER_TYPE_ID = '' } = process.env;
const types: Readonly<Record<string, string>> = { room: SANCTION_ROOM_TYPE_ID, user: SANCTION_USER_TYPE_ID };

export const sanctionsPath = '/sanctions/';

/** Leads from the settings of a room or a person to their page there: "/sanctions/room/600001". People are known there by their number. */
export const serveSanctions =
  ({ database }: Service) =>
  (request: IncomingMessage, response: ServerResponse): void => {
    const [, kind = '', id] = /^\/sanctions\/(room|user)\/(\d{1,18})$/.exec(request.url ?? '') ?? [];
    const displayId =
      kind === 'user' ? database.get<{ username: string }>('SELECT username FROM profile WHERE uid = ?', [BigInt(id!)])?.username : id;
    if (!displayId || !SANCTION_PAGE) {
      response.writeHead(404, { 'Content-Type': 'text/plain; charset=utf-8' });
      return void response.end(displayId ? 'No page for sanctions is set up.' : 'Not found');
    }
    const query = new URLSearchParams({
      nextstep: 'sanction',
      appId: SANCTION_APP_ID,
      objTypeId: types[kind] ?? '',
      belongObjId: displayId,
    });
    response.writeHead(302, { Location: `${SANCTION_PAGE}/#/login?${query}`, 'Cache-Control': 'no-store' }).end();
  };
