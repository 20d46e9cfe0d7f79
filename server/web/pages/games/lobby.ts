// What all games of a room share: who plays, what the person can do before a match, and how the match is asked about.
//
//   const lobby = openLobby<Match>({ modes, showMatch, hideMatch, texts });
//   const match = await lobby.ask({ wants: 'throw' });
import { find, make } from '../elements';
import { askRoom, on, type Player } from './room';

/** By language, and what they are for */
export type Texts = Readonly<Record<string, Readonly<Record<string, string>>>>;

/**
 * What a game brings to openLobby: its words, and how its match appears and goes away.
 */
interface Game {
  /** The text for each mode that the game has */
  modes: Readonly<Record<string, string>>;
  /**
   * Looked up before the lobby's own words, so a game can replace one of them by using the same
   * key.
   */
  texts: Texts;
  /**
   * Called each time that the room reports state 0. It must set the asking going itself, as the
   * lobby does not ask about the match on its own.
   */
  showMatch(): void;
  /**
   * Called with every drawing of the lobby, also when no match was on, so repeating it must do no
   * harm.
   */
  hideMatch(): void;
}

/**
 * English has to have every key, because say ends there. The languages listed here are also the
 * ones that setAppLanguage accepts.
 */
const words: Texts = {
  en: { join: 'Join', ready: 'Ready', wait: 'Not yet', start: 'Start', leave: 'Leave', few: 'Two or more can play', follow: 'Follow' },
  id: {
    join: 'Ikut',
    ready: 'Siap',
    wait: 'Belum siap',
    start: 'Mulai',
    leave: 'Keluar',
    few: 'Dua orang atau lebih bisa main',
    follow: 'Ikuti',
  },
  ar: { join: 'انضمام', ready: 'جاهز', wait: 'ليس بعد', start: 'ابدأ', leave: 'مغادرة', few: 'يلعب شخصان أو أكثر', follow: 'تابع' },
  'zh-TW': { join: '加入', ready: '準備', wait: '還沒好', start: '開始', leave: '離開', few: '兩人以上就能玩', follow: '關注' },
  bn: {
    join: 'যোগ দিন',
    ready: 'প্রস্তুত',
    wait: 'এখনও নয়',
    start: 'শুরু করুন',
    leave: 'বেরিয়ে যান',
    few: 'দুই বা তার বেশি জন খেলতে পারেন',
    follow: 'ফলো করুন',
  },
  es: {
    join: 'Unirme',
    ready: 'Listo',
    wait: 'Aún no',
    start: 'Empezar',
    leave: 'Salir',
    few: 'Se juega entre dos o más',
    follow: 'Seguir',
  },
  hi: {
    join: 'शामिल हों',
    ready: 'तैयार',
    wait: 'अभी नहीं',
    start: 'शुरू करें',
    leave: 'बाहर जाएँ',
    few: 'दो या ज़्यादा लोग खेल सकते हैं',
    follow: 'फ़ॉलो करें',
  },
  ms: {
    join: 'Sertai',
    ready: 'Sedia',
    wait: 'Belum lagi',
    start: 'Mula',
    leave: 'Keluar',
    few: 'Dua orang atau lebih boleh main',
    follow: 'Ikuti',
  },
  pt: {
    join: 'Entrar',
    ready: 'Pronto',
    wait: 'Ainda não',
    start: 'Começar',
    leave: 'Sair',
    few: 'Duas ou mais pessoas podem jogar',
    follow: 'Seguir',
  },
  ru: {
    join: 'Играть',
    ready: 'Готово',
    wait: 'Еще нет',
    start: 'Начать',
    leave: 'Выйти',
    few: 'Играют вдвоем и больше',
    follow: 'Подписаться',
  },
  th: { join: 'เข้าร่วม', ready: 'พร้อม', wait: 'ยังไม่พร้อม', start: 'เริ่ม', leave: 'ออก', few: 'เล่นได้ตั้งแต่สองคนขึ้นไป', follow: 'ติดตาม' },
  tl: {
    join: 'Sumali',
    ready: 'Handa na',
    wait: 'Hindi pa',
    start: 'Simulan',
    leave: 'Umalis',
    few: 'Dalawa o higit pa ang puwedeng maglaro',
    follow: 'I-follow',
  },
  tr: {
    join: 'Katıl',
    ready: 'Hazır',
    wait: 'Henüz değil',
    start: 'Başlat',
    leave: 'Ayrıl',
    few: 'İki veya daha fazla kişi oynayabilir',
    follow: 'Takip et',
  },
  ur: {
    join: 'شامل ہوں',
    ready: 'تیار',
    wait: 'ابھی نہیں',
    start: 'شروع کریں',
    leave: 'چھوڑیں',
    few: 'دو یا زیادہ لوگ کھیل سکتے ہیں',
    follow: 'فالو کریں',
  },
  vi: {
    join: 'Tham gia',
    ready: 'Sẵn sàng',
    wait: 'Chưa xong',
    start: 'Bắt đầu',
    leave: 'Rời đi',
    few: 'Hai người trở lên có thể chơi',
    follow: 'Theo dõi',
  },
};
// What the room calls its buttons, and what the person may do in each state that it names
const [JOIN, READY, CANCEL_READY, LEAVE, START] = [0, 1, 2, 3, 4];
/**
 * By state, the words of the buttons in their order and the number that each sends. Without a
 * number the button is there but disabled, like Start in state 6. A state that is not listed has
 * no buttons.
 */
