import { clampDate } from '@zarvo/values/calendar-date';
import { formatDate } from '@zarvo/values/format';
import { useEffect, useEffectEvent, useState } from 'react';
import { useCompanyInfo } from '~/runtime/company/company-info';
import { workingDate } from '~/runtime/working-date';
import { DateInput } from '../fields/date-input/date-input';
import { Field, fieldInputClass } from '../fields/field';
import { changePeriod, clampPeriodToYear, type Period } from './period';
import type { SearchPatch } from './report-search';

interface PeriodInSearch {
  start_date?: string | undefined;
  end_date?: string | undefined;
}

export interface ReportPeriod extends Period {
  /** Empty until the company's particulars are there. */
  fyStart: string;
  fyEnd: string;
}

/**
 * The report's period out of its address; dates that are missing there are filled in. What was done to the books
 * may have been done after the year: such a list ends `today`.
 */
export function useReportPeriod(
  search: PeriodInSearch,
  patch: SearchPatch<PeriodInSearch>,
  today?: string,
): ReportPeriod {
  return useFilledPeriod(search, patch, year => {
    const { start, end } = clampPeriodToYear(workingDate(), year.start, year.end);
    return { start, end: today ?? end };
  });
}

/** The same where the report has a usual period of its own. */
export function useFilledPeriod(
  search: PeriodInSearch,
  patch: SearchPatch<PeriodInSearch>,
  usual: (year: Period) => Period,
): ReportPeriod {
  const { start_date, end_date } = search;
  const year = useYearDates(Boolean(start_date && end_date), year => {
    const { start, end } = usual(year);
    const from = start_date ?? start;
    patch({ start_date: from, end_date: end_date ?? clampDate(end, from, '') });
  });
  return { ...year, start: start_date ?? '', end: end_date ?? '' };
}

/**
 * The same for a report on one day, from the start of the year; the report's address has its own name for it. What is
 * filled in with the day may have to be asked for first.
 */
export function useReportDate(
  date: string | undefined,
  fillIn: (date: string) => void,
  isReady = true,
): ReportPeriod {
  const year = useYearDates(Boolean(date) || !isReady, ({ start, end }) =>
    fillIn(clampDate(workingDate(), start, end)),
  );
  return { ...year, start: year.fyStart, end: date ?? '' };
}

function useYearDates(complete: boolean, fillIn: (year: Period) => void) {
  const { data: company } = useCompanyInfo();
  const fill = useEffectEvent(fillIn);
  useEffect(() => {
    if (!company || complete) return;
    fill({ start: company.fyStartDate, end: company.fyEndDate });
  }, [company, complete]);
  return { fyStart: company?.fyStartDate ?? '', fyEnd: company?.fyEndDate ?? '' };
}

interface PeriodFieldsProps {
  /** Begins the ids of the fields. */
  prefix: string;
  period: ReportPeriod;
  patch: SearchPatch<PeriodInSearch>;
  autoFocus?: boolean;
  fromLabel?: string;
  /** Where the report also reads what was before the year. */
  earliest?: string;
  /** What a changed date makes of the other one, where a report has a rule of its own. */
  changed?: (period: ReportPeriod, change: Partial<Period>) => Period;
}

export function PeriodFields(props: PeriodFieldsProps) {
  const { prefix, period, patch, autoFocus = false, fromLabel = 'From', changed = changePeriod } = props;
  const { earliest = period.fyStart } = props;
  const change = (edge: keyof Period) => (date: string) => {
    const next = changed(period, { [edge]: date });
    patch({ start_date: next.start, end_date: next.end });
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
  /** Begins the field's id. */
  prefix: string;
  period: ReportPeriod;
  autoFocus?: boolean;
  onDate: (date: string) => void;
}

/** The day of a report that `useReportDate` is about. */
export function AsOnField({ prefix, period, autoFocus = false, onDate }: AsOnFieldProps) {
  return (
    <DateInYear
      id={`${prefix}-as-on`}
      label="As on"
      width="10rem"
      autoFocus={autoFocus}
      date={period.end}
      period={period}
      onDate={onDate}
    />
  );
}

interface DateInYearProps {
  id: string;
  label: string;
  width: string;
  autoFocus?: boolean;
  date: string;
  period: Pick<ReportPeriod, 'fyStart' | 'fyEnd'>;
  onDate: (date: string) => void;
}

/** A date outside the books' year stays as it was typed and is marked: the report goes on with the last good one. */
export function DateInYear({ id, label, width, autoFocus, date, period, onDate }: DateInYearProps) {
  const { fyStart, fyEnd } = period;
  const [refused, setRefused] = useState('');
  const change = (typed: string) => {
    const isOutside = clampDate(typed, fyStart, fyEnd) !== typed;
    setRefused(isOutside ? typed : '');
    if (typed && !isOutside) onDate(typed);
  };
  return (
    <Field
      label={label}
      htmlFor={id}
      width={width}
      error={refused && `These books are of ${formatDate(fyStart)} to ${formatDate(fyEnd)}.`}
    >
      <DateInput
        id={id}
        required
        min={fyStart}
        max={fyEnd}
        className={fieldInputClass}
        data-enter-advance=""
        data-autofocus={autoFocus ? '' : undefined}
        value={refused || date}
        onChange={({ target }) => change(target.value)}
      />
    </Field>
  );
}
