/*
 * Makes one workbook of a screen's reports and saves it under a name drawn from the first of them.
 * The models are converted one after another in slices, then written and saved together, so a
 * failure at any step saves nothing and ends in the one error toast.
 */
import { messageOf } from '@zarvo/values/message-of';
import type { CompanyInfo } from '~/runtime/company/company-info';
import { toast } from '../../toast/toast';
import type { ReportPrintModel } from '../print/print-model';
import { runInSlices } from '../print/steps';
import { saveBlob } from '../save-file';
import { type ReportExportModel, toExportModels } from './export-model';
import { writeWorkbook } from './workbook';

const WAITING = 'export-report';
const LONG_WAIT_MS = 500;

/** Saves the reports as one workbook; what goes wrong is told in a toast. */
export async function exportReports(
  models: readonly ReportPrintModel[],
  company: CompanyInfo | undefined,
): Promise<void> {
  const [first] = models;
  if (!first) {
    toast.error('Nothing to export yet.');
    return;
  }
  // Work that ends within half a second shows no waiting toast.
  const wait = setTimeout(
    () => toast.loading('Writing the workbook…', { id: WAITING, durationMs: 0 }),
    LONG_WAIT_MS,
  );
  try {
    const reports: ReportExportModel[] = [];
    for (const model of models) reports.push(...(await runInSlices(toExportModels(model, company))));
    await saveBlob(await writeWorkbook({ kind: 'reports', reports }), exportFileName(reports[0]));
  } catch (error) {
    toast.error(messageOf(error, 'Unable to export the report.'));
  } finally {
    // The timer goes first, or a quick export could still bring up the waiting toast after its
    // end.
    clearTimeout(wait);
    toast.close(WAITING);
  }
}

type NamedReport = Pick<ReportExportModel, 'name' | 'about' | 'title' | 'lines'>;

/** "Ledger Ravi 2024-04-01 to 2024-06-30.xlsx" */
export function exportFileName(report: NamedReport | undefined): string {
  // Characters that file names can't hold become spaces, and runs of spaces become one: "Sales
  // A/B" gives "Sales A B".
  const base = [report?.name || report?.title, report?.about]
    .filter(Boolean)
    .join(' ')
    .replace(/[\\/:*?"<>|]+/g, ' ')
    .replace(/\s+/g, ' ')
    .trim();
  const text = (report?.lines ?? []).flatMap(({ label, value }) => [label, value]).join(' ');
  // Only the first two dates count, turned round so that names sort by day: 01-04-2024 becomes
  // 2024-04-01. The lookarounds pass over digits within a longer number.
  const [from, to] = [...text.matchAll(/(?<!\d)(\d{2})-(\d{2})-(\d{4})(?!\d)/g)].map(
    ([, day, month, year]) => `${year}-${month}-${day}`,
  );
  // A single date, or the same one twice, stands alone; without dates this is undefined and left
  // out.
  const period = from && to && from !== to ? `${from} to ${to}` : from;
  return `${[base || 'Report', period].filter(Boolean).join(' ')}.xlsx`;
}
