import { readdirSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { followLastYear } from '@zarvo/native-contract/books/next-year/last-year';
import { fileState } from '../answers/read-files';
import { lookInThread } from '../next-year/late-entries';
import type { WriteGate } from '../outside/write-gate';
import type { Books } from './books';

interface WatchWaits {
  /** The screen that the year was opened for comes first. */
  firstMs: number;
  everyMs: number;
}

/** Brings over what is entered late in last year's books, from now on. Answers what ends it. */
export function watchLastYear(
  file: string,
  { gate, books }: { gate: WriteGate; books: Books },
  waits: WatchWaits = { firstMs: 1_000, everyMs: 60_000 },
): () => void {
  let timer: NodeJS.Timeout | undefined;
  let seen = '';
  let last = '';
  const look = async () => {
    const state = stateOf(last, file);
    if (state === seen || gate.pausedBecause) return;
    const found = await lookInThread({ books: file, isAnswer: false });
    last = found.file;
    if (found.late) await follow(books);
    // What was written during the look changes the state, and is found by the next.
    seen = state;
  };
  const lookAgain = (afterMs: number) => {
    timer = setTimeout(() => {
      look()
        .catch(error => console.error('Looking at last year failed:', error))
        .finally(() => timer && lookAgain(waits.everyMs));
    }, afterMs);
  };
  lookAgain(waits.firstMs);
  return () => {
    clearTimeout(timer);
    timer = undefined;
  };
}

async function follow(books: Books): Promise<void> {
  const { method, path } = followLastYear;
  const answer = await books.answer({
    ...{ method, url: path, caller: '' },
    headers: { 'content-type': 'application/json', 'x-zarvo-actor': ACTOR },
    body: new TextEncoder().encode('{}'),
  });
  if (answer.status >= 400) throw new Error(new TextDecoder().decode(answer.body));
}

/** So the request log names whoever nobody has asked. */
const ACTOR = Buffer.from(JSON.stringify({ name: 'Late entries of last year' })).toString('base64');

/** Changes with whatever is saved in last year's books; while there are none, with every year that comes to be here. */
function stateOf(last: string, own: string): string {
  const [company, folder] = [dirname(dirname(own)), dirname(own)];
  const paths = last
    ? [last, `${last}-wal`]
    : readdirSync(company)
        .map(name => join(company, name))
        .filter(path => path !== folder);
  return paths.map(fileState).join(' ');
}
