import { roundAmount } from '@zarvo/bill-model/amounts';
import type { HsnRow } from '@zarvo/native-contract/books/reports/gst/gst-return-register';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { rupees, units } from '../../figures/amounts';
import { type GstLineChoice, gstLines } from '../../figures/gst-lines';
import { registeredParty } from '../../figures/registered';
import { FILED_GSTIN, filingValues, IS_INTERSTATE } from './return-documents';

/** Apart by what, beside the code and the rate. */
type HsnGrouping = 'description' | 'hsn' | 'registration';

interface HsnGroup {
  hsn: string;
  /** A category's id, or the name of a charge or of a note's line. */
  goods: string;
  is_registered: 0 | 1;
  rate: number;
  quantity: number;
  taxable: number;
  cgst: number;
  sgst: number;
  igst: number;
  interstate: number;
}

export interface HsnSummaryRow extends HsnRow {
  /** What of the taxable value went to other states. */
  interstate: number;
  /** Whether the buyers have a GSTIN, where the summary keeps them apart. */
  is_registered: boolean;
}

const REGISTERED = registeredParty(FILED_GSTIN);

/** What was sold names a code; a charge or a note's line does only where nothing was. */
const COLUMNS = `
  hsn_code AS hsn, coalesce(min(item_category), min(name)) AS goods, ${REGISTERED} AS is_registered,
  charged_rate AS rate, sum(sign * units) AS quantity, sum(sign * charged_taxable) AS taxable,
  sum(sign * charged_cgst) AS cgst, sum(sign * charged_sgst) AS sgst, sum(sign * charged_igst) AS igst,
  sum(iif(${IS_INTERSTATE}, sign * charged_taxable, 0)) AS interstate`;
const APART: Record<HsnGrouping, string> = {
  description: ', coalesce(item_category, name)',
  hsn: '',
  registration: `, ${REGISTERED}`,
};

/** Supplies by HSN code, less returns and notes; lines without a code are in none. */
export function hsnSummary(
  database: BooksDatabase,
  choice: GstLineChoice,
  grouping: HsnGrouping,
): HsnSummaryRow[] {
  const groups = gstLines<HsnGroup>(
    database,
    choice,
    COLUMNS,
    `AND hsn_code <> '' GROUP BY hsn_code, charged_rate${APART[grouping]} ORDER BY hsn_code, goods, charged_rate`,
    filingValues(database, choice),
  );
  const categories = categoryNames(database);
  return groups.map(({ hsn, goods, is_registered, rate, quantity, taxable, interstate, ...taxes }) => {
    const { cgst, sgst, igst } = taxes;
    const isService = hsn.startsWith('99');
    return {
      hsn,
      description: categories.get(goods) ?? goods,
      uqc: isService ? 'NA' : 'NOS',
      // The portal takes two decimals, and loose goods have three.
      quantity: isService ? 0 : roundAmount(units(quantity)),
      value: rupees(taxable + cgst + sgst + igst),
      rate,
      taxable: rupees(taxable),
      igst: rupees(igst),
      cgst: rupees(cgst),
      sgst: rupees(sgst),
      is_registered: is_registered === 1,
      interstate: rupees(interstate),
    };
  });
}

export function categoryNames(database: BooksDatabase): Map<string, string> {
  const categories = rows<{ id: string; name: string }>(database, 'SELECT id, name FROM item_categories');
  return new Map(categories.map(({ id, name }) => [id, name]));
}
