/*
 * Plays the drawing game for one person, who either draws the word or guesses it. While the lobby
 * says that a match is on, look sends what the person wants, passes the answer to show and sets
 * the timer for the next look. show is the one place where an answer changes the page, with
 * startRound for what a new round resets. Pen strokes appear on the paper at once and reach the
 * others through sendLine, at the latest a moment after they were made. round, drawn and until tie
 * all this together.
 */
import type { drawing } from '../../../../games/drawing';
import type { Seen } from '../../../../games/play';
import { find, make } from '../../elements';
import { openLobby } from '../lobby';
import { askRoom, on } from '../room';

type Match = Seen<typeof drawing>;
/** x, y, x, y …, from 0 to 1000 */
type Line = readonly number[];

const LOOK_MS = 700;
const SEND_MS = 250;
/**
 * Counted in numbers, not points: 400 are 200 points, and a longer stroke goes out in several
 * pieces without waiting for the timer.
 */
const LONGEST_LINE = 400;
const FINENESS = 5;

const canvas = find<HTMLCanvasElement>('paper');
const paper = canvas.getContext('2d')!;
Object.assign(paper, { lineWidth: 10, lineCap: 'round', lineJoin: 'round', strokeStyle: '#1d2d46' });

/**
 * 0 outside a match, below the rounds that show is to start.
 */
let round = 0;
/** How many lines of the round are on the paper */
let drawn = 0;
let isDrawing = false;
let isGuessing = false;
/** Whether the room knows whom the person may hear */
let areVoicesChosen = false;
/**
 * What the pen has drawn and nobody was sent yet. It is undefined unless the pen is down, and only
 * onpointerdown of the person who draws sets it.
 */
let line: Line | undefined;
let looking: ReturnType<typeof setTimeout> | undefined;
/**
 * The end of the round by this device's clock. The match tells only how much time is left, so a
 * wrong clock does no harm.
 */
let until = 0;

const lobby = openLobby<Match>({
  modes: { en: 'english', id: 'indonesian', ar: 'arabic', 'zh-TW': 'chinese' },
  texts: {
    en: {
      english: 'Aa English',
      indonesian: 'Aa Bahasa Indonesia',
      arabic: 'أ ب العربية',
      chinese: '字 中文',
      hint: 'What is it?',
      send: 'Guess',
      wipe: 'Wipe',
      skip: 'Another word',
      was: 'It was: ',
    },
    id: { hint: 'Apa itu?', send: 'Tebak', wipe: 'Hapus', skip: 'Kata lain', was: 'Jawabannya: ' },
    ar: { hint: 'ما هذا؟', send: 'خمّن', wipe: 'امسح', skip: 'كلمة أخرى', was: 'كانت: ' },
    'zh-TW': { hint: '這是什麼？', send: '猜', wipe: '清除', skip: '換一個', was: '答案是：' },
    bn: { hint: 'এটা কী?', send: 'অনুমান করুন', wipe: 'মুছুন', skip: 'অন্য শব্দ', was: 'উত্তর ছিল: ' },
    es: { hint: '¿Qué es?', send: 'Adivinar', wipe: 'Borrar', skip: 'Otra palabra', was: 'Era: ' },
    hi: { hint: 'यह क्या है?', send: 'अंदाज़ा लगाएँ', wipe: 'मिटाएँ', skip: 'दूसरा शब्द', was: 'जवाब था: ' },
    ms: { hint: 'Apa ini?', send: 'Teka', wipe: 'Padam', skip: 'Perkataan lain', was: 'Jawapannya: ' },
    pt: { hint: 'O que é?', send: 'Adivinhar', wipe: 'Apagar', skip: 'Outra palavra', was: 'Era: ' },
    ru: { hint: 'Что это?', send: 'Угадать', wipe: 'Стереть', skip: 'Другое слово', was: 'Это было: ' },
    th: { hint: 'นี่คืออะไร?', send: 'ทาย', wipe: 'ลบ', skip: 'คำอื่น', was: 'คำตอบคือ: ' },
    tl: { hint: 'Ano ito?', send: 'Hulaan', wipe: 'Burahin', skip: 'Ibang salita', was: 'Ang sagot: ' },
    tr: { hint: 'Bu ne?', send: 'Tahmin et', wipe: 'Sil', skip: 'Başka kelime', was: 'Cevap: ' },
    ur: { hint: 'یہ کیا ہے؟', send: 'اندازہ لگائیں', wipe: 'مٹائیں', skip: 'دوسرا لفظ', was: 'جواب تھا: ' },
    vi: { hint: 'Đây là gì?', send: 'Đoán', wipe: 'Xóa', skip: 'Từ khác', was: 'Đáp án: ' },
  },
  showMatch() {
    areVoicesChosen = false;
    void look();
  },
  // The lobby calls this whenever it shows itself outside a match, also several times in a row, so
  // it must bear being repeated.
  hideMatch() {
    clearTimeout(looking);
    round = 0;
    letGuess(false);
    find('match').hidden = true;
    find('invitation').hidden = false;
  },
});