const choices: Readonly<Record<number, Readonly<Record<string, number | undefined>>>> = {
  2: { join: JOIN },
  3: { ready: READY, leave: LEAVE },
  4: { wait: CANCEL_READY, leave: LEAVE },
  5: { start: START, leave: LEAVE },
  6: { start: undefined, leave: LEAVE },
};
const PERSON_NOT_ENOUGH = 2;

/**
 * Gives a handler and does not press yet. If the room refuses, nothing happens, and the buttons
 * stay until it reports a new state.
 */
const press = (number?: number) => () => void askRoom('sdkButtonClicked', number).catch(() => {});

/**
 * Sets the handlers for what the room tells, keeps what they learn in the variables below and
 * draws from them. Nothing appears until the room reports something. The handlers are shared
 * through on, so a second lobby would take them from the first.
 */
export function openLobby<Match extends object>({ modes, showMatch, hideMatch, texts }: Game) {
  let language = 'en';
  let players: readonly Player[] = [];
  // Undefined until the room has reported one; 0 means that a match is on.
  let state: number | undefined;
  let tips: number | undefined;
  let mode = '';
  let maySwitch = false;
  /** Who the person is, as soon as the room has said it */
  let me: { openId: string; code: string } | undefined;
  /** Whom the person follows already, by open id */
  let followed: Readonly<Record<string, boolean>> = {};

  // The person's language comes first, in the game's words and then in the lobby's, and only then
  // English. In Russian, join is found in the shared words, while english is found nowhere but in
  // the drawing game's English texts.
  const say = (key: string): string => texts[language]?.[key] ?? words[language]?.[key] ?? texts.en?.[key] ?? words.en![key]!;
  const button = (
    text: string,
    onclick: () => void,
    values: Partial<Pick<HTMLButtonElement, 'ariaPressed' | 'className' | 'disabled'>> = {},
  ) => make('button', { type: 'button', textContent: text, onclick, ...values });

  const lookWhoIsFollowed = async () => {
    followed = await askRoom(
      'isFollowUsers',
      players.map(({ openId }) => openId),
    );
  };
  // Asks the room again instead of noting the success itself, so the plus goes only when the room
  // confirms it.
  const follow = async ({ openId }: Player) => {
    await askRoom('followUser', openId);
    await lookWhoIsFollowed();
    show();
  };

  /** `describe` gives each player a class and a line below the name. A tap on a face shows who that is. */
  function showPlayers(describe: (player: Player) => { look?: string; line?: string }) {
    const tile = (player: Player) => {
      const { look = '', line = '' } = describe(player);
      const { openId, nickName, headerUrl } = player;
      const face = make(
        'button',
        { type: 'button', className: 'face', onclick: () => void askRoom('showCard', openId) },
        make('img', { src: headerUrl, alt: '' }),
        make('bdi', { textContent: nickName }),
      );
      // Only a clear false gives a plus: somebody missing from the answer gets none. During a
      // match, and before the person is known, nobody has one.
      const isStranger = me && state !== 0 && openId !== me.openId && followed[openId] === false;
      const plus = { type: 'button' as const, className: 'follow', textContent: '+', ariaLabel: `${say('follow')} ${nickName}` };
      return make(
        'li',
        { className: look },
        face,
        ...(line === '' ? [] : [make('b', {}, line)]),
        ...(isStranger ? [make('button', { ...plus, onclick: () => void follow(player) })] : []),
      );
    };
    find('players').replaceChildren(...players.map(tile));
  }

  function show() {
    // The page belongs to the match now. A late answer about who is followed would otherwise hide
    // it.
    if (state === 0) return;
    hideMatch();
    showPlayers(({ isReady }) => ({ look: isReady ? 'on' : '' }));
    // The first button stands out and the others are quiet; wait is quiet even as the first. State
    // 3 thus has a strong Ready and a quiet Leave, state 4 two quiet ones.
    const buttons: HTMLElement[] = Object.entries(choices[state ?? -1] ?? {}).map(([name, number], index) =>
      button(say(name), press(number), { disabled: number === undefined, className: index || name === 'wait' ? 'quiet' : '' }),
    );
    // Modes appear only once the room has named one that this game has.
    if (mode in modes) {
      // Only asks the room. The pressed button changes when setModeInfo has brought the new mode
      // and the lobby is drawn again.
      const choose = (name: string) => () =>
        void askRoom('setExtRoomInfo', JSON.stringify({ extRoomInfo: name, playerNumList: [] })).catch(() => {});
      // Who may not choose reads what is played.
      const shown = Object.entries(modes).filter(([name]) => maySwitch || name === mode);
      const ways = shown.map(([name, text]) =>
        button(say(text), choose(name), { disabled: !maySwitch, ariaPressed: String(name === mode) }),
      );
      buttons.push(make('span', { className: 'modes' }, ...ways));
    }
    find('buttons').replaceChildren(...buttons, ...(tips === PERSON_NOT_ENOUGH ? [make('p', {}, say('few'))] : []));
  }

  // Lets signIn wait until the room has said which game this is. A promise settles once, so the
  // first setGameInfo counts.
  const game = new Promise<[cpId: number, gameId: number]>((resolve) => {
    // The room gives the two the other way round than login takes them: 301 and 1 come in, 1 and
    // 301 go out.
    on.setGameInfo = ([gameId, cpId]) => resolve([cpId, gameId]);
  });
  const setLanguage = (code: string) => {
    language = code;
    // Not for the styles alone: the formats in elements.ts read the language from here.
    document.documentElement.lang = code;
    document.documentElement.dir = ['ar', 'ur'].includes(code) ? 'rtl' : 'ltr';
  };
  on.setLanguage = setLanguage;
  // Games from elsewhere speak four languages, these here all that the app does.
  on.setAppLanguage = (code) => words[code] && setLanguage(code);
  on.setUserList = (list) => {
    players = list;
    // The list is drawn only after this answer, so that the plus signs are right from the start; a
    // refusal must not keep the players from appearing.
    void lookWhoIsFollowed()
      .catch(() => {}) // then everybody is offered to be followed
      .then(show);
  };
  // This, setShowSwitchMode and showTips only take note. The next show, after a new state or list
  // of players, puts it on the page.
  on.setModeInfo = (wanted) => {
    mode = wanted;
  };
  on.setShowSwitchMode = (may) => {
    maySwitch = may;
  };
  on.showTips = (number) => {
    tips = number;
  };
  on.setGameSDKState = (now) => {
    state = now;
    if (now === 0) {
      // The buttons of the waiting room would stay otherwise, as show does nothing during a match.
      find('buttons').replaceChildren();
      showMatch();
    } else show();
  };
  on.startGame = async () => {
    void askRoom('setGameLoadProgress', 50);
    // Waits for the game's numbers and the login, so the game reports itself ready only when it
    // can ask about a match. If the login fails, neither report is sent.
    await signIn();
    void askRoom('onGameLoadSuccess');
    void askRoom('gameAllReady');
  };
  on.closeGame = () => void askRoom('onGameExit');
  /** The room says who the person is, by a code for this game alone. */
  async function signIn() {
    // A login that worked is kept and used for all later requests; one that failed leaves nothing
    // behind, and the next call tries again.
    me ??= (await askRoom<{ result: NonNullable<typeof me> }>('login', await game)).result;
    return me;
  }

  return {
    say,
    button,
    showPlayers,
    // Goes by the room's state alone, not by what the match last answered.
    isPlaying: () => state === 0,
    playerOf: (openId: string) => players.find((player) => player.openId === openId),
    players: () => players,
    isMe: (openId: string) => openId === me?.openId,
    /** Tells the match what the person wants, and learns how it stands. Nothing when it is over. */
    async ask(wants: object = {}): Promise<Match | undefined> {
      const { openId: own, code } = await signIn();
      const response = await fetch('/omcCommonality/play', { method: 'POST', body: JSON.stringify({ code, ...wants }) });
      // The code was refused, and only the room can give another. For the game this answer is like
      // a match that is over.
      if (response.status === 401) void askRoom('tokenError', [401, 'who plays?']);
      // Any status that is not ok counts as over, but a broken connection rejects, so callers have
      // to catch that themselves.
      const match: Match | { isOver: true } = response.ok ? await response.json() : { isOver: true };
      // The match may have ended while the answer was on its way; showing it now would cover the
      // lobby.
      if ('isOver' in match || state !== 0) return undefined;
      // During a match the one button is Leave, and only for somebody who plays. This runs with
      // every answer, so it is added only when the place is empty.
      if (!players.some(({ openId }) => openId === own)) find('buttons').replaceChildren();
      else if (!find('buttons').hasChildNodes()) find('buttons').append(button(say('leave'), press(LEAVE), { className: 'quiet' }));
      return match;
    },
  };
}
