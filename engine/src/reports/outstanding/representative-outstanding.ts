import type { RepresentativeOutstandingRow } from '@zarvo/native-contract/books/reports/outstanding/representative-outstanding';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { areaLabel } from '@zarvo/values/area-label';
import { accountSums } from '../../figures/account-sums';
import { rupees } from '../../figures/amounts';
import type { Period } from '../../figures/year-bounds';

type Customer = Omit<RepresentativeOutstandingRow, 'opening' | 'debits' | 'credits' | 'closing'>;

const CUSTOMERS = `
  SELECT accounts_master.id AS account_id, display_name AS account_name, trade_name, phone,
    account_types.name AS account_type, account_group, representative AS group_name, area, city
  FROM accounts_master JOIN account_types ON account_types.id = account_type
  WHERE account_types.name IN ('Customer', 'Customer - Supplier', 'Farmer')
  ORDER BY display_name COLLATE NOCASE`;

export function representativeOutstanding(
  database: BooksDatabase,
  period: Period,
  choice: { include_zero: boolean },
): RepresentativeOutstandingRow[] {
  const sums = accountSums(database, period);
  return rows<Customer & { city: string }>(database, CUSTOMERS).flatMap(({ city, ...customer }) => {
    const { opening, debit, credit } = sums.get(customer.account_id) ?? { opening: 0, debit: 0, credit: 0 };
    if (!choice.include_zero && !opening && !debit && !credit) return [];
    return {
      ...customer,
      area: areaLabel({ area: customer.area, city }),
      opening: rupees(opening),
      debits: rupees(debit),
      credits: rupees(credit),
      closing: rupees(opening + debit - credit),
    };
  });
}
