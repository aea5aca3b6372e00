/*
 * Describes the columns in which the lines of a saved document are shown, and turns each line into
 * text for them. documentCells first settles what holds for the whole document, such as whether
 * amounts include GST and whether any line has a cost to show, then builds the columns around
 * those answers. Most columns read item lines through ofItem, so other lines stay blank there. The
 * helpers below return an empty string when there is nothing worth saying, and several leave out a
 * figure that another column already gives.
 */
import type { SavedInvoiceLine } from '@zarvo/native-contract/books/documents/saved-invoice';
import { formatBatchDate } from '@zarvo/values/batch-dates';
import { discountStagesText } from './discounts';
import { type DocLine, differ, lineAmount, lineTax } from './document-lines';
import { count, day, money, rate } from './document-text';
import { CHARGE_TYPE_LABELS, docKind, isCharged } from './document-types';
import { godownFromSaved, godownsText } from './line-godowns';

export interface DocColumn {
  /**
   * Unique within one document. The tax keys depend on the lines: either a single tax, or cgst,
   * sgst and igst.
   */
  key: string;
  title: string;
  tone: 'key' | 'normal' | 'muted';
  numeric?: boolean;
  wrap?: boolean;
  /** On phones it moves to the end of the row. */
  phoneLate?: boolean;
  /** Above 0, it leaves its place in a window without room for all columns, 1 before 2. */
  yields?: number;
  help?: string;
  /** Empty when the line has nothing to show. */
  value(line: DocLine): string;
  /** A short remark printed after the value. */
  note?(line: DocLine): string;
}

/**
 * What the columns need to know beyond the lines. Here isIgst changes titles only; the tax figures
 * come from the lines themselves. The two lookups turn stored ids into names.
 */
export interface DocContext {
  type: string;
  hasGstin: boolean;
  isIgst: boolean;
  accountName(id: string): string;
  godownName(id: string): string;
}

/** Documents that the party sent: what they cost can differ from what they say. */
const COSTED_TYPES = ['PIN', 'SR', 'CNR', 'DNR', 'OPN'];

