import { type BillLine, type BillTax, blankBillLine } from '@zarvo/bill-model/bill-line';
import { lineForItem, newChargeLine } from '@zarvo/bill-model/item-line';
import { patchLineBatch, setLineBatch } from '@zarvo/bill-model/line-batches';
import {
  setChargeAmount,
  setChargeType,
  setDiscountAmount,
  setDiscountPercent,
  setLineCases,
  setLineGstRate,
  setLineRate,
  setLineTotal,
  setLineUnits,
} from '@zarvo/bill-model/line-changes';
import { recomputeLine } from '@zarvo/bill-model/line-figures';
import { chooseOriginalBill } from '@zarvo/bill-model/original-bills';
import type { ReturnBillLine } from '@zarvo/native-contract/books/bills/bill-lookups';
import type { BillType } from '@zarvo/native-contract/books/document-fields';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import type { Random } from '../src/sample/random';

// Lines of bills with all that a hurried person may type into them.

export function typeLine(
  random: Random,
  id: string,
  item: StockItem,
  type: BillType,
  tax: BillTax,
  originals: ReturnBillLine[],
): BillLine {
  let line = lineForItem(blankBillLine(id), item, type, tax, originals);
  const [original] = line.ref_invoices;
  if (original && random.chance(0.8)) line = chooseOriginalBill(line, original.key, tax);
  if (type === 'PIN') {
    const batch_number = random.chance(0.8) ? `N${random.between(1, 4)}` : '';
    line = patchLineBatch(line, { batch_number, ...(batch_number && { expiry: '2027-03-31' }) });
  } else if (!line.batch_id && item.batches.length) line = setLineBatch(line, random.pick(item.batches).id);
  line = setLineUnits(line, random.between(1, 40) / random.pick([1, 1, 1, 4, 8]), tax);
  return changeLine(
    random,
    line.unit_price ? line : setLineRate(line, random.between(1, 90_000) / 100, tax),
    tax,
  );
}

export function changeLine(random: Random, line: BillLine, tax: BillTax): BillLine {
  if (line.line_type !== 'ITEM') return setChargeAmount(line, random.between(1, 99_999) / 100, tax);
  const figure = random.between(1, 300_000) / 100;
  switch (random.between(1, 9)) {
    case 1:
      return setLineCases(line, random.between(1, 9), tax);
    case 2:
      return setLineRate(line, figure, tax);
    case 3:
      return setLineTotal(line, figure, tax);
    case 4:
      return setDiscountPercent(line, random.between(0, 1000) / 100, tax, random.between(0, 2));
    case 5:
      return setDiscountAmount(line, figure / 100, tax, random.between(0, 1));
    case 6:
      return setLineGstRate(line, random.pick([0, 0.25, 5, 12, 18, 28]), tax);
    case 7:
      return recomputeLine({ ...line, calculation_mode: 'amount', entered_amount: figure }, tax);
    default:
      return line;
  }
}

export function typeCharge(random: Random, id: string, tax: BillTax): BillLine {
  const type = random.pick(['ADD', 'ADDG', 'LESS'] as const);
  const named = setChargeType({ ...newChargeLine(id, tax), name: 'Freight' }, type, tax);
  const taxed = type === 'ADDG' ? setLineGstRate(named, 18, tax) : named;
  return setChargeAmount(taxed, random.between(1, 9999) / 100, tax);
}
