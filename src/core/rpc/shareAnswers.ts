/**
 * Lets all who ask the same within a while share one answer: `const seatsOf = shareAnswers(askForSeats, 60_000)`. One that
 * fails is forgotten, and the next to ask gets an answer of their own.
 */
export function shareAnswers<Key, Answer>(ask: (key: Key) => Promise<Answer>, freshMs: number): (key: Key) => Promise<Answer> {
  const known = new Map<Key, { at: number; answer: Promise<Answer> }>();
  return (key) => {
    const last = known.get(key);
    if (last && Date.now() - last.at < freshMs) return last.answer;
    const answer = ask(key);
    known.set(key, { at: Date.now(), answer });
    answer.catch(() => known.delete(key));
    return answer;
  };
}