/** Every column that the lines of a document of this kind can have. */
export function documentCells(context: DocContext, lines: readonly DocLine[]): DocColumn[] {
  const { type, hasGstin, isIgst, accountName, godownName } = context;
  const kind = docKind(type);
  const isBill = kind === 'bill';
  // Without a GSTIN, bills and notes are shown with GST included, so the columns for figures
  // before GST are muted and the rate and amount titles change.
  const withGst = kind !== 'other' && !hasGstin;
  const beforeGstTone = withGst ? 'muted' : 'normal';
  const items = lines.flatMap(doc => (doc.kind === 'item' ? [doc.line] : []));
  // One line with a cost of its own is enough to show the unit cost on every item line, so that
  // the lines can be compared.
  const showCost = items.some(line => hasSharedCost(line, type));
  const showCostBasis = items.some(line => line.cost_price_basis === 'quoted_price');
  /** A bill says of an amount without units that it has none; on a note that goes without saying. */
  const orDash = (line: SavedInvoiceLine, figure: number, text: string) => {
    // Only a line entered as a bare amount, with a figure of 0, loses its text. A line with units
    // keeps whatever its 0 is formatted as.
    if (line.calculation_mode !== 'amount' || figure) return text;
    return isBill && line.line_type === 'ITEM' ? '—' : '';
  };

  return [
    { key: 'code', title: 'Code', tone: 'muted', phoneLate: true, value: ({ line }) => line.sku },
    {
      key: 'item',
      title: kind === 'other' ? 'Description' : 'Item',
      tone: 'key',
      wrap: true,
      // The description stands in for a missing name on item lines only.
      value: doc => doc.line.name || (doc.kind === 'item' ? doc.line.description : ''),
    },
    {
      key: 'type',
      title: 'Type',
      tone: 'normal',
      phoneLate: true,
      value: ({ line }) => (line.line_type === 'ITEM' ? '' : CHARGE_TYPE_LABELS[line.line_type]),
    },
    {
      key: 'narration',
      title: isBill ? 'Description' : 'Narration',
      tone: 'normal',
      wrap: true,
      phoneLate: true,
      value: ofItem(({ name, description }) => (name && name !== description ? description : '')),
    },
    {
      key: 'ref',
      title: 'Original bill',
      tone: type === 'SR' || type === 'PR' ? 'key' : 'normal',
      value: ofItem(line =>
        [line.original_invoice_number, day(line.original_invoice_date)].filter(Boolean).join(' · '),
      ),
    },
    { key: 'godown', title: 'Godown', tone: 'normal', value: ofItem(line => godownText(line, godownName)) },
    { ...figure('cases', 'Cases'), value: ofItem(line => count(line.cases)) },
    {
      ...figure('units', isBill ? 'Units' : 'Ref. qty', isBill ? 'key' : 'normal'),
      ...(!isBill && { help: 'Reference quantity; a note does not move stock.' }),
      value: ofItem(line => orDash(line, line.quantity, count(line.quantity))),
    },
    {
      ...figure('rate', withGst ? 'Rate incl.' : isBill ? 'Rate' : 'Price', isBill ? 'key' : 'normal'),
      help: withGst ? 'Rate including GST' : 'Rate before GST',
      value: ofItem(line => orDash(line, line.price, rate(line.price))),
    },
    {
      ...figure('incl', 'Incl. rate', 'muted'),
      phoneLate: true,
      help: 'Recorded rate including GST',
      value: ofItem(line => otherRate(line, line.included_unit_price)),
    },
    {
      ...figure('excl', 'Rate excl.', 'muted'),
      help: 'Recorded rate before GST',
      value: ofItem(line => otherRate(line, line.excluded_unit_price)),
    },
    {
      ...figure('gross', withGst && isCharged(type, hasGstin) ? 'Gross excl.' : 'Gross', beforeGstTone),
      help: 'Before discount and GST',
      value: ofItem(line => money(line.gross_amount)),
    },
    {
      key: 'disc',
      title: 'Disc.',
      tone: 'normal',
      value: ofItem(line => discountText(line, hasGstin)),
      note: ofItem(appliedDiscounts),
    },
    { ...figure('discAmt', 'Disc. amt'), value: ofItem(line => money(line.discount_amount)) },
    {
      ...figure('taxable', 'Taxable', beforeGstTone),
      value: ofItem(line => money(line.taxable_amount)),
    },
    {
      ...figure('gstPct', isIgst ? 'IGST %' : 'GST %'),
      value: ofItem(line => {
        // Zero GST is written out as 0 for goods on a bill. On charges and on notes it stays
        // blank.
        const { mixed, rate: percent } = lineTax(line);
        if (mixed) return 'mixed';
        return percent ? count(percent) : isBill && line.line_type === 'ITEM' ? '0' : '';
      }),
    },
    ...taxColumns(items, isIgst, withGst),
    {
      ...figure('amount', withGst ? 'Amount' : 'Net amt', 'key'),
      // Not wrapped in ofItem, so lines of other kinds show their amount too.
      value: doc => money(lineAmount(doc)),
      note: ofItem(enteredAmount),
    },
    {
      key: 'batch',
      title: 'Batch',
      tone: type === 'PIN' ? 'key' : 'normal',
      value: ofItem(line => line.batch_number),
    },
    { key: 'mfg', title: 'Mfg.', tone: 'normal', value: ofItem(line => formatBatchDate(line.manufactured)) },
    { key: 'exp', title: 'Exp.', tone: 'normal', value: ofItem(line => formatBatchDate(line.expiry)) },
    { key: 'hsn', title: 'HSN', tone: 'muted', value: ofItem(line => line.hsn) },
    {
      ...figure('agreed', 'Agreed'),
      help: 'Agreed rate including GST',
      value: ofItem(line => rate(line.agreed_unit_price)),
    },
    {
      ...figure('cost', 'Cost/unit', 'muted'),
      help: 'Unit cost after charges are shared out',
      value: ofItem(line => (showCost ? money(line.allocated_unit_cost) : '')),
    },
    {
      key: 'costBasis',
      title: 'Cost basis',
      tone: 'muted',
      value: ofItem(line => {
        // As soon as one line is costed at its quoted price, the other goods say that theirs comes
        // from the bill amount. If none is, the column stays empty.
        if (!showCostBasis || line.line_type !== 'ITEM') return '';
        return line.cost_price_basis === 'quoted_price' ? 'Quoted price' : 'Bill amount';
      }),
    },
    { key: 'allocation', title: 'Charge sharing', tone: 'muted', value: chargeSharing },
    { key: 'delivery', title: 'Supp. D.C.', tone: 'normal', value: ofItem(line => line.delivery_reference) },
    {
      key: 'goods',
      title: 'Goods received',
      tone: 'normal',
      wrap: true,
      help: 'Goods already received (D.C.) linked to this line',
      value: ofItem(goodsText),
    },
    {
      key: 'accounts',
      title: 'Posted to',
      tone: 'normal',
      wrap: true,
      value: ofItem(line => accountsText(line, accountName)),
    },
  ];
}

