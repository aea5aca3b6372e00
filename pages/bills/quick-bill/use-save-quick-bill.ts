import { useRouter } from '@tanstack/react-router';
import { type BillProblem, findBillDoubts, findBillProblems } from '@zarvo/bill-model/bill-checks';
import { datedAheadDoubts } from '@zarvo/bill-model/bill-dates';
import type { BillLine } from '@zarvo/bill-model/bill-line';
import { billHeaderPayload, outwardItemsPayload } from '@zarvo/bill-model/bill-payload';
import { billTotals } from '@zarvo/bill-model/bill-totals';
import { createOutwardInvoice } from '@zarvo/native-contract/books/bills/bills';
import type { QuickBillLayout } from '@zarvo/native-contract/books/quick-bill/quick-bill';
import { savedDocumentIds } from '@zarvo/native-contract/saved-documents';
import { formatMoney } from '@zarvo/values/format';
import { focusBillCell } from '~/entry/grid-cells';
import { focusHeadField } from '~/entry/head-field';
import type { PrintRequest } from '~/entry/print-request';
import { showLateSavedToast } from '~/entry/saved-document';
import type { EntrySaving } from '~/entry/use-entry-save';
import { useSaveRun } from '~/entry/use-save-run';
import { refuseUnchosenName } from '~/kit/choose/unchosen-names';
import { useDoubts } from '~/kit/form/doubts';
import { nextFrameDrawn } from '~/kit/keyboard/next-frame';
import { useSteady } from '~/kit/keyboard/unchanged';
import { trackDocumentSaved } from '~/runtime/analytics/screen-visit';
import { callBooks } from '~/runtime/books/call-books';
import { refreshAfterAll } from '~/runtime/books/query-cache';
import { ENTRY_ANSWER_MS } from '~/runtime/drafts/entry-drafts-api';
import type { SavedHow } from '~/runtime/saves/relayed-save';
import { workingDate } from '~/runtime/working-date';
import { type SavedBill, shortStockSentence } from '../short-stock-sentence';
import { type QuickBill, quickBillDraft, type TypedQuickBill } from './quick-bill';
import { tellSavedQuickBill } from './saved-quick-bill';

const KIND = { family: 'quick_bill', type: 'SIN', edit: false };

interface SaveGiven {
  typed: TypedQuickBill;
  bill: QuickBill;
  selfDetails: string;
  layout: QuickBillLayout;
  /** The device edits through the main one, and prints on that one's printer. */
  throughMainDevice: boolean;
  /** Begins the next customer's bill: this one is in the books. */
  startOver: () => void;
  /** The field where that bill begins. */
  firstField: () => HTMLElement | null;
}

/** Saves the bill as bill entry does: by the same checks, the same payload and the same guard. */
export function useSaveQuickBill(given: SaveGiven): EntrySaving {
  const { bill, selfDetails, layout, throughMainDevice, startOver, firstField } = given;
  const router = useRouter();
  const { newDoubts, isUnread, forget: forgetDoubts } = useDoubts();

  const draft = quickBillDraft(bill, selfDetails);
  const findProblems = () => findBillProblems(draft, bill.lines, 'SIN');
  const findDoubts = () => [
    ...datedAheadDoubts(draft, false, workingDate()),
    ...findBillDoubts(draft, bill.lines, 'SIN'),
    ...bill.unitsOnRates,
  ];
  const totals = () => billTotals(bill.lines, bill.tax);
  const run = useSaveRun({
    facts: KIND,
    noun: 'bill',
    about: () => [draft.party.name, formatMoney(totals().net)].filter(Boolean).join(' · '),
    findNow: () => [...findProblems(), ...findDoubts()].map(({ text }) => text),
    showRefused: field => focusHeadField(`quick-${field}`),
  });

  const newestTyped = useSteady(() => given.typed);
  const tellSaved = async (answer: SavedBill, { late, outdated }: SavedHow, print: boolean) => {
    const [id = ''] = savedDocumentIds('invoice', answer);
    const { lines, net } = totals();
    trackDocumentSaved({ ...KIND, lines, amount: net, count: 1, print, late });
    const warning = shortStockSentence(answer);
    if (late) {
      const ids = id ? [id] : [];
      void showLateSavedToast({ noun: 'bill', kind: 'invoice', ids, outdated, warning }, router);
    }
    if (late && !print) return;
    const printer = throughMainDevice ? 'main' : 'own';
    await tellSavedQuickBill({ id, layout, warning }, print ? printer : undefined);
  };

  const submit = async (request?: PrintRequest) => {
    const print = request !== undefined;
    const figures = typedFigures(given.typed);
    if (run.isRunning() || refuseUnchosenName() || isUnread(figures)) return;
    const problems = findProblems();
    const found = problems.length ? problems : findDoubts();
    const sentences = found.map(({ text }) => text);
    const untold = problems.length ? sentences : newDoubts(sentences, figures);
    const [first, ...others] = untold;
    if (first !== undefined) {
      run.refuseFound([first, ...others]);
      goToProblem(
        found.find(({ text }) => text === first),
        bill.lines,
      );
      return;
    }
    const body = {
      ...billHeaderPayload(draft, false, 'SIN'),
      transaction_type: draft.transaction_type,
      document_series: draft.document_series,
      items: outwardItemsPayload(bill.lines),
    };
    let told: Promise<void> | undefined;
    await run.run(async () => {
      const save = run.send({
        send: headers => callBooks(createOutwardInvoice, { body, headers, answerWithinMs: ENTRY_ANSWER_MS }),
        entry: newestTyped,
        done: async (answer, saved) => {
          told = tellSaved(answer, saved, print);
          // The customer waits for that sentence. It is drawn first, since it takes longer for the screen to start
          // over.
          await nextFrameDrawn();
          forgetDoubts();
          startOver();
        },
      });
      // All that the screen shows is read anew only after the bill's number and its paper, which it would hold up.
      void refreshAfterAll(async () => {
        await save.catch(() => undefined);
        await told;
      });
      await save;
      return { end: 'next', focus: firstField };
    });
  };
  const { submitting, problems, isUnseen } = run;
  return { submitting, problems, isUnseen, canPrint: true, submit };
}

/** What was typed, in lists that can be compared as texts. */
function typedFigures({ units, rates, ...head }: TypedQuickBill) {
  return { ...head, units: [...units], rates: [...rates] };
}

function goToProblem(problem: BillProblem | undefined, lines: readonly BillLine[]): void {
  if (!problem) return;
  // An item has one row for all the lines that its batches make, and the item's id is that of the row.
  const row = lines.find(({ id }) => id === problem.line)?.product_id ?? problem.line;
  if (row) {
    if (!focusBillCell(row, problem.at)) focusBillCell(row, 'units');
    return;
  }
  focusHeadField(`quick-${problem.at}`);
}
