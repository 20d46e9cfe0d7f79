// How a game talks with the room that it is played in.
//
//   on.setUserList = (players) => …;                       the room tells the game
//   const { result } = await askRoom('login', [1, 301]);   the game asks the room

export interface Player {
  openId: string;
  nickName: string;
  headerUrl: string;
  isReady: boolean;
}

/** What the room tells, by the names that games know */
interface Told {
  setGameInfo: [gameId: number, cpId: number];
  setLanguage: string;
  setAppLanguage: string;
  setUserList: readonly Player[];
  setModeInfo: string;
  setShowSwitchMode: boolean;
  showTips: number;
  setGameSDKState: number;
  startGame: undefined;
  closeGame: undefined;
  onInputAction: string;
}
export const on: { [Name in keyof Told]?: (told: Told[Name]) => unknown } = {};

interface Asked {
  resolve(value: unknown): void;
  reject(error: Error): void;
}
const answers = new Map<number, Asked>();
const waiting: object[] = [];
let line: MessagePort | undefined;
let lastId = 0;

const post = (message: object) => (line ? line.postMessage(message) : waiting.push(message));

export const askRoom = <Answer = unknown>(method: string, argument?: unknown): Promise<Answer> =>
  new Promise((resolve, reject) => {
    const id = ++lastId;
    answers.set(id, { resolve: resolve as Asked['resolve'], reject });
    post({ id, method, argument });
  });

addEventListener('message', ({ source, data, ports }) => {
  if (line || source !== parent || data !== 'vemo-bridge' || !ports[0]) return;
  line = ports[0];
  line.onmessage = ({ data: { method, argument, answerTo, value, failed } }) => {
    if (method) return on[method as keyof Told]?.(argument as never);
    const answer = answers.get(answerTo);
    answers.delete(answerTo);
    if (failed) answer?.reject(new Error('refused'));
    else answer?.resolve(value);
  };
  waiting.splice(0).forEach(post);
});
