/*
 * Lays out the fertilizer register in bags and tonnes and builds the letterhead, notes and
 * signatures of its print. The lines come from the model with tonnes already worked out, where NaN
 * stands for a weight that is not known. That one value runs through the file: it prints as a
 * dash, it is counted beside the closing tonnes, and it brings the footnote that explains the
 * dash.
 */
import { formatReportQuantity, formatThreeDecimals } from '~/kit/figures/formats';
import { type ColumnTable, figureColumn, serialColumn, textColumn } from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine } from '~/kit/report/print/print-model';
import type { ReportLine } from '~/kit/report/report-view';
import styles from './columns.module.css';
import { fertilizerDeclaration } from './model';
import type { FertilizerRegisterSearch, fertilizerRegisterHideable } from './route';

type Key = 'serial' | 'item' | (typeof fertilizerRegisterHideable)[number];

/**
 * The sum missingWeight on closing_mt adds up the lines without a pack weight, 1 for each, next to
 * the total in tonnes.
 */
export const fertilizerRegisterTable: ColumnTable<ReportLine, Key> = {
  serial: serialColumn(),
  item: {
    title: 'Product',
    width: 'minmax(14rem, 1fr)',
    fill: true,
    text: line => line.name,
    paper: { title: 'Product Description' },
  },
  packing: textColumn('Packing', '7rem', { muted: true, paper: { kind: 'code' } }),
  opening: bags('Opening'),
  opening_mt: tonnes('Opening'),
  received: bags('Received'),
  received_mt: tonnes('Received'),
  sales: bags('Sales'),
  sales_returns: bags('Sales ret.'),
  purchase_returns: bags('Pur. ret.'),
  adjustment: bags('Adjusted'),
  closing: { ...bags('Closing'), bold: true, redBelowZero: true, phone: 'main' },
  closing_mt: {
    ...tonnes('Closing'),
    sums: { missingWeight: line => line.figures.missingWeight ?? 0 },
  },
};

/**
 * This and the two functions below are declarations, so they are hoisted and the table above can
 * call them while the module loads. As const arrows they would throw there.
 */
function bags(title: string) {
  const paper = { title: `${title} (Bags)` };
  return figureColumn(`${title} (bags)`, formatReportQuantity, { width: '7.5rem', paper });
}

function tonnes(title: string) {
  return figureColumn(`${title} (MT)`, formatTonnes, { width: '7rem' });
}

/**
 * Catches the NaN of a product without a weight, and of a total that includes one. A real zero is
 * still formatted as a number.
 */
function formatTonnes(quantity: number): string {
  return Number.isNaN(quantity) ? '—' : formatThreeDecimals(quantity);
}

/**
 * Takes the texts of the letterhead from fertilizerDeclaration, where typed words go before the
 * company's particulars. A GSTIN, iFMS ID, proprietor or mobile that is found in neither prints as
 * a dash, so its label keeps its place. Without a category its line has the dates alone.
 */
export function fertilizerRegisterPaper(
  { rows, marked }: Pick<PrintedList<ReportLine>, 'rows' | 'marked'>,
  search: FertilizerRegisterSearch,
  company: ReadonlyMap<string, string>,
  category: string,
): ReportPaper {
  const { business, ifms, proprietor, to, declaration } = fertilizerDeclaration(search, company);
  const of = (key: string) => company.get(key)?.trim() ?? '';
  // Joins what there is: with no third address line the place stands without a comma, and with
  // neither the subtitle is the business alone.
  const place = [of('place'), of('address_3')].filter(Boolean).join(', ');
  // Looks at the rows being printed, so the footnote about the dash appears when one of them has
  // no weight.
  const isWeightMissing = rows.some(row => row.figures.missingWeight);
  return {
    title: 'FERTILIZER STOCK & SALES REGISTER',
    subtitles: [[business, place].filter(Boolean).join(' | ')],
    lines: [
      { label: `GSTIN : ${of('gstin') || '—'}`, value: `iFMS ID : ${ifms || '—'}` },
      { label: `Proprietor : ${proprietor || '—'}`, value: `Mobile : ${of('mobile') || '—'}` },
      {
        label: dateRangeLine(search.start_date, search.end_date),
        value: category && `Category : ${category}`,
      },
      { label: `To, ${to}` },
    ],
    choices: [marked],
    emptyText: 'No stock or movement in this period.',
    after: (
      <div className={styles.after}>
        <p>
          MT = metric tonnes (bags × kg or litres per bag ÷ 1,000).
          {isWeightMissing && ' — : the pack weight is not recorded.'}
        </p>
        {declaration && (
          <p>
            <b>Declaration :</b> {declaration}
          </p>
        )}
        <div className={styles.signatures}>
          <div>
            <div>Signature of Agriculture Officer</div>
            <div>Inspection &amp; verification stamp</div>
          </div>
          <div>
            <div>For {of('name')}</div>
            <div className={styles.signatory}>{proprietor || 'Authorised signatory'}</div>
          </div>
        </div>
      </div>
    ),
  };
}
