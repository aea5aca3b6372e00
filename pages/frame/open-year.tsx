import { useQuery } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import { useReportPrintFont } from '~/kit/report/print/print-font';
import { setAnalyticsProperties } from '~/runtime/analytics/events';
import { companyInfoQuery } from '~/runtime/company/company-info';
import { markStartup } from '~/runtime/startup-marks';
import { setWorkingYear } from '~/runtime/working-date';

const FONT_AFTER_MS = 2_000;

/** Follows the open company: the working date keeps to its year. */
export function useOpenYear() {
  const { data: company } = useQuery(companyInfoQuery);
  useEffect(() => {
    if (!company) return;
    const start = company.fyStartDate.slice(0, 10);
    setWorkingYear(`${company.name}|${start}`, start, company.fyEndDate.slice(0, 10));
    setAnalyticsProperties({ company: company.name, financial_year: company.financialYear });
    markStartup('company');
  }, [company]);
  return company;
}

/** Loads the font of printed reports once the first screen stands, so that no print waits for it. */
export function PrintFontAhead() {
  const [due, setDue] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setDue(true), FONT_AFTER_MS);
    return () => clearTimeout(timer);
  }, []);
  return due && <PrintFont />;
}

function PrintFont() {
  useReportPrintFont();
  return null;
}
