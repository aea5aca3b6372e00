import { useQuery } from '@tanstack/react-query';
import { useRouter } from '@tanstack/react-router';
import { type BillProblem, findBillDoubts, findBillProblems } from '@zarvo/bill-model/bill-checks';
import { datedAheadDoubts } from '@zarvo/bill-model/bill-dates';
import { isInwardType, isReturnType } from '@zarvo/bill-model/bill-line';
import { type BillTotals, billTotals } from '@zarvo/bill-model/bill-totals';
import { dividedReturn } from '@zarvo/bill-model/divided-return';
import { findRoundOffDoubts, withSameNet } from '@zarvo/bill-model/round-off';
import { findTakenOffDoubts } from '@zarvo/bill-model/taken-off';
import type { Account } from '@zarvo/native-contract/books/accounts/accounts';
import { getInvoice } from '@zarvo/native-contract/books/bills/bills';
import type { BillType } from '@zarvo/native-contract/books/document-fields';
import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import { savedDocumentIds } from '@zarvo/native-contract/saved-documents';
import { useMemo } from 'react';
import type { DraftKeeping } from '~/entry/draft-keeping';
import { focusBillCell } from '~/entry/grid-cells';
import { focusHeadField } from '~/entry/head-field';
import { useEntrySave } from '~/entry/use-entry-save';
import { useNextFirstStep } from '~/frame/first-steps';
import { placesQuery } from '~/masters/places';
import { callBooks } from '~/runtime/books/call-books';
import { reloadAccounting } from '~/runtime/books/query-cache';
import { useCompanyInfo } from '~/runtime/company/company-info';
import { showChanged } from '~/runtime/navigation/leave-document';
import { workingDate } from '~/runtime/working-date';
import { askEnteredTwice } from '../entered-twice';
import { printSavedBills } from '../print-saved-bills';
import { type KnownNames, reportReadBill } from '../report-read-bill';
import { showBillSavedToast } from '../saved-bill-toast';
import { type SavedBill, shortStockSentence } from '../short-stock-sentence';
import { type BillDraftValue, savedBill } from './bill-draft-value';
import type { BillSheet } from './bill-sheet';
import { divideOnSheet } from './divided-doubt';
import {
  findGoodsDoubts,
  findOtherBatchDoubts,
  findOtherSupplierDoubts,
  type OpenGoods,
} from './goods-doubts';
import { findNameDoubts } from './name-doubts';
import { askReturned } from './returned-doubts';
import { doubtsSinceSaved } from './saved-doubts';
import { sendBill } from './send-bill';
import type { WaitingGoods } from './use-waiting-goods';

const NO_BILLS = 'No bills were created. Check the bill books for this key.';

interface SaveGiven {
  sheet: BillSheet;
  bill: BillDraftValue;
  docType: BillType;
  saved: SavedInvoice | undefined;
  multiKey: string;
  totals: BillTotals;
  /** What only the lists beside the bill tell: items that its type doesn't sell, and returned goods without a price. */
  lineProblems: readonly BillProblem[];
  /** The bills that goods can come back from are known. */
  knowsOriginals: boolean;
  /** Earlier bills or goods of the party are still being read. */
  isReading: boolean;
  waitingGoods: WaitingGoods;
  /** The goods that wait for a bill of the party have been read. */
  knowsGoods: boolean;
  openGoods: OpenGoods;
  accounts: readonly Account[];
  keeping: DraftKeeping;
  clearTouched: () => void;
  names: KnownNames;
}

