/*
 * Compares the GST reports of a period with each other, with sums taken straight from the GST
 * lines and with the ledger. The tax summary is read once, and its totals by side are the measure
 * for the returns, the document register and the tax accounts. The transaction details are held
 * against the GST lines instead, because they choose purchases by another date. Totals are in
 * paise, added from amounts rounded one by one.
 */
import { type ColumnsByDay, recordsOfDays } from '@zarvo/native-contract/books/columns';
import type { RatedDocumentRow } from '@zarvo/native-contract/books/documents/document-register';
import type { GstTaxSummary } from '@zarvo/native-contract/books/reports/gst/gst-tax-summary';
import type { GstTransactionDetails } from '@zarvo/native-contract/books/reports/gst/gst-transaction-details';
import { type BooksDatabase, rows, value } from '@zarvo/service/database';
import { expect } from 'vitest';
import { documentRegister } from '../src/documents/register';
import { gstLines } from '../src/figures/gst-lines';
import type { Period } from '../src/figures/year-bounds';
import { returnLines, returnRegister } from '../src/reports/gst/return-register';
import { taxSummary } from '../src/reports/gst/tax-summary';
import { transactionDetails } from '../src/reports/gst/transaction-details';
import { readWritten } from './read-written';

type Figure = (typeof FIGURES)[number];
type Figures = Readonly<Record<Figure, number>>;

const FIGURES = ['taxable', 'cgst', 'sgst', 'igst'] as const;
/**
 * The lines keep charges in paise and the reports speak in rupees, so each sum is divided by
 * 100.0. Without lines a sum is null, which coalesce turns into 0.
 */
const CHARGED = FIGURES.map(
  figure => `coalesce(sum(sign * charged_${figure}), 0) / 100.0 AS ${figure}`,
).join();

/**
 * GSTR-1, GSTR-2 and GSTR-3B, the HSN summaries, the GST details and the ledger's tax accounts tell the same of a
 * period: by section, by code, by document, by month and by rate.
 */
export function expectReturnsToAgree(database: BooksDatabase, period: Period): void {
  // Every report compared with the summary has to place purchases by the same date, or a bill near
  // the edge of the period would be in one and not in another.
  const purchaseDate = 'posting' as const;
  const summary: GstTaxSummary = JSON.parse(
    taxSummary(database, { period, purchaseDate }, { withBills: true }),
  );
  for (const side of ['output', 'input'] as const) {
    const due = totals(summary.rows.filter(row => row.side === side));
    const choice = { period, purchaseDate, direction: side, order_by: 'date' } as const;
    const register = returnRegister(database, {
      ...{ ...choice, hsn_grouping: 'hsn', exclude_exempt_b2b: false, exclude_other_charges: false },
    });
    const tables = [register.summary, register.details, register.parties];
    // Each of the three tables splits the same taxable value in its own way, so each must add up
    // to the full amount.
    expect(tables.map(rows => sum(rows, 'taxable'))).toEqual(tables.map(() => due.taxable));
    expect(totals(returnLines(database, choice))).toEqual(due);
    // The lines without an HSN code are fetched apart and added to the register's HSN table, which
    // comes to the full amount only with them.
    const uncoded = gstLines<Figures>(
      database,
      { period, purchaseDate, direction: side },
      CHARGED,
      "AND hsn_code = ''",
    );
    expect(totals([...register.hsn, ...uncoded])).toEqual(due);
    expect(totals(summary.months.map(month => month[side]))).toEqual(due);
  }
  expect(totals(summary.details)).toEqual(totals(summary.rows));
  expectDetailsToAgree(database, period);
  expectRegisterToAgree(database, period, totals(summary.rows.filter(row => row.side === 'input')));
  expectLedgerToAgree(database, period, summary);
}

