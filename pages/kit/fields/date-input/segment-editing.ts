import {
  addDays,
  addMonths,
  dateOfParts,
  daysInMonth,
  splitDate,
  twoDigits,
} from '@zarvo/values/calendar-date';
import { type DateParts, NO_PARTS, neighbour, partsOf, type Segment } from './date-mask';
import { typedYear } from './typed-date';

/** A date being typed: its parts and the segment that the next key changes. */
export interface DateEdit {
  readonly parts: DateParts;
  readonly segment: Segment;
  /** The digits typed into the segment so far. */
  readonly typed: string;
  /** The segment was entered by completing the one before it: a separator typed out of habit changes nothing. */
  readonly reached: boolean;
}

interface SegmentKey {
  readonly key: string;
  readonly shift: boolean;
  /** The field is in edit mode: arrows and separators are its own. */
  readonly editing: boolean;
  readonly selectsSeveral: boolean;
  /** The date that missing parts are taken from. */
  readonly reference: string;
}

const LIMITS: Readonly<Record<Segment, { digits: number; value: number }>> = {
  day: { digits: 2, value: 31 },
  month: { digits: 2, value: 12 },
  year: { digits: 4, value: 9999 },
};

/** What a key makes of a date being typed; null when the key isn't the date's own. */
export function editSegment(edit: DateEdit, press: SegmentKey): DateEdit | null {
  const { key, shift, editing } = press;
  if (/^\d$/.test(key)) return typeDigit(edit, key);
  if (key === 'Backspace' || key === 'Delete') return erase(edit, key, press.selectsSeveral);
  if (/^[-/. ]$/.test(key)) return editing && !(edit.reached && !edit.typed) ? complete(edit, 1) : edit;
  if (key.length === 1) return edit;
  if (key === 'Home' || key === 'End') {
    if (shift) return editing ? edit : null;
    return { ...complete(edit, 0), segment: key === 'Home' ? 'day' : 'year' };
  }
  if (!editing || !/^Arrow/.test(key)) return null;
  if (shift) return edit;
  if (key === 'ArrowLeft' || key === 'ArrowRight') return complete(edit, key === 'ArrowLeft' ? -1 : 1);
  return stepDate(edit, key === 'ArrowUp' ? 1 : -1, press.reference);
}

/** Completes all segments and goes to the one a step away. */
export function complete({ parts, segment }: DateEdit, step: number): DateEdit {
  const completed = {
    day: completePart('day', parts.day),
    month: completePart('month', parts.month),
    year: completePart('year', parts.year),
  };
  return { parts: completed, segment: neighbour(segment, step), typed: '', reached: false };
}

function typeDigit(edit: DateEdit, digit: string): DateEdit {
  const { segment } = edit;
  const typed = edit.typed + digit;
  const limit = LIMITS[segment];
  if (typed.length < limit.digits && Number(typed) * 10 <= limit.value) {
    const shown = segment === 'year' ? typed : typed.padStart(2, '0');
    return { ...edit, parts: { ...edit.parts, [segment]: shown }, typed };
  }
  const parts = { ...edit.parts, [segment]: completePart(segment, typed) };
  return { parts, segment: neighbour(segment, 1), typed: '', reached: true };
}

function completePart(segment: Segment, digits: string): string {
  if (!digits) return '';
  if (segment === 'year') return String(typedYear(digits) ?? digits);
  return twoDigits(Math.max(1, Math.min(Number(digits), LIMITS[segment].value)));
}

function erase(edit: DateEdit, key: string, selectsSeveral: boolean): DateEdit {
  if (selectsSeveral) return { parts: NO_PARTS, segment: 'day', typed: '', reached: false };
  if (key === 'Backspace' && !edit.parts[edit.segment]) return complete(edit, -1);
  return { ...edit, parts: { ...edit.parts, [edit.segment]: '' }, typed: '', reached: false };
}

/** Steps the segment through the calendar; an empty one only gets its part of the reference. */
function stepDate(edit: DateEdit, step: number, reference: string): DateEdit {
  const { parts, segment } = complete(edit, 0);
  const [year, month, day] = splitDate(reference);
  const fullYear = parts.year ? typedYear(parts.year) : year;
  if (fullYear === null) return edit;
  const fullMonth = Number(parts.month || month);
  const fullDay = Math.min(Number(parts.day || day), daysInMonth(fullYear, fullMonth));
  const date = dateOfParts(fullYear, fullMonth, fullDay);
  const next = date && (parts[segment] ? stepped(date, segment, step) : date);
  return next ? { parts: partsOf(next), segment, typed: '', reached: false } : edit;
}

function stepped(date: string, segment: Segment, step: number): string | null {
  if (segment === 'day') return addDays(date, step);
  return addMonths(date, segment === 'month' ? step : 12 * step);
}
