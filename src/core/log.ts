type Level = 'info' | 'warn' | 'error';
export interface LogLine {
  time: number;
  level: Level;
  tag: string;
  text: string;
  /** The kind of failure, for lines that are also an error report. */
  report?: string;
}

const kept: LogLine[] = [];
const listeners = new Set<(line: LogLine) => void>();

function write(level: Level, tag: string, text: string, error?: unknown, report?: string) {
  const reason = error === undefined ? '' : `: ${error instanceof Error ? (error.stack ?? error.message) : String(error)}`;
  acceptLogLine({ time: Date.now(), level, tag, text: text + reason, report });
}

/** Takes a line over that was written elsewhere, in a worker for instance. */
export function acceptLogLine(line: LogLine) {
  kept.push(line);
  if (kept.length > 2000) kept.splice(0, 500);
  for (const listener of listeners) listener(line);
}

export const logInfo = (tag: string, text: string) => write('info', tag, text);
export const logWarn = (tag: string, text: string, error?: unknown) => write('warn', tag, text, error);
/** With a kind of failure ("DatabaseSqlError") the line is also an error report. */
export const logError = (tag: string, text: string, error?: unknown, report?: string) => write('error', tag, text, error, report);

/** The latest lines, oldest first, for a feedback report. */
export const recentLog = (): readonly LogLine[] => kept;

export function listenToLog(listener: (line: LogLine) => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}
