/*
 * Adds up one company's trade from two sources, the lines that have goods and the shares of notes
 * that have none, into a row for each party. Both sources come in paise and meet in one map, where
 * the document type picks the column. Stock is valued apart from them, on two days, and its rows
 * stand around those of the parties. Units without a cost yet, and notes that belong to no
 * company, are told in notices.
 */
import type { CompanyAnalysisRow } from '@zarvo/native-contract/books/reports/analytics/company-analysis';
import type { BooksDatabase } from '@zarvo/service/database';
import { addDays } from '@zarvo/values/calendar-date';
import { counted, formatMoney } from '@zarvo/values/format';
import { partyKey } from '@zarvo/values/party-key';
import { compareText } from '@zarvo/values/text-order';
import { rupees, units } from '../../figures/amounts';
import { billLines } from '../../figures/bill-lines';
import { itemsByName } from '../../figures/items-by-name';
import { LINE_COST, type TaxMode } from '../../figures/line-cost';
import { stockWorth, valueStockOf } from '../../figures/value-stock';
import type { Period } from '../../figures/year-bounds';
import { partyDetails } from '../lines/party-details';
import { companyNotes } from './company-notes';

/**
 * This table decides which types are read, which column each adds to and which columns become
 * rupees. A new type also needs its column in NOTHING, or its rows would have no number to add to.
 */
const FIGURES = {
  PIN: 'purchase_amount',
  PR: 'purchase_returns',
  CNR: 'credit_notes_received',
  DNR: 'debit_notes_received',
  SIN: 'sales_amount',
  SR: 'return_amount',
  DNI: 'debit_notes_issued',
  CNI: 'credit_notes_issued',
} as const;

type DocumentType = keyof typeof FIGURES;

const NOTHING = {
  opening_stock: 0,
  purchase_amount: 0,
  purchase_returns: 0,
  credit_notes_received: 0,
  debit_notes_received: 0,
  sales_amount: 0,
  return_amount: 0,
  debit_notes_issued: 0,
  credit_notes_issued: 0,
  closing_stock: 0,
};

/** SQL that keeps, of the lines of bills, the goods of the item company that `@company` names. */
export const OF_COMPANY = `product_id IN (
  SELECT item.id FROM item_companies JOIN stock_groups product ON product.company = item_companies.id
  JOIN stock item ON item."group" = product.id WHERE item_companies.name = @company)`;

interface CompanyChoice {
  manufacturer: string;
  tax_basis: TaxMode;
}

interface PartySum {
  /**
   * Empty for a party without an account, which is then told by its name; with an account, the
   * name is empty instead.
   */
  party: string;
  name: string;
  type: DocumentType;
  amount: number;
}

/** Only a party without an account is told by its name, which each of its bills has anew. */
const WITHOUT_ACCOUNT = 'iif(party_account IS NULL, party_details, NULL)';

/** Purchases and what went back of them count as the stock does, with their bill's charges; sales as their lines say. */
const amountOf = (taxMode: TaxMode) => `
  iif(invoice_type IN ('PIN', 'PR'), ${LINE_COST[taxMode]},
    ${taxMode === 'inclusive' ? 'net_amount' : 'taxable_amount'})`;

/** The trade in one company's goods by party, with the stock at the period's beginning and at its end. */
export function companyAnalysis(
  database: BooksDatabase,
  period: Period,
  { manufacturer, tax_basis }: CompanyChoice,
): { rows: CompanyAnalysisRow[]; notices: string[] } {
  const sums = billLines<PartySum>(
    database,
    { types: Object.keys(FIGURES) as DocumentType[], period },
    `coalesce(party_account, '') AS party, invoice_type AS type,
     coalesce((SELECT trim(name) FROM invoice_party_details WHERE id = ${WITHOUT_ACCOUNT}), '') AS name,
     sum(${amountOf(tax_basis)}) AS amount`,
    `AND line_type = 'ITEM' AND ${OF_COMPANY} GROUP BY party_account, ${WITHOUT_ACCOUNT}, invoice_type ORDER BY name`,
    { company: manufacturer },
  );
  // No line counts twice: the sums above need a product of the company, while these lines have no
  // product. Shares of other companies are dropped below, but those of no company are still needed
  // for the notice.
  const notes = companyNotes(database, period, tax_basis);
  const parties = partyDetails(database);
  const found = new Map<string, CompanyAnalysisRow>();
  const ofCompany = notes.filter(({ company }) => company === manufacturer);
  for (const { party, name, type, amount } of [...sums, ...ofCompany]) {
    // A party without an account can come with several sums of one type, since its details differ
    // from bill to bill. The same name gives the same key, so they add up in one row.
    const id = partyKey(party, name);
    const party_name = parties.get(party)?.name ?? (name || 'Cash');
    const row = found.get(id) ?? { id, party_id: party, party_name, ...NOTHING };
    found.set(id, row);
    row[FIGURES[type]] += amount;
  }
  // Conversion waits for the last addition, so that paise and rupees never mix in a column.
  for (const row of found.values()) {
    for (const figure of Object.values(FIGURES)) row[figure] = rupees(row[figure]);
  }

  const items = itemsByName(database).flatMap(({ id, company_name }) =>
    company_name === manufacturer ? id : [],
  );
  const stockOn = (day: string) => valueStockOf(database, items, day, tax_basis);
  const closing = stockOn(period.end);
  // Opening stock is the stock at the end of the day before: for a period from 2025-04-01, that of
  // 2025-03-31.
  const opening_stock = rupees(stockWorth(stockOn(addDays(period.start, -1))));
  const closing_stock = rupees(stockWorth(closing));
  const unbilled = units(closing.reduce((sum, { soldUnbilled }) => sum + soldUnbilled, 0));
  const ofNone = notes.filter(({ company }) => company === '').reduce((sum, { amount }) => sum + amount, 0);
  // The stock rows stay out of the sort, so they come first and last, and are left out at zero.
  // Zero units or a zero amount makes its notice 0 instead of a text, which the filter removes.
  return {
    rows: [
      ...(opening_stock ? [{ ...stockRow('Opening stock'), opening_stock }] : []),
      ...[...found.values()].sort((a, b) => compareText(a.party_name, b.party_name)),
      ...(closing_stock ? [{ ...stockRow('Closing stock'), closing_stock }] : []),
    ],
    notices: [
      unbilled &&
        `${counted(unbilled, 'unit was', 'units were')} sold before the bill came: the cost is still missing.`,
      ofNone &&
        `Notes that name neither goods nor a bill of this year: ${formatMoney(rupees(ofNone))}. They count for no company.`,
    ].filter(notice => notice !== 0),
  };
}

function stockRow(party_name: string): CompanyAnalysisRow {
  return { id: party_name, party_id: '', party_name, ...NOTHING };
}
