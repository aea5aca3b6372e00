/*
 * Composes the printed paper of a single account from the shared ledger paper, with its own title,
 * heading lines and totals, and the confirmation letter after the rows. The closing balance is
 * taken from the ledger for both the last total and the letter, so the two agree.
 */
import { formatBalance, formatFixedAmount } from '~/kit/figures/formats';
import type { ReportPaper } from '~/kit/report/list-prints';
import type { Period } from '~/kit/report/period';
import { dateRangeLine } from '~/kit/report/print/print-model';
import { ledgerPaper } from '../ledger-paper';
import { buildLedgerView, type LedgerAccount } from '../ledger-view';
import { ConfirmationLetter, type ConfirmationLetterProps } from './confirmation-letter';

/** The paper of one account: its statement, and below it the letter. */
export function confirmationPaper(
  ledger: LedgerAccount,
  { start, end }: Period,
  letter: Pick<ConfirmationLetterProps, 'company' | 'account' | 'dated'>,
): ReportPaper {
  const { name, closing } = ledger;
  // An opening of zero is left out, since it isn't worth a line to the party.
  const view = buildLedgerView([{ ...ledger, opening: ledger.opening || null }]);
  // Debit and credit are totalled with the opening counted in.
  const { debit, credit } = view.withOpenings;
  // The ledger paper is spread first, so that the title, lines, rows and totals below replace its
  // own; moved to the end, it would undo them.
  return {
    ...ledgerPaper(view, { balance: false, dateTitle: 'Tr.Date', descriptionTitle: 'Particulars' }, []),
    isWhole: true,
    isLetter: true,
    title: 'ACCOUNT CONFIRMATION',
    lines: [
      { label: ['Account Name : ', <b key="name">{name.toUpperCase()}</b>] },
      { label: dateRangeLine(start, end) },
    ],
    choices: [],
    rows: view.rows,
    totals: [
      { label: 'Totals', values: { debit: formatFixedAmount(debit), credit: formatFixedAmount(credit) } },
      { label: `Closing Balance ${formatBalance(closing)}`, values: {} },
    ],
    emptyText: 'No entries in the period.',
    after: <ConfirmationLetter {...letter} name={name} balance={closing} start={start} end={end} />,
  };
}
