import type { DocumentBooks } from '@zarvo/native-contract/books/document-books/document-books';
import type { FooterMessage } from '@zarvo/native-contract/books/footer-messages/footer-messages';

/**
 * A choice of footers: a kind of bill, and one of its books or all of them; without a kind the lines that nothing
 * prints.
 */
interface FooterChoice {
  kind: string;
  book: string;
}

export type FooterLine = Pick<FooterMessage, 'id' | 'message'>;

/** The ids of the series whose bills the choice is about. */
export function footerSeriesFor(
  { books, series }: Pick<DocumentBooks, 'books' | 'series'>,
  { kind, book }: FooterChoice,
): string[] {
  const chosen = new Set(
    books.flatMap(({ id, invoice_type }) => (invoice_type === kind && (!book || id === book) ? id : [])),
  );
  return series.flatMap(({ id, book: owner }) => (chosen.has(owner) ? id : []));
}

/**
 * The lines that a choice of series prints. The first series speaks for all; `mixed` tells that another one prints
 * something else.
 */
export function footerLinesFor(
  messages: readonly FooterMessage[],
  series: readonly string[],
): { lines: FooterLine[]; mixed: boolean } {
  const sorted = messages.toSorted((a, b) => a.sort_order - b.sort_order);
  const linesOf = (id: string) => sorted.filter(message => message.series.includes(id));
  const textOf = (lines: readonly FooterLine[]) => lines.map(({ message }) => message).join('\n');
  const [first, ...others] = series;
  const lines = first === undefined ? sorted.filter(message => !message.series.length) : linesOf(first);
  return {
    lines: lines.map(({ id, message }) => ({ id, message })),
    mixed: others.some(id => textOf(linesOf(id)) !== textOf(lines)),
  };
}
