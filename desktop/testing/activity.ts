import { readdirSync, readFileSync } from 'node:fs';
import { groupBy } from '@zarvo/values/group-by';

// What processes take of a computer while nobody asks anything of them. Linux alone tells it.

/** What a thread has done since it began. */
interface ThreadWork {
  kind: string;
  /** How often it went to sleep, and so was woken. */
  wakeUps: number;
  busyMs: number;
}

export interface Activity {
  /** In each second. */
  wakeUps: number;
  /** Of one processor's time. */
  busyPercent: number;
}

/** The work of all threads of a process and of those that it started, by thread. */
export class WorkSoFar {
  readonly #threads = new Map<string, ThreadWork>();
  readonly #at = performance.now();

  constructor(root: number, kindOf: (command: string) => string) {
    for (const process of family(root)) {
      const kind = kindOf(read(`/proc/${process}/cmdline`).replaceAll('\0', ' '));
      for (const thread of list(`/proc/${process}/task`)) {
        const folder = `/proc/${process}/task/${thread}`;
        const [, switches] = /^voluntary_ctxt_switches:\s*(\d+)/m.exec(read(`${folder}/status`)) ?? [];
        const [busyNs] = read(`${folder}/schedstat`).split(' ');
        const work = { kind, wakeUps: Number(switches), busyMs: Number(busyNs) / 1e6 };
        if (switches) this.#threads.set(thread, work);
      }
    }
  }

  /** What was done since then, by the kind of process. */
  since(before: WorkSoFar): Map<string, Activity> {
    const spanMs = this.#at - before.#at;
    const kinds = new Map<string, Activity>();
    for (const [thread, { kind, wakeUps, busyMs }] of this.#threads) {
      const begun = before.#threads.get(thread);
      const sum = kinds.get(kind) ?? { wakeUps: 0, busyPercent: 0 };
      kinds.set(kind, {
        wakeUps: sum.wakeUps + ((wakeUps - (begun?.wakeUps ?? 0)) / spanMs) * 1000,
        busyPercent: sum.busyPercent + ((busyMs - (begun?.busyMs ?? 0)) / spanMs) * 100,
      });
    }
    return kinds;
  }
}

/** A process and all that were started by it, or by those. */
function family(root: number): number[] {
  const processes = list('/proc').filter(name => /^\d+$/.test(name));
  const started = groupBy(processes.map(Number), parentOf);
  const members = [root];
  for (const member of members) members.push(...(started.get(member) ?? []));
  return members;
}

function parentOf(process: number): number {
  const stat = read(`/proc/${process}/stat`);
  // The name before it may have blanks and brackets of its own.
  return Number(stat.slice(stat.lastIndexOf(')') + 2).split(' ')[1]);
}

/** Processes end at any moment, and are read as empty then. */
function read(file: string): string {
  try {
    return readFileSync(file, 'utf8');
  } catch {
    return '';
  }
}

function list(folder: string): string[] {
  try {
    return readdirSync(folder);
  } catch {
    return [];
  }
}
