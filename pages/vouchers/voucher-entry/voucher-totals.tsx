/*
 * Shows the totals below the entry. The kind selects both the figures and the label of the net
 * amount; receipts and payments share moneyFigures, which adds the balance of the chosen cash or
 * bank account.
 */
import { formatMoney } from '@zarvo/values/format';
import { roundToPaise } from '@zarvo/values/rounding';
import { DocTotals } from '~/kit/document/doc-section';
import { formatAccountBalance } from '~/masters/account-rules';
import type { VoucherEntryState } from './use-voucher';

const NET_LABELS = {
  receipt: 'Total received',
  payment: 'Total paid',
  journal: 'Total',
  note: 'Note amount',
};

export function VoucherTotals({ entry }: { entry: VoucherEntryState }) {
  const { header, totals, amount } = entry;
  const { kind } = header;
  // A note has no figures of its own, since its net amount says it all.
  const figures = {
    note: [],
    journal: [
      { label: 'Rows', value: String(totals.rows) },
      { label: 'Debit', value: formatMoney(totals.debit) },
      { label: 'Credit', value: formatMoney(totals.credit) },
      ...(totals.difference ? [{ label: 'Difference', value: differenceText(totals.difference) }] : []),
    ],
    receipt: moneyFigures(entry),
    payment: moneyFigures(entry),
  };
  return (
    <DocTotals
      label={kind === 'journal' ? 'Journal totals' : 'Totals'}
      figures={figures[kind]}
      netLabel={NET_LABELS[kind]}
      net={formatMoney(amount)}
    />
  );
}

/** What the two sides differ by: "500.00 Dr" when the debits exceed. */
export function differenceText(difference: number): string {
  return formatAccountBalance(difference);
}

/** The figures for what is in the till or the bank now, and what will be there. */
function moneyFigures({ header, totals, amount }: VoucherEntryState) {
  const { voucher, accountsById, edit, kind } = header;
  const rows = { label: 'Rows', value: String(totals.rows) };
  const balance = accountsById.get(voucher.cash_bank_account)?.balance;
  // Without a known balance only the row count is shown; a balance of 0 is known and does appear.
  if (balance === undefined) return [rows];
  // With 1,000 in the till, a receipt of 250 leads to 1,250 and a payment of 250 to 750.
  const after = balance + (kind === 'payment' ? -amount : amount);
  // An edit, or an entry still without an amount, shows just the present balance.
  const next = !edit && amount ? ` → ${formatAccountBalance(roundToPaise(after))}` : '';
  const label = voucher.payment_mode === 'Bank' ? 'Bank balance' : 'Cash balance';
  return [rows, { label, value: `${formatAccountBalance(balance)}${next}` }];
}
