/*
 * Lays out the company analysis for screen and paper: a table of columns, and a function that
 * builds the printed page from the list, the search and the summary. The column keys hold the two
 * together. Lines carry their figures under them, the search hides columns by them, and the page
 * puts its three results beneath them.
 */
import { formatDate } from '@zarvo/values/format';
import { blankZero, formatReportAmount } from '~/kit/figures/formats';
import { type ColumnTable, figureColumn } from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import type { PrintTotal } from '~/kit/report/print/print-model';
import type { ReportLine } from '~/kit/report/report-view';
import type { CompanyAnalysisSummary } from './model';
import type { CompanyAnalysisSearch, companyAnalysisFigureKeys } from './route';

/**
 * A zero is left blank in the lines but written out in the total. The paper takes the screen's
 * title unless it gets its own.
 */
const amount = (title: string, paper = title, width = '6.75rem') =>
  figureColumn(title, blankZero(formatReportAmount), {
    width,
    paper: { title: paper },
    formatTotal: formatReportAmount,
  });

/**
 * The key type is made from companyAnalysisFigureKeys, so a key added there must get a column here
 * before the code compiles.
 */
export const companyAnalysisTable: ColumnTable<
  ReportLine,
  (typeof companyAnalysisFigureKeys)[number] | 'item'
> = {
  item: {
    title: 'Particulars',
    width: 'minmax(13rem, 1fr)',
    fill: true,
    text: line => line.name,
    paper: { minEm: 12, maxEm: 22 },
  },
  purchase: amount('Purchase', 'Purchase', '8rem'),
  purchaseReturns: amount('Pur. retns', 'Pur.Retns'),
  creditReceived: amount('C.N. recd', 'C.N.Recd'),
  debitReceived: amount('D.N. recd', 'D.N.Recd'),
  sales: amount('Sales', 'Sales', '8rem'),
  salesReturns: amount('Retn. sale', 'Retn.Sale'),
  debitIssued: amount('D.N. issd', 'D.N.Issd'),
  creditIssued: amount('C.N. issd', 'C.N.Issd'),
  closing: amount('Cl. stock', 'Cl.Stock', '8rem'),
};

export function companyAnalysisPaper(
  { total, find }: Pick<PrintedList<ReportLine>, 'total' | 'find'>,
  { mfr, tax, hide }: CompanyAnalysisSearch,
  { debit, credit, net }: CompanyAnalysisSummary,
  { year, notices }: { year: { start: string; end: string }; notices: readonly string[] },
): ReportPaper {
  // With 'purchase' hidden, a debit of 150 becomes the label 'Dr Total  150.00' without values;
  // otherwise 150.00 stands in the purchase column.
  const result = (label: string, key: string, figure: number): PrintTotal => {
    const text = formatReportAmount(figure);
    // Where its column is hidden, a figure stands with the label.
    return hide.includes(key)
      ? { label: `${label}  ${text}`, values: {} }
      : { label, values: { [key]: text } };
  };
  // The sentence on the three results goes in only with a find, since they come from the summary
  // and don't shrink with the lines.
  return {
    title: 'COMPANY WISE ANALYSIS',
    lines: [
      {
        label: (
          <>
            Company : <b>{mfr.toUpperCase()}</b>
          </>
        ),
        value: `Tax ${tax === 'inclusive' ? 'Inclusive' : 'Exclusive'}`,
      },
      { label: `Year : ${formatDate(year.start)} To ${formatDate(year.end)}` },
    ],
    choices: [find, find && 'Dr Total, Cr Total and Net Value are of all lines', ...notices],
    totals: [
      { ...total, label: 'Totals' },
      result('Dr Total', 'purchase', debit),
      result('Cr Total', 'sales', credit),
      result('Net Value [Cr-Dr]', 'closing', net),
    ],
    emptyText: 'Nothing recorded for this company.',
  };
}
