type Level = 'info' | 'warn' | 'error' | 'fatal';
export interface LogLine {
  time: number;
  level: Level;
  tag: string;
  text: string;
}

const kept: LogLine[] = [];
const listeners = new Set<(line: LogLine) => void>();

function write(level: Level, tag: string, text: string, error?: unknown) {
  const reason = error === undefined ? '' : `: ${error instanceof Error ? (error.stack ?? error.message) : String(error)}`;
  const line: LogLine = { time: Date.now(), level, tag, text: text + reason };
  kept.push(line);
  if (kept.length > 2000) kept.splice(0, 500);
  for (const listener of listeners) listener(line);
}

export const logInfo = (tag: string, text: string) => write('info', tag, text);
export const logWarn = (tag: string, text: string, error?: unknown) => write('warn', tag, text, error);
export const logError = (tag: string, text: string, error?: unknown) => write('error', tag, text, error);
export const logFatal = (tag: string, text: string, error?: unknown) => write('fatal', tag, text, error);

/** The latest lines, oldest first, for a feedback report. */
export const recentLog = (): readonly LogLine[] => kept;

export function listenToLog(listener: (line: LogLine) => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}
