import type { PrintedBill, QrFacts, RetakeItem } from '@zarvo/native-contract/control/bill-reads';
import { formatMoney } from '@zarvo/values/format';
import { toPaise } from '@zarvo/values/rounding';
import type { TextPiece } from '../text/read-text';
import { agreeWithSums } from './agree-with-sums';
import type { Balance } from './balance';
import { withSettledBatches } from './batches';
import { headerNotes, photoOfOtherBill, readHeader } from './header';
import { joinItems, joinSums } from './join-pages';
import { printedLine } from './printed-line';
import { type ReadItem, type ReadPage, readPage } from './read-page';
import { chargeRate, hidesTax, settleTaxes, withRatesByHsn } from './settle-taxes';
import type { PrintedSum } from './sums';
import { taxGroups } from './tax-table';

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
  const below = pages.flatMap(page => page.below);
  const groups = taxGroups(below);
  const other = photoOfOtherBill(
    pages.map(({ lines }) => lines),
    shopGstin,
  );
  const printed = other ? [] : sumsOf(pages, qr);
  const read = withSettledBatches(withRatesByHsn(joinItems(pages), pages));
  const { items, sound, tries } = agreeWithSums(read, printed, groups);
  const isHidden = hidesTax(items, sound, below);
  const { rates, agree: ratesAgree } = settleTaxes(items, sound, groups, isHidden);
  const includesTax = sound.includesTax || isHidden;
  const above = pages.flatMap(page => page.above);
  const header = readHeader(
    pages.flatMap(({ lines }) => lines),
    above,
    shopGstin,
  );
  return {
    ...header,
    ...(qr && {
      supplier_gstin: qr.seller_gstin || header.supplier_gstin,
      buyer_gstin: qr.buyer_gstin || header.buyer_gstin,
      invoice_number: qr.number || header.invoice_number,
      invoice_date: qr.date || header.invoice_date,
    }),
    lines: items.map((item, index) => printedLine(item, rates[index] ?? null, { ...sound, includesTax })),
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
      ...(other ? [otherBill(other)] : checksOf(items, pages, sound)),
      ...(ratesAgree ? [] : ["The lines' GST rates, as they were read, don't make the bill's GST."]),
    ],
    submissions: tries,
    retake: retakesOf(pages, items, sound),
    notes: qr?.number ? '' : headerNotes(header, above),
  };
}

function sumsOf(pages: ReadPage[], qr: QrFacts | undefined): PrintedSum[] {
  const printed = joinSums(pages);
  if (!qr?.total) return printed;
  return [
    ...printed.filter(({ kind }) => kind !== 'net'),
    { kind: 'net', label: '', amount: toPaise(qr.total), others: [] },
  ];
}

function checksOf(
  items: ReadItem[],
  pages: ReadPage[],
  { agrees, reachesNet, net, wanted }: Balance,
): string[] {
  if (!items.length) return [];
  // Nothing else tells that a page was forgotten, or the end of one cut off.
  if (!net) return [pages.at(-1)?.goesOn ? PAGE_MISSING : NO_TOTAL];
  if (agrees && reachesNet) return [];
  if (agrees) {
    return [
      `Taxes, charges and round off, as they were read, don't make the bill's total of ${formatMoney(net / 100)}.`,
    ];
  }
  const total = items.reduce((sum, { figures }) => sum + figures.amount, 0);
  return [
    `The lines come to ${formatMoney(total / 100)}, and the bill's sums ask for ${formatMoney((wanted ?? 0) / 100)}.`,
  ];
}

function otherBill(photo: number): string {
  return `Photo ${photo} shows another supplier's bill: photograph the bill again, and read each bill by itself.`;
}

const PAGE_MISSING =
  'The bill continues on a page that no photo shows: photograph that page, too, and read the bill again.';
const NO_TOTAL =
  "No photo shows the bill's total: photograph the end of the bill, too, or compare the total with the bill yourself.";

/** Photos that tell nothing to go by: they are taken again, and reading them costs nothing. */
function retakesOf(pages: ReadPage[], items: ReadItem[], { agrees }: Balance): RetakeItem[] {
  if (agrees && items.length) return [];
  const retakes = pages.flatMap(({ isReadable, items: own }, index) => {
    const photo = index + 1;
    if (!isReadable) return [{ photo, problem: UNCLEAR, part: '' }];
    const isUseless = own.length > 0 && items.every(({ state }) => state === 'open');
    return isUseless ? [{ photo, problem: UNSOLVED, part: '' }] : [];
  });
  if (retakes.length || items.length) return retakes;
  return [{ photo: 0, problem: '', part: "the bill's lines with their quantities, rates and amounts" }];
}

const UNCLEAR = 'its print is too unclear; go nearer, and hold still in good light';
const UNSOLVED =
  'none of its lines adds up as it was read; lay the page flat, and hold the phone straight over it';
