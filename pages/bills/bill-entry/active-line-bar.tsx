import {
  type BillLine,
  isChargeLine,
  isEmptyCharge,
  isReturnType,
  type StockBatch,
} from '@zarvo/bill-model/bill-line';
import { CASH_PARTY_NAME } from '@zarvo/bill-model/bill-payload';
import { discountStagesText } from '@zarvo/bill-model/discounts';
import { CHARGE_TYPE_OPTIONS } from '@zarvo/bill-model/item-line';
import { otherBatches, sortBatches } from '@zarvo/bill-model/line-batches';
import { type BillGodowns, godownShort, lineGodownText, stockAtGodown } from '@zarvo/bill-model/line-godowns';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { batchLabel, formatBatchDate, isExpired } from '@zarvo/values/batch-dates';
import { Fragment, memo } from 'react';
import { twoDecimals } from '~/entry/grid-formats';
import { Fact, FactRow, LineBar, LINE_BAR_CLASSES as styles } from '~/entry/line-bar';
import { formatReportQuantity } from '~/kit/figures/formats';
import { useTouchMode } from '~/runtime/appearance/input-mode';
import { keyText } from '~/runtime/keyboard/key-text';
import { useWorkingDate } from '~/runtime/working-date';
import type { BillLinesState } from './bill';
import type { ReturnBooks } from './use-return-lines';

const MOST_GODOWNS = 4;
const MOST_BATCHES = 5;

interface ActiveLineBarProps {
  line: BillLine | undefined;
  /** The line with the dates that its batch has on others, where the grid has no room for them. */
  dated: BillLine | undefined;
  /** The line's item or charge. */
  master: StockItem | undefined;
  /** The name of the account that a charge posts to. */
  postsTo: string | undefined;
  docType: BillLinesState['docType'];
  typeMissing: boolean;
  godowns: BillGodowns | undefined;
  returnBooks: ReturnBooks | undefined;
  /** Who brings goods back; empty on other bills. */
  returnedBy: string;
  /** The lines of a saved bill as the books have them. */
  savedLines: readonly BillLine[] | undefined;
}

/** One line under the grid with all that is known of the line under the focus. */
export const ActiveLineBar = memo(function ActiveLineBar(props: ActiveLineBarProps) {
  return (
    <LineBar>
      <LineFacts {...props} />
    </LineBar>
  );
});

function LineFacts(props: ActiveLineBarProps) {
  const { line, master, postsTo, typeMissing } = props;
  const touch = useTouchMode();
  const list = keyText('list');
  if (line && isChargeLine(line)) {
    if (!isEmptyCharge(line)) return <ChargeFacts line={line} postsTo={postsTo} />;
    return `Type a charge name; ${touch ? 'a tap lists' : `${list} lists`} the charges set up in Setup Stock N.`;
  }
  if (typeMissing && !master) return 'Choose the bill type first: it decides which items the bill can have.';
  if (line && master) return <ItemFacts {...props} line={line} master={master} />;
  if (line?.name && !line.product_id) return <PrintedFacts line={line} />;
  return `Type an item name or code; ${touch ? 'a tap on the item lists' : `${list} lists`} everything.`;
}

