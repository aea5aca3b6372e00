import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { FULL_YEAR, makeSampleBooks } from '../src/sample/sample-books';
import { launchEngine, type RunningEngine } from '../testing/launch-engine';

// How quickly the engine of a large shop's year starts, answers and saves, as its callers see it.

const folder = mkdtempSync(join(tmpdir(), 'zarvo-bench-'));
try {
  console.log('Making the books of a large shop…\n');
  makeSampleBooks(join(folder, 'data.db'), FULL_YEAR);
  await benchStarts();
  const engine = await launchEngine({ folder });
  await benchStatus(engine);
  await benchSaves(engine);
  await engine.stop();
} finally {
  rmSync(folder, { recursive: true });
}

async function benchStarts(): Promise<void> {
  const spans: number[] = [];
  for (let count = 0; count < 7; count += 1) {
    const start = performance.now();
    const engine = await launchEngine({ folder });
    spans.push(performance.now() - start);
    await engine.stop();
  }
  report('ready after its start', spans, 300);
}

/** Times the engine's status while reports are read: the desktop process stops a year whose engine doesn't answer. */
async function benchStatus(engine: RunningEngine): Promise<void> {
  const spans: number[] = [];
  let isReporting = true;
  const reports = Array.from({ length: 4 }, async (_, page) => {
    for (let count = 0; count < 15; count += 1) {
      // No address is asked twice, since the second answer would cost nothing. The answers are long, and reading them
      // here would hold up the clock.
      const address = `${engine.origin}/api/zarvo/accounts?page=${page}&count=${count}`;
      const answer = await fetch(address, { headers: { 'x-zarvo-runtime-secret': engine.secret } });
      await answer.body?.cancel();
    }
  });
  const done = Promise.all(reports).then(() => {
    isReporting = false;
  });
  while (isReporting) spans.push(await timeOf(() => engine.call('GET', '/api/zarvo/runtime/status')));
  await done;
  report('status while reports run', spans, 50);
}

async function benchSaves(engine: RunningEngine): Promise<void> {
  const spans: number[] = [];
  for (let count = 0; count < 200; count += 1) {
    const body = { kind: 'narration', label: `By cash ${count}` };
    const headers = { 'x-zarvo-request-id': `bench-request-${count}` };
    spans.push(await timeOf(() => engine.call('POST', '/api/zarvo/reference-options', body, headers)));
  }
  report('a save, committed and answered', spans, 10);
}

async function timeOf(work: () => Promise<unknown>): Promise<number> {
  const start = performance.now();
  await work();
  return performance.now() - start;
}

function report(name: string, spans: number[], limit: number): void {
  const sorted = spans.sort((a, b) => a - b);
  const at = (share: number) =>
    `${(sorted[Math.floor((sorted.length - 1) * share)] ?? 0).toFixed(1)} ms`.padStart(10);
  console.log(`${name.padEnd(36)}${at(0.5)}${at(0.95)}${at(1)}   wanted below ${limit} ms`);
}
