import { clampDate } from '@zarvo/values/dates';
import { useEffect, useEffectEvent } from 'react';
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

interface DateInSearch {
  date?: string | undefined;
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
  const { start_date, end_date } = search;
  const year = useYearDates(Boolean(start_date && end_date), ({ start, end }) =>
    patch({ start_date: start_date ?? start, end_date: end_date ?? today ?? end }),
  );
  return { ...year, start: start_date ?? '', end: end_date ?? '' };
}

/** The same for a report on one day, from the start of the year. */
export function useReportDate(search: DateInSearch, patch: SearchPatch<DateInSearch>): ReportPeriod {
  const year = useYearDates(Boolean(search.date), ({ end }) => patch({ date: end }));
  return { ...year, start: year.fyStart, end: search.date ?? '' };
}

function useYearDates(complete: boolean, fillIn: (usual: Period) => void) {
  const { data: company } = useCompanyInfo();
  const fill = useEffectEvent(fillIn);
  useEffect(() => {
    if (!company || complete) return;
    fill(clampPeriodToYear(workingDate(), company.fyStartDate, company.fyEndDate));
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
}

export function PeriodFields(props: PeriodFieldsProps) {
  const { prefix, period, patch, autoFocus = false, fromLabel = 'From' } = props;
  const { start, end, fyStart, fyEnd } = period;
  const change = (edge: keyof Period, typed: string) => {
    if (!typed) return;
    const next = changePeriod(period, { [edge]: clampDate(typed, fyStart, fyEnd) });
    patch({ start_date: next.start, end_date: next.end });
  };
  const common = {
    required: true,
    min: fyStart,
    max: fyEnd,
    className: fieldInputClass,
    'data-enter-advance': '',
  };
  return (
    <>
      <Field label={fromLabel} htmlFor={`${prefix}-from`} width={fromLabel === 'From' ? '9.5rem' : '13rem'}>
        <DateInput
          {...common}
          id={`${prefix}-from`}
          data-autofocus={autoFocus ? '' : undefined}
          value={start}
          onChange={({ target }) => change('start', target.value)}
        />
      </Field>
      <Field label="To" htmlFor={`${prefix}-to`} width="9rem">
        <DateInput
          {...common}
          id={`${prefix}-to`}
          value={end}
          onChange={({ target }) => change('end', target.value)}
        />
      </Field>
    </>
  );
}
