import { homeTabBadges } from '#core/pages/home';
import { type Scope, watch } from '#core/scope';
import { isHelpAnswerNew } from '../help/customerService';
import { followVisitors, visitors } from '../visitors/visitors';

/** The tab of one's own page tells from afar what has a dot there: new visitors, and an answer of customer service. */
export function keepNewsOfMine(session: Scope): void {
  followVisitors();
  session.own(() => {
    homeTabBadges.me.value = false;
  });
  watch(session, () => {
    homeTabBadges.me.value = visitors.value.fresh.length > 0 || isHelpAnswerNew.value;
  });
}
