/*
 * Turns the action text behind a bar button into an opened link or a share sheet. The text is
 * unpacked first, then a link is tried before a share; what fits neither rejects, as does broken
 * JSON.
 */
import type { JsonObject, JsonValue } from '@bufbuild/protobuf';
import { openShareSheet } from '#features/share';
import * as api from '#proto/js_api/js_api_pb';
import { read } from './action';
import { openLink } from './openWebPage';

const SHARE = 'assets/ugc/ico_nav_dynamic_share.webp';
export const isShareIcon = (icon: string): boolean => icon === SHARE;

const isMap = (value: JsonValue): value is JsonObject => typeof value === 'object' && value !== null && !Array.isArray(value);

async function share(asked: JsonObject) {
  const { link, content, imageUrl } = read(api.ShareActionSchema, asked);
  // Checked before the sheet opens, so a refused link shows nothing.
  if (!/^https?:\/\//.test(link)) throw new Error('a page can share web addresses alone');
  await openShareSheet({ kind: 'page', link, text: content, picture: imageUrl });
}

/** Does what a page has asked for behind the button at the end of its bar: opens a link, or shares something. */
export async function pressRightButton({ icon, action }: { icon: string; action: string }): Promise<unknown> {
  let asked = JSON.parse(action) as JsonValue;
  if (typeof asked === 'string') {
    if (/^(ombrel|https?):\/\//.test(asked)) return openLink(asked);
    // A string that is no link must hold JSON itself; one further layer is unpacked, not more.
    asked = JSON.parse(asked) as JsonValue; // packed twice
  }
  if (!isMap(asked)) throw new Error('neither a link nor an action');
  if (typeof asked.url === 'string') return openLink(asked.url);
  // The share icon is enough by itself, whatever clientFunName says; a url in the record has
  // already won above.
  if (isShareIcon(icon) || asked.clientFunName === 'share') return share(asked);
  throw new Error(`a button can't ask for "${asked.clientFunName}"`);
}
