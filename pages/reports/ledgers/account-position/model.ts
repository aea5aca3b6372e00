/*
 * Turns the answer about one account's position into the flat rows of the list. Each section
 * becomes a heading row, followed by its documents when its id is among the open ones. The
 * documents come from two places, the pending cheques or the details of the section, and
 * `documentsOf` brings both to the same row shape.
 */
import type {
  AccountPosition,
  PositionSection,
} from '@zarvo/native-contract/books/reports/ledgers/account-summary';
import type { ListLine } from '~/kit/report/report-view';
import { signedBalance } from '../ledger-answers';

export interface PositionRow extends ListLine {
  kind: 'section' | 'document';
  /** The id of the row's section. */
  section: string;
  label: string;
  date: string;
  reference: string;
  quantity: number;
  debit: number;
  credit: number;
  /** The id of the bill that a document's row opens. */
  invoice: string;
  /** How many documents a section has; other rows have none. */
  count: number;
  open: boolean;
}

/**
 * The values of a row that has no document behind it; headings and documents both start from these
 * and override what they have.
 */
const NO_DOCUMENT = { date: '', reference: '', quantity: 0, invoice: '', count: 0, open: false };

/** The sections of the balance, with the documents under each that is open; the closing is above zero in debit. */
export function buildAccountPosition(
  position: AccountPosition | undefined,
  open: readonly string[],
): { rows: PositionRow[]; closing: number } {
  // Before there is an answer the list is empty and the closing zero, so callers need no case of
  // their own.
  if (!position) return { rows: [], closing: 0 };
  const rows = position.rows.flatMap(section => {
    const { id, desc: label, debit, credit } = section;
    const documents = documentsOf(position, section);
    // An id left in `open` for a section without documents has no effect.
    const isOpen = documents.length > 0 && open.includes(id);
    const heading: PositionRow = {
      ...NO_DOCUMENT,
      kind: 'section',
      id,
      section: id,
      label,
      debit,
      credit,
      count: documents.length,
      open: isOpen,
    };
    // The heading keeps its own amount when open, so adding up all rows would count the documents
    // twice; the closing comes from the answer instead.
    return isOpen ? [heading, ...documents] : [heading];
  });
  return { rows, closing: signedBalance(position.closing_balance, position.closing_balance_is_credit) };
}

function documentsOf(
  position: AccountPosition,
  { id: section, debit, credit }: PositionSection,
): PositionRow[] {
  const document = { ...NO_DOCUMENT, kind: 'document', section } as const;
  // Cheques have a list of their own without ids, so their place makes one, such as
  // `pending_cheques:0`. They stand in debit whatever side the section is on.
  if (section === 'pending_cheques') {
    return position.pending_cheques.map((cheque, place) => ({
      ...document,
      id: `${section}:${place}`,
      label: cheque.narration || `Cheque ${cheque.cheque_number}`,
      date: cheque.date,
      reference: cheque.cheque_number || cheque.voucher_number,
      debit: cheque.amount,
      credit: 0,
    }));
  }
  // The documents take the side of their section, as a detail has an amount but no side. Goods of
  // 0 debit and 100 credit put a detail of 100 in credit; a section with both at zero, or with any
  // debit, puts its details in debit.
  const inCredit = credit !== 0 && debit === 0;
  return position.details
    .filter(detail => detail.section === section)
    .map(({ id, item_name, date, reference, quantity, amount, invoice_id }) => ({
      ...document,
      id: `${section}:${id}`,
      label: item_name,
      date,
      reference,
      quantity,
      debit: inCredit ? 0 : amount,
      credit: inCredit ? amount : 0,
      invoice: invoice_id,
    }));
}
