import { useQueryClient } from '@tanstack/react-query';
import { USUAL_REPORT_FONT } from '@zarvo/native-contract/books/print-settings/print-settings';
import type { PrintOutput } from '@zarvo/native-contract/bridge';
import { formatIstDateTime } from '@zarvo/values/indian-time';
import { runAtOnce } from '@zarvo/values/steps';
import { type ReactNode, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { createPortal, flushSync } from 'react-dom';
import { errorMessage } from '~/runtime/books/api-error';
import { useCompanyInfo } from '~/runtime/company/company-info';
import { isPaperInFront, printShown, savesOwnPaper } from '~/runtime/host/print-report';
import { shownBackupTime } from '~/runtime/session/runtime-config';
import { toast } from '../toast/toast';
import { printDocuments } from './print/print-documents';
import { awaitPrintFont, useReportPrintFont } from './print/print-font';
import type { ReportPrintModel } from './print/print-model';
import { PrintedReport } from './print/printed-report';
import { layOutReport, type ReportLayout } from './print/report-layout';
import { nextTurn, runInSlices } from './print/steps';
import { PrintProgress } from './print-progress';
import { useShownScreen } from './shown-answer';
import { exportReports } from './workbook/export-reports';

const ROWS_A_TURN = 1_000;

interface Printout {
  layouts: readonly ReportLayout[];
  printedAt: Date;
  /** "2 of 5", where one document isn't enough. */
  part: string;
  /** Rows of each report that stand in the page already. */
  drawnRows: number;
}

interface PrintWork extends Pick<Printout, 'part'> {
  percent: number;
  stop: () => void;
}

interface PrintOnDemand {
  print: () => void;
  exportReport: () => void;
  /** Belongs anywhere on the screen: empty until something is printed. */
  printout: ReactNode;
}

type Reports = readonly ReportPrintModel[];

/** The figures of a backup may be days older than the paper or workbook that shows them. */
function dated(reports: Reports): Reports {
  const taken = shownBackupTime();
  if (!taken) return reports;
  const choice = `Books as at ${formatIstDateTime(taken)}`;
  return reports.map(report => ({ ...report, choices: [...(report.choices ?? []), choice] }));
}

/** Prints and exports the reports that the screen gives once its lists have loaded, as long as it is shown. */
export function usePrintOnDemand(reports: () => Reports | Promise<Reports>): PrintOnDemand {
  const { data: company } = useCompanyInfo();
  const font = useReportPrintFont();
  const client = useQueryClient();
  const { untilLeft, answerShown } = useShownScreen();
  const [printout, setPrintout] = useState<Printout | null>(null);
  const [work, setWork] = useState<PrintWork | null>(null);
  const latest = useRef(reports);
  useLayoutEffect(() => {
    latest.current = reports;
  });

  const askReports = async (signal: AbortSignal): Promise<Reports> => {
    await answerShown(signal);
    return dated(await latest.current());
  };

  /** Long reports are laid out first, while the page stays in use; the browser is asked for paper at the end. */
  const print = async (output: PrintOutput) => {
    if (work) return;
    const stopping = new AbortController();
    const stop = () => stopping.abort();
    const signal = untilLeft(stopping.signal);
    const tell = (share: number, part = '') => {
      signal.throwIfAborted();
      setWork({ percent: Math.round(100 * share), part, stop });
    };
    try {
      tell(0);
      const models = await askReports(signal);
      const printFont = font ?? (await awaitPrintFont(client));
      const rows = models.reduce((sum, model) => sum + model.rows.length, 1);
      const layouts: ReportLayout[] = [];
      let laidOut = 0;
      for (const model of models) {
        const tellDone = (done: number) => tell((laidOut + done) / rows / 2);
        const layout = await runInSlices(layOutReport(model, printFont), tellDone);
        // A wide font may leave a very wide table no room for names.
        const usual = layout.fit.tearsWords && (await awaitPrintFont(client, USUAL_REPORT_FONT));
        const isNarrower = usual && printFont && usual.advance < printFont.advance;
        layouts.push(isNarrower ? await runInSlices(layOutReport(model, usual), tellDone) : layout);
        laidOut += model.rows.length;
      }
      const documents = printDocuments(layouts);
      // Of a report without a line the file tells what the screen does.
      if (!documents.length && output === 'pdf') await printShown(output);
      for (const [place, document] of documents.entries()) {
        const part = documents.length > 1 ? `${place + 1} of ${documents.length}` : '';
        await draw(document, part, share => tell((1 + (place + share) / documents.length) / 2, part));
        // A single document is all there is to stop: the browser's dialog takes over from here.
        if (!part) flushSync(() => setWork(null));
        const [only, other] = document;
        const about = other ? '' : only?.model.about;
        await printShown(output, [about, part].filter(Boolean).join(' '));
      }
    } catch (error) {
      if (!signal.aborted) toast.error(errorMessage(error));
    } finally {
      setPrintout(null);
      setWork(null);
    }
  };

  const save = useEffectEvent(() => print('pdf'));

  const draw = async (layouts: readonly ReportLayout[], part: string, tell: (share: number) => void) => {
    const rows = Math.max(...layouts.map(({ table }) => table.rows.length));
    const ready = { layouts, part, printedAt: new Date() };
    tell(0);
    for (let drawnRows = ROWS_A_TURN; drawnRows < rows; drawnRows += ROWS_A_TURN) {
      setPrintout({ ...ready, drawnRows });
      tell(drawnRows / rows);
      await nextTurn();
    }
    flushSync(() => setPrintout({ ...ready, drawnRows: Number.POSITIVE_INFINITY }));
  };

  const exportReport = async () => {
    const signal = untilLeft();
    try {
      await exportReports(await askReports(signal), company);
    } catch (error) {
      if (!signal.aborted) toast.error(errorMessage(error));
    }
  };

  // The browser's own print command takes the page as it is at that moment.
  const layOutNow = useEffectEvent(() => {
    if (printout?.drawnRows === Number.POSITIVE_INFINITY) return;
    const models = reports();
    if (models instanceof Promise) return;
    const layouts = dated(models).map(model => runAtOnce(layOutReport(model, font)));
    const ready = { layouts, part: '', printedAt: new Date() };
    flushSync(() => setPrintout({ ...ready, drawnRows: Number.POSITIVE_INFINITY }));
  });
  useEffect(() => {
    const ownPaper = () => save();
    const leave = savesOwnPaper(ownPaper);
    const before = () => {
      if (isPaperInFront(ownPaper)) layOutNow();
    };
    const after = () => setPrintout(null);
    window.addEventListener('beforeprint', before);
    window.addEventListener('afterprint', after);
    return () => {
      leave();
      window.removeEventListener('beforeprint', before);
      window.removeEventListener('afterprint', after);
    };
  }, []);

  return {
    print: () => void print('printer'),
    exportReport: () => void exportReport(),
    printout: (
      <>
        {work && <PrintProgress {...work} />}
        {createPortal(
          printout?.layouts.map((layout, place) => (
            <PrintedReport
              // biome-ignore lint/suspicious/noArrayIndexKey: the reports of a printout never change.
              key={place}
              report={layout}
              company={company}
              {...printout}
              hasPageNumbers={!layout.model.isLetter || printout.layouts.length === 1}
            />
          )),
          document.body,
        )}
      </>
    ),
  };
}
