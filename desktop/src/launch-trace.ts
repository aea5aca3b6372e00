import { appendFileSync } from 'node:fs';
import { isAbsolute } from 'node:path';
import type { PageView } from './platform/platform';

export interface LaunchTraceLine {
  /** Milliseconds since the epoch, with a fraction. */
  t: number;
  p: 'main' | 'strip' | 'tab';
  name: string;
  detail?: string;
}

const wanted = process.env.ZARVO_LAUNCH_TRACE ?? '';

/** Where the steps of a start are written down; null when nobody asked for it. */
export const launchTraceFile = isAbsolute(wanted) ? wanted : null;

const now = (): number => performance.timeOrigin + performance.now();

export function launchTrace(name: string, detail?: string, at = now()): void {
  write({ t: at, p: 'main', name, ...(detail !== undefined && { detail }) });
}

/** Writes down how a view's page loads and paints. */
export function traceTab(view: PageView, kind: 'strip' | 'tab'): void {
  if (!launchTraceFile) return;
  view.on('loading', isLoading => {
    if (isLoading) write({ t: now(), p: kind, name: `${kind}-navigate` });
  });
  view.on('domReady', () => {
    write({ t: now(), p: kind, name: `${kind}-dom-ready` });
    append(view.evaluate(paintedLine(kind)));
    if (kind === 'tab') append(view.evaluate(STARTED_LINES));
  });
}

function write(line: LaunchTraceLine): void {
  appendText(`${JSON.stringify(line)}\n`);
}

/** Writes lines down once they have come. A page that goes away before it has anything to tell is no fault. */
function append(lines: Promise<unknown>): void {
  lines.then(appendText, () => undefined);
}

function appendText(text: unknown): void {
  if (!launchTraceFile || typeof text !== 'string') return;
  try {
    appendFileSync(launchTraceFile, text);
  } catch {
    // A record that can't be written is left out: it never holds up the start.
  }
}

/** Gives the line of a page's first paint, once there was one. */
function paintedLine(kind: 'strip' | 'tab'): string {
  return `new Promise(resolve => {
    new PerformanceObserver(list => {
      const t = performance.timeOrigin + list.getEntries()[0].startTime;
      resolve(JSON.stringify({ t, p: '${kind}', name: '${kind}-painted' }) + '\\n');
    }).observe({ type: 'paint', buffered: true });
  })`;
}

/** Gives the lines of a page's own marks, paints and first data requests, a moment after its menu can be used. */
const STARTED_LINES = `(async () => {
  const PREFIX = 'zarvo:', READY = PREFIX + 'menu-ready', AFTER_MS = 1500, LATEST_MS = 500;
  const ready = await new Promise(resolve => {
    new PerformanceObserver(list => {
      const mark = list.getEntriesByName(READY)[0];
      if (mark) resolve(mark.startTime);
    }).observe({ type: 'mark', buffered: true });
  });
  await new Promise(resolve => setTimeout(resolve, AFTER_MS));
  const line = (time, name, detail) => ({ t: performance.timeOrigin + time, p: 'tab', name, detail });
  const paints = performance.getEntriesByType('paint').map(paint => line(paint.startTime, paint.name));
  const marks = performance
    .getEntriesByType('mark')
    .filter(mark => mark.name.startsWith(PREFIX))
    .map(mark => line(mark.startTime, mark.name.slice(PREFIX.length)));
  const requests = performance
    .getEntriesByType('resource')
    .filter(({ name }) => /\\/apis?\\//.test(name) && !name.includes('runtime/status'))
    .filter(({ startTime }) => startTime <= ready + LATEST_MS);
  const last = Math.max(...requests.map(request => request.responseEnd));
  const data = requests.length ? [line(last, 'first-data-done', requests.length + ' requests')] : [];
  return [...paints, ...marks, ...data].map(entry => JSON.stringify(entry) + '\\n').join('');
})()`;