/** Takes the bill into the books, and on from there: to the printer and to the next one. */
export function useSaveBill(given: SaveGiven) {
  const { bill, docType, saved, multiKey, totals, keeping, clearTouched, names } = given;
  const router = useRouter();
  const goToNextStep = useNextFirstStep('bill');
  const edit = saved !== undefined;
  const inward = isInwardType(docType);
  const canPrint = edit ? docType !== 'PIN' : !inward;
  const idsOf = (answer: unknown) => (saved ? [saved.id] : savedDocumentIds('invoice', answer));

  const isNewSale = docType === 'SIN' && !edit;
  const { data: places, isLoading: awaitsPlaces } = useQuery({ ...placesQuery, enabled: isNewSale });
  const gstin = useCompanyInfo().data?.map.get('gstin') ?? '';
  const savedItems = saved?.items ?? [];
  const options = { multi: multiKey !== '', shipTo: bill.shipTo, edit, saved: savedItems };
  const doubtsOf = (bill: BillDraftValue, totals: Pick<BillTotals, 'net'>) => [
    ...datedAheadDoubts(bill.invoice, isInwardType(docType), workingDate()),
    ...(isNewSale
      ? findNameDoubts(bill.invoice, bill.lines, { places, accounts: given.accounts, gstin })
      : []),
    ...findBillDoubts(bill.invoice, bill.lines, docType, options),
    ...(isReturnType(docType) ? findTakenOffDoubts(bill.lines, savedItems) : []),
    ...findOtherBatchDoubts(bill.lines, given.waitingGoods),
    ...(docType === 'PIN' && given.knowsGoods
      ? findOtherSupplierDoubts(bill.lines, given.waitingGoods, bill.invoice.party.name)
      : []),
    // In a multi-book sale several bills share the lines, and each has a total of its own to round off.
    ...(multiKey ? [] : findRoundOffDoubts(bill.lines, totals, docType === 'PIN' && !edit)),
  ];
  const before = useMemo(() => saved && savedBill(saved), [saved]);
  const findDoubts = () => {
    const doubts = doubtsOf(bill, totals);
    if (!before) return doubts;
    const answered = doubtsOf(before, billTotals(before.lines, before.tax));
    return doubtsSinceSaved({ lines: bill.lines, doubts }, { lines: before.lines, doubts: answered });
  };
  const findLastDoubts = () =>
    findGoodsDoubts(bill.lines, given.openGoods, docType, bill.invoice.posting_date);

  const findAllProblems = () => [
    ...findBillProblems(bill.invoice, bill.lines, docType, options),
    ...given.lineProblems,
  ];

  return useEntrySave<SavedBill>({
    noun: 'bill',
    savedKind: 'invoice',
    facts: {
      family: 'bill',
      type: docType,
      edit,
      lines: totals.lines,
      amount: totals.net,
      multi_book: multiKey !== '',
    },
    keeping,
    clearTouched,
    isReading: given.isReading || awaitsPlaces,
    findProblems: () => findAllProblems().map(({ text }) => text),
    findDoubts: () => findDoubts().map(({ text }) => text),
    findLastDoubts: () => findLastDoubts().map(({ text }) => text),
    askDoubts: async () => {
      if (isReturnType(docType)) {
        return given.knowsOriginals ? divideOnSheet(given.sheet, savedItems) : [];
      }
      const asked = await Promise.all([
        docType === 'PIN' ? askEnteredTwice('PIN', bill.invoice, saved?.id ?? '', before?.invoice) : [],
        saved ? askReturned(bill, saved) : [],
      ]);
      return asked.flat();
    },
    showProblem: sentence => {
      const found = [...findAllProblems(), ...findDoubts(), ...findLastDoubts()];
      goToProblem(found.find(({ text }) => text === sentence));
    },
    // What the books doubt of a line names the line.
    showRefused: field => focusHeadField(`bill-${field}`) || focusBillCell(field, 'units'),
    verify: saved && (() => keeping.verify(() => callBooks(getInvoice, { parameters: { id: saved.id } }))),
    send: async manner => {
      const lines = given.knowsOriginals
        ? withSameNet(dividedReturn(bill.lines, bill.tax, savedItems), totals.net, bill.tax)
        : bill.lines;
      const target = { docType, savedId: saved?.id ?? '', multiKey };
      const answer = await sendBill({ ...bill, lines }, target, manner);
      if (idsOf(answer).length) return answer;
      // The books have dropped the draft, though they made no bill.
      keeping.keeper.keepAsNew();
      throw new Error(NO_BILLS);
    },
    idsOf,
    warningOf: shortStockSentence,
    tell: (ids, warning) => void showBillSavedToast(ids, edit, router, { warning }),
    report: ({ length }) => {
      if (!edit && length && bill.read) reportReadBill(bill.read, bill, names);
    },
    print: canPrint ? (ids, request) => void printSavedBills(ids, request) : undefined,
    goOn: async ([id = '']) => {
      if (edit) {
        await showChanged(router, `/transactions/invoices/${id}`);
        return false;
      }
      if (!inward && (await goToNextStep())) return false;
      reloadAccounting();
      return true;
    },
  });
}

function goToProblem(problem: BillProblem | undefined): void {
  if (!problem) return;
  const { at, line } = problem;
  if (line !== undefined) {
    // What a line lacks may have no cell of its own, such as the discount of a dialog: then the item's cell takes the
    // focus.
    if (!focusBillCell(line, at)) focusBillCell(line, 'item');
    return;
  }
  focusHeadField(`bill-${at}`);
}
