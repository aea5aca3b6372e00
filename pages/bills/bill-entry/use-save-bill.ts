import { useRouter } from '@tanstack/react-router';
import { billProblems } from '@zarvo/bill-model/bill-checks';
import { isInwardType } from '@zarvo/bill-model/bill-line';
import type { BillTotals } from '@zarvo/bill-model/bill-totals';
import { getInvoice } from '@zarvo/native-contract/books/bills/bills';
import type { BillType } from '@zarvo/native-contract/books/document-fields';
import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import { useRef, useState } from 'react';
import type { DraftKeeping } from '~/entry/draft-keeping';
import { keysAhead } from '~/entry/keys-ahead';
import { nextFrameDrawn } from '~/entry/next-frame';
import { showLateSavedToast } from '~/entry/saved-document';
import { useRelayedSave } from '~/entry/use-relayed-save';
import { useNextFirstStep } from '~/frame/first-steps';
import { useFocusAfterSaving } from '~/kit/form/focus-after-saving';
import { useSteady } from '~/kit/keyboard/unchanged';
import { trackDocumentSaved, trackSaveRefused } from '~/runtime/analytics/screen-visit';
import { errorMessage } from '~/runtime/books/api-error';
import { callBooks } from '~/runtime/books/call-books';
import { refreshAfterAll, reloadAccounting } from '~/runtime/books/query-cache';
import { savedDocumentIds } from '~/runtime/saves/saved-entries';
import type { BillPrintRequest } from '../bill-print-button';
import { printSavedBills } from '../print-saved-bills';
import { showBillSavedToast } from '../saved-bill-toast';
import type { BillDraftValue } from './bill-draft-value';
import { sendBill } from './send-bill';

const NO_BILLS = 'No bills were created. Check the bill books for this key.';

interface Refused {
  by: 'check' | 'server';
  problems: readonly string[];
}

const NOT_REFUSED: Refused = { by: 'server', problems: [] };

interface SaveGiven {
  bill: BillDraftValue;
  docType: BillType;
  saved: SavedInvoice | undefined;
  multiKey: string;
  totals: BillTotals;
  /** What keeps items that the bill type doesn't sell from being saved; empty without any. */
  straySummary: string;
  keeping: DraftKeeping;
  /** The user's typing is in the books. */
  clearTouched: () => void;
}

/** Takes the bill into the books, and on from there: to the printer and to the next one. */
export function useSaveBill(given: SaveGiven) {
  const { bill, docType, saved, multiKey, totals, straySummary, keeping, clearTouched } = given;
  const router = useRouter();
  const guard = useRelayedSave();
  const goToNextStep = useNextFirstStep('bill');
  const running = useRef(false);
  const startsOver = useRef(false);
  const [submitting, setSubmitting] = useState(false);
  const focusAfterSaving = useFocusAfterSaving(submitting);
  const [refused, setRefused] = useState<Refused>(NOT_REFUSED);
  const edit = saved !== undefined;
  const inward = isInwardType(docType);
  const canPrint = edit ? docType !== 'PIN' : !inward;
  const facts = { family: 'bill', type: docType, edit };

  const refuse = (by: Refused['by'], found: readonly string[]) => {
    setRefused({ by, problems: found });
    trackSaveRefused(facts, by, found);
  };

  const findProblems = () => {
    const options = {
      multi: multiKey !== '',
      shipTo: bill.shipTo,
      edit,
      saved: saved?.items ?? [],
    };
    return [...billProblems(bill.invoice, bill.lines, docType, options), straySummary].filter(Boolean);
  };

  const finish = async (ids: readonly string[], late: boolean, request: BillPrintRequest | undefined) => {
    const { lines, net: amount } = totals;
    const print = request !== undefined;
    trackDocumentSaved({
      ...facts,
      lines,
      amount,
      count: ids.length,
      print,
      late,
      multi_book: multiKey !== '',
    });
    if (request) void printSavedBills(ids, request);
    if (late) void showLateSavedToast('bill', 'invoice', ids, router);
    else void showBillSavedToast(ids, edit, router);
    // The screen starts over, which takes longer than the sentence that the customer waits for.
    await nextFrameDrawn();
    await keeping.complete();
    clearTouched();
    const [id = ''] = ids;
    if (edit) {
      await router.navigate({ to: '/transactions/invoices/$invoiceId', params: { invoiceId: id } });
    } else if (inward || !(await goToNextStep())) {
      startsOver.current = true;
      reloadAccounting();
    }
  };

  const idsOf = (answer: unknown) => (saved ? [saved.id] : savedDocumentIds('invoice', answer));
  const send = (headers: Record<string, string>) =>
    keeping.send(headers, async manner => {
      const answer = await sendBill(bill, { docType, savedId: saved?.id ?? '', multiKey }, manner);
      if (idsOf(answer).length) return answer;
      // The books have dropped the draft all the same.
      keeping.keeper.keepAsNew();
      throw new Error(NO_BILLS);
    });

  /** `print`: the bill goes to the usual printer, or where the request says. */
  const submit = useSteady(async (print?: true | BillPrintRequest) => {
    if (running.current) return;
    const found = findProblems();
    if (found.length) return refuse('check', found);
    setRefused(NOT_REFUSED);
    const focused = document.activeElement;
    running.current = true;
    setSubmitting(true);
    if (!edit) keysAhead.hold();
    const request = print === true ? ({ output: 'printer' } as const) : print;
    const save = () =>
      guard.save<unknown>({
        noun: 'bill',
        ...(saved && {
          prepare: () => keeping.verify(() => callBooks(getInvoice, { parameters: { id: saved.id } })),
        }),
        send,
        done: (answer, late) => finish(idsOf(answer), late, canPrint ? request : undefined),
        report: message => setRefused({ by: 'server', problems: [message] }),
      });
    try {
      // After a new bill the screen starts over and asks for everything: once is enough.
      await (edit ? save() : refreshAfterAll(save));
    } catch (error) {
      refuse('server', [errorMessage(error)]);
    } finally {
      running.current = false;
      if (!startsOver.current) keysAhead.drop();
      focusAfterSaving(() => focused);
      setSubmitting(false);
    }
  });
  // What was mended since the save is complained about no longer; what the books said stands until the next one.
  const found = refused.by === 'check' ? findProblems() : refused.problems;
  const problems = refused.problems.filter(problem => found.includes(problem));
  return { submit, submitting, problems, canPrint };
}