/** They list goods alone, by the day on the paper where that is of this year. */
function expectDetailsToAgree(database: BooksDatabase, period: Period): void {
  for (const invoice_type of ['SIN', 'PIN', 'SR', 'PR'] as const) {
    const { lines } = readWritten<GstTransactionDetails>(
      transactionDetails(database, period, { invoice_type }),
    );
    // The sign is taken out of the SQL because the details list returns as positive amounts, under
    // their own invoice type.
    const told = gstLines<Figures>(
      database,
      { period, purchaseDate: 'invoice' },
      CHARGED.replaceAll('sign * ', ''),
      `AND invoice_type = '${invoice_type}' AND line_type = 'ITEM'`,
    );
    // These columns are in paise already. They are compared by position, so the keys that totals
    // returns must stay in the order of FIGURES.
    const listed = FIGURES.map(figure => lines[figure].reduce((sum, paise) => sum + paise, 0));
    expect(listed).toEqual(Object.values(totals(told)));
  }
}

/** The list of all that came in, by bill and by rate, is what input tax is checked with. */
function expectRegisterToAgree(database: BooksDatabase, period: Period, due: Figures): void {
  // Types with -1 lower input tax: purchases of 1000 with returns of 200 leave 800 taxable.
  const signs = { PIN: 1, OPN: 1, DNR: 1, PR: -1, CNR: -1 } as const;
  const types = ['PIN', 'OPN', 'DNR', 'PR', 'CNR'] as const;
  // One register is asked for each type, so that every row gets its sign from the type that was
  // asked for.
  const listed = types.flatMap(type => {
    const register = documentRegister(database, { period, types: [type], withRates: true });
    const rows = recordsOfDays(readWritten<ColumnsByDay<RatedDocumentRow>>(register));
    return rows.map(row => ({ row, sign: signs[type] }));
  });
  // A nil tax times -1 is -0, which toEqual would tell apart from 0. The sums in totals start from
  // 0 and so clear it.
  const signed = ({ taxable, cgst, sgst, igst }: Figures, sign: number): Figures => ({
    taxable: sign * taxable,
    cgst: sign * cgst,
    sgst: sign * sgst,
    igst: sign * igst,
  });
  expect(totals(listed.map(({ row, sign }) => signed(row, sign)))).toEqual(due);
  // The rates within the documents must add up to the same input tax as the documents themselves.
  expect(totals(listed.flatMap(({ row, sign }) => row.rates.map(rate => signed(rate, sign))))).toEqual(due);
}

/** What documents posted to the tax accounts in the period, of which several taxes may share one. */
function expectLedgerToAgree(database: BooksDatabase, period: Period, summary: GstTaxSummary): void {
  const told = new Map<string, number>();
  for (const { direction, tax, account } of rows<TaxAccount>(database, 'SELECT * FROM gst_accounts')) {
    const due = totals(summary.rows.filter(row => row.side === direction))[tax];
    // Input tax stands as a debit and output tax as a credit. Where CGST and SGST of 900 each on
    // sales share one account, the account is expected to hold -180000 paise.
    told.set(account, (told.get(account) ?? 0) + (direction === 'input' ? due : -due));
  }
  for (const [account, due] of told) {
    // Only vouchers that belong to an invoice count, so an entry made by hand in a tax account
    // does not disturb the comparison.
    const posted = value<number>(
      database,
      `SELECT total(debit - credit) FROM ledger JOIN journal_master voucher ON voucher.entry = ledger.entry
       WHERE ledger.account = @account AND voucher.invoice IS NOT NULL AND ledger.date BETWEEN @start AND @end`,
      { account, ...period },
    );
    expect(posted).toBeCloseTo(due);
  }
}

/**
 * One row of gst_accounts. The same account may stand on several rows, which is why the expected
 * amounts are added up by account.
 */
interface TaxAccount {
  direction: 'output' | 'input';
  tax: 'cgst' | 'sgst' | 'igst';
  account: string;
}

/** In paise. */
function totals(rows: readonly Figures[]): Figures {
  const [taxable = 0, cgst = 0, sgst = 0, igst = 0] = FIGURES.map(figure => sum(rows, figure));
  return { taxable, cgst, sgst, igst };
}

/**
 * Turns rupees into paise row by row, so amounts of 0.1 and 0.2 add up to exactly 30. An empty
 * list gives 0.
 */
function sum<Key extends Figure>(rows: readonly Readonly<Record<Key, number>>[], figure: Key): number {
  return rows.reduce((total, row) => total + Math.round(row[figure] * 100), 0);
}
