/*
 * Lets a year's books follow those of the year before and take over a counted closing stock.
 * Following has two halves: the handler first looks through last year's books in a thread, and
 * only the function that it returns gets a change to write with. What was decided stays in the
 * followed-year notes, from which the reads tell what is still to be answered or shown.
 */
import {
  followLastYear,
  forgetLastYearNotices,
  readLastYear,
} from '@zarvo/native-contract/books/next-year/last-year';
import {
  previewTakenStock,
  readTakenStock,
  takeStock,
} from '@zarvo/native-contract/books/next-year/taken-stock';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../area';
import { listDrafts } from '../entry-drafts/drafts';
import { fromLastYear } from '../other-books/last-year';
import { readOtherBooks } from '../other-books/other-books';
import type { Change } from '../writing/change';
import { errandRoute, type WriteRoute, writeRoute } from '../writing/write-route';
import { carryBills, carryOver } from './carry-over';
import { followedYear, keepNotices, noteFollowedYear } from './followed-year';
import { type LastYearLook, lookInThread } from './late-entries';
import { newOpenings, takeCountedStock, takenStock } from './taken-stock';

export const reads: Route<ReadContext>[] = [
  route(readLastYear, ({ context: { database } }) => {
    const { found, ...last } = fromLastYear(database, old => listDrafts(old));
    // Differences are shown only while their question is open; notices stay until they are
    // forgotten.
    const { question, differences, notices } = followedYear(database);
    return {
      data: {
        ...last,
        unfinished: found,
        differences: question === 'open' ? [...differences] : [],
        notices: [...notices],
      },
    };
  }),
  route(readTakenStock, ({ context: { database } }) => ({ data: takenStock(database) })),
  route(previewTakenStock, ({ query, context: { database } }) => ({
    data: newOpenings(database, query.closing_stock),
  })),
];

export const writes: WriteRoute[] = [
  errandRoute(
    'followLastYear',
    followLastYear,
    { asksPin: false },
    async ({ body: { answer }, context: { database } }) => {
      // A "no" needs nothing from last year's books, so it is noted without the look.
      if (answer === 'no') return change => ({ data: { notices: leaveOpenings(change) } });
      // Any answer but "yes" looks as if none was given, which may lead to the question again.
      const look = await lookInThread({ books: database.name, isAnswer: answer === 'yes' });
      return change => ({ data: { notices: follow(change, look) } });
    },
  ),
  writeRoute('takeClosingStock', takeStock, { asksPin: true }, ({ body, context: { change } }) =>
    takeCountedStock(change, body.closing_stock),
  ),
  writeRoute(null, forgetLastYearNotices, { asksPin: false }, ({ context: { change } }) =>
    noteFollowedYear(change, { notices: [] }),
  ),
];

function leaveOpenings(change: Change): string[] {
  // With "no" noted, the year before can't pass on a counted stock either: that asks for "none".
  noteFollowedYear(change, { question: 'no', differences: [] });
  return [];
}

/** Answers what somebody should look at. */
function follow(change: Change, { file, late }: LastYearLook): string[] {
  if (!late) return [];
  const { closed, differences } = late;
  // While somebody has yet to decide on the differences, the bills are carried all the same; the
  // full carrying over waits for the answer.
  if (differences.length) {
    noteFollowedYear(change, { question: 'open', differences });
    readOtherBooks(file, old => carryBills(change, old, closed));
    return [];
  }
  const told = readOtherBooks(file, old => carryOver(change, old, closed));
  // Clears the differences of an earlier question too, so that an answered one is not shown again.
  noteFollowedYear(change, { question: 'none', differences: [] });
  keepNotices(change, told);
  return told;
}
