import { useRouter } from '@tanstack/react-router';
import { datedAheadDoubt } from '@zarvo/bill-model/bill-dates';
import { filledJournalEntries, type VoucherTotals, voucherKindOfCode } from '@zarvo/bill-model/voucher';
import {
  createAccountingVoucher,
  getAccountingVoucher,
  updateAccountingVoucher,
} from '@zarvo/native-contract/books/vouchers/vouchers';
import { savedDocumentIds } from '@zarvo/native-contract/saved-documents';
import type { DraftKeeping } from '~/entry/draft-keeping';
import { focusBillCell } from '~/entry/grid-cells';
import { type AskedDoubt, useEntrySave } from '~/entry/use-entry-save';
import { focusAndSelect } from '~/kit/keyboard/page-elements';
import { callBooks } from '~/runtime/books/call-books';
import { showChanged } from '~/runtime/navigation/leave-document';
import { workingDate } from '~/runtime/working-date';
import { printSavedSlips } from '../print-slips';
import { showVouchersSavedToast } from '../saved-vouchers-toast';
import { askEnteredNote } from './entered-note';
import { askPaidCheques } from './paid-cheques';
import { voucherBody, voucherProblem } from './send-voucher';
import {
  type CarriedHeader,
  kindOf,
  noteTypeOf,
  type SavedVoucher,
  type VoucherDraftValue,
  voucherAmount,
} from './voucher-draft-value';

interface SaveGiven {
  value: VoucherDraftValue;
  saved: SavedVoucher | undefined;
  totals: VoucherTotals;
  keeping: DraftKeeping;
  clearTouched: () => void;
  isDateTyped: () => boolean;
  onSaved: (header: CarriedHeader) => void;
}

/** Takes the entry into the books, and on from there: to the printer and to the next one. */
export function useSaveVoucher(given: SaveGiven) {
  const { value, saved, totals, keeping, clearTouched, isDateTyped, onSaved } = given;
  const router = useRouter();
  const { voucher } = value;
  const noteType = noteTypeOf(voucher);
  const kind = kindOf(voucher);
  const id = saved?.detail.id;
  const amount = voucherAmount(value, totals);

  return useEntrySave<unknown>({
    noun: noteType ? 'note' : 'voucher',
    savedKind: 'voucher',
    facts: {
      family: 'voucher',
      type: noteType ?? kind,
      edit: saved !== undefined,
      lines: totals.rows,
      amount: totals.debit || totals.credit,
    },
    keeping,
    clearTouched,
    findProblems: () => {
      const problem = voucherProblem(value, saved !== undefined);
      return problem ? [problem.message] : [];
    },
    findDoubts: () => {
      const date = voucher.transaction_date;
      const doubt = date === saved?.form.transaction_date ? '' : datedAheadDoubt(date, workingDate());
      return doubt ? [doubt] : [];
    },
    askDoubts: doubtsToAsk(value, saved),
    showProblem: () =>
      void showField(voucherProblem(value, saved !== undefined)?.field ?? 'transactionDate', value),
    // Brings the user to a refused field. The books count only the filled rows, since no others are sent.
    showRefused: field =>
      showField(field, {
        ...value,
        rows: value.rows.filter(({ entry }) => filledJournalEntries([entry]).length),
      }),
    verify:
      id === undefined
        ? undefined
        : () => keeping.verify(() => callBooks(getAccountingVoucher, { parameters: { id } })),
    send: manner => {
      const body = voucherBody(value, saved);
      return id === undefined
        ? callBooks(createAccountingVoucher, { body, ...manner })
        : callBooks(updateAccountingVoucher, { parameters: { id }, body, ...manner });
    },
    idsOf: answer => (id === undefined ? savedDocumentIds('voucher', answer) : [id]),
    tell: ids =>
      void showVouchersSavedToast(
        { ids, kind, noteType, count: totals.rows, amount, edit: id !== undefined },
        router,
      ),
    print: (ids, request) => void printSavedSlips(ids, request),
    goOn: async () => {
      if (id !== undefined) {
        await showChanged(router, `/transactions/accounting/vouchers/${id}`);
        return false;
      }
      onSaved(carriedHeader(value, isDateTyped()));
      return true;
    },
  });
}

/** Only the books know whether somebody has entered the same paper or cheque already. */
function doubtsToAsk(
  value: VoucherDraftValue,
  saved: SavedVoucher | undefined,
): (() => Promise<AskedDoubt[]>) | undefined {
  const { transaction_type: type, adjustment_type: note } = value.voucher;
  const body = () => voucherBody(value, saved);
  if (type === 'BP') return () => askPaidCheques(body(), saved);
  if (note !== 'CNR' && note !== 'DNR') return undefined;
  return () => askEnteredNote(note, body(), saved);
}

function carriedHeader({ voucher }: VoucherDraftValue, isDateTyped: boolean): CarriedHeader {
  const { transaction_type, transaction_type_id, payment_mode, adjustment_type } = voucher;
  const { document_series, cash_bank_account, transaction_date } = voucher;
  return {
    transaction_type,
    transaction_type_id,
    payment_mode,
    document_series,
    cash_bank_account,
    ...(isDateTyped && { transaction_date }),
    ...(adjustment_type && { adjustment_type }),
  };
}

/**
 * Focuses a field, and tells whether it is there. Rows out of sight have no fields yet: the grid finds theirs by the
 * row.
 */
function showField(field: string, { voucher, rows }: VoucherDraftValue): boolean {
  const [, cell = '', place = ''] = /^entry-(\w+)-(\d+)$/.exec(field) ?? [];
  const row = rows[Number(place)];
  if (cell && row) {
    const isAmount = cell === 'debit' || cell === 'credit';
    const isJournal = voucherKindOfCode(voucher.transaction_type) === 'journal';
    return focusBillCell(row.key, isAmount && !isJournal ? 'amount' : cell);
  }
  const element = document.getElementById(field);
  if (element) focusAndSelect(element);
  return element !== null;
}
