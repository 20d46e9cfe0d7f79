// How a page of this site talks with the app around it.
//
//   const { uid, token } = await app.ask('getBaseInfo');
//   app.tell('setTitleBar', { title: 'Rules' });
//   <a href="ombrel://myHome?uid=100001"> opens a page of the app.
window.app = (() => {
  let line;
  let asked = 0;
  const waiting = [];

  function post(message) {
    if (line) line.postMessage(message);
    else waiting.push(message);
  }
  const tell = (clientFunName, values = {}) => post({ channel: 'Action', text: JSON.stringify({ ...values, clientFunName }) });

  // The app answers by calling a function of the page with a text.
  const ask = (clientFunName, values = {}) =>
    new Promise((resolve) => {
      const jsFunName = `answer${++asked}`;
      window[jsFunName] = (text) => {
        delete window[jsFunName];
        resolve(JSON.parse(text));
      };
      tell(clientFunName, { ...values, jsFunName });
    });

  // A page that wants to keep the person answers `{"result": false}`. One that breaks while it is asked keeps nobody.
  function mayLeave() {
    try {
      const answer = window.hookWillPop?.(null);
      return (typeof answer === 'string' ? JSON.parse(answer) : answer)?.result !== false;
    } catch {
      return true;
    }
  }

  addEventListener('message', ({ source, data, ports }) => {
    if (line || source !== parent || data !== 'vemo-bridge' || !ports[0]) return;
    line = ports[0];
    line.onmessage = ({ data }) => {
      if (data.ask === 'hookWillPop') post({ channel: 'WillPop', text: `${mayLeave()}` });
      else if (data.event) dispatchEvent(new CustomEvent(data.event, { detail: data.detail }));
      else window[data.call]?.(data.value);
    };
    waiting.splice(0).forEach(post);
  });
  addEventListener('click', (event) => {
    const link = event.target.closest?.('a[href^="ombrel:"]');
    if (!link) return;
    event.preventDefault();
    post({ channel: 'Router', text: link.getAttribute('href') });
  });

  // What may have been done although no answer came, by what was asked.
  const unanswered = new Map();

  // Asks the service as the person who looks at the page. When the answer got lost, the same request goes out once more,
  // and again when the person tries again: the service knows it by its id and takes no coins twice.
  async function fetchAs(token, name, values = {}) {
    const { lang: language } = document.documentElement;
    const work = JSON.stringify([name, values]);
    const requestId = unanswered.get(work) ?? `${Date.now()} ${Math.random()}`;
    unanswered.set(work, requestId);
    const request = {
      method: 'POST',
      headers: { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' },
      body: JSON.stringify({ language, requestId, ...values }),
    };
    const send = async (ms) => {
      const response = await fetch(`/omcCommonality/api/${name}`, { ...request, signal: AbortSignal.timeout(ms) });
      return { response, answer: await response.json() };
    };
    const sendTwice = () => send(10_000).catch(() => send(5_000));
    let { response, answer } = await sendTwice();
    if (response.status === 401) {
      // A page may stay open for longer than its token counts.
      const fresh = await ask(name.startsWith('game/') ? 'getGameBaseInfo' : 'getBaseInfo');
      request.headers.Authorization = `Bearer ${fresh.token}`;
      ({ response, answer } = await sendTwice());
    }
    unanswered.delete(work);
    if (!response.ok) throw new Error(answer.refusal ?? `${name}: ${response.status}`, { cause: answer.refusal && 'refusal' });
    return answer;
  }
  // Draws a page, as soon as there is a network; anew when something was done there: whoever reads of an error instead would
  // do it again, and pay again. What is refused once would be refused again.
  async function begin(show) {
    document.body.ariaBusy = 'true';
    while (true) {
      try {
        await show();
        break;
      } catch (error) {
        if (error.cause === 'refusal') {
          refuse(error.message);
          break;
        }
        await new Promise((resolve) => setTimeout(resolve, 2_000));
      }
    }
    document.body.ariaBusy = null;
  }
  // Says why there is nothing to see, where that would be.
  function refuse(text) {
    if (!document.querySelector('main[hidden]')) return notice(text);
    document.body.append(make('p', { className: 'refused', role: 'alert', textContent: text }));
  }
  // Does what a button is for, once, and tells why if it can't be done.
  async function press(button, work) {
    button.disabled = true;
    try {
      await work();
    } catch (error) {
      notice(error.cause === 'refusal' ? error.message : known['Network error']);
    } finally {
      button.disabled = false;
    }
  }
  function notice(text) {
    document.querySelector('.notice')?.remove();
    const line = Object.assign(document.createElement('p'), { className: 'notice', role: 'alert', textContent: text });
    document.body.append(line);
    setTimeout(() => line.remove(), 4_000);
  }
  // An element with its properties and what stands in it
  function make(tag, values, ...children) {
    const element = Object.assign(document.createElement(tag), values);
    element.append(...children);
    return element;
  }
  // Numbers look the same here as in the app, in every language.
  const numberAs = (options) => (value) =>
    new Intl.NumberFormat(document.documentElement.lang, { numberingSystem: 'latn', ...options }).format(value);
  const number = numberAs({});
  const days = numberAs({ style: 'unit', unit: 'day', unitDisplay: 'long' });
  // An amount of coins, or of what else this picture shows
  function price(text, picture = 'coin') {
    const line = Object.assign(document.createElement('span'), { className: 'coin-price', dir: 'ltr' });
    line.append(Object.assign(new Image(14, 14), { src: `/pictures/${picture}.svg`, alt: '' }), text);
    return line;
  }
  // Asks before something is done; before coins are taken also how many.
  function confirm(what, coins) {
    const dialog = Object.assign(document.createElement('dialog'), { className: 'ask' });
    const title = Object.assign(document.createElement('h2'), { textContent: what });
    const answers = Object.assign(document.createElement('form'), { method: 'dialog' });
    for (const text of ['Cancel', 'Confirm']) {
      answers.append(Object.assign(document.createElement('button'), { value: text, textContent: known[text] }));
    }
    dialog.append(title, ...(coins === undefined ? [] : [price(coins)]), answers);
    document.body.append(dialog);
    dialog.showModal();
    return new Promise((resolve) => {
      dialog.onclose = () => {
        dialog.remove();
        resolve(dialog.returnValue === 'Confirm');
      };
    });
  }
  let known = {};
  // Writes the page's texts in the person's language; each stands there in English.
  function translate(language, texts) {
    known = texts;
    document.documentElement.lang = language;
    document.documentElement.dir = /^(ar|ur)/.test(language) ? 'rtl' : 'ltr';
    for (const element of document.querySelectorAll('[data-text]')) {
      element.dataset.text ||= element.textContent;
      element.textContent = texts[element.dataset.text];
    }
  }
  return { ask, tell, fetchAs, make, begin, press, notice, number, days, price, confirm, translate };
})();
