/*
 * Keeps the cost of purchased goods in step with the accounts their charges are booked on. An
 * account update that alters whether it belongs to the balance sheet leads to a new sharing of
 * charges on the bills concerned, and from there to new journal rows.
 */
import { rows, values } from '@zarvo/service/database';
import { balanceSheetAccounts } from '../figures/account-statement';
import { shareCharges } from '../figures/line-cost';
import type { TaxedLine } from '../figures/taxed-line';
import type { Change, Row } from '../writing/change';
import { moveStock } from './move-stock';

/** Changes an account whose type or statement may be another one then: what its charges make goods cost follows. */
export function updatePlacedAccount(change: Change, id: string, account: Row): void {
  // A function, because the answer comes from the stored account and must be read once before the
  // update and once after it.
  const comesBack = () => balanceSheetAccounts(change.database, [id]).has(id);
  const before = comesBack();
  change.update('accounts_master', id, account);
  if (comesBack() !== before) shareChargesAnew(change, id);
}

const SHARES = ['added', 'added_tax', 'deducted'] as const;

type SharedLine = TaxedLine &
  Record<(typeof SHARES)[number], number> & { id: string; account: string | null };

const LINES = `
  SELECT id, ${SHARES}, line_type, account, taxable_amount, net_amount, cgst_amount, sgst_amount, igst_amount, cgst_account,
    sgst_account, igst_account
  FROM invoice_items WHERE invoice = ? ORDER BY position`;

/** Brings the cost of all goods in line that were bought with a charge on this account. */
export function shareChargesAnew(change: Change, account: string): void {
  const { database } = change;
  // The ledger narrows the search to entries posted on the account; the bill must also have a line
  // on it that is not an item.
  const bills = values<string>(
    database,
    `SELECT bill.id FROM invoice_master bill WHERE invoice_type IN ('PIN', 'PR')
       AND entry IN (SELECT entry FROM ledger WHERE account = @account)
       AND EXISTS (SELECT 1 FROM invoice_items WHERE invoice = bill.id AND account = @account AND line_type <> 'ITEM')`,
    { account },
  );
  for (const id of bills) {
    const lines = rows<SharedLine>(database, LINES, id);
    const shares = shareCharges(database, lines);
    // Shares are matched to lines by position in the list. Lines whose three figures are unchanged
    // are not written.
    const changed = lines.flatMap((line, index) => {
      const share = shares[index];
      return share && SHARES.some(name => share[name] !== line[name]) ? { id: line.id, share } : [];
    });
    for (const line of changed) change.update('invoice_items', line.id, { ...line.share });
    // This comes after all line updates, since the journal reads the shares back from the stored
    // lines.
    if (changed.length) moveStock(change, { kind: 'invoice', id });
  }
}
