import type { JsonObject, MessageInitShape } from '@bufbuild/protobuf';
import { logInfo, logWarn } from '#core/log';
import type { GetClientPerformanceResultSchema } from '#proto/js_api/js_api_pb';

type Moment =
  'app_click_time' | 'app_webview_init_success_time' | 'app_html_begin_request_time' | 'app_html_load_success' | 'app_user_cancel_time';

/** How long a web page took to come, by the app's clock and by what the page tells itself. */
export function createPageTiming(uid: bigint, now = Date.now) {
  const opened = now();
  const uniqueKey = `${uid}_${opened}`;
  /** Milliseconds after the tap that opened the page; the tap itself since 1970 */
  const moments = new Map<string, number>([['app_click_time', opened]]);
  let trouble = '';

  function mark(moment: Moment) {
    moments.set(moment, now() - opened);
  }

  /** Takes the page's own moments. The last one ends the measurement. */
  function add(told: JsonObject) {
    for (const [name, value] of Object.entries(told)) {
      if (name === 'clientFunName' || name === 'jsFunName') continue;
      if (name === 'result') trouble = [trouble, String(value)].filter(Boolean).join('__');
      else if (Number.isInteger(value)) moments.set(name, Number(value) - opened);
      else if (name !== 'ext_state') logWarn('WebViewAction', `sendPagePerformanceTiming: ${name} is no time`);
    }
    if (moments.has('web_page_end_time')) {
      logInfo('QZ_Web_View', `${uniqueKey} loaded in ${moments.get('web_page_end_time')} ms ${trouble}`.trimEnd());
    }
  }

  /** Whoever leaves before the page has come has waited too long. */
  function leave() {
    if (moments.has('app_html_load_success')) return;
    mark('app_user_cancel_time');
    logInfo('QZ_Web_View', `${uniqueKey} left after ${moments.get('app_user_cancel_time')} ms, before it was there`);
  }

  const textOf = (moment: Moment) => String(moments.get(moment) ?? -1);
  const toResult = (): MessageInitShape<typeof GetClientPerformanceResultSchema> => ({
    h5PageUniqueKey: uniqueKey,
    initPageTs: textOf('app_click_time'),
    pageStartTs: textOf('app_webview_init_success_time'),
    pageCreatedTs: textOf('app_html_begin_request_time'),
    pageFinishTs: textOf('app_html_load_success'),
    pageCancel: textOf('app_user_cancel_time'),
  });
  return { mark, leave, add, toResult };
}
export type PageTiming = ReturnType<typeof createPageTiming>;
