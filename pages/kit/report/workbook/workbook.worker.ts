import { messageOf } from '@zarvo/values/message-of';
import writeExcelFile from 'write-excel-file/universal';
import type { ReportExportModel } from './export-model';
import { pageSetUp } from './page-set-up';
import { type RecordValue, recordSheet } from './record-sheet';
import { reportSheet, type WorkbookSheet } from './report-sheet';

/** What a workbook is made of. */
export type WorkbookOrder =
  | { kind: 'reports'; reports: readonly ReportExportModel[] }
  | {
      kind: 'records';
      name: string;
      keys: readonly string[];
      records: readonly Readonly<Record<string, RecordValue>>[];
    };

export type WorkbookAnswer = { workbook: Blob } | { failure: string };

addEventListener('message', async ({ data }: MessageEvent<WorkbookOrder>) => {
  const answer: WorkbookAnswer = await writeWorkbook(data).then(
    workbook => ({ workbook }),
    (error: unknown) => ({ failure: messageOf(error, '') }),
  );
  postMessage(answer);
});

function writeWorkbook(order: WorkbookOrder): Promise<Blob> {
  const sheet: WorkbookSheet =
    order.kind === 'reports'
      ? reportSheet(order.reports)
      : recordSheet(order.name, order.keys, order.records);
  return writeExcelFile(
    sheet.rows,
    {
      sheet: sheet.name,
      columns: sheet.widths.map(width => ({ width })),
      stickyRowsCount: sheet.frozenRows,
      // Only so does the sheet have a page set-up, which then says more.
      orientation: 'landscape',
    },
    // Without them every program takes its own, and another one for bold cells.
    { fontFamily: 'Calibri', fontSize: 11, features: [pageSetUp(sheet)] },
  ).toBlob();
}
