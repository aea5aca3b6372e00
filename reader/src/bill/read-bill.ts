import type { PrintedBill, QrFacts, RetakeItem } from '@zarvo/native-contract/control/bill-reads';
import { formatMoney } from '@zarvo/values/format';
import { toPaise } from '@zarvo/values/rounding';
import type { TextPiece } from '../text/read-text';
import { type Balance, balance } from './balance';
import { rateOf, ratesByHsn, type SettledRates, settleRates } from './gst-rates';
import { headerNotes, readHeader } from './header';
import { joinItems, joinSums } from './join-pages';
import { printedLine } from './printed-line';
import { REMARKED, type ReadItem, type ReadPage, readPage } from './read-page';
import { lineFigures } from './roles';
import { keepAmount, solveWithAmount } from './solve-row';
import type { PrintedSum } from './sums';

export interface KnownFacts {
  /** Of the company that the bill is for; empty where it has none. */
  shopGstin: string;
  /** As registered, and so certain. */
  qr?: QrFacts | undefined;
}

/** Makes a bill of the text on its photos, each amount checked against the others and the printed sums. */
export function readBill(photos: TextPiece[][], { shopGstin, qr }: KnownFacts): PrintedBill {
  const pages: ReadPage[] = [];
  for (const pieces of photos) pages.push(readPage(pieces, pages.at(-1)));
  const read = withRatesByHsn(joinItems(pages), pages);
  const sums = sumsOf(pages, qr);
  const { items, sound, tries } = agree(read, sums);
  const { rates, agree: ratesAgree } = settle(items, sound);
  const above = pages.flatMap(page => page.above);
  const header = readHeader(
    pages.flatMap(({ lines }) => lines),
    above,
    shopGstin,
  );
  const isLoose = items.filter(({ state }) => state === 'open').length * 3 > items.length;
  return {
    ...header,
    ...(qr && {
      supplier_gstin: qr.seller_gstin || header.supplier_gstin,
      buyer_gstin: qr.buyer_gstin || header.buyer_gstin,
      invoice_number: qr.number || header.invoice_number,
      invoice_date: qr.date || header.invoice_date,
    }),
    lines: items.map((item, index) => printedLine(item, rates[index] ?? null, { ...sound, isLoose })),
    charges: sound.charges.map(charge => ({
      ...charge,
      amount: charge.amount / 100,
      gst_rate: charge.kind === 'ADDG' ? chargeRate(items, rates, sound) : 0,
      note: sound.reachesNet ? '' : 'Compare this amount: the sums of the bill, as they were read, disagree.',
    })),
    totals: {
      taxable: sound.taxable / 100,
      cgst: sound.cgst / 100,
      sgst: sound.sgst / 100,
      igst: sound.igst / 100,
      net: sound.net / 100,
    },
    round_off: sound.roundOff / 100,
    checks: [
      ...checksOf(items, sums, sound),
      ...(ratesAgree ? [] : ["The lines' GST rates, as they were read, don't make the bill's GST."]),
    ],
    submissions: tries,
    retake: retakesOf(pages, items, sound),
    notes: qr?.number ? '' : headerNotes(header, above),
  };
}

/** Of lines that don't tell their rate. */
function withRatesByHsn(items: ReadItem[], pages: ReadPage[]): ReadItem[] {
  const rates = ratesByHsn(pages.flatMap(({ below }) => below));
  return items.map(item =>
    item.gst.rate === null
      ? { ...item, gst: { rate: rates.get(item.texts.hsn) ?? null, certainty: REMARKED } }
      : item,
  );
}

function sumsOf(pages: ReadPage[], qr: QrFacts | undefined): PrintedSum[] {
  const printed = joinSums(pages);
  if (!qr?.total) return printed;
  return [
    ...printed.filter(({ kind }) => kind !== 'net'),
    { kind: 'net', label: '', amount: toPaise(qr.total), others: [] },
  ];
}

