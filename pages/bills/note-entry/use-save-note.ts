import { useRouter } from '@tanstack/react-router';
import { findPartyDoubts } from '@zarvo/bill-model/bill-checks';
import { datedAheadDoubts } from '@zarvo/bill-model/bill-dates';
import { DOC_NAMES, printsAsBill } from '@zarvo/bill-model/document-types';
import { isReceivedNoteType } from '@zarvo/bill-model/note';
import { findNoteProblem, type NoteProblem } from '@zarvo/bill-model/note-checks';
import {
  findMixedDoubts,
  findNoteDoubts,
  findRateDoubts,
  findStateDoubts,
} from '@zarvo/bill-model/note-doubts';
import { isBlankNoteLine, type NoteTotals, noteTotals } from '@zarvo/bill-model/note-lines';
import { getInvoice } from '@zarvo/native-contract/books/bills/bills';
import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import { savedDocumentIds } from '@zarvo/native-contract/saved-documents';
import { useMemo } from 'react';
import type { DraftKeeping } from '~/entry/draft-keeping';
import { focusBillCell } from '~/entry/grid-cells';
import { focusHeadField } from '~/entry/head-field';
import { type AskedDoubt, useEntrySave } from '~/entry/use-entry-save';
import { tellWhenSlow } from '~/kit/toast/tell-when-slow';
import { toast } from '~/kit/toast/toast';
import { printViewUrl } from '~/runtime/bills/print-addresses';
import { callBooks } from '~/runtime/books/call-books';
import { useCompanyInfo } from '~/runtime/company/company-info';
import { showChanged } from '~/runtime/navigation/leave-document';
import { workingDate } from '~/runtime/working-date';
import { askEnteredTwice } from '../entered-twice';
import { halfPaperParams } from '../print-choices';
import { printView } from '../print-view';
import { showBillSavedToast } from '../saved-bill-toast';
import { askCodeDoubts, codeDoubts } from './code-doubts';
import { type NoteEntryDraftValue, noteToSend, noteValue } from './note-value';
import { sendNote } from './send-note';

interface SaveGiven {
  value: NoteEntryDraftValue;
  /** The name of the type that the party's account has; empty for none. */
  accountType: string;
  /** The GST rates that the books post. */
  gstRates: readonly number[];
  awaitsRates: boolean;
  saved: SavedInvoice | undefined;
  totals: NoteTotals;
  keeping: DraftKeeping;
  clearTouched: () => void;
  onSaved: (typeId: string) => void;
}

/** Takes the note into the books, and on from there: to the printer and to the next one. */
export function useSaveNote(given: SaveGiven) {
  const { value, accountType, gstRates, saved, totals, keeping, clearTouched, onSaved } = given;
  const router = useRouter();
  const type = value.note.invoice_type;
  const before = useMemo(() => saved && noteValue(saved), [saved]);
  const company = useCompanyInfo();
  const filesReturns = Boolean(company.data?.map.get('gstin'));
  const companyState = company.data?.map.get('state_code') ?? '';
  const doubtsOf = ({ note, lines }: NoteEntryDraftValue) => ({
    head: [
      ...datedAheadDoubts(note, isReceivedNoteType(type), workingDate()),
      ...findPartyDoubts(note),
      ...(filesReturns ? [...findNoteDoubts(note, accountType), ...findStateDoubts(note, companyState)] : []),
    ],
    rates: [...findRateDoubts(lines, gstRates), ...(filesReturns ? findMixedDoubts(note, lines) : [])],
  });
  const answered = before && doubtsOf(before);
  const found = doubtsOf(value);
  const headDoubts = found.head.filter(({ text }) => !answered?.head.some(one => one.text === text));
  const rateDoubts = found.rates.filter(({ text }) => !answered?.rates.some(one => one.text === text));
  const uncoded = filesReturns ? codeDoubts(value, before).filter(({ mayBeKnown }) => !mayBeKnown) : [];
  const problem = findNoteProblem(noteToSend(value));
  const focusCode = (key: string) => focusBillCell(key, 'hsn');
  return useEntrySave<unknown>({
    noun: 'note',
    savedKind: 'note',
    facts: { family: 'note', type, edit: saved !== undefined, lines: totals.lines, amount: totals.net },
    keeping,
    clearTouched,
    isReading: given.awaitsRates || company.isLoading,
    findProblems: () => (problem ? [problem.text] : []),
    findDoubts: () => [...headDoubts, ...rateDoubts, ...uncoded].map(({ text }) => text),
    askDoubts: () => askNoteDoubts(value, before, filesReturns, saved?.id ?? ''),
    showProblem: sentence => {
      if (problem) {
        goToProblem(problem, value);
        return;
      }
      const inHead = headDoubts.find(({ text }) => text === sentence);
      const rate = rateDoubts.find(({ text }) => text === sentence);
      const code = uncoded.find(({ text }) => text === sentence);
      if (inHead) focusHeadField(`note-${inHead.at}`);
      else if (rate) focusBillCell(rate.line, 'gst');
      else if (code) focusCode(code.field);
    },
    showRefused: field => focusHeadField(`note-${field}`) || focusCode(field),
    verify: saved && (() => keeping.verify(() => callBooks(getInvoice, { parameters: { id: saved.id } }))),
    send: manner => sendNote(noteToSend(value), saved?.id ?? '', manner),
    idsOf: answer => (saved ? [saved.id] : savedDocumentIds('note', answer)),
    tell: ids => void showBillSavedToast(ids, saved !== undefined, router, { told: DOC_NAMES[type] }),
    print: printsAsBill(type) ? ids => void printNote(ids) : undefined,
    goOn: async () => {
      if (saved) {
        await showChanged(router, `/transactions/invoices/${saved.id}`);
        return false;
      }
      onSaved(value.typeId);
      return true;
    },
  });
}

function goToProblem({ at, line }: NoteProblem, { lines, typeId }: NoteEntryDraftValue): void {
  if (line === undefined) {
    // Books are listed once the type is chosen.
    focusHeadField(`note-${at === 'book' && !typeId ? 'type' : at}`);
    return;
  }
  const filled = lines.filter(({ item }) => !isBlankNoteLine(item));
  focusBillCell((filled[line] ?? lines[0])?.key ?? '', at);
}

/** A note that the shop issues lacks codes at most, and one that came may have been entered before. */
async function askNoteDoubts(
  value: NoteEntryDraftValue,
  before: NoteEntryDraftValue | undefined,
  filesReturns: boolean,
  savedId: string,
): Promise<AskedDoubt[]> {
  const { invoice_type: type } = value.note;
  if (isReceivedNoteType(type)) {
    const { items } = noteToSend(value);
    const bills = items.map(({ original_invoice_number }) => original_invoice_number);
    const typed = { ...value.note, credited: { amount: noteTotals(items).net, bills } };
    return askEnteredTwice(type, typed, savedId, before?.note);
  }
  return filesReturns ? askCodeDoubts(value, before) : [];
}

async function printNote(ids: readonly string[]): Promise<void> {
  try {
    await tellWhenSlow('Printing the note…', printView(printViewUrl(ids, halfPaperParams())));
  } catch (error) {
    console.error(error);
    toast.error('Saved, but the print view could not open.');
  }
}
