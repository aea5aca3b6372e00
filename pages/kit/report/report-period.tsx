import { clampDate } from '@zarvo/values/calendar-date';
import { useEffect, useEffectEvent, useMemo, useState } from 'react';
import { useCompanyInfo } from '~/runtime/company/company-info';
import { outsideBooks, useCalendarDate, useWorkingDate, workingDate } from '~/runtime/working-date';
import { DateInput } from '../fields/date-input/date-input';
import { Field, fieldInputClass } from '../fields/field';
import { useIsFilledIn, writeFilledDay } from './filled-day';
import { changePeriod, clampPeriodToYear, type Period } from './period';
import type { SearchPatch } from './report-search';

/** Stands for the filled-in day once somebody has typed one. */
const TYPED = '';

interface PeriodInSearch {
  start_date?: string | undefined;
  end_date?: string | undefined;
}

export interface ReportPeriod extends Period {
  /** The first day of the financial year; empty until the company's particulars are there. */
  fyStart: string;
  fyEnd: string;
  /** The report begins with its usual dates, which its address doesn't have yet. */
  isNew?: boolean;
}

/**
 * The report's period, out of its address. Dates that are missing there are filled in, up to the working date, and move
 * on with it. A list of what was done to the books ends `today` instead, which may be after the year.
 */
export function useReportPeriod(
  search: PeriodInSearch,
  patch: SearchPatch<PeriodInSearch>,
  today?: string,
): ReportPeriod {
  return useDailyPeriod(search, patch, (day, year) => {
    const { start, end } = clampPeriodToYear(day, year.start, year.end);
    return { start, end: today ?? end };
  });
}

/** As `useReportPeriod`, for a report with another usual period up to the day. */
export function useDailyPeriod(
  search: PeriodInSearch,
  patch: SearchPatch<PeriodInSearch>,
  usual: (day: string, year: Period) => Period,
): ReportPeriod {
  const year = useYearDates();
  const usualUpTo = year && ((day: string) => usual(day, year));
  useMovingPeriod(search, patch, usualUpTo);
  return periodOf(search, year, () => usualUpTo?.(workingDate()));
}

/** As `useReportPeriod`, for a report about a part of the year, such as a month, that the next day doesn't change. */
export function useFilledPeriod(
  search: PeriodInSearch,
  patch: SearchPatch<PeriodInSearch>,
  usual: (year: Period) => Period,
): ReportPeriod {
  const year = useYearDates();
  const isMissing = !isComplete(search);
  const fill = useEffectEvent(() => {
    if (!year) return;
    const { start, end } = completed(search, usual(year));
    void patch({ start_date: start, end_date: end });
  });
  useEffect(() => {
    if (isMissing && year) fill();
  }, [isMissing, year]);
  return periodOf(search, year, () => year && usual(year));
}

/** Has the dates that the address still lacks, so that the report is asked for before they are written there. */
function periodOf(
  search: PeriodInSearch,
  year: Period | undefined,
  usual: () => Period | undefined,
): ReportPeriod {
  const { start_date = '', end_date = '' } = search;
  const filled = isComplete(search) ? undefined : usual();
  return {
    fyStart: year?.start ?? '',
    fyEnd: year?.end ?? '',
    isNew: filled !== undefined,
    ...(filled ? completed(search, filled) : { start: start_date, end: end_date }),
  };
}

function isComplete({ start_date, end_date }: PeriodInSearch): boolean {
  return Boolean(start_date && end_date);
}

/** The dates of the address, with the usual ones where it has none. */
function completed({ start_date, end_date }: PeriodInSearch, usual: Period): Period {
  const start = start_date ?? usual.start;
  return { start, end: end_date ?? clampDate(usual.end, start, '') };
}

/**
 * Fills in the dates that the address lacks, as soon as it is known what is `usual` up to a day. A last day that nobody
 * has chosen moves on with `today`, and so does the first one where it was filled in by the same day.
 */
export function useMovingPeriod(
  search: PeriodInSearch,
  patch: SearchPatch<PeriodInSearch>,
  usual: ((day: string) => Period) | undefined,
  today: () => string = workingDate,
): void {
  const { start_date, end_date } = search;
  useMovingDay(end_date, isComplete(search), usual !== undefined, isFilledIn => {
    if (!usual) return;
    const isOwnStart = isFilledIn && end_date && start_date === usual(end_date).start;
    const chosen = {
      start_date: isOwnStart ? undefined : start_date,
      end_date: isFilledIn ? undefined : end_date,
    };
    const { start, end } = completed(chosen, usual(today()));
    if (start === start_date && end === end_date) return;
    const write = () => void patch({ start_date: start, end_date: end });
    if (chosen.end_date) write();
    else writeFilledDay(end, write);
  });
}

/**
 * As `useReportPeriod`, for a report from the start of the year to one day; its address has its own name for that day.
 * Where other choices are filled in with the day, `isReady` says that they are known; the report then waits for them.
 */
