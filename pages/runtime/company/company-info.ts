/*
 * Asks the books for the company's particulars, a list of keys with values, and turns it into one
 * object with the name, place and financial year at hand. The query options are shared, so that a
 * prefetch and `useCompanyInfo` meet in the same cache entry.
 */
import { queryOptions, useQuery } from '@tanstack/react-query';
import { apiFetch } from '../books/books-client';
import { type AskingQuery, lastAnswerOf } from '../books/last-answer';
import { isSnapshotReadonly } from '../session/runtime-config';

export interface CompanyInfo {
  /** All particulars of the company, in the books' order. */
  map: ReadonlyMap<string, string>;
  name: string;
  place: string;
  fyStartDate: string;
  fyEndDate: string;
  /** "25-26" for the year from April 2025 to March 2026. */
  financialYear: string;
}

interface Particular {
  key: string;
  value: string;
}

export function companyInfo(particulars: readonly Particular[]): CompanyInfo {
  const map = new Map(particulars.map(({ key, value }) => [key, value]));
  // A missing particular reads as empty text, so the named fields are never undefined.
  const text = (key: string) => map.get(key) ?? '';
  const fyStartDate = text('fy_start_date');
  const fyEndDate = text('fy_end_date');
  return {
    map,
    name: text('name'),
    place: text('place'),
    fyStartDate,
    fyEndDate,
    financialYear: [fyStartDate, fyEndDate].map(shortYear).filter(Boolean).join('-'),
  };
}

function shortYear(date: string): string {
  // Takes the last two digits of the year: 2025-04-01 gives 25. Any other form gives empty text,
  // which is left out of the year's name.
  return /^\d\d(\d\d)-/.exec(date)?.[1] ?? '';
}

async function fetchCompanyInfo(asking: AskingQuery): Promise<CompanyInfo> {
  const { items = [] } = await apiFetch<{ items?: Particular[] }>(
    isSnapshotReadonly() ? '/api/zarvo/company-info' : '/api/collections/company_info/records?perPage=200',
    { last: lastAnswerOf(asking, '') },
  );
  return companyInfo(items);
}

export const companyInfoQuery = queryOptions({ queryKey: ['company-info'], queryFn: fetchCompanyInfo });

export function useCompanyInfo() {
  return useQuery(companyInfoQuery);
}
