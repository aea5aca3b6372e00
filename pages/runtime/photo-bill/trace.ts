import { readStoredText } from '../stored-text';

// Records every step of a read once somebody switches it on, to find out why a bill was read as it was.

const SWITCH = 'zarvo.debug.billRead';
const MOST_STEPS = 500;

interface TracedStep {
  at: string;
  step: string;
  data: unknown;
}

declare global {
  interface Window {
    __billReadTrace?: TracedStep[];
    /** The whole list as a text, for copying out. */
    __billReadTraceText?: () => string;
  }
}

export function billReadDebugOn(): boolean {
  return readStoredText(SWITCH) === '1';
}

export function traceBillRead(step: string, data?: unknown, rows?: readonly object[]): void {
  if (typeof window === 'undefined' || !billReadDebugOn()) return;
  const kept = copyOf(data);
  window.__billReadTrace ??= [];
  const list = window.__billReadTrace;
  list.push({ at: new Date().toISOString(), step, data: rows ? { data: kept, rows: copyOf(rows) } : kept });
  list.splice(0, Math.max(0, list.length - MOST_STEPS));
  window.__billReadTraceText ??= () => JSON.stringify(window.__billReadTrace, null, 2);

  console.groupCollapsed(`%c[bill-read] ${step}`, 'color: green; font-weight: bold');
  if (data !== undefined) console.log(data);
  if (rows?.length) console.table(rows);
  console.groupEnd();
}

/** A copy of the data as it is now, not as it will have become when somebody looks. */
function copyOf(data: unknown): unknown {
  if (data === undefined) return undefined;
  try {
    return JSON.parse(JSON.stringify(data));
  } catch {
    return data;
  }
}
