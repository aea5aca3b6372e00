import * as z from 'zod/mini';
import { endpoint } from '../../endpoint';
import type { AccountType } from '../accounts/account-types';
import type { CompanyInfoEntry } from '../company/company';
import type { DocumentBookFields } from '../document-books/document-books';
import type { ItemCategory } from '../items/items';
import type { AccountingTransactionType, DocumentSeries } from '../vouchers/vouchers';

/** All lists that can be read, each with its records. */
export interface Collections {
  account_types: AccountType & { statement: string };
  accounting_transaction_types: AccountingTransactionType;
  company_info: CompanyInfoEntry;
  document_series: DocumentSeries;
  item_categories: ItemCategory;
  journal_master: { id: string; adjustment_type: string; date: string; series_number: number };
  transaction_types: DocumentBookFields & { id: string };
}

/** Lists that many screens choose from, read as they stand in the books. */
export const listRecords = endpoint('GET', '/api/collections/:collection/records', {
  query: z.object({
    perPage: z._default(z.coerce.number().check(z.int(), z.gte(1), z.lte(500)), 500),
    /** Fields joined by commas, a leading "-" for falling; `created` is the order in which records were made. */
    sort: z.optional(z.string()),
    /** One condition, such as `adjustment_type='CNI'`. */
    filter: z.optional(z.string()),
    /** Fields joined by commas; all when it is left out. */
    fields: z.optional(z.string()),
    /** Adds the record that a field points at, under `expand`. */
    expand: z.optional(z.string()),
  }),
}).answers<{ items: Record<string, unknown>[] }>();
