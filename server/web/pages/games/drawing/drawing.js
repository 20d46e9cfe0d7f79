/**
 * Runs one person's side of a game in which one player draws a word and the others guess it. look
 * asks the match how it stands, again and again, and carries lines, guesses and wishes along; show
 * puts each answer on the page and has startRound prepare a new round. The pen draws on the paper
 * at once and gathers points, which sendLine sends in pieces. The lobby sets this going with
 * showMatch and ends it with hideMatch.
 */
const LOOK_MS = 700;
const SEND_MS = 250;
const LONGEST_LINE = 400;
/**
 * In thousandths of the paper's side, as pointOf gives them: a move by 3 and 3 is 4.2 long and
 * adds no point, one by 3 and 4 is 5 long and does.
 */
const FINENESS = 5;

const $ = (id) => document.getElementById(id);
const paper = $('paper').getContext('2d');
Object.assign(paper, { lineWidth: 10, lineCap: 'round', lineJoin: 'round', strokeStyle: '#1d2d46' });

/**
 * Undefined outside a match, so that whatever round comes first counts as new in show.
 */
let round;
/** How many lines of the round are on the paper */
let drawn = 0;
let isDrawing = false;
let isGuessing = false;
/** Whether the room knows whom the person may hear */
let areVoicesChosen = false;
/**
 * The points not sent yet; undefined while no pen is down, which is how the pen's events know that
 * there is nothing to go on with.
 */
let line;
let looking;
/**
 * When the round ends by this device's own clock, worked out from the time left, so that the
 * clocks need not agree.
 */
let until = 0;

const lobby = openLobby({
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
  // Besides hiding the match this stops the asking, and forgets the round so that the next match
  // begins on clean paper.
  hideMatch() {
    clearTimeout(looking);
    round = undefined;
    letGuess(false);
    $('match').hidden = true;
    $('invitation').hidden = false;
  },
});

/** An empty line wipes out all before it. */
function draw(points) {
  if (!points.length) return paper.clearRect(0, 0, 1000, 1000);
  paper.beginPath();
  paper.moveTo(points[0], points[1]);
  for (let index = 0; index < points.length; index += 2) paper.lineTo(points[index], points[index + 1]);
  paper.stroke();
}

function startRound(match) {
  round = match.round;
  // The count belongs to the paper: both start again together, or the first lines of the round
  // would be skipped.
  drawn = 0;
  draw([]);
  isDrawing = match.drawer === lobby.me().openId;
  $('match').hidden = false;
  $('invitation').hidden = true;
  $('tools').hidden = !isDrawing;
  // Wiping clears nothing at once. It sends a line without points, and draw clears the paper when
  // such a line comes with an answer.
  $('tools').replaceChildren(
    lobby.button(lobby.say('wipe'), () => send({ line: [] }), { className: 'quiet' }),
    lobby.button(lobby.say('skip'), () => send({ wants: 'skip' }), { className: 'quiet' }),
  );
  areVoicesChosen = false;
  if (match.before) void room.ask('showToast', lobby.say('was') + match.before);
}

/** Whoever draws could say the word: nobody hears them meanwhile. */
function chooseVoices(drawer) {
  // Noted before the room has answered, so that the next answers of the match do not send the same
  // choice again.
  areVoicesChosen = true;
  const voices = JSON.stringify(isDrawing ? { mode: 0, openIdList: [] } : { mode: 3, openIdList: [drawer] });
  void room.ask('invokeMethod', ['setVoiceMode', 'OpenApi', '', 0, voices, '']);
  void room.ask('setMyMicEnable', !isDrawing);
}

