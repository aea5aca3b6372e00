import { type BooksDatabase, tuples, values } from '@zarvo/service/database';
import { bytesAnswer } from '@zarvo/service/http-message';
import { Reply } from '@zarvo/service/routes';

// An answer of 50,000 lines is written as JSON by the database. It comes in a list for each day and stays bytes: one
// text of a whole year, made into a string and back, takes several times as long.

/** A piece of an answer; a string is JSON, too. */
export type JsonPart = string | Uint8Array;

/**
 * Asks for one day after the other: `sql` is about @start to @end, `days` finds those that have anything. In SQL, a
 * list is bytes by `CAST(json_group_array(…) AS BLOB)`.
 */
export function dayByDay<Tuple extends unknown[]>(
  database: BooksDatabase,
  days: string,
  sql: string,
  asked: Readonly<Record<string, string>>,
): Tuple[] {
  return values<string>(database, days, asked).flatMap(day =>
    tuples<Tuple>(database, sql, { ...asked, start: day, end: day }),
  );
}

/** The days that have documents. */
export const DOCUMENT_DAYS =
  'SELECT DISTINCT date FROM journal_master WHERE date BETWEEN @start AND @end ORDER BY date';

/** The entries of several lists as one list. */
export function joinLists(lists: readonly Uint8Array[]): JsonPart[] {
  const entries = lists.filter(list => list.length > '[]'.length).map(list => list.subarray(1, -1));
  return ['[', ...entries.flatMap((part, place) => (place ? [',', part] : [part])), ']'];
}

/** In SQL, over some records, these as `Columns`. */
export function listedColumns(fields: Readonly<Record<string, string>>): string {
  const lists = Object.entries(fields).map(([name, sql]) => `'${name}', json_group_array(${sql})`);
  return `json_object(${lists})`;
}

/** In SQL, over the records of one day, a list that holds them as `Columns`: `joinLists` makes `ColumnsByDay` of them. */
export function dayColumns(fields: Readonly<Record<string, string>>): string {
  return `CAST(iif(count(*) = 0, '[]', json_array(${listedColumns(fields)})) AS BLOB)`;
}

/** What SQL finds as `ColumnsByDay` in JSON: `from` stands after FROM, and has its records in the order of their `day`. */
export function writtenDays(
  database: BooksDatabase,
  day: string,
  fields: Readonly<Record<string, string>>,
  from: string,
  asked: Readonly<Record<string, string>>,
): JsonPart[] {
  return joinLists(
    values<Uint8Array>(database, `SELECT ${dayColumns(fields)} FROM ${from} GROUP BY ${day}`, asked),
  );
}

export function joinParts(parts: readonly JsonPart[]): Uint8Array {
  return Buffer.concat(parts.map(part => (typeof part === 'string' ? Buffer.from(part) : part)));
}

/** What SQL finds, as `Columns` in JSON: `fields` are SQL by the names that the lists get, `from` stands after FROM. */
export function writtenColumns(
  database: BooksDatabase,
  fields: Readonly<Record<string, string>>,
  from: string,
  values: Readonly<Record<string, string | number>> = {},
): JsonPart[] {
  // As bytes: making a string of a long list and bytes of it again takes as long as reading the books.
  const lists = Object.values(fields).map(sql => `CAST(json_group_array(${sql}) AS BLOB)`);
  const [columns = []] = tuples<Uint8Array[]>(database, `SELECT ${lists.join()} FROM ${from}`, values);
  const named = Object.keys(fields).flatMap((name, place) => [
    `${place ? ',' : ''}"${name}":`,
    columns[place] ?? '[]',
  ]);
  return ['{', ...named, '}'];
}

/** Answers these bytes, which are JSON already. */
export function jsonReply(json: Uint8Array): Reply {
  return new Reply(bytesAnswer(json, 'application/json; charset=utf-8'));
}

/** Answers `{ data }`. */
export function writtenReply(data: readonly JsonPart[]): Reply {
  return jsonReply(joinParts(['{"data":', ...data, '}']));
}

/**
 * Answers `{ data: { rows } }`. Each row becomes bytes as soon as it is worked out: a hundred thousand records kept until
 * the last one is there would take longer to keep than to make.
 */
export function writtenRows(rows: Iterable<unknown>): Reply {
  const written = Array.from(rows, row => Buffer.from(`[${JSON.stringify(row)}]`));
  return writtenReply(['{"rows":', ...joinLists(written), '}']);
}

/** In SQL, where a figure is missing in JSON that is kept: a line's end stands nowhere in what the database writes. */
export const GAP = 'char(10)';
const GAP_BYTE = 10;

/** Puts a figure into each gap of the text, in their order. */
export function fillGaps(text: Uint8Array, figures: readonly string[]): Uint8Array {
  const length = figures.reduce((sum, figure) => sum + figure.length - 1, text.length);
  const filled = Buffer.allocUnsafe(length);
  // Parts of a Buffer take several times as long to make.
  const bytes = new Uint8Array(text.buffer, text.byteOffset, text.length);
  let [at, start] = [0, 0];
  for (const figure of figures) {
    const gap = text.indexOf(GAP_BYTE, start);
    filled.set(bytes.subarray(start, gap), at);
    at += gap - start;
    at += filled.write(figure, at, 'latin1');
    start = gap + 1;
  }
  filled.set(bytes.subarray(start), at);
  return filled;
}
