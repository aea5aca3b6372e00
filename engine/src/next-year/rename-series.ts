import { rows } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { refuseTakenText } from '../document-books/save-series';
import type { Period } from '../figures/year-bounds';
import type { Change } from '../writing/change';

/** Sentences on the series that name their year: those that name the new one now, and those that can't. */
export interface RenamedSeries {
  renamed: string[];
  left: string[];
}

/** A series that names its year would otherwise give the new year's bills the numbers of the old one's. */
export function renameSeries(change: Change, old: Period, next: Period): RenamedSeries {
  const told: RenamedSeries = { renamed: [], left: [] };
  const all = rows<{ id: string; series: string }>(
    change.database,
    'SELECT id, series FROM document_series ORDER BY series, id',
  );
  for (const { id, series } of all) {
    const renamed = withNextYear(series, old, next);
    if (renamed === series) continue;
    change.update('document_series', id, { series: renamed });
    try {
      refuseTakenText(change.database, id);
      told.renamed.push(`The series "${series}" is now "${renamed}".`);
    } catch (error) {
      if (!(error instanceof Refusal)) throw error;
      change.update('document_series', id, { series });
      told.left.push(
        `The series "${series}" still names the old year, since "${renamed}" cannot be used. ${error.message}`,
      );
    }
  }
  return told;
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