function show(match) {
  if (match.round < round) return; // overtaken on its way
  if (match.round !== round) startRound(match);
  if (!areVoicesChosen) chooseVoices(match.drawer);
  if (match.drawn > drawn) {
    // The difference is negative and counts from the end: with 3 lines on the paper and 5 drawn,
    // slice(-2) takes the two new ones, also if the answer repeats older ones.
    for (const points of match.lines.slice(drawn - match.drawn)) draw(points);
    drawn = match.drawn;
  }
  until = Date.now() + match.leftMs;
  $('word').textContent = match.word ?? match.letters;
  $('guesses').replaceChildren(
    ...match.guesses.map(({ openId, text }) => lobby.make('li', {}, `${lobby.playerOf(openId)?.nickName ?? ''}: ${text}`)),
  );
  const players = new Map(match.players.map((player) => [player.openId, player]));
  // Only a player of the match who neither draws nor has been given the word may guess; who merely
  // watches gets no field.
  letGuess(!isDrawing && match.word === undefined && players.has(lobby.me().openId));
  lobby.showPlayers(({ openId }) => ({
    look: openId === match.drawer ? 'on' : players.get(openId)?.hasFound ? 'on found' : '',
    line: `${players.get(openId)?.score ?? ''}`,
  }));
}

async function look(wants = {}) {
  // A wish may come between two regular looks; the waiting one is dropped, as this one brings the
  // same news.
  clearTimeout(looking);
  // A failed request leaves the page as it is, and the next look tries again.
  const match = await lobby.ask({ since: drawn, ...wants }).catch(() => {});
  if (match) show(match);
  // Another look may have set its timer during the wait. Without this both would go on, and the
  // requests would multiply.
  clearTimeout(looking);
  // Half a second after the time is up the match is asked for the next round, and again with each
  // look until an answer brings new time.
  if (lobby.isPlaying()) looking = setTimeout(() => void look(Date.now() > until + 500 ? { wants: 'next' } : {}), LOOK_MS);
}
const send = (wants) => void look(wants);

setInterval(() => {
  $('time').textContent = `${Math.max(0, Math.round((until - Date.now()) / 1000))}`;
}, 500);

/**
 * A share of the shown size, so that screens of any size agree: 75 on a paper 300 wide is 250. The
 * captured pen can leave the paper, and is then held at its edge.
 */
const pointOf = ({ offsetX, offsetY, target }) =>
  [offsetX / target.clientWidth, offsetY / target.clientHeight].map((share) => Math.round(Math.min(1, Math.max(0, share)) * 1000));

/** What was drawn since the last time goes to the others, while the pen goes on from its last point. */
function sendLine() {
  // Four numbers are two points; a single point is only the end of what was sent before.
  if (!line || line.length < 4) return;
  const sent = line;
  // A new array, so that points pushed later do not get into the line that is on its way.
  line = sent.slice(-2);
  send({ line: sent });
}
$('paper').onpointerdown = (event) => {
  if (!isDrawing) return;
  event.target.setPointerCapture(event.pointerId);
  // The same point twice makes a tap without any move long enough for sendLine.
  line = [...pointOf(event), ...pointOf(event)];
  draw(line);
};
$('paper').onpointermove = (event) => {
  if (!line) return;
  const [x, y] = pointOf(event);
  if (Math.hypot(x - line.at(-2), y - line.at(-1)) < FINENESS) return;
  line.push(x, y);
  draw(line.slice(-4));
  if (line.length >= LONGEST_LINE) sendLine();
};
$('paper').onpointerup = $('paper').onpointercancel = () => {
  sendLine();
  line = undefined;
};
setInterval(sendLine, SEND_MS);

/** People write above their keyboard, in a field of the room's. */
const emptyField = () => void room.ask('setInputContent', { defaultValue: '', hint: lobby.say('hint'), maxLength: 24 });
function letGuess(may) {
  // show calls this with each answer; without the check the field would be emptied while somebody
  // writes.
  if (may === isGuessing) return;
  isGuessing = may;
  if (!may) return void room.ask('hideInputContainer');
  emptyField();
  void room.ask('setActionButtonText', lobby.say('send'));
  void room.ask('showInputActionButton');
  void room.ask('showInputContainer');
}
room.on.onInputAction = (text) => {
  // Blank text is not sent, but the field is emptied all the same.
  if (text.trim()) send({ guess: text });
  emptyField();
};