interface Agreed {
  items: ReadItem[];
  sound: Balance;
  tries: number;
}

/** Where the sums ask for another amount and one line alone is in doubt, that line has it. */
function agree(items: ReadItem[], sums: PrintedSum[]): Agreed {
  const printed = items.reduce((sum, { row, roles }) => sum + lineFigures(row, roles).amount, 0);
  const asPrinted = balance(printed, sums);
  if (asPrinted.agrees) {
    return {
      items: items.map(item => ({ ...item, ...keepAmount(item, item.roles) })),
      sound: asPrinted,
      tries: 1,
    };
  }
  const total = items.reduce((sum, { figures }) => sum + figures.amount, 0);
  const first = balance(total, sums);
  if (first.wanted === null) return { items, sound: first, tries: 1 };
  const missing = first.wanted - total;
  const doubtful = items.filter(({ state }) => state === 'open');
  const candidates = doubtful.length ? doubtful : items.filter(({ state }) => state === 'mended');
  for (const item of candidates) {
    const others = doubtful.filter(other => other !== item);
    const mended = others.length
      ? null
      : solveWithAmount(item.row, item.roles, item.figures.amount + missing);
    if (!mended) continue;
    const changed = items.map(other => (other === item ? { ...item, ...mended } : other));
    return { items: changed, sound: balance(first.wanted, sums), tries: 2 };
  }
  return { items, sound: first, tries: 2 };
}

function settle(
  items: ReadItem[],
  { cgst, sgst, igst, reachesNet, includesTax, charges }: Balance,
): SettledRates {
  // Without a total that the taxes are part of, nothing says that they were read well.
  const isKnown = reachesNet && !charges.some(({ kind }) => kind === 'ADDG');
  if (!isKnown) return { rates: items.map(({ gst }) => gst.rate), agree: true };
  return settleRates(
    items.map(({ gst, figures }) => ({ ...gst, amount: figures.amount })),
    cgst + sgst + igst,
    (amount, rate) => (amount * rate) / (includesTax ? 100 + rate : 100),
  );
}

/** What the lines leave of the bill's tax is that of its charges. */
function chargeRate(
  items: ReadItem[],
  rates: (number | null)[],
  { charges, cgst, sgst, igst }: Balance,
): number {
  const taxed = charges.filter(({ kind }) => kind === 'ADDG').reduce((sum, { amount }) => sum + amount, 0);
  const tax = items.reduce(
    (sum, { figures }, index) => sum + (figures.amount * (rates[index] ?? 0)) / 100,
    0,
  );
  return rateOf(cgst + sgst + igst - tax, taxed, items.length + 1);
}

function checksOf(
  items: ReadItem[],
  sums: PrintedSum[],
  { agrees, reachesNet, net, wanted }: Balance,
): string[] {
  if (!items.length) return [];
  if (agrees && (reachesNet || !net)) return [];
  if (agrees) {
    return [
      `Taxes, charges and round off, as they were read, don't make the bill's total of ${formatMoney(net / 100)}.`,
    ];
  }
  if (!sums.some(({ kind }) => kind === 'net' || kind === 'taxable')) {
    return ['No total was found to compare the lines with.'];
  }
  const total = items.reduce((sum, { figures }) => sum + figures.amount, 0);
  return [
    `The lines come to ${formatMoney(total / 100)}, and the bill's sums ask for ${formatMoney((wanted ?? 0) / 100)}.`,
  ];
}

function retakesOf(pages: ReadPage[], items: ReadItem[], { agrees }: Balance): RetakeItem[] {
  if (agrees && items.length) return [];
  const unreadable = pages.flatMap(({ isReadable }, index) =>
    isReadable
      ? []
      : [
          {
            photo: index + 1,
            problem: 'its print is too unclear; go nearer, and hold still in good light',
            part: '',
          },
        ],
  );
  if (unreadable.length || items.length) return unreadable;
  return [{ photo: 0, problem: '', part: "the bill's lines with their quantities, rates and amounts" }];
}
