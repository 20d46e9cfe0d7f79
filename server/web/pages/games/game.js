// How a game talks with the room that it is played in.
//
//   room.on.setUserList = (players) => …;           the room tells the game
//   const { result } = await room.ask('login', [1, 301]);  the game asks the room
window.room = (() => {
  const on = {};
  const answers = new Map();
  const waiting = [];
  let line;
  let lastId = 0;

  const post = (message) => (line ? line.postMessage(message) : waiting.push(message));
  const ask = (method, argument) =>
    new Promise((resolve, reject) => {
      const id = ++lastId;
      answers.set(id, { resolve, reject });
      post({ id, method, argument });
    });

  addEventListener('message', ({ source, data, ports }) => {
    if (line || source !== parent || data !== 'vemo-bridge' || !ports[0]) return;
    line = ports[0];
    line.onmessage = ({ data: { method, argument, answerTo, value, failed } }) => {
      if (method) return on[method]?.(argument);
      const answer = answers.get(answerTo);
      answers.delete(answerTo);
      if (failed) answer?.reject(new Error('refused'));
      else answer?.resolve(value);
    };
    waiting.splice(0).forEach(post);
  });
  return { on, ask };
})();