/**
 * Lets a function written for saved item lines serve as a column's value or note, with an empty
 * string for other kinds of line.
 */
function ofItem(text: (line: SavedInvoiceLine) => string) {
  return (doc: DocLine) => (doc.kind === 'item' ? text(doc.line) : '');
}

/**
 * The common part of a numeric column. It is spread first, so properties written after it add to
 * it or replace it.
 */
function figure(key: string, title: string, tone: DocColumn['tone'] = 'normal') {
  return { key, title, tone, numeric: true };
}

/** One column for both halves of the tax, unless some line makes them differ. */
function taxColumns(items: readonly SavedInvoiceLine[], isIgst: boolean, withGst: boolean): DocColumn[] {
  const tone = withGst ? 'muted' : 'normal';
  // This is decided for the whole document, since a column can't be split for one line. Equal
  // halves, such as CGST 9 and SGST 9, share a column, and so does a bill with IGST alone, where
  // both halves are 0.
  const split = items.some(line => lineTax(line).mixed || differ(line.cgst_amount, line.sgst_amount));
  // IGST gets its column as well, so a document that mixes both kinds of tax shows every part.
  if (split)
    return (['cgst', 'sgst', 'igst'] as const).map(tax => ({
      ...figure(tax, tax.toUpperCase(), tone),
      value: ofItem(line => money(line[`${tax}_amount`])),
    }));
  return [
    {
      ...figure('tax', isIgst ? 'IGST' : 'CGST+SGST', tone),
      ...(withGst && { help: 'GST included in the amount' }),
      value: ofItem(line => money(lineTax(line).amount)),
    },
  ];
}

function hasSharedCost(line: SavedInvoiceLine, type: string): boolean {
  // A recorded share of a charge counts for any type of document. The comparison with the price
  // below is limited to the costed types.
  if (line.cost_allocation_kind || line.allocated_charge_amount) return true;
  const cost = line.allocated_unit_cost;
  // A cost of 0 is taken as not recorded. On a PIN, a cost of 105 against a price of 100 counts;
  // the same figures on a type outside the list do not.
  return COSTED_TYPES.includes(type) && cost !== 0 && differ(cost, line.price);
}

function godownText(line: SavedInvoiceLine, nameOf: (id: string) => string): string {
  const { stock_location, recorded_godowns } = godownFromSaved(line);
  // Recorded godowns take precedence over the line's single stock location.
  if (recorded_godowns) return godownsText(recorded_godowns, nameOf);
  return stock_location ? nameOf(stock_location) : '';
}

