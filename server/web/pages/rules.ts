// A title and numbered rules. Whose they are, the page says: <body data-rules="tournamentRules">
import { ask, begin, fetchAs, tell, translate } from './app';
import { find, make } from './elements';

type Rules = 'tournamentRules' | 'companionRules' | 'relationRules';

void begin(async () => {
  const { token, languageCode: language } = await ask('getBaseInfo');
  const { title, rules } = await fetchAs(token, document.body.dataset.rules as Rules, { language });
  translate(language, {});
  tell('setTitleBar', { title });
  find('rules').replaceChildren(...rules.map((textContent) => make('li', { textContent })));
});
