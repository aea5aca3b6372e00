import type {
  TaxBill,
  TaxDifference,
  TaxFigures,
  TaxMonth,
  TaxSummaryRow,
} from '@zarvo/native-contract/books/reports/gst/gst-tax-summary';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { compareCodeOrder, compareText } from '@zarvo/values/text-order';
import { TAXES } from '../../documents/gst-accounts';
import { rupees } from '../../figures/amounts';
import { type GstLineChoice, gstLineQuery, gstLines } from '../../figures/gst-lines';
import type { InvoiceType } from '../../schema/invoice-type';
import { groupRows } from './group-rows';

/** What one kind of document brought in a month on one account at one rate, in paise. */
interface MonthPart extends TaxSummaryRow {
  month: string;
  /** The documents whose tax isn't that of their rates, as JSON. */
  off: string;
}

/** As the sides list them: what adds to the tax, then what is taken off. */
const TYPE_ORDER: readonly InvoiceType[] = [
  ...(['PIN', 'OPN', 'DNR', 'PR', 'CNR'] as const),
  ...(['SIN', 'OSL', 'DNI', 'SR', 'CNI'] as const),
];

const amount = (tax: string) => `sign * sum(charged_${tax})`;
const rate = (tax: string) => `charged_${tax}_rate`;
const RATES = TAXES.map(rate).join(', ');
const TAXABLE = 'sign * sum(charged_taxable)';
const ACCOUNT_NAME = '(SELECT display_name FROM accounts_master WHERE id = account)';

const RATE_NAMES = TAXES.map(tax => `${tax}_rate`).join(', ');

const EXPECTED_CGST = `round(${TAXABLE} * ${rate('cgst')} / 100.0)`;
/** Notes stay out: their tax may be typed, to match a paper. */
const CGST_DIFFERENCE = `
  iif(invoice_type IN ('PIN', 'PR', 'SIN', 'SR') AND abs(${amount('cgst')} - ${EXPECTED_CGST}) >= 10,
    ${amount('cgst')} - ${EXPECTED_CGST}, 0)`;

/** A year has tens of thousands of them: written as JSON by the database, they take half the time. */
const BILLS = `
  json_object('invoice_id', invoice, 'invoice_type', invoice_type, 'invoice_number', document_number,
    'date', document_date, 'party', party_name, 'gstin', party_gstin, 'account_id', account,
    'trading_account', ${ACCOUNT_NAME}, 'taxable', ${TAXABLE} / 100.0,
    ${TAXES.map(tax => `'${tax}_rate', ${rate(tax)}, '${tax}', ${amount(tax)} / 100.0`).join(', ')},
    'cgst_difference', ${CGST_DIFFERENCE} / 100.0) AS bill,
  iif(${CGST_DIFFERENCE}, ${EXPECTED_CGST}, NULL) AS expected`;

/**
 * The input and output tax of a period, a `GstTaxSummary` as JSON. Its bills are left out unless they are asked for:
 * a year has tens of thousands.
 */
export function taxSummary(
  database: BooksDatabase,
  choice: GstLineChoice,
  { withBills }: { withBills: boolean },
): string {
  const parts = monthParts(database, choice);
  const off = JSON.stringify(parts.flatMap(part => JSON.parse(part.off)));
  const bills = gstLines<{ bill: string; expected: number | null }>(
    database,
    choice,
    BILLS,
    `${withBills ? '' : 'AND invoice IN (SELECT value FROM json_each(@off))'}
     GROUP BY entry, account, ${RATES} ORDER BY document_date, entry`,
    withBills ? {} : { off },
  );
  const differences = bills.flatMap(({ bill, expected }): TaxDifference[] => {
    if (expected === null) return [];
    const found: TaxBill = JSON.parse(bill);
    return [{ ...found, expected_cgst: rupees(expected) }];
  });
  const others = JSON.stringify({ rows: summaryRows(parts), months: taxMonths(parts), differences });
  const details = withBills ? bills.map(({ bill }) => bill).join(',') : '';
  return `{"details":[${details}],${others.slice(1)}`;
}

/** Each bill's tax is compared with its rates on the way: the lines of a year are gone through once. */
function monthParts(database: BooksDatabase, choice: GstLineChoice): MonthPart[] {
  const { sql, parameters } = gstLineQuery(
    database,
    choice,
    `substr(gst_date, 1, 7) AS month, direction AS side, invoice_type, account, invoice, ${TAXABLE} AS taxable,
     ${TAXES.map(tax => `${rate(tax)} AS ${tax}_rate, ${amount(tax)} AS ${tax}`).join(', ')},
     ${CGST_DIFFERENCE} AS difference`,
    `GROUP BY entry, account, ${RATES}`,
  );
  return rows<MonthPart>(
    database,
    `SELECT month, side, invoice_type, account AS account_id, ${ACCOUNT_NAME} AS trading_account, ${RATE_NAMES},
       ${['taxable', ...TAXES].map(figure => `sum(${figure}) AS ${figure}`).join(', ')},
       json_group_array(invoice) FILTER (WHERE difference <> 0) AS off
     FROM (${sql}) GROUP BY month, invoice_type, account, ${RATE_NAMES}`,
    parameters,
  );
}

function summaryRows(parts: readonly MonthPart[]): TaxSummaryRow[] {
  const groups = groupRows(parts, ({ invoice_type, account_id, cgst_rate, sgst_rate, igst_rate }) =>
    [invoice_type, account_id, cgst_rate, sgst_rate, igst_rate].join('|'),
  );
  return groups
    .map(group => {
      const [{ month: _, off: __, ...first }] = group;
      return { ...first, ...summed(group) };
    })
    .sort(
      (a, b) =>
        TYPE_ORDER.indexOf(a.invoice_type) - TYPE_ORDER.indexOf(b.invoice_type) ||
        compareText(a.trading_account, b.trading_account) ||
        a.igst_rate - b.igst_rate ||
        a.cgst_rate - b.cgst_rate,
    );
}

function taxMonths(parts: readonly MonthPart[]): TaxMonth[] {
  return groupRows(parts, ({ month }) => month)
    .map(group => {
      const [{ month }] = group;
      const side = (wanted: MonthPart['side']) => summed(group.filter(part => part.side === wanted));
      return { month, input: side('input'), output: side('output') };
    })
    .sort((a, b) => compareCodeOrder(a.month, b.month));
}

/** In rupees. */
function summed(parts: readonly TaxFigures[]): TaxFigures {
  const sum = (figure: keyof TaxFigures) => rupees(parts.reduce((total, part) => total + part[figure], 0));
  return { taxable: sum('taxable'), cgst: sum('cgst'), sgst: sum('sgst'), igst: sum('igst') };
}
