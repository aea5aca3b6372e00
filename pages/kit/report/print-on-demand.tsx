import { useQueryClient } from '@tanstack/react-query';
import { type ReactNode, useEffect, useEffectEvent, useState } from 'react';
import { createPortal, flushSync } from 'react-dom';
import { useCompanyInfo } from '~/runtime/company/company-info';
import { Progress } from '../progress/progress';
import { awaitPrintFont, useReportPrintFont } from './print/print-font';
import type { ReportPrintModel } from './print/print-model';
import { PrintedReport } from './print/printed-report';
import { layOutReport, type ReportLayout } from './print/report-layout';
import { nextTurn, runAtOnce, runInSlices } from './print/steps';
import styles from './print-on-demand.module.css';
import { exportReports } from './workbook/export-reports';

const ROWS_A_TURN = 1_000;

interface Printout {
  layouts: ReportLayout[];
  printedAt: Date;
  /** Rows of each report that stand in the page already. */
  drawnRows: number;
}

interface PrintOnDemand {
  print: () => void;
  exportReport: () => void;
  /** Belongs anywhere on the screen: empty until something is printed. */
  printout: ReactNode;
}

/** Prints and exports the reports that the screen gives at that moment. */
export function usePrintOnDemand(reports: () => readonly ReportPrintModel[]): PrintOnDemand {
  const { data: company } = useCompanyInfo();
  const font = useReportPrintFont();
  const client = useQueryClient();
  const [printout, setPrintout] = useState<Printout | null>(null);
  /** In percent; null while nothing is being made ready. */
  const [progress, setProgress] = useState<number | null>(null);

  /** Long reports are laid out first, while the page stays in use; the browser is asked for paper at the end. */
  const print = async () => {
    if (progress !== null) return;
    const models = reports();
    const rows = models.reduce((sum, model) => sum + model.rows.length, 1);
    const tell = (done: number) => setProgress(Math.round((50 * done) / rows));
    setProgress(0);
    try {
      const printFont = font ?? (await awaitPrintFont(client));
      const layouts: ReportLayout[] = [];
      let laidOut = 0;
      for (const model of models) {
        layouts.push(await runInSlices(layOutReport(model, printFont), done => tell(laidOut + done)));
        laidOut += model.rows.length;
      }
      const ready = { layouts, printedAt: new Date() };
      for (let drawnRows = ROWS_A_TURN; drawnRows < rows; drawnRows += ROWS_A_TURN) {
        setPrintout({ ...ready, drawnRows });
        tell(rows + drawnRows);
        await nextTurn();
      }
      flushSync(() => setPrintout({ ...ready, drawnRows: Number.POSITIVE_INFINITY }));
    } finally {
      flushSync(() => setProgress(null));
    }
    window.print();
  };

  // The browser's own print command takes the page as it is at that moment.
  const layOutNow = useEffectEvent(() => {
    if (printout?.drawnRows === Number.POSITIVE_INFINITY) return;
    const layouts = reports().map(model => runAtOnce(layOutReport(model, font)));
    flushSync(() => setPrintout({ layouts, printedAt: new Date(), drawnRows: Number.POSITIVE_INFINITY }));
  });
  useEffect(() => {
    const before = () => layOutNow();
    const after = () => setPrintout(null);
    window.addEventListener('beforeprint', before);
    window.addEventListener('afterprint', after);
    return () => {
      window.removeEventListener('beforeprint', before);
      window.removeEventListener('afterprint', after);
    };
  }, []);

  return {
    print: () => void print(),
    exportReport: () => void exportReports(reports(), company),
    printout: (
      <>
        {progress !== null && (
          <div className={styles.preparing}>
            Preparing the print…
            <Progress value={progress} label="Preparing the print" />
          </div>
        )}
        {createPortal(
          printout?.layouts.map((layout, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the reports of a printout never change.
            <PrintedReport key={place} report={layout} company={company} {...printout} />
          )),
          document.body,
        )}
      </>
    ),
  };
}
