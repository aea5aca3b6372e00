import { type BooksDatabase, tuples } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import type { TaxAccounts, TaxAmounts } from '../figures/taxed-line';
import { hasOutputTax, type InvoiceType } from '../schema/invoice-type';

export const TAXES = ['cgst', 'sgst', 'igst'] as const;

export const NO_TAX_ACCOUNTS: TaxAccounts = { cgst_account: null, sgst_account: null, igst_account: null };

/**
 * Gives the accounts to which the taxes of a line are posted, on documents of this type. Tax that nobody charged was
 * only worked out of the price, and is part of what the goods cost.
 */
export function gstAccounts(
  database: BooksDatabase,
  type: InvoiceType,
  isCharged: boolean,
): (line: TaxAmounts) => TaxAccounts {
  const direction = hasOutputTax(type) ? 'output' : 'input';
  if (direction === 'input' && !isCharged) return () => NO_TAX_ACCOUNTS;
  const rows = tuples(database, 'SELECT tax, account FROM gst_accounts WHERE direction = ?', direction);
  const accounts = new Map(rows as [string, string][]);
  return line => {
    const posted = { ...NO_TAX_ACCOUNTS };
    for (const tax of TAXES) {
      if (line[`${tax}_amount`] === 0) continue;
      const account = accounts.get(tax);
      if (!account) {
        throw new Refusal(
          400,
          `There is no account for ${direction} ${tax.toUpperCase()}. Restore the latest backup, or ask for help.`,
        );
      }
      posted[`${tax}_account`] = account;
    }
    return posted;
  };
}
