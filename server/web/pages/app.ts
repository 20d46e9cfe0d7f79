// How a page of this site talks with the app around it, and with the service.
//
//   const { uid, token } = await ask('getBaseInfo');
//   const { levels } = await fetchAs(token, 'levels');
//   tell('setTitleBar', { title: 'Rules' });
//   <a href="ombrel://myHome?uid=100001"> opens a page of the app.
import type { Answers, Questions } from '../pages';
import { make, priced } from './elements';

/** What the app answers to what a page asks. */
interface AppAnswers {
  getBaseInfo: { uid: string; token: string; languageCode: string };
  getGameBaseInfo: { token: string };
  getConfig: { code: string; language: string };
  getRealPersonVerificationAvatar: { pic?: string };
  inAppPay: { code?: number; msg?: string };
  shareToIm: { code?: number };
}

/** What the app calls by its name on a page: `called.walletUpdate = …` */
export const called = window as unknown as Record<string, ((...values: unknown[]) => unknown) | undefined>;

let line: MessagePort | undefined;
let asked = 0;
const waiting: object[] = [];

function post(message: object): void {
  if (line) line.postMessage(message);
  else waiting.push(message);
}
export const tell = (clientFunName: string, values: object = {}): void =>
  post({ channel: 'Action', text: JSON.stringify({ ...values, clientFunName }) });

/** The app answers by calling a function of the page with a text. */
export const ask = <Name extends keyof AppAnswers>(clientFunName: Name, values: object = {}): Promise<AppAnswers[Name]> =>
  new Promise((resolve) => {
    const jsFunName = `answer${++asked}`;
    called[jsFunName] = (text) => {
      delete called[jsFunName];
      resolve(JSON.parse(String(text)));
    };
    tell(clientFunName, { ...values, jsFunName });
  });

/** A page that wants to keep the person answers `{"result": false}`. One that breaks while it is asked keeps nobody. */
function mayLeave(): boolean {
  try {
    const answer = called.hookWillPop?.(null);
    return ((typeof answer === 'string' ? JSON.parse(answer) : answer) as { result?: unknown } | undefined)?.result !== false;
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
    else called[data.call]?.(...(data.values ?? [data.value]));
  };
  waiting.splice(0).forEach(post);
});
addEventListener('click', (event) => {
  const link = event.target instanceof Element && event.target.closest('a[href^="ombrel:"]');
  if (!link) return;
  event.preventDefault();
  post({ channel: 'Router', text: link.getAttribute('href') });
});

/** The service says no, and why in the person's language. */
class Refusal extends Error {}

/** What may have been done although no answer came, by what was asked. */
const unanswered = new Map<string, string>();

/**
 * Asks the service as the person who looks at the page. When the answer got lost, the same request goes out once more, and
 * again when the person tries again: the service knows it by its id and takes no coins twice.
 */
export async function fetchAs<Name extends keyof Answers>(
  token: string,
  name: Name,
  values: Questions[Name] = {} as Questions[Name],
): Promise<Answers[Name]> {
  const work = JSON.stringify([name, values]);
  const requestId = unanswered.get(work) ?? `${Date.now()} ${Math.random()}`;
  unanswered.set(work, requestId);
  const headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' };
  const body = JSON.stringify({ language: document.documentElement.lang, requestId, ...values });
  const send = async (ms: number) => {
    const response = await fetch(`/omcCommonality/api/${name}`, { method: 'POST', headers, body, signal: AbortSignal.timeout(ms) });
    return { response, answer: await response.json() };
  };
  const sendTwice = () => send(10_000).catch(() => send(5_000));
  let { response, answer } = await sendTwice();
  if (response.status === 401) {
    // A page may stay open for longer than its token counts.
    const fresh = await ask(name.startsWith('game/') ? 'getGameBaseInfo' : 'getBaseInfo');
    headers.Authorization = `Bearer ${fresh.token}`;
    ({ response, answer } = await sendTwice());
  }
  unanswered.delete(work);
  if (answer.refusal) throw new Refusal(answer.refusal);
  if (!response.ok) throw new Error(`${name}: ${response.status}`);
  return answer;
}

/**
 * Draws a page, as soon as there is a network; anew when something was done there: whoever reads of an error instead would do
 * it again, and pay again. What is refused once would be refused again.
 */
export async function begin(show: () => Promise<void>): Promise<void> {
  document.body.ariaBusy = 'true';
  while (true) {
    try {
      await show();
      break;
    } catch (error) {
      if (error instanceof Refusal) {
        refuse(error.message);
        break;
      }
      await new Promise((resolve) => setTimeout(resolve, 2_000));
    }
  }
  document.body.ariaBusy = null;
}

/** Says why there is nothing to see, where that would be. */
function refuse(text: string): void {
  if (!document.querySelector('main[hidden]')) notice(text);
  else document.body.append(make('p', { className: 'refused', role: 'alert', textContent: text }));
}

/** What a button is for: done once, however often it is tapped. If it can't be done, the page tells why. */
export const pressed =
  (work: () => Promise<unknown>) =>
  async ({ currentTarget }: Event): Promise<void> => {
    const button = currentTarget as HTMLButtonElement;
    button.disabled = true;
    try {
      await work();
    } catch (error) {
      notice(error instanceof Refusal ? error.message : known['Network error']);
    } finally {
      button.disabled = false;
    }
  };

export function notice(text = ''): void {
  document.querySelector('.notice')?.remove();
  const line = make('p', { className: 'notice', role: 'alert', textContent: text });
  document.body.append(line);
  setTimeout(() => line.remove(), 4_000);
}

/** Asks before something is done; before coins are taken also how many. */
export function confirm(what: string, coins?: string): Promise<boolean> {
  const answers = ['Cancel', 'Confirm'].map((value) => make('button', { value, textContent: known[value] }));
  const dialog = make(
    'dialog',
    { className: 'ask' },
    make('h2', { textContent: what }),
    ...(coins === undefined ? [] : [priced(coins)]),
    make('form', { method: 'dialog' }, ...answers),
  );
  document.body.append(dialog);
  dialog.showModal();
  return new Promise((resolve) => {
    dialog.onclose = () => {
      dialog.remove();
      resolve(dialog.returnValue === 'Confirm');
    };
  });
}

let known: Readonly<Record<string, string>> = {};
/** Writes the page's texts in the person's language; each stands there in English. */
export function translate(language: string, texts: Readonly<Record<string, string>>): void {
  known = texts;
  document.documentElement.lang = language;
  document.documentElement.dir = /^(ar|ur)/.test(language) ? 'rtl' : 'ltr';
  for (const element of document.querySelectorAll<HTMLElement>('[data-text]')) {
    element.dataset.text ||= element.textContent;
    element.textContent = texts[element.dataset.text] ?? '';
  }
}