/** An empty line wipes out all before it. */
function draw(points: Line): void {
  if (!points.length) paper.clearRect(0, 0, 1000, 1000);
  paper.beginPath();
  // On a fresh path the first lineTo only sets the starting point, so no moveTo is needed.
  for (let index = 0; index < points.length; index += 2) paper.lineTo(points[index]!, points[index + 1]!);
  paper.stroke();
}

function startRound(match: Match): void {
  round = match.round;
  // Lines are counted within the round; with the old count its first ones would never reach the
  // cleared paper.
  drawn = 0;
  draw([]);
  isDrawing = lobby.isMe(match.drawer);
  find('match').hidden = false;
  find('invitation').hidden = true;
  find('tools').hidden = !isDrawing;
  // Both buttons only send a wish. The paper is cleared when draw gets the empty line from an
  // answer, and the word changes with an answer too.
  find('tools').replaceChildren(
    lobby.button(lobby.say('wipe'), () => send({ line: [] }), { className: 'quiet' }),
    lobby.button(lobby.say('skip'), () => send({ wants: 'skip' }), { className: 'quiet' }),
  );
  // The choice of voices names the drawer, who may be another one now.
  areVoicesChosen = false;
  if (match.before) void askRoom('showToast', lobby.say('was') + match.before);
}

/** Whoever draws could say the word: nobody hears them meanwhile. */
function chooseVoices(drawer: string): void {
  // Set without waiting for the room, since show asks about it with every answer.
  areVoicesChosen = true;
  const voices = JSON.stringify(isDrawing ? { mode: 0, openIdList: [] } : { mode: 3, openIdList: [drawer] });
  void askRoom('invokeMethod', ['setVoiceMode', 'OpenApi', '', 0, voices, '']);
  void askRoom('setMyMicEnable', !isDrawing);
}

function show(match: Match): void {
  if (match.round < round) return; // overtaken on its way
  if (match.round !== round) startRound(match);
  if (!areVoicesChosen) chooseVoices(match.drawer);
  if (match.drawn > drawn) {
    // Takes the newest lines from the end: 3 on the paper and 5 drawn give slice(-2). Answers that
    // overlap therefore do not draw a line twice.
    for (const points of match.lines.slice(drawn - match.drawn)) draw(points);
    drawn = match.drawn;
  }
  until = Date.now() + match.leftMs;
  find('word').textContent = match.word ?? match.letters;
  find('guesses').replaceChildren(
    ...match.guesses.map(({ openId, text }) => make('li', {}, `${lobby.playerOf(openId)?.nickName ?? ''}: ${text}`)),
  );
  const players = new Map(match.players.map((player) => [player.openId, player]));
  // The field goes away as soon as the match gives the person the word, and never opens for the
  // drawer or for somebody who only watches.
  letGuess(!isDrawing && match.word === undefined && match.players.some(({ openId }) => lobby.isMe(openId)));
  // The faces come from the room, the scores from the match. A score of 0 becomes the text 0 and
  // is shown, while somebody whom the match does not know gets no line.
  lobby.showPlayers(({ openId }) => ({
    look: openId === match.drawer ? 'on' : players.get(openId)?.hasFound ? 'on found' : '',
    line: `${players.get(openId)?.score ?? ''}`,
  }));
}

