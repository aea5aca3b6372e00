import { formatSortSpec, parseSortSpec } from './sort-keys';

// The address gives a key as a text, number, flag or list, whatever was typed or copied into it. A reader
// takes one such value and gives the key's default for anything of the wrong kind; it never fails.

export type RawSearch = Record<string, unknown>;

const DATE = /^\d{4}-\d{2}-\d{2}$/;

export function optionalValue(value: unknown): unknown {
  return value ?? undefined;
}

export function optionalString(value: unknown): string | undefined {
  return value === null || value === undefined ? undefined : String(value);
}

export function optionalNumber(value: unknown): number | undefined {
  if (typeof value !== 'number' && (typeof value !== 'string' || value.trim() === '')) return undefined;
  const number = Number(value);
  return Number.isFinite(number) ? number : undefined;
}

/** For texts that a user types: one made of digits comes back from the address as a number. */
export function searchText(value: unknown): string {
  return typeof value === 'number' ? String(value) : searchString(value);
}

export function searchString(value: unknown): string {
  return typeof value === 'string' ? value : '';
}

/** Only the form is tested: the engine judges the calendar. */
export function searchDate(value: unknown): string | undefined {
  return searchDateText(value) || undefined;
}

export function searchDateText(value: unknown): string {
  return typeof value === 'string' && DATE.test(value) ? value : '';
}

export function searchChoice<Choice extends string>(
  value: unknown,
  choices: readonly { readonly value: Choice }[],
  otherwise: NoInfer<Choice>,
): Choice {
  return choices.find(choice => choice.value === value)?.value ?? otherwise;
}

export function searchFlag(value: unknown, otherwise: boolean): boolean {
  if (value === true || value === 'true') return true;
  if (value === false || value === 'false') return false;
  return otherwise;
}

export function searchList(value: unknown): string[] {
  return [...new Set(listItems(value).filter(item => item !== ''))];
}

function listItems(value: unknown): string[] {
  if (Array.isArray(value)) return value.map(searchText);
  const text = searchText(value);
  if (!text.startsWith('[')) return [text];
  try {
    const parsed: unknown = JSON.parse(text);
    return Array.isArray(parsed) ? parsed.map(searchText) : [text];
  } catch {
    return [text];
  }
}

/** What every report keeps in its address, whatever its own filters are. */
export interface ReportSearchCommon {
  /** The find text. */
  q: string;
  sort: string;
  /** Keys of the columns that the user hid. */
  hide: string[];
  /** Ids of the marked rows. */
  sel: string[];
  /** Id of the row that the cursor stands on. */
  at: string;
}

export const reportSearchDefaults: ReportSearchCommon = { q: '', sort: '', hide: [], sel: [], at: '' };

export function parseReportSearch(
  search: RawSearch,
  sortable: readonly string[],
  hideable: readonly string[] = [],
): ReportSearchCommon {
  const hidden = searchList(search.hide);
  return {
    q: searchText(search.q),
    sort: formatSortSpec(parseSortSpec(search.sort, sortable)),
    hide: hideable.filter(key => hidden.includes(key)),
    sel: searchList(search.sel),
    at: searchText(search.at),
  };
}
