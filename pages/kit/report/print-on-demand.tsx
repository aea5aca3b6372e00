import { useQueryClient } from '@tanstack/react-query';
import { useRouter } from '@tanstack/react-router';
import type { PrintOutput } from '@zarvo/native-contract/bridge';
import { type ReactNode, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { createPortal, flushSync } from 'react-dom';
import { errorMessage } from '~/runtime/books/api-error';
import { useCompanyInfo } from '~/runtime/company/company-info';
import { printShown, savesOwnPaper } from '~/runtime/host/print-report';
import { listsLoaded } from '../keyboard/list-states';
import { toast } from '../toast/toast';
import { printDocuments } from './print/print-documents';
import { awaitPrintFont, useReportPrintFont } from './print/print-font';
import type { ReportPrintModel } from './print/print-model';
import { PrintedReport } from './print/printed-report';
import { layOutReport, type ReportLayout } from './print/report-layout';
import { nextTurn, runAtOnce, runInSlices } from './print/steps';
import { PrintProgress } from './print-progress';
import { exportReports } from './workbook/export-reports';

const ROWS_A_TURN = 1_000;

interface Printout {
  layouts: readonly ReportLayout[];
  printedAt: Date;
  /** Rows of each report that stand in the page already. */
  drawnRows: number;
}

interface PrintWork {
  percent: number;
  /** "2 of 5", where one document isn't enough. */
  part: string;
  stop: () => void;
}

interface PrintOnDemand {
  print: () => void;
  exportReport: () => void;
  /** Belongs anywhere on the screen: empty until something is printed. */
  printout: ReactNode;
}

type Reports = readonly ReportPrintModel[];

/** Prints and exports the reports that the screen gives once its lists have loaded, as long as it is shown. */
export function usePrintOnDemand(reports: () => Reports | Promise<Reports>): PrintOnDemand {
  const { data: company } = useCompanyInfo();
  const font = useReportPrintFont();
  const client = useQueryClient();
  const router = useRouter({ warn: false });
  const [printout, setPrintout] = useState<Printout | null>(null);
  const [work, setWork] = useState<PrintWork | null>(null);
  const latest = useRef(reports);
  useLayoutEffect(() => {
    latest.current = reports;
  });
  /** What is under way: on another screen's page there would be that one on the paper. */
  const begun = useRef(new Set<AbortController>());
  useEffect(() => {
    const { current } = begun;
    return () => {
      for (const stopping of current) stopping.abort();
    };
  }, []);

  /** While a changed choice loads, the screen has the figures of the one before, under the heading of the new one. */
  const askReports = async (stopping: AbortController): Promise<Reports> => {
    begun.current.add(stopping);
    takeTypedChoice();
    do await nextTurn();
    while (router?.state.status === 'pending');
    // A list tells that it loads once it was drawn.
    await nextTurn();
    await listsLoaded(stopping.signal);
    stopping.signal.throwIfAborted();
    return latest.current();
  };

  /** Long reports are laid out first, while the page stays in use; the browser is asked for paper at the end. */
  const print = async (output: PrintOutput) => {
    if (work) return;
    const stopping = new AbortController();
    const stop = () => stopping.abort();
    const tell = (share: number, part = '') => {
      stopping.signal.throwIfAborted();
      setWork({ percent: Math.round(100 * share), part, stop });
    };
    try {
      tell(0);
      const models = await askReports(stopping);
      const printFont = font ?? (await awaitPrintFont(client));
      const rows = models.reduce((sum, model) => sum + model.rows.length, 1);
      const layouts: ReportLayout[] = [];
      let laidOut = 0;
      for (const model of models) {
        const tellDone = (done: number) => tell((laidOut + done) / rows / 2);
        layouts.push(await runInSlices(layOutReport(model, printFont), tellDone));
        laidOut += model.rows.length;
      }
      const documents = printDocuments(layouts);
      // Of a report without a line the file tells what the screen does.
      if (!documents.length && output === 'pdf') await printShown(output);
      for (const [place, document] of documents.entries()) {
        const part = documents.length > 1 ? `${place + 1} of ${documents.length}` : '';
        await draw(document, share => tell((1 + (place + share) / documents.length) / 2, part));
        // A single document is all there is to stop: the browser's dialog takes over from here.
        if (!part) flushSync(() => setWork(null));
        await printShown(output, part);
      }
    } catch (error) {
      if (!stopping.signal.aborted) toast.error(errorMessage(error));
    } finally {
      begun.current.delete(stopping);
      setPrintout(null);
      setWork(null);
    }
  };

  const save = useEffectEvent(() => print('pdf'));
  useEffect(() => savesOwnPaper(() => save()), []);

  const draw = async (layouts: readonly ReportLayout[], tell: (share: number) => void) => {
    const rows = Math.max(...layouts.map(({ table }) => table.rows.length));
    const ready = { layouts, printedAt: new Date() };
    tell(0);
    for (let drawnRows = ROWS_A_TURN; drawnRows < rows; drawnRows += ROWS_A_TURN) {
      setPrintout({ ...ready, drawnRows });
      tell(drawnRows / rows);
      await nextTurn();
    }
    flushSync(() => setPrintout({ ...ready, drawnRows: Number.POSITIVE_INFINITY }));
  };

  const exportReport = async () => {
    const stopping = new AbortController();
    try {
      await exportReports(await askReports(stopping), company);
    } catch (error) {
      if (!stopping.signal.aborted) toast.error(errorMessage(error));
    } finally {
      begun.current.delete(stopping);
    }
  };

  // The browser's own print command takes the page as it is at that moment.
  const layOutNow = useEffectEvent(() => {
    if (printout?.drawnRows === Number.POSITIVE_INFINITY) return;
    const models = reports();
    if (models instanceof Promise) return;
    const layouts = models.map(model => runAtOnce(layOutReport(model, font)));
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
    print: () => void print('printer'),
    exportReport: () => void exportReport(),
    printout: (
      <>
        {work && <PrintProgress {...work} />}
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

/** A date or an amount counts once its field is left, and whoever prints at once means what he has typed. */
function takeTypedChoice(): void {
  const field = document.activeElement;
  if (!(field instanceof HTMLInputElement)) return;
  field.blur();
  field.focus({ preventScroll: true });
}
