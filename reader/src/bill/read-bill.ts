import type { PrintedBill, QrFacts, RetakeItem } from '@zarvo/native-contract/control/bill-reads';
import { formatMoney } from '@zarvo/values/format';
import { gstinStateCode } from '@zarvo/values/gstin';
import { toPaise } from '@zarvo/values/rounding';
import type { TextLine } from '../page/text-lines';
import type { TextPiece } from '../text/read-text';
import { type Agreed, agreeWithSums } from './agree-with-sums';
import { type Balance, taxesIn } from './balance';
import { withSettledBatches } from './batches';
import { MONEY } from './figures';
import { withFootDiscounts } from './foot-discounts';
import { headerNotes, photoOfOtherBill, readHeader } from './header';
import { findGivenBelow } from './join-free-lines';
import { joinItems, joinSums } from './join-pages';
import { otherPaper } from './paper-title';
import { printedLine } from './printed-line';
import { type PrintedPage, type ReadItem, type ReadPage, readItems, readPage } from './read-page';
import { withoutRepeated } from './repeated-quantities';
import { withRoundingByHand } from './rounded-by-hand';
import { sortServices } from './service-lines';
import { hidesTax, settleTaxes, withRatesByHsn } from './settle-taxes';
import { withUnitsOfSizes } from './size-units';
import { type PrintedSum, withHalvesOfTax } from './sums';
import { settleTaxSides } from './tax-sides';
import { taxGroups } from './tax-table';

export interface KnownFacts {
  /** Of the company that the bill is for; empty where it has none. */
  shopGstin: string;
  /** As registered, and so certain. */
  qr?: QrFacts | undefined;
}

/** Makes a bill of the text on its photos, each amount checked against the others and the printed sums. */
export function readBill(photos: TextPiece[][], { shopGstin, qr }: KnownFacts): PrintedBill {
  const printed: PrintedPage[] = [];
  for (const pieces of photos) printed.push(readPage(pieces, printed.at(-1)));
  const below = printed.flatMap(page => page.below);
  const groups = taxGroups(below);
  const above = printed.flatMap(page => page.above);
  const header = readHeader(
    printed.flatMap(({ lines }) => lines),
    above,
    shopGstin,
  );
  const [seller = '', buyer = ''] = [header.supplier_gstin, header.buyer_gstin].map(gstinStateCode);
  const isOtherState = seller !== buyer && seller !== '' && buyer !== '';
  const sums = withRoundingByHand(withHalvesOfTax(joinSums(printed), isOtherState));
  const shown = withUnitsOfSizes(withFootDiscounts(printed, sums));
  const taxes = [...taxesIn(sums), groups.reduce((sum, { tax }) => sum + tax, 0)];
  const sides = settleTaxSides(
    shown.flatMap(({ table }) => table ?? []),
    taxes.filter(tax => tax > 0),
  );
  const isGivenBelow = findGivenBelow(below);
  const pages = shown.map((page): ReadPage => ({ ...page, items: readItems(page, sides, isGivenBelow) }));
  const other = photoOfOtherBill(
    pages.map(({ lines }) => lines),
    shopGstin,
  );
  const known = other ? [] : withKnownTotal(sums, qr);
  const read = withSettledBatches(withRatesByHsn(withoutRepeated(joinItems(pages)), pages));
  const agreed = agreeWithSums(read, known, groups, sides);
  const { items, sound } = agreed;
  const isHidden = hidesTax(items, sound, below);
  const taxed = settleTaxes(items, sound, groups, isHidden);
  const includesTax = sound.includesTax || (isHidden && sides === 'same');
  const { goods, charges } = sortServices(items, taxed, includesTax);
  const paper = otherPaper(above);
  return {
    ...header,
    ...(qr && {
      supplier_gstin: qr.seller_gstin || header.supplier_gstin,
      buyer_gstin: qr.buyer_gstin || header.buyer_gstin,
      invoice_number: qr.number || header.invoice_number,
      invoice_date: qr.date || header.invoice_date,
    }),
    lines: goods.map(({ item, rate }) => printedLine(item, rate, { ...sound, includesTax })),
    charges: charges.map(charge => ({
      ...charge,
      amount: charge.amount / 100,
      note: sound.reachesNet ? '' : 'Compare this amount: the sums of the bill, as they were read, disagree.',
    })),
    totals: {
      taxable: taxed.taxable / 100,
      cgst: sound.cgst / 100,
      sgst: sound.sgst / 100,
      igst: sound.igst / 100,
      net: sound.net / 100,
    },
    round_off: sound.roundOff / 100,
    ...(paper && { other_paper: paper }),
    checks: [
      ...(paper ? [`This says ${paper}: it's no purchase bill.`] : []),
      ...(other ? [otherBill(other)] : checksOf(agreed, pages)),
      ...(taxed.agree ? [] : ["The lines' GST rates, as they were read, don't make the bill's GST."]),
    ],
    submissions: agreed.tries,
    retake: retakesOf(pages, items, sound),
    notes: qr?.number
      ? ''
      : headerNotes(
          header,
          shown.map(page => page.above),
        ),
  };
}

function withKnownTotal(printed: PrintedSum[], qr: QrFacts | undefined): PrintedSum[] {
  if (!qr?.total) return printed;
  return [
    ...printed.filter(({ kind }) => kind !== 'net'),
    { kind: 'net', label: '', amount: toPaise(qr.total), others: [] },
  ];
}

function checksOf({ items, total, sound }: Agreed, pages: ReadPage[]): string[] {
  const { agrees, reachesNet, net, wanted } = sound;
  if (!items.length) return [];
  // Nothing else tells that a page was forgotten, or the end of one cut off.
  if (!net) return [pages.at(-1)?.goesOn ? PAGE_MISSING : NO_TOTAL];
  if (agrees && reachesNet) return [];
  if (agrees) {
    return [
      `Taxes, charges and round off, as they were read, don't make the bill's total of ${formatMoney(net / 100)}.`,
    ];
  }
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
  const amounts = pages.flatMap(({ lines }) => lines).filter(hasAmount);
  return [{ photo: 0, ...(amounts.length < FEWEST_AMOUNTS ? NO_LINES : NO_TABLE) }];
}

/** What has fewer is the top of a bill. */
const FEWEST_AMOUNTS = 3;

function hasAmount({ words }: TextLine): boolean {
  return words.some(({ text }) => MONEY.test(text));
}

const NO_LINES = { problem: '', part: "the bill's lines with their quantities, rates and amounts" };
const NO_TABLE = { problem: 'enter a slip like this one by hand', part: 'the goods in a table' };

const UNCLEAR = 'its print is too unclear; go nearer, and hold still in good light';
const UNSOLVED =
  'none of its lines adds up as it was read; lay the page flat, and hold the phone straight over it';
