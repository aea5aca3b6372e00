import { useRouter } from '@tanstack/react-router';
import { findPartyDoubts } from '@zarvo/bill-model/bill-checks';
import { datedAheadDoubts } from '@zarvo/bill-model/bill-dates';
import { DOC_NAMES, printsAsBill } from '@zarvo/bill-model/document-types';
import { isReceivedNoteType } from '@zarvo/bill-model/note';
import { validateNote } from '@zarvo/bill-model/note-checks';
import type { NoteTotals } from '@zarvo/bill-model/note-lines';
import { getInvoice } from '@zarvo/native-contract/books/bills/bills';
import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import { savedDocumentIds } from '@zarvo/native-contract/saved-documents';
import { useMemo } from 'react';
import type { DraftKeeping } from '~/entry/draft-keeping';
import { focusBillCell } from '~/entry/grid-cells';
import { focusHeadField } from '~/entry/head-field';
import { useEntrySave } from '~/entry/use-entry-save';
import { tellWhenSlow } from '~/kit/toast/tell-when-slow';
import { toast } from '~/kit/toast/toast';
import { printViewUrl } from '~/runtime/bills/print-addresses';
import { callBooks } from '~/runtime/books/call-books';
import { useCompanyInfo } from '~/runtime/company/company-info';
import { showChanged } from '~/runtime/navigation/leave-document';
import { workingDate } from '~/runtime/working-date';
import { halfPaperParams } from '../print-choices';
import { printView } from '../print-view';
import { showBillSavedToast } from '../saved-bill-toast';
import { askCodeDoubts, codeDoubts } from './code-doubts';
import { type NoteEntryDraftValue, noteToSend, noteValue } from './note-value';
import { sendNote } from './send-note';

interface SaveGiven {
  value: NoteEntryDraftValue;
  saved: SavedInvoice | undefined;
  totals: NoteTotals;
  keeping: DraftKeeping;
  clearTouched: () => void;
  onSaved: (typeId: string) => void;
}

/** Takes the note into the books, and on from there: to the printer and to the next one. */
export function useSaveNote({ value, saved, totals, keeping, clearTouched, onSaved }: SaveGiven) {
  const router = useRouter();
  const type = value.note.invoice_type;
  const before = useMemo(() => saved && noteValue(saved), [saved]);
  const headDoubtsOf = ({ note }: NoteEntryDraftValue) => [
    ...datedAheadDoubts(note, isReceivedNoteType(type), workingDate()),
    ...findPartyDoubts(note),
  ];
  const answered = before ? headDoubtsOf(before).map(({ text }) => text) : [];
  const headDoubts = headDoubtsOf(value).filter(({ text }) => !answered.includes(text));
  const filesReturns = Boolean(useCompanyInfo().data?.map.get('gstin'));
  const uncoded = filesReturns ? codeDoubts(value, before).filter(({ mayBeKnown }) => !mayBeKnown) : [];
  const focusCode = (key: string) => focusBillCell(key, 'hsn');
  return useEntrySave<unknown>({
    noun: 'note',
    savedKind: 'note',
    facts: { family: 'note', type, edit: saved !== undefined, lines: totals.lines, amount: totals.net },
    keeping,
    clearTouched,
    findProblems: () => {
      const problem = validateNote(noteToSend(value));
      return problem ? [problem] : [];
    },
    findDoubts: () => [...headDoubts, ...uncoded].map(({ text }) => text),
    askDoubts: filesReturns ? () => askCodeDoubts(value, before) : undefined,
    showProblem: sentence => {
      const head = headDoubts.find(({ text }) => text === sentence);
      const line = uncoded.find(({ text }) => text === sentence);
      if (head) focusHeadField(`note-${head.at}`);
      else if (line) focusCode(line.field);
    },
    showRefused: focusCode,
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

async function printNote(ids: readonly string[]): Promise<void> {
  try {
    await tellWhenSlow('Printing the note…', printView(printViewUrl(ids, halfPaperParams())));
  } catch (error) {
    console.error(error);
    toast.error('Saved, but the print view could not open.');
  }
}
