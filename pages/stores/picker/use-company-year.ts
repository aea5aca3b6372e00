import { useState } from 'react';
import { bestMatch } from '~/kit/choose/best-match';
import { areOnlySimilar, rowMatcher } from '~/kit/choose/fuzzy-search';
import { currentYearIndex, type StoreChoice, type YearChoice } from './store-rows';

const matcher = rowMatcher(({ name, place, gstin }: StoreChoice) => [name, place, gstin]);

interface CompanyYear {
  step: 'companies' | 'years';
  find: string;
  /** The companies that the find text leaves. */
  matching: readonly StoreChoice[];
  company: StoreChoice | undefined;
  years: readonly YearChoice[];
  yearIndex: number;
  year: YearChoice | undefined;
  setStep: (step: 'companies' | 'years') => void;
  setFind: (find: string) => void;
  selectCompany: (company: StoreChoice | undefined) => void;
  selectYear: (index: number) => void;
}

/** What is selected in the two lists. It begins at the open company and year each time the dialog opens. */
export function useCompanyYear(companies: readonly StoreChoice[]): CompanyYear {
  const [step, setStep] = useState<CompanyYear['step']>('companies');
  const [find, setFind] = useState('');
  const [companyKey, setCompanyKey] = useState('');
  /** The place of the chosen year; null while nobody has moved in the company's years. */
  const [chosenYear, setChosenYear] = useState<number | null>(null);

  const matching = companies.filter(matcher(find));
  const key = companyKey || (companies.find(({ here }) => here)?.key ?? '');
  const isSelected = (company: StoreChoice) => company.key === key;
  const best = matching[bestNamed(matching, find)];
  // A text that finds nothing leaves the company that was selected last.
  const company = matching.find(isSelected) ?? best ?? companies.find(isSelected) ?? companies[0];
  const years = company?.years ?? [];
  const yearIndex = Math.min(chosenYear ?? currentYearIndex(company), years.length - 1);

  const selectCompany = (next: StoreChoice | undefined) => {
    if (!next || next.key === company?.key) return;
    setCompanyKey(next.key);
    setChosenYear(null);
  };
  return {
    step,
    find,
    matching,
    company,
    years,
    yearIndex,
    year: years[yearIndex],
    setStep,
    setFind: text => {
      setFind(text);
      const found = companies.filter(matcher(text));
      selectCompany(found[bestNamed(found, text)]);
    },
    selectCompany,
    selectYear: setChosenYear,
  };
}

/** The place of the company that the text means; -1 where it has only the letters of some. */
function bestNamed(found: readonly StoreChoice[], text: string): number {
  return areOnlySimilar(found, text) ? -1 : bestMatch(found, text, ({ name }) => [name]);
}
