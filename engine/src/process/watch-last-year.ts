import { readdirSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { followLastYear } from '@zarvo/native-contract/books/next-year/last-year';
import { ACTOR_HEADER } from '@zarvo/native-contract/headers';
import { fileState } from '../answers/read-files';
import { lookInThread } from '../next-year/late-entries';
import type { WriteGate } from '../outside/write-gate';
import type { Books } from './books';

interface WatchWaits {
  /** The screen that the year was opened for comes first. */
  firstMs: number;
  everyMs: number;
}

export interface LastYearWatch {
  /** A year of this company that has yet to get what was entered late before it: only its own engine brings that. */
  readonly neededYear: string;
  end(): void;
}

/** Brings over what is entered late in last year's books, from now on. */
export function watchLastYear(
  file: string,
  { gate, books }: { gate: WriteGate; books: Books },
  waits: WatchWaits = { firstMs: 1_000, everyMs: 60_000 },
): LastYearWatch {
  let timer: NodeJS.Timeout | undefined;
  let seen = '';
  let last = '';
  let earlier: readonly string[] = [];
  const seenBefore = new Map<string, string>();
  const lacking = new Set<string>();
  const look = async () => {
    const state = stateOf(last, file);
    if (state === seen || gate.pausedBecause) return;
    const found = await lookInThread({ books: file, isAnswer: false });
    last = found.file;
    earlier = found.earlier;
    if (found.late) await follow(books);
    // What was written during the look changes the state, and is found by the next.
    seen = state;
  };
  /** Whether each of the years before has what came late in the one before it. */
  const lookBack = async () => {
    for (const [place, before] of earlier.entries()) {
      const year = earlier[place - 1] ?? last;
      // What a year got itself is of interest only while it lacks something.
      const state = [before, ...(lacking.has(year) ? [year] : [])].map(stateOfBooks).join(' ');
      if (seenBefore.get(year) === state) continue;
      const { late } = await lookInThread({ books: year, isAnswer: false });
      if (late) lacking.add(year);
      else lacking.delete(year);
      seenBefore.set(year, state);
    }
  };
  const lookAgain = (afterMs: number) => {
    timer = setTimeout(() => {
      look()
        .then(lookBack)
        .catch(error => console.error('Looking at last year failed:', error))
        .finally(() => timer && lookAgain(waits.everyMs));
    }, afterMs);
  };
  lookAgain(waits.firstMs);
  return {
    get neededYear() {
      const oldest = [last, ...earlier].findLast(year => lacking.has(year));
      return oldest ? basename(dirname(oldest)) : '';
    },
    end() {
      clearTimeout(timer);
      timer = undefined;
    },
  };
}

async function follow(books: Books): Promise<void> {
  const { method, path } = followLastYear;
  const answer = await books.answer({
    ...{ method, url: path, caller: '' },
    headers: { 'content-type': 'application/json', [ACTOR_HEADER.toLowerCase()]: ACTOR },
    body: new TextEncoder().encode('{}'),
  });
  if (answer.status >= 400) throw new Error(new TextDecoder().decode(answer.body));
}

/** So the request log names whoever nobody has asked. */
const ACTOR = Buffer.from(JSON.stringify({ name: 'Late entries of last year' })).toString('base64');

/** Changes with whatever is saved in last year's books; while there are none, with every year that comes to be here. */
function stateOf(last: string, own: string): string {
  if (last) return stateOfBooks(last);
  const [company, folder] = [dirname(dirname(own)), dirname(own)];
  return readdirSync(company)
    .map(name => join(company, name))
    .filter(path => path !== folder)
    .map(fileState)
    .join(' ');
}

function stateOfBooks(file: string): string {
  return [file, `${file}-wal`].map(fileState).join(' ');
}
