/*
 * Turns a print model into plain texts and lists from which a workbook can be written. The work is
 * a generator: its steps come from building the table, so a caller can pause between them, and the
 * finished models are its return value. Nodes become text on the way, and optional parts that are
 * absent become empty texts or lists.
 */
import type { CompanyInfo } from '~/runtime/company/company-info';
import { companyAddress } from '../print/company-address';
import { nodeText } from '../print/node-text';
import type { PrintColumn, ReportPrintModel } from '../print/print-model';
import { reportTable, type TableRow, type TableTotal } from '../print/report-table';

/** A report as plain data, which is what a worker can be sent. */
export interface ReportExportModel {
  /**
   * Names the sheet and the file; where it is empty, the title does.
   */
  name: string;
  about: string;
  company: string;
  address: string;
  title: string;
  subtitles: readonly string[];
  lines: { label: string; value: string }[];
  choices: readonly string[];
  columns: Pick<PrintColumn, 'key' | 'title' | 'kind'>[];
  /** Where the labels of groups and totals stand. */
  labelColumn: number;
  rows: TableRow[];
  totals: TableTotal[];
}

/** A report and what stands below it, which has the same heading. */
export function* toExportModels(
  model: ReportPrintModel,
  company: CompanyInfo | undefined,
): Generator<number, ReportExportModel[]> {
  const report = yield* toExportModel(model, company);
  // The report below gets no company, so the company's name isn't repeated under the first report.
  // Only one level is followed: a further report below that one is not taken along.
  return model.workbookAfter ? [report, yield* toExportModel(model.workbookAfter, undefined)] : [report];
}

export function* toExportModel(
  model: ReportPrintModel,
  company: CompanyInfo | undefined,
): Generator<number, ReportExportModel> {
  const { columns, labelColumn, rows, totals } = yield* reportTable(model, 'export');
  // A label column below zero becomes 0, so that labels of groups and totals still have a column
  // to stand in.
  return {
    name: model.footer,
    about: model.about ?? '',
    company: company?.name ?? '',
    address: companyAddress(company),
    title: model.title,
    subtitles: model.subtitles ?? [],
    lines: (model.lines ?? []).map(({ label, value }) => ({
      label: nodeText(label),
      value: nodeText(value),
    })),
    choices: (model.choices ?? []).filter(Boolean),
    columns: columns.map(({ key, title, kind }) => ({ key, title, kind })),
    labelColumn: Math.max(0, labelColumn),
    rows,
    totals,
  };
}