export function useReportDate(
  date: string | undefined,
  fillIn: (date: string) => void,
  isReady?: boolean,
): ReportPeriod {
  const year = useYearDates();
  const { start = '', end = '' } = year ?? {};
  const today = () => clampDate(workingDate(), start, end);
  useMovingDay(date, Boolean(date), year !== undefined && isReady !== false, () => {
    const day = today();
    if (day !== date) writeFilledDay(day, () => fillIn(day));
  });
  const isFilledAlone = year !== undefined && isReady === undefined;
  return { fyStart: start, fyEnd: end, isNew: !date, start, end: date || (isFilledAlone ? today() : '') };
}

/** Calls `fill` while the address lacks a date, and whenever the day has changed under one that was filled in. */
function useMovingDay(
  date: string | undefined,
  isComplete: boolean,
  isReady: boolean,
  fill: (isFilledIn: boolean) => void,
): void {
  const isFilledIn = useIsFilledIn(date);
  const workingDay = useWorkingDate();
  const calendarDay = useCalendarDate();
  const run = useEffectEvent(() => fill(isFilledIn));
  const isWanted = isReady && (!isComplete || isFilledIn);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of the two days may be the one that is filled in.
  useEffect(() => {
    if (isWanted) run();
  }, [isWanted, workingDay, calendarDay]);
}

/** The year's first and last day; undefined until the company's particulars are there. */
function useYearDates(): Period | undefined {
  const { data: company } = useCompanyInfo();
  const { fyStartDate: start, fyEndDate: end } = company ?? {};
  return useMemo(() => (start === undefined || end === undefined ? undefined : { start, end }), [start, end]);
}

interface PeriodFieldsProps {
  /** What the ids of the fields begin with. */
  prefix: string;
  period: ReportPeriod;
  patch: SearchPatch<PeriodInSearch>;
  autoFocus?: boolean;
  fromLabel?: string;
  /** The earliest day that may be chosen, where the report also reads what was before the year. */
  earliest?: string;
  /** The period after one date was changed, where a report has a rule of its own for the other. */
  changed?: (period: ReportPeriod, change: Partial<Period>) => Period;
}

export function PeriodFields(props: PeriodFieldsProps) {
  const { prefix, period, patch, autoFocus = false, fromLabel = 'From', changed = changePeriod } = props;
  const { earliest = period.fyStart } = props;
  const change = (edge: keyof Period) => (date: string) => {
    const next = changed(period, { [edge]: date });
    const write = () => void patch({ start_date: next.start, end_date: next.end });
    if (edge === 'end') writeFilledDay(TYPED, write);
    else write();
  };
  return (
    <>
      <DateInYear
        id={`${prefix}-from`}
        label={fromLabel}
        width={fromLabel === 'From' ? '9.5rem' : '13rem'}
        autoFocus={autoFocus}
        date={period.start}
        period={{ ...period, fyStart: earliest }}
        onDate={change('start')}
      />
      <DateInYear
        id={`${prefix}-to`}
        label="To"
        width="9rem"
        date={period.end}
        period={period}
        onDate={change('end')}
      />
    </>
  );
}

interface AsOnFieldProps {
  /** What the field's id begins with. */
  prefix: string;
  period: ReportPeriod;
  autoFocus?: boolean;
  onDate: (date: string) => void;
}

/** The field for the day of a report that uses `useReportDate`. */
export function AsOnField({ prefix, period, autoFocus = false, onDate }: AsOnFieldProps) {
  return (
    <DateInYear
      id={`${prefix}-as-on`}
      label="As on"
      width="10rem"
      autoFocus={autoFocus}
      date={period.end}
      period={period}
      onDate={date => writeFilledDay(TYPED, () => onDate(date))}
    />
  );
}

interface DateInYearProps {
  id: string;
  label: string;
  width: string;
  autoFocus?: boolean;
  date: string;
  period: Pick<ReportPeriod, 'fyStart' | 'fyEnd' | 'isNew'>;
  onDate: (date: string) => void;
}

/**
 * A field for a date of the report. One outside the books' year stays as it was typed and is marked: the report goes on
 * with the last good one.
 */
export function DateInYear({ id, label, width, autoFocus, date, period, onDate }: DateInYearProps) {
  const { fyStart, fyEnd, isNew = false } = period;
  const [refused, setRefused] = useState('');
  const [before, setBefore] = useState({ date, isNew });
  if (date !== before.date || isNew !== before.isNew) {
    // The report begins anew, or has got another date: what was typed over the former one is gone.
    setBefore({ date, isNew });
    setRefused('');
  }
  const change = (typed: string) => {
    const isOutside = outsideBooks(typed, fyStart, fyEnd) !== '';
    setRefused(isOutside ? typed : '');
    if (typed && !isOutside) onDate(typed);
  };
  return (
    <Field label={label} htmlFor={id} width={width} error={refused && outsideBooks(refused, fyStart, fyEnd)}>
      <DateInput
        id={id}
        required
        min={fyStart}
        max={fyEnd}
        when={fyStart || fyEnd ? undefined : 'free'}
        className={fieldInputClass}
        data-enter-advance=""
        data-autofocus={autoFocus ? '' : undefined}
        value={refused || date}
        onChange={({ target }) => change(target.value)}
      />
    </Field>
  );
}
