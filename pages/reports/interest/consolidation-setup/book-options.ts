import type { CompanyBook } from '@zarvo/native-contract/books/linked-companies/company-databases';
import { yearSpan } from '@zarvo/values/months';
import type { PickOption } from '~/kit/choose/fuzzy-search';

/** The name of a year, such as "2025-26"; empty when a date is missing. */
export function yearSpanText(start: string, end: string): string {
  return start && end ? yearSpan(start, end) : '';
}

export function companyBookLabel(book: CompanyBook): string {
  if (book.error) return `${book.path.split(/[/\\]/).slice(-2).join('/')} · ${book.error}`;
  const name = `${book.company_name} ${yearSpanText(book.start_date, book.end_date)}`;
  const flags = [
    book.here && 'these books',
    book.backup && 'last backup',
    book.copy && 'read-only copy',
  ].filter(Boolean);
  return [name, ...flags].join(' · ');
}

/** The books to choose from. Those that a saved link names are among them, also once they have left this computer. */
export function companyBookOptions(
  books: readonly CompanyBook[],
  saved: { path: string; label: string },
): (PickOption & { disabled?: boolean })[] {
  const options = books.map(book => ({
    value: book.path,
    label: companyBookLabel(book),
    disabled: book.error !== '',
  }));
  if (!saved.path || books.some(({ path }) => path === saved.path)) return options;
  return [{ value: saved.path, label: `${saved.label || saved.path} · not on this device` }, ...options];
}
