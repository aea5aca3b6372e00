/*
 * Gives the help text of the outstanding statements: a paragraph for the kind, then the keys and
 * habits they share. The variants decide whether the note on groups appears, so the help follows
 * the same setting as the list itself.
 */
import { type OutstandingKind, outstandingVariants } from './variants';

/**
 * The record is typed over the kinds, so a kind added to the variants won't compile until it has a
 * text here.
 */
const ABOUT: Record<OutstandingKind, string> = {
  customer:
    "The opening balance, the period's debits and credits and the closing balance of every customer, customer - supplier and farmer, by area.",
  supplier:
    "The opening balance, the period's debits and credits and the closing balance of every supplier and customer - supplier, by area.",
  representative:
    'The outstanding of the dealers or the farmers by representative (sales man), then by area.',
  category:
    "The outstanding with only the chosen item categories' bills and receipts in the period, by area or by representative. The opening and what settles it count for every category. Accounts with no opening and no category postings are left out.",
  detail:
    'The period split into sales, other debits, cash and bank receipts, sales returns and other credits, by area or by representative. Month wise shows the month totals.',
  group:
    'The debit or credit balance of every account of each account group as on the date, with the group totals.',
  creditors:
    'The debit or credit balance of every trade party and farmer as on the date. Statement chooses the print: creditors, debtors or unsecured loans.',
  'book-debits':
    'The debit (or credit) balances as on the date with the date of the last posting, split into balances booked within the number of days and those above it.',
};

/**
 * The note on sorting within groups is for kinds with a group title, as the model groups the lines
 * of those alone. It sends readers who want one overall order to the creditors and debtors
 * statement, which isn't split by area.
 */
export function OutstandingHelp({ kind }: { kind: OutstandingKind }) {
  return (
    <>
      <p>{ABOUT[kind]}</p>
      <p>
        Click a column title to sort by it, and again to reverse; Shift+click sorts within it. Enter opens the
        account's ledger. F2 marks accounts and F10 then prints only them; F8 marks all.
      </p>
      {outstandingVariants[kind].groupTitle && (
        <p>
          Accounts are sorted within their groups. Who owes most of all? Creditors/Debtors St. (7 A) has them
          in one list: sort it by the balance.
        </p>
      )}
      <p>Every choice is kept in the page address, so a copied link opens the same report.</p>
    </>
  );
}