function ChargeFacts({ line, postsTo }: { line: BillLine; postsTo: string | undefined }) {
  const { name, line_type, gst_rate, net_amount } = line;
  return (
    <>
      <b>{name}</b>
      <Fact label="Kind">
        {CHARGE_TYPE_OPTIONS.find(({ value }) => value === line_type)?.label ?? line_type}
      </Fact>
      {line_type === 'ADDG' && <Fact label="GST">{gst_rate}%</Fact>}
      <Fact label="Posts to">{postsTo ?? <i className={styles.label}>the bill book's account</i>}</Fact>
      <Fact label="Line total">{twoDecimals(net_amount)}</Fact>
    </>
  );
}

/**
 * What a photographed bill says of a line without an item: the line's cell cuts the name, and the photos aren't here.
 */
function PrintedFacts({ line: { name, printed } }: { line: BillLine }) {
  const quantity = printed && formatReportQuantity(printed.printed_quantity);
  return (
    <>
      <b>{name}</b>
      {printed && printed.printed_quantity > 0 && (
        <Fact label="Quantity">
          {[quantity, printed.printed_unit].filter(Boolean).join(' ')}
          {printed.printed_free > 0 && ` + ${formatReportQuantity(printed.printed_free)} free`}
        </Fact>
      )}
      {printed && printed.printed_rate > 0 && <Fact label="Rate">{twoDecimals(printed.printed_rate)}</Fact>}
      <span className={styles.label}>Choose the item that it is.</span>
    </>
  );
}

type ItemFactsProps = ActiveLineBarProps & { line: BillLine; master: StockItem };

/** What grows while the line is typed stands last, so that the eye finds all else where it was. */
function ItemFacts(props: ItemFactsProps) {
  const { line, master, dated, docType, godowns, savedLines } = props;
  const { sku, hsn, gst_rate, discounts, discount_amount, calculation_mode } = line;
  const onHand = master.quantity_on_hand;
  return (
    <>
      <FactRow>
        <b>{line.name}</b>
        <Fact label="On hand" warn={onHand <= 0}>
          {formatReportQuantity(onHand)}
        </Fact>
        {godowns && calculation_mode !== 'amount' && (
          <GodownFacts line={line} godowns={godowns} outward={docType === 'SIN' || docType === 'PR'} />
        )}
        {sku && <Fact label="Code">{sku}</Fact>}
        {hsn && <Fact label="HSN">{hsn}</Fact>}
        {master.mrp !== 0 && <Fact label="MRP">{twoDecimals(master.mrp)}</Fact>}
        {master.company_name && <span className={styles.label}>{master.company_name}</span>}
      </FactRow>
      <FactRow>
        {dated && <OwnBatchFacts line={dated} batches={master.batches} docType={docType} />}
        {docType === 'PIN' && <NewBatchFact others={otherBatches(line, master.batches, savedLines)} />}
        {isReturnType(docType) && <OriginalFacts {...props} line={line} />}
        <BatchFacts batches={master.batches} />
        <Fact label="Line total">{twoDecimals(line.net_amount)}</Fact>
        {calculation_mode === 'line_total' && (
          <em className={styles.fixed}>Fixed line total — clear Gross to use units × rate</em>
        )}
        <Fact label="GST">
          {gst_rate}%{taxText(line)}
        </Fact>
        {discounts.slice(1).some(({ value }) => value !== 0) && (
          <Fact label={`Discounts (${keyText('details')})`}>
            {discountStagesText(discounts)} = {twoDecimals(discount_amount)}
          </Fact>
        )}
      </FactRow>
    </>
  );
}

interface OwnBatchFactsProps {
  line: BillLine;
  batches: readonly StockBatch[];
  docType: BillLinesState['docType'];
}

/** The batch that goes with the line, always in the same place. */
function OwnBatchFacts({ line, batches, docType }: OwnBatchFactsProps) {
  const { batch_id, batch_number, manufactured, expiry } = line;
  const known = batches.find(({ id }) => id === batch_id);
  return (
    <>
      <Fact label="Batch" steady>
        {batch_number.trim() || '—'}
      </Fact>
      {docType === 'PIN' && (
        <Fact label="Mfg." steady>
          {formatBatchDate(manufactured || known?.manufacturing_date) || '—'}
        </Fact>
      )}
      <Fact label="Exp." steady>
        {formatBatchDate(expiry || known?.expiry_date) || '—'}
      </Fact>
    </>
  );
}

function taxText({ igst_amount, cgst_amount, sgst_amount }: BillLine): string {
  if (igst_amount) return ` · IGST ${twoDecimals(igst_amount)}`;
  return cgst_amount ? ` · ${twoDecimals(cgst_amount)} + ${twoDecimals(sgst_amount)}` : '';
}

function GodownFacts({ line, godowns, outward }: { line: BillLine; godowns: BillGodowns; outward: boolean }) {
  const { stock, map } = godowns;
  if (line.recorded_godowns) return <Fact label="Godowns">{lineGodownText(line, stock)}</Fact>;
  const chosen = stock.locations.find(({ id }) => id === line.stock_location);
  if (chosen) {
    const isShort = godownShort(line, line.quantity, map, !outward);
    return (
      <Fact label={`Godown ${chosen.name}`} warn={isShort}>
        {formatReportQuantity(stockAtGodown(map, line.product_id, chosen.id))}
        {isShort && ' · fewer than the units'}
      </Fact>
    );
  }
  const holding = stock.locations
    .map(({ id, name }) => ({ name, units: stockAtGodown(map, line.product_id, id) }))
    .filter(({ units }) => units > 0)
    .sort((a, b) => b.units - a.units)
    .slice(0, MOST_GODOWNS);
  if (!holding.length) return null;
  return (
    <Fact label="Godowns">
      {holding.map(({ name, units }) => `${name} · ${formatReportQuantity(units)}`).join('  ')}
    </Fact>
  );
}

type OriginalFactsProps = Pick<ActiveLineBarProps, 'docType' | 'returnBooks' | 'returnedBy'> & {
  line: BillLine;
};

function OriginalFacts({ line, docType, returnBooks, returnedBy }: OriginalFactsProps) {
  const original = line.ref_invoices.find(({ key }) => key === line.ref_key);
  const isUnlisted = returnBooks && !line.ref_invoices.length && !line.original_invoice_number;
  const isNamed = returnedBy !== '' && returnedBy.toLowerCase() !== CASH_PARTY_NAME.toLowerCase();
  return (
    <>
      {original && (
        <Fact label="Original bill">
          {original.invoice_no}
          {original.year && ` (${original.year})`} · {docType === 'PR' ? 'bought' : 'sold'}{' '}
          {formatReportQuantity(original.bill_quantity)}
          {original.returned > 0 && ` · returned ${formatReportQuantity(original.returned)}`} ·{' '}
          <b>left {formatReportQuantity(Math.max(0, original.bill_quantity - original.returned))}</b>
        </Fact>
      )}
      {isUnlisted && isNamed && (
        <Fact label="Original bill">
          No bill of {returnedBy} has this item. Quick and cash bills without a name stand under “cash”.
        </Fact>
      )}
      {returnBooks && <span className={styles.label}>{returnBooksText(returnBooks)}</span>}
    </>
  );
}

function returnBooksText({ notice, previousYear }: ReturnBooks): string {
  if (notice) return notice;
  return previousYear
    ? `Bills of this year and of last year (${previousYear}) are listed.`
    : "Last year's books are not beside these; type a last-year bill's number and date.";
}

/**
 * Warns that the books know the batch with other dates: a slip in a date splits its stock, and the list of batches
 * offers the number twice.
 */
function NewBatchFact({ others }: { others: readonly StockBatch[] }) {
  const [first] = others;
  if (!first) return null;
  const known = others.map(({ expiry_date }) => formatBatchDate(expiry_date) || 'no expiry date');
  return (
    <Fact label="Another batch" warn>
      {first.number} is in the books with {known.join(', ')}
    </Fact>
  );
}

function BatchFacts({ batches }: { batches: readonly StockBatch[] }) {
  const today = useWorkingDate();
  const stocked = sortBatches(batches, today)
    .filter(batch => batch.closing_stock > 0)
    .slice(0, MOST_BATCHES);
  if (!stocked.length) return null;
  return (
    <Fact label="Batches">
      {stocked.map(({ id, number, expiry_date, closing_stock }, index) => (
        <Fragment key={id}>
          {index > 0 && ', '}
          <span className={isExpired(expiry_date, today) ? styles.warn : undefined}>
            {batchLabel(number)} {number.trim() && (formatBatchDate(expiry_date) || 'no exp.')} ·{' '}
            {formatReportQuantity(closing_stock)}
          </span>
        </Fragment>
      ))}
    </Fact>
  );
}