function otherRate(line: SavedInvoiceLine, other: number): string {
  // A rate equal to the line's price is left out, as the rate column has it already. With a price
  // of 118, an included rate of 118 stays blank and an excluded rate of 100 is shown.
  return line.calculation_mode !== 'amount' && differ(other, line.price) ? rate(other) : '';
}

function discountText(line: SavedInvoiceLine, hasGstin: boolean): string {
  const percent = count(line.discount_percent);
  // The stages tell more than the overall percentage, which is used only when they give no text.
  const text = discountStagesText(line.discounts) || (percent && `${percent}%`);
  // The remark is needed only with a GSTIN, where the rates shown are before GST: stages of 10%
  // and 5 per unit then read 10%+5/u incl.
  return text && line.discount_tax_basis === 'inclusive' && hasGstin ? `${text} incl.` : text;
}

/** What each stage took, where the stages alone don't say it. */
function appliedDiscounts({ discounts, discount_amount }: SavedInvoiceLine): string {
  // Stages of 0 are dropped here as in discountStagesText, so that the amounts in the note line up
  // with the stages in the text.
  const stages = discounts.filter(({ value }) => value !== 0);
  const [first, ...others] = stages;
  // Without any rupees recorded there is nothing to add to the stages.
  if (!first || !stages.some(({ applied_amount }) => applied_amount)) return '';
  // A single stage that took the whole discount would only repeat the discount amount column.
  if (!others.length && !differ(first.applied_amount ?? 0, discount_amount)) return '';
  // Where 10% took 20 and 5% took 9, the note gives both, joined by a plus. A stage that took
  // nothing still gets 0.00, to keep its place in the row.
  return stages.map(({ applied_amount }) => money(applied_amount) || '0.00').join(' + ');
}

function enteredAmount(line: SavedInvoiceLine): string {
  const { calculation_mode, entered_amount, amount_tax_basis, net_amount } = line;
  const entered = money(entered_amount);
  const included = amount_tax_basis === 'inclusive' ? ' incl.' : '';
  // A fixed total is always mentioned, even at 0, because the rate on such a line follows from the
  // total and not the other way round.
  if (calculation_mode === 'line_total') return `fixed total ${entered || '0.00'}${included}`;
  // Often it is the very amount beside it.
  const isOwn = calculation_mode === 'amount' && differ(entered_amount, net_amount);
  // An entered amount is worth a note only when it differs from the net amount, for example 100
  // entered before GST on a line that comes to 118.
  return isOwn && entered ? `entered ${entered}${included}` : '';
}

/**
 * Takes lines of every kind, as charges can carry sharing details too.
 */
function chargeSharing({ line }: DocLine): string {
  const { cost_allocation_kind: kind, cost_allocation_basis: basis } = line;
  const isShared = kind || basis;
  // The number of decimals means nothing by itself, so it appears only beside a kind or a basis. A
  // basis of value with 2 decimals and no kind reads: on value 2 dp.
  return [kind, basis && `on ${basis}`, isShared && `${line.cost_allocation_precision} dp`]
    .filter(Boolean)
    .join(' ');
}

function goodsText({ name, goods_allocations }: SavedInvoiceLine): string {
  return goods_allocations
    .map(({ reference, movement_date, quantity }) => {
      const dated = movement_date && ` (${day(movement_date)})`;
      // The item's name stands in for a missing reference, so that each quantity has something in
      // front of it.
      return `${reference || name}${dated}: ${count(quantity)}`;
    })
    .join('; ');
}

function accountsText(line: SavedInvoiceLine, accountName: (id: string) => string): string {
  const { account, cgst_account, sgst_account, igst_account } = line;
  // Accounts that aren't set are skipped before their name is looked up. The main account comes
  // first without a label, the tax accounts after it with theirs.
  return [
    account && accountName(account),
    cgst_account && `CGST ${accountName(cgst_account)}`,
    sgst_account && `SGST ${accountName(sgst_account)}`,
    igst_account && `IGST ${accountName(igst_account)}`,
  ]
    .filter(Boolean)
    .join('; ');
}