async function look(wants: object = {}): Promise<void> {
  // A look that was still waiting is not needed once this one asks.
  clearTimeout(looking);
  // An error counts as no news: the page stays, and the timer below brings the next try.
  const match = await lobby.ask({ since: drawn, ...wants }).catch(() => undefined);
  if (match) show(match);
  // Looks can overlap, since a line or a guess does not wait for the regular one. Each clears the
  // timer that another may have set meanwhile, so that only one remains.
  clearTimeout(looking);
  // Nothing here ends a round. 500 ms after its time the person's device asks for the next one,
  // and goes on asking until an answer moves the end.
  if (lobby.isPlaying()) looking = setTimeout(() => void look(Date.now() > until + 500 ? { wants: 'next' } : {}), LOOK_MS);
}
const send = (wants: object) => void look(wants);

setInterval(() => {
  find('time').textContent = `${Math.max(0, Math.round((until - Date.now()) / 1000))}`;
}, 500);

/**
 * Points are thousandths of the paper, whatever its size on the screen: 75 of 300 becomes 250. A
 * captured pen also reports places outside, which are held between 0 and 1000.
 */
const pointOf = ({ offsetX, offsetY }: PointerEvent): Line =>
  [offsetX / canvas.clientWidth, offsetY / canvas.clientHeight].map((share) => Math.round(Math.min(1, Math.max(0, share)) * 1000));

/** What was drawn since the last time goes to the others, while the pen goes on from its last point. */
function sendLine() {
  // Less than two points is only the end that the last piece left behind, so a resting pen sends
  // nothing.
  if (!line || line.length < 4) return;
  const sent = line;
  line = sent.slice(-2);
  send({ line: sent });
}
canvas.onpointerdown = (event) => {
  if (!isDrawing) return;
  canvas.setPointerCapture(event.pointerId);
  // Twice the same point, so that a mere tap already has the four numbers that sendLine asks for.
  line = [...pointOf(event), ...pointOf(event)];
  draw(line);
};
canvas.onpointermove = (event) => {
  if (!line) return;
  const [x, y] = pointOf(event) as [number, number];
  // Measured from the last point that was kept, not from the last event, so slow moves add up
  // until they count.
  if (Math.hypot(x - line.at(-2)!, y - line.at(-1)!) < FINENESS) return;
  line = [...line, x, y];
  // Only the newest stretch, from the last point to this one; the rest is on the paper already.
  draw(line.slice(-4));
  if (line.length >= LONGEST_LINE) sendLine();
};
canvas.onpointerup = canvas.onpointercancel = () => {
  // The rest must go out before the line is forgotten, or the end of the stroke would be missing
  // for the others.
  sendLine();
  line = undefined;
};
setInterval(sendLine, SEND_MS);

/** People write above their keyboard, in a field of the room's. */
const emptyField = () => void askRoom('setInputContent', { defaultValue: '', hint: lobby.say('hint'), maxLength: 24 });
function letGuess(may: boolean): void {
  // Answers come all the time, and opening the field anew with each would wipe out what is being
  // written.
  if (may === isGuessing) return;
  isGuessing = may;
  if (!may) return void askRoom('hideInputContainer');
  emptyField();
  void askRoom('setActionButtonText', lobby.say('send'));
  void askRoom('showInputActionButton');
  void askRoom('showInputContainer');
}
on.onInputAction = (text) => {
  // Text of spaces alone is no guess, yet the field is emptied after it as well.
  if (text.trim()) send({ guess: text });
  emptyField();
};
