// A title and numbered rules. Whose they are, the page says: <body data-rules="tournamentRules">
async function show() {
  const { token, languageCode: language } = await app.ask('getBaseInfo');
  const { title, rules } = await app.fetchAs(token, document.body.dataset.rules, { language });
  app.translate(language, {});
  app.tell('setTitleBar', { title });
  document.getElementById('rules').replaceChildren(...rules.map((textContent) => app.make('li', { textContent })));
}

void app.begin(show);
