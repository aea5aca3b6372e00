/*
 * Works out whether a photo bill can be saved, held as a draft or started over, and carries these
 * out. useFinishBill gathers problems and doubts from the bill as it would be saved and hands them
 * to useEntrySave, which runs the save; it returns the actions with the flags that enable them. An
 * effect keeps a draft as soon as a read bill can make one. Saving, holding and starting over all
 * empty the shared photo bill through resetPhotoBill, so anything still needed from it must be
 * taken before that.
 */
import { useRouter } from '@tanstack/react-router';
import { type BillProblem, findBillDoubts, findBillProblems } from '@zarvo/bill-model/bill-checks';
import { datedAheadDoubts } from '@zarvo/bill-model/bill-dates';
import { lineUnits } from '@zarvo/bill-model/bill-line';
import { inwardItemsPayload } from '@zarvo/bill-model/bill-payload';
import { savedDocumentIds } from '@zarvo/native-contract/saved-documents';
import { useEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import { focusBillCell } from '~/entry/grid-cells';
import { focusHeadField } from '~/entry/head-field';
import { useEntrySave } from '~/entry/use-entry-save';
import { focusWhen } from '~/kit/keyboard/focus-rules';
import { focusAndSelect } from '~/kit/keyboard/page-elements';
import { useScreenKeys } from '~/kit/keyboard/screen-keys';
import { focusMainStart } from '~/kit/keyboard/screen-start';
import { toast } from '~/kit/toast/toast';
import { errorMessage } from '~/runtime/books/api-error';
import { clearBillRead } from '~/runtime/photo-bill/bill-read-run';
import type { PhotoBillState } from '~/runtime/photo-bill/photo-bill';
import { resetPhotoBill } from '~/runtime/photo-bill/photo-bill-store';
import { isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { workingDate } from '~/runtime/working-date';
import { findGoodsDoubts, findOpenGoods } from '../bill-entry/goods-doubts';
import { sendBill } from '../bill-entry/send-bill';
import { useStrayLines } from '../bill-entry/use-stray-lines';
import { useWaitingGoods } from '../bill-entry/use-waiting-goods';
import { reportReadBill } from '../report-read-bill';
import { showBillSavedToast } from '../saved-bill-toast';
import {
  completeDraft,
  keepPhotoBillDraft,
  keepPhotoBillDraftQuietly,
  removeDraft,
  sendFinished,
} from './photo-bill-draft';
import type { PhotoBillEntry } from './use-photo-bill-entry';

const HELD_TOAST_MS = 10_000;
/**
 * Stands outside the hook so that it is the same array on every render; a literal in the call
 * would be a new one each time.
 */
const ALL_CATEGORIES: readonly string[] = [];

/** The ways out of a photo bill: into the books, into Drafts, or away with it. */
export function useFinishBill(entry: PhotoBillEntry) {
  const { bill, toSave, makeDraft, books, checks, lists, accountNames, isInFront } = entry;
  const router = useRouter();
  const { draft, lines, inPlace, totals } = toSave;
  const { transaction_type: typeId } = bill.fields ?? {};
  const type = books.types.find(({ id }) => id === typeId);
  const stray = useStrayLines({
    saved: undefined,
    multiKey: '',
    lines: inPlace,
    allowedCategories: type?.item_categories ?? ALL_CATEGORIES,
    masters: lists.masters,
    categories: lists.categories,
    typeName: type?.description ?? '',
  });
  const [isHolding, setHolding] = useState(false);
  const [notDone, setNotDone] = useState('');
  // Narrows the draft for the steps that can't do without it. The throw comes before sendBill is
  // called, so no request is made from a bill without a supplier.
  const made = () => {
    if (!draft) throw new Error('Choose the supplier first.');
    return draft;
  };

  const invoice = draft?.value.invoice;
  // Without an invoice nothing is checked, so an empty list doesn't mean that the bill is ready;
  // canSave asks for the draft separately.
  const problems = invoice ? findBillProblems(invoice, lines, 'PIN') : [];
  const { other_paper = '', checks: [firstCheck = ''] = [] } = bill.read?.result ?? {};
  // A non-empty other_paper turns the first check of the read into a doubt, which is put before
  // all others. Its place 'number' lets showProblem lead to the head field read-number.
  const otherPaper = other_paper && { text: `${firstCheck} Save again to take it as one.`, at: 'number' };
  const doubts: BillProblem[] = invoice
    ? [
        ...(otherPaper ? [otherPaper] : []),
        ...datedAheadDoubts(invoice, true, workingDate()),
        ...findBillDoubts(invoice, lines, 'PIN'),
      ]
    : [];

  const { waitingGoods, isReading: awaitsGoods } = useWaitingGoods('PIN', invoice, '');
  const received = invoice?.posting_date ?? '';
  const openGoods = findGoodsDoubts(lines, findOpenGoods(lines, waitingGoods), 'PIN', received);
  // The place is set after the spread, so it replaces the cell that the doubt named, while its
  // line is kept.
  const goodsDoubts = openGoods.map(({ text, ...place }) => ({
    ...place,
    at: 'units',
    text: `${text} Save the bill as a draft to link them there.`,
  }));

  const saving = useEntrySave<unknown>({
    noun: 'bill',
    savedKind: 'invoice',
    facts: {
      family: 'bill',
      type: 'PIN',
      edit: false,
      lines: totals.lines,
      amount: totals.net,
      multi_book: false,
    },
    keeping: {
      send: (headers, request) => sendFinished(made(), headers, request),
      complete: completeDraft,
      typedByHand: [bill.fields, bill.party, inwardItemsPayload(lines)],
    },
    // The reset is drawn at once, so that a focus move after it meets the emptied screen and not
    // the old fields.
    clearTouched: () => {
      setNotDone('');
      flushSync(resetPhotoBill);
    },
    isReading: awaitsGoods || entry.isHistoryPending,
    // Of the checks, only those of level 'stop' hold the save back; the others don't reach
    // useEntrySave.
    findProblems: () => [
      ...[...problems, ...stray.problems].map(({ text }) => text),
      ...checks.filter(({ level }) => level === 'stop').map(({ text }) => text),
    ],
    findDoubts: () => doubts.map(({ text }) => text),
    findLastDoubts: () => goodsDoubts.map(({ text }) => text),
    // Only the sentence comes back, so its place is found by the exact text, and of two equal
    // sentences the first wins. Sentences from checks have no place in these lists and fall
    // through to showMissing, as does a place whose cell or field can't be focused.
    showProblem: sentence => {
      const found = [...problems, ...stray.problems, ...doubts, ...goodsDoubts].find(
        ({ text }) => text === sentence,
      );
      const isShown = found?.line
        ? focusBillCell(found.line, found.at)
        : found && focusHeadField(`read-${found.at}`);
      if (!isShown) showMissing(bill);
    },
    // The lines of toSave replace those in the draft's value; report below puts the bill together
    // in the same way, so it tells of what was sent.
    send: manner =>
      sendBill({ ...made().value, lines }, { docType: 'PIN', savedId: '', multiKey: '' }, manner),
    idsOf: answer => savedDocumentIds('invoice', answer),
    tell: ids => void showBillSavedToast(ids, false, router),
    report: () => {
      const names = { masters: lists.masters, accountNames };
      if (bill.record) reportReadBill(bill.record, { ...made().value, lines }, names);
    },
    goOn: async () => {
      focusMainStart();
      return false;
    },
  });

  const isBusy = saving.submitting || isHolding;
  const isKept = bill.draft !== null;
  // True from the moment a read bill can make a draft until bill.draft is set. It is off while a
  // save or a hold runs, so that the effect doesn't start another draft beside it.
  const needsDraft = isInFront && bill.read !== null && draft !== undefined && !isKept && !isBusy;
  useEffect(() => {
    if (needsDraft) void keepPhotoBillDraftQuietly(makeDraft, true);
  }, [needsDraft, makeDraft]);

  const holdPhotoBill = async () => {
    setHolding(true);
    setNotDone('');
    try {
      // Without an id nothing was kept: the bill stays on the screen with no toast, and finally
      // still ends the holding.
      const id = await keepPhotoBillDraft(makeDraft);
      if (!id) return;
      const open = () => {
        void router.navigate({ to: '/transactions/invoice-inward/new', search: { draft: id } });
      };
      toast.success('Kept in Drafts', { durationMs: HELD_TOAST_MS, action: { label: 'Open', run: open } });
      saving.forgetProblems();
      // Comes last, after the draft is kept: an error on the way leaves the bill where it was,
      // with the reason in notDone.
      startAfresh();
    } catch (error) {
      setNotDone(errorMessage(error));
    } finally {
      setHolding(false);
    }
  };

  const startPhotoBillOver = async () => {
    // The draft goes first. If its removal throws, nothing below runs, the bill stays, and the
    // error reaches the confirmation that called this.
    await removeDraft();
    setNotDone('');
    saving.forgetProblems();
    clearBillRead();
    resetPhotoBill();
  };

  // Either one being set keeps hold and save off; both must be null before the bill can leave.
  const isReading = bill.reading !== null || bill.answered !== null;
  const canWrite = !isReadOnlyRuntime(useRuntime());
  const canHold = bill.read !== null && draft !== undefined && !isBusy && !isReading && canWrite;
  // A bill without lines can be held but not saved.
  const canSave = canHold && lines.length > 0;
  useScreenKeys({
    save: { run: () => void saving.submit(), enabled: canSave, when: focusWhen.anywhere },
    hold: {
      run: () => void holdPhotoBill(),
      label: 'Save as draft',
      enabled: canHold,
      when: focusWhen.anywhere,
    },
  });
  return {
    savePhotoBill: saving.submit,
    holdPhotoBill,
    startPhotoBillOver,
    problems: saving.problems,
    isUnseen: saving.isUnseen,
    notDone,
    isSaving: saving.submitting,
    isHolding,
    isBusy,
    isReading,
    canWrite,
    canHold,
    canSave,
  };
}

export type FinishBill = ReturnType<typeof useFinishBill>;

/** Brings the user to the first choice that only he can make. */
function showMissing({ fields, lines }: PhotoBillState): void {
  // The type comes before the series, and both come before the lines.
  const field = !fields?.transaction_type ? 'read-type' : !fields.document_series ? 'read-book' : '';
  const select = document.getElementById(field);
  // A line still needs the user when it has no bill line, which leads to its item cell, or when
  // its units aren't above 0, which leads to the units. Skipped lines are passed over.
  const open = lines.find(({ line, skipped }) => !skipped && !(line && lineUnits(line) > 0));
  if (select) focusAndSelect(select);
  else if (open) focusBillCell(open.id, open.line ? 'units' : 'item');
}

function startAfresh(): void {
  // Drawn before the focus moves, which would otherwise land on a screen about to be replaced.
  flushSync(resetPhotoBill);
  focusMainStart();
}
