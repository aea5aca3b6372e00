import type { Collections } from '@zarvo/native-contract/books/records/records';

/** How a column is answered: a text is never null, and a list is kept as JSON. */
type FieldKind = 'text' | 'number' | 'json';

export interface Collection {
  fields: Record<string, FieldKind>;
  /** The fields that name a record of another collection, each with that collection's name. */
  expands?: Record<string, string>;
}

type KindOf<Value> = Value extends string ? 'text' : Value extends number ? 'number' : 'json';

/** Ties the collections here to those of the contract, field by field. */
type ToldCollections = {
  [Name in keyof Collections]: Collection & {
    fields: { [Field in Exclude<keyof Collections[Name], 'expand'>]: KindOf<Collections[Name][Field]> };
  };
};

/**
 * All collections that can be read as plain records. A request's names and fields are only looked up here and never
 * become SQL themselves.
 */
export const COLLECTIONS: Record<string, Collection> = {
  account_types: { fields: { id: 'text', name: 'text', display_order: 'number', statement: 'text' } },
  accounting_transaction_types: {
    fields: {
      id: 'text',
      description: 'text',
      voucher_types: 'json',
      cash_account_type: 'text',
      bank_account_type: 'text',
    },
  },
  company_info: { fields: { key: 'text', value: 'text' } },
  document_series: {
    fields: {
      id: 'text',
      series: 'text',
      current_number: 'number',
      multi_key: 'text',
      transaction_type: 'text',
      accounting_transaction_type: 'text',
    },
    expands: { transaction_type: 'transaction_types' },
  },
  item_categories: { fields: { id: 'text', name: 'text' } },
  journal_master: {
    fields: { id: 'text', adjustment_type: 'text', date: 'text', series_number: 'number' },
  },
  transaction_types: {
    fields: {
      id: 'text',
      invoice_type: 'text',
      description: 'text',
      account: 'text',
      cash_account: 'text',
      item_categories: 'json',
      trade_channel: 'text',
    },
  },
} satisfies ToldCollections;
