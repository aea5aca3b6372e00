import { expect, test } from 'vitest';
import { maskText, NO_PARTS, partsOf } from './date-mask';
import { type DateEdit, editSegment } from './segment-editing';
import {
  type DatedWhen,
  dateOfUsualDays,
  dateWithinBounds,
  dayOf,
  lastTypedPart,
  pastDay,
  typedDate,
} from './typed-date';

test.each([
  ['7', '2024-03-07'],
  ['7-4', '2024-04-07'],
  ['0704', '2024-04-07'],
  ['7/4/24', '2024-04-07'],
  ['7.4.2024', '2024-04-07'],
  ['070424', '2024-04-07'],
  ['2024-02-29', '2024-02-29'],
  ['2023-02-29', null],
  ['31-2', null],
  ['15-MM-YYYY', '2024-03-15'],
  ['DD-04-2024', null],
  ['DD-MM-YYYY', ''],
  ['05-03-202', null],
  ['070', null],
  ['1-2-3-4', null],
  ['tomorrow', null],
  ['  ', ''],
])('"%s" means %s', (text, date) => {
  expect(typedDate(text, '2024-03-15')).toBe(date);
});

test.each([
  ['2026-06-30', '2025-06-30'],
  ['2025-02-10', '2026-02-10'],
  ['2025-08-01', '2025-08-01'],
  // The year from April 2025 has no such leap day.
  ['2024-02-29', '2024-02-29'],
])('in the year from April 2025, %s typed without its year is %s', (typed, meant) => {
  expect(dateWithinBounds(typed, { min: '2025-04-01', max: '2026-03-31' })).toBe(meant);
});

test.each<[today: string, bounds: { when?: DatedWhen; min?: string }, typed: string, meant: string]>([
  ['2026-03-31', { when: 'past' }, '2026-12-12', '2025-12-12'],
  // The date over which this one is typed is from last year.
  ['2026-03-31', { when: 'past' }, '2025-03-31', '2026-03-31'],
  ['2026-02-10', { min: '2026-02-10' }, '2027-02-10', '2026-02-10'],
  // The new year refuses this date, which isn't taken for its last day either.
  ['2026-04-05', { when: 'past' }, '2026-03-31', '2026-03-31'],
  ['2026-04-05', { when: 'past' }, '2026-12-12', '2025-12-12'],
  ['2026-03-31', { when: 'past', min: '2025-12-12' }, '2026-12-15', '2025-12-15'],
  ['2026-03-31', { when: 'near' }, '2026-12-12', '2025-12-12'],
  ['2026-03-31', { when: 'near' }, '2026-04-02', '2026-04-02'],
  // A bill of December falls due in January.
  ['2025-12-20', { min: '2025-12-20' }, '2025-01-15', '2026-01-15'],
  ['2026-03-31', {}, '2026-12-12', '2025-12-12'],
  // Goods came in November, and the date of their bill is still today's.
  ['2027-02-10', { when: 'past', min: '2027-02-10' }, '2027-11-30', '2026-11-30'],
  // What expires lies ahead, also beyond the open year.
  ['2027-02-20', { when: 'ahead' }, '2027-04-30', '2027-04-30'],
  ['2027-02-20', { when: 'ahead' }, '2027-02-10', '2028-02-10'],
  ['2027-04-12', { when: 'free' }, '2027-12-31', '2026-12-31'],
])('on %s, within %o, %s typed without its year is %s', (today, { when, min }, typed, meant) => {
  const openYear =
    today < '2026-04-01'
      ? { min: '2025-04-01', max: '2026-03-31' }
      : { min: '2026-04-01', max: '2027-03-31' };
  expect(dateOfUsualDays(typed, { when, min, today, openYear })).toBe(meant);
});

test.each([
  ['31', '2027-01-01', '2027-01-01', '2026-12-31'],
  ['1', '2027-01-01', '2027-01-01', '2027-01-01'],
  // The month of the date that stands there isn't today's.
  ['31', '2026-12-05', '2027-01-01', '2026-12-31'],
  ['31', '2026-06-10', '2027-01-01', null],
  // June has no such day, and that of May is meant.
  ['31', '2026-06-01', '2026-06-01', '2026-05-31'],
  // November has none either, and March was last year.
  ['31', '2026-12-01', '2026-12-01', '2026-12-31'],
  ['30', '2026-04-02', '2026-04-02', '2026-04-30'],
  // April has no such day. It was yesterday, in the year before.
  ['31', '2026-04-01', '2026-04-01', '2026-03-31'],
])('%s alone, typed over %s on %s, is %s', (text, reference, today, date) => {
  expect(pastDay(dayOf(text), reference, today, '2026-04-01')).toBe(date);
});

test.each([
  ['31', 'day', 31],
  ['31-MM-YYYY', 'day', 31],
  ['DD-12-2026', 'month', 0],
  ['3112', 'month', 0],
  ['31/12/26', 'year', 0],
  ['31122026', 'year', 0],
  ['5 bags', 'day', 0],
])('"%s" goes as far as the %s', (text, part, day) => {
  expect([lastTypedPart(text), dayOf(text)]).toEqual([part, day]);
});

/** Presses keys one after the other and gives the text and the segment where the next one would go. */
function press(keys: string, start = '', editing = true): string {
  let edit: DateEdit = {
    parts: start ? partsOf(start) : NO_PARTS,
    segment: 'day',
    typed: '',
    reached: false,
  };
  for (const key of keys.match(/Arrow(?:Up|Left|Right)|End|Backspace|./g) ?? []) {
    const view = { key, shift: false, editing, selectsSeveral: false, reference: '2024-03-15' };
    edit = editSegment(edit, view) ?? edit;
  }
  return `${maskText(edit.parts)} ${edit.segment}`;
}

test.each([
  ['4', '', '04-MM-YYYY month'],
  ['3', '', '03-MM-YYYY day'],
  ['39', '', '31-MM-YYYY month'],
  ['3-', '', '03-MM-YYYY month'],
  ['5-', '', '05-MM-YYYY month'],
  ['5-3-24', '', '05-03-24 year'],
  ['05-03-24', '', '05-03-24 year'],
  ['0513', '', '05-12-YYYY year'],
  ['05032024', '', '05-03-2024 year'],
  ['15', '2024-03-05', '15-03-2024 month'],
  ['050324ArrowLeft', '', '05-03-2024 month'],
  ['ArrowUp', '2024-01-31', '01-02-2024 day'],
  ['ArrowRightArrowUp', '2024-01-31', '29-02-2024 month'],
  ['EndArrowUp', '2024-02-29', '28-02-2025 year'],
  ['ArrowUp', '', '15-03-2024 day'],
  ['EndBackspaceBackspace', '2024-03-05', '05-03-YYYY month'],
  ['5x', '', '05-MM-YYYY month'],
])('typing %s into "%s" shows %s', (keys, start, shown) => {
  expect(press(keys, start)).toBe(shown);
});

test('arrows outside edit mode are not the date’s own', () => {
  expect(press('ArrowUp', '2024-01-31', false)).toBe('31-01-2024 day');
});
