import { rows } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { refuseTakenText } from '../document-books/save-series';
import type { Period } from '../figures/year-bounds';
import type { Change } from '../writing/change';

/**
 * A series that names its year would otherwise give the new year's bills the numbers of the old one's. Answers a
 * sentence for each that is changed, or can't be.
 */
export function renameSeries(change: Change, old: Period, next: Period): string[] {
  return rows<{ id: string; series: string }>(
    change.database,
    'SELECT id, series FROM document_series ORDER BY series, id',
  ).flatMap(({ id, series }) => {
    const renamed = withNextYear(series, old, next);
    if (renamed === series) return [];
    change.update('document_series', id, { series: renamed });
    try {
      refuseTakenText(change.database, id);
      return `The series "${series}" is now "${renamed}".`;
    } catch (error) {
      if (!(error instanceof Refusal)) throw error;
      change.update('document_series', id, { series });
      return `The series "${series}" still names the old year, since "${renamed}" cannot be used. ${error.message}`;
    }
  });
}

/** 26-27, 2627, 2026-27 or 2026-2027, with "-" or "/" between them. */
export function withNextYear(series: string, old: Period, next: Period): string {
  const [from, to] = [shortYears(old), shortYears(next)];
  const named = new RegExp(`(?<!\\d)(20)?${from[0]}([-/]?)(20)?${from[1]}(?!\\d)`, 'g');
  return series.replace(named, (_, century = '', between = '', secondCentury = '') =>
    [century, to[0], between, secondCentury, to[1]].join(''),
  );
}

function shortYears({ start, end }: Period): [string, string] {
  return [start.slice(2, 4), end.slice(2, 4)];
}
