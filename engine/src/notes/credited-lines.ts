/*
 * Keeps a bill line's price difference from being credited twice, across all the years' books that
 * can be read. A credit is stored in one of two ways: on the note's line if the billed line is in
 * the same books, otherwise in earlier_lines under the billed line's id. Saving chooses between
 * the two, and the search for credits has to look in both.
 */
import { type BooksDatabase, rows, values } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { saveLines } from '../documents/invoice-lines';
import { findOwnYears, readOtherBooks } from '../other-books/other-books';
import type { Change } from '../writing/change';
import type { NoteRow } from './note-rows';

/** The price difference of a bill line is credited once, in whichever year. */
export function refuseCredited(
  database: BooksDatabase,
  lines: readonly NoteRow[],
  note: string | null,
): void {
  // Lines that credit no price difference drop out here, and a note with only such lines needs no
  // other books opened.
  const sources = lines.flatMap(line => line.rate_difference_source ?? []);
  if (!sources.length) return;
  // Neither line is saved yet, so no search of the books could find this pair.
  if (new Set(sources).size < sources.length) {
    throw new Refusal(400, 'Two lines of this note credit the same bill line.');
  }
  const look = (books: BooksDatabase) => ({
    lines: ownLines(books, sources),
    credits: findCredits(books, sources, note),
  });
  // These books are looked at through the open database, so they are left out of the others.
  const otherYears = findOwnYears(database).filter(({ isHere, error }) => !isHere && !error);
  const years = [look(database), ...otherYears.map(({ file }) => readOtherBooks(file, look))];
  const [credited] = years.flatMap(({ credits }) => credits);
  if (credited) {
    throw new Refusal(
      400,
      `The price difference of ${credited.name} was already credited by note ${credited.number}.`,
    );
  }
  // A source has to be a line in at least one of the years read. One that is in none was replaced
  // or removed after the note was prepared, or its year can't be read.
  if (sources.some(source => !years.some(year => year.lines.has(source)))) {
    throw new Refusal(409, 'A billed line was changed meanwhile. Prepare the note again.');
  }
}

/** A line of last year's books can't be pointed at: these keep beside it which line of a note credits it. */
export function saveNoteLines(change: Change, note: string, lines: readonly NoteRow[]): void {
  // Nulls stay in the list, so that each source keeps the index of its line.
  const sources = lines.map(line => line.rate_difference_source ?? null);
  const own = ownLines(change.database, sources);
  const saved = lines.map((line, index) => {
    const source = sources[index] ?? '';
    return { ...line, rate_difference_source: own.has(source) ? source : null };
  });
  // The ids have to come back in the order of the lines, since the index is what ties a saved line
  // to its source.
  for (const [index, id] of saveLines(change, note, saved).entries()) {
    const source = sources[index];
    if (source && !own.has(source)) change.put('earlier_lines', source, { credited_by: id });
  }
}

/**
 * The ids go in as one JSON array, so the statement is the same for any number of them. Nulls in
 * it match no line.
 */
function ownLines(database: BooksDatabase, ids: readonly (string | null)[]): ReadonlySet<string> {
  const here = 'SELECT id FROM invoice_items WHERE id IN (SELECT value FROM json_each(?))';
  return new Set(values<string>(database, here, JSON.stringify(ids)));
}

interface Credit {
  /** Of the goods. */
  name: string;
  /** Of the note. */
  number: string;
}

/**
 * The note being saved is left out, so it can be saved again with its own credits. A new note is
 * null: IS NOT then keeps every other note, where <> would find none. For a credit through
 * earlier_lines the billed line is in other books, so the name comes from the note's own line.
 */
function findCredits(database: BooksDatabase, sources: readonly string[], note: string | null): Credit[] {
  return rows<Credit>(
    database,
    `SELECT coalesce(line.name, credit.name) AS name, other.invoice_number AS number
     FROM invoice_items credit JOIN invoice_master other ON other.id = credit.invoice
     LEFT JOIN invoice_items line ON line.id = credit.rate_difference_source
     WHERE credit.invoice IS NOT @note AND credit.id IN
       (SELECT id FROM invoice_items WHERE rate_difference_source IN (SELECT value FROM json_each(@sources))
        UNION ALL SELECT credited_by FROM earlier_lines WHERE id IN (SELECT value FROM json_each(@sources)))`,
    { sources: JSON.stringify(sources), note },
  );
}
