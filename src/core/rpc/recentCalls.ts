/**
 * Keeps ended calls in one module-wide list, in memory only, and turns them into text on request.
 * Recording a call also drops the old ones, counted back from that call's start, so no timer is
 * needed.
 */
export interface RecentCall {
  path: string;
  /** Milliseconds since the epoch. */
  start: number;
  elapsed: number;
  status: string;
}

const minutes = 60_000;
let recent: RecentCall[] = [];

export function recordCall(call: RecentCall): void {
  if (call.path === '/Orvath.api.network.Network/PingPong') return;
  const oldest = call.start - 5 * minutes;
  if (recent[0] && recent[0].start < oldest) recent = recent.filter(({ start }) => start >= oldest);
  recent.push(call);
}

/** The calls of the last five minutes, a line for each method, for a feedback report. */
export function requestTimingSummary(): string {
  const byPath = new Map<string, number[]>();
  for (const { path, elapsed } of recent) byPath.set(path, [...(byPath.get(path) ?? []), elapsed]);
  return Array.from(byPath, ([path, times]) => {
    const average = times.reduce((sum, time) => sum + time, 0) / times.length;
    // Whole averages keep one decimal: 100 and 200 give "150.0", while 100 and 101 give 100.5 as
    // it is.
    const shown = Number.isInteger(average) ? average.toFixed(1) : average;
    return `${path}: ${times.length} times, average cost: ${shown}, max: ${Math.max(...times)}, min: ${Math.min(...times)};\n`;
  }).join('');
}
