/*
 * Reduces a screen's search parameters to plain, comparable values, finds what changed between two
 * searches, and puts names in place of record ids. The names come from answers already in the
 * query cache, then from the options of select boxes on the page; nothing is requested for them. A
 * RecordNames object reads the cache once, at its first lookup, so a later attempt needs a new
 * object to see answers that came in between.
 */
import { isRecordId } from '@zarvo/native-contract/identifier';
import { isRecord } from '@zarvo/values/record';
import type { Properties } from '../analytics/events';
import { isIdSegment } from '../analytics/request-telemetry';
import { queryClient } from '../books/query-cache';

type FilterValue = string | number | boolean | null;

const NEVER_REPORTED: ReadonlySet<string> = new Set(['at', 'sel', 'fold', 'draft']);
const LONGEST = 200;

function filtersOf(search: Properties): Record<string, FilterValue> {
  const names = Object.keys(search)
    .filter(name => !NEVER_REPORTED.has(name))
    .sort();
  return Object.fromEntries(names.map(name => [name, filterValue(search[name])]));
}

export interface FilterChange {
  filter: string;
  value: FilterValue;
  previous: FilterValue;
}

/**
 * Compares the reduced values, so two arrays with the same content count as equal. A filter that
 * is missing on one side counts as null: from `{ a: '1' }` to `{}` gives the value null and the
 * previous value '1'.
 */
export function filterChanges(before: Properties, after: Properties): FilterChange[] {
  const [old, next] = [filtersOf(before), filtersOf(after)];
  const names = [...new Set([...Object.keys(old), ...Object.keys(next)])].sort();
  return names
    .map(filter => ({ filter, value: next[filter] ?? null, previous: old[filter] ?? null }))
    .filter(({ value, previous }) => value !== previous);
}

function filterValue(value: unknown): FilterValue {
  if (value === undefined || value === null) return null;
  if (typeof value === 'number' || typeof value === 'boolean') return value;
  const text = Array.isArray(value)
    ? value.join(',')
    : typeof value === 'string'
      ? value
      : JSON.stringify(value);
  // A text of 201 characters becomes its first 200 and an ellipsis. Long values that differ only
  // after that point therefore count as unchanged.
  return text.length > LONGEST ? `${text.slice(0, LONGEST)}…` : text;
}

/** Names for ids, out of what the page has read already: so the reported events read in the user's own words. */
export class RecordNames {
  #names: Map<string, string> | null = null;

  /** The value with names in place of its ids; where any was replaced, `id` is the value as it was. */
  named(value: FilterValue): { value: FilterValue; id?: string } {
    if (typeof value !== 'string') return { value };
    const parts = value.split(',');
    // An id without a known name stays as it is: of 'x,y' with only x known, the result is the
    // name of x, then y, and `id` keeps 'x,y'.
    const names = parts.map(part => (isId(part) && this.#nameOf(part)) || part);
    // Where nothing was replaced the original value is returned, since joining again would add
    // spaces after its commas.
    return names.some((name, place) => name !== parts[place])
      ? { value: names.join(', '), id: value }
      : { value };
  }

  namedFilters(search: Properties): { filters: Properties; filter_ids: Properties } {
    const filters: Properties = {};
    const ids: Properties = {};
    for (const [name, raw] of Object.entries(filtersOf(search))) {
      const { value, id } = this.named(raw);
      filters[name] = value;
      if (id !== undefined) ids[name] = id;
    }
    return { filters, filter_ids: ids };
  }

  /** Whether an answer that is still on its way may tell more. */
  lacksNames(search: Properties): boolean {
    return Object.values(filtersOf(search)).some(
      value =>
        typeof value === 'string' && value.split(',').some(part => isIdSegment(part) && !this.#nameOf(part)),
    );
  }

  #nameOf(id: string): string {
    // Built at the first lookup and then kept, so searches without ids never walk the cache.
    this.#names ??= namesInAnswers();
    return this.#names.get(id) ?? choiceNamed(id);
  }
}

function isId(text: string): boolean {
  return isRecordId(text) || isIdSegment(text);
}

const NAME_FIELDS = ['display_name', 'name', 'legal_name', 'trade_name', 'title', 'label'];

function namesInAnswers(): Map<string, string> {
  const names = new Map<string, string>();
  for (const { state } of queryClient.getQueryCache().getAll()) {
    for (const record of listIn(state.data)) {
      // The first record that has a name wins for its id. One without a usable name stores nothing
      // and leaves the place to a later answer.
      if (!isRecord(record) || typeof record.id !== 'string' || names.has(record.id)) continue;
      const name = NAME_FIELDS.map(field => record[field]).find(
        text => typeof text === 'string' && text.trim(),
      );
      if (typeof name === 'string') names.set(record.id, name.trim());
    }
  }
  return names;
}

function listIn(answer: unknown): readonly unknown[] {
  if (Array.isArray(answer)) return answer;
  if (!isRecord(answer)) return [];
  // Answers are either a bare list or an object that holds it; the first of these fields with an
  // array is taken.
  const list = [answer.items, answer.data, answer.rows].find(Array.isArray);
  return Array.isArray(list) ? list : [];
}

function choiceNamed(id: string): string {
  const choice = document.querySelector(`option[value="${CSS.escape(id)}"]`);
  return choice?.textContent?.trim() ?? '';
}
