import { blankInvoiceForm } from '@zarvo/bill-model/bill-draft';
import { blankBillLine } from '@zarvo/bill-model/bill-line';
import { setLineUnits } from '@zarvo/bill-model/line-changes';
import type { ReturnBillLine } from '@zarvo/native-contract/books/bills/bill-lookups';
import { beforeEach, expect, test, vi } from 'vitest';
import { blankAddress } from '~/masters/account-addresses';
import { sampleAccount } from '~/masters/testing/sample-account';
import { stockItem } from '~/stock/testing/stock-item';
import { partyOptions } from '../bill-party';
import { blankParty, newBill } from './bill-draft-value';
import { BillSheet } from './bill-sheet';
import { withOriginals } from './line-list';

const ravi = sampleAccount({
  id: 'ravi',
  display_name: 'Ravi, Tenali',
  addresses: [
    { ...blankAddress, id: 'home', account: 'ravi', place: 'Tenali', phone: '98', default_transport: 'VRL' },
  ],
});
const [saved] = partyOptions([ravi]);

const batches = [4, 4, 2].map((closing_stock, index) => ({
  id: `b${index}`,
  number: `B${index}`,
  manufacturing_date: '',
  expiry_date: '2027-01-01',
  opening_stock: 0,
  closing_stock,
}));
const neem = stockItem({ id: 'neem', gst_rate: 18, sale_price: 118, quantity_on_hand: 10, batches });

let sheet: BillSheet;
const touch = vi.fn();
const party = () => sheet.bill().invoice.party;
const units = () => sheet.bill().lines.map(line => [line.id, line.quantity]);

beforeEach(() => {
  touch.mockClear();
  sheet = new BillSheet(newBill(false), new Map(), touch);
  sheet.facts = { docType: 'SIN', companyState: '37', returnLines: [] };
});

test('ten units over batches of 4, 4 and 2 are three picks, and a blank line stays last', () => {
  sheet.pickItem('1', neem);
  sheet.updateLine('1', line => setLineUnits(line, 10, sheet.bill().tax));
  const second = sheet.pickBatch('1', 'b0') ?? '';
  const third = sheet.pickBatch(second, 'b1') ?? '';
  expect(sheet.pickBatch(third, 'b2')).toBeUndefined();
  expect(units()).toEqual([
    ['1', 4],
    [second, 4],
    [third, 2],
    ['2', 0],
  ]);
  expect(sheet.batchCopies()).toEqual(new Set([second, third]));
  const charge = sheet.addCharge();
  expect(sheet.bill().lines.map(({ id }) => id)).toEqual(['1', second, third, charge, '2']);
  for (const id of ['1', second, third, charge]) sheet.removeLine(id);
  expect(units()).toEqual([['2', 0]]);
});

test('lines are taxed anew when the party gets a GSTIN or is in another state', () => {
  sheet.pickItem('1', neem);
  sheet.updateLine('1', line => setLineUnits(line, 1, sheet.bill().tax));
  const [before] = sheet.bill().lines;
  expect(before).toMatchObject({ cgst_amount: 9, igst_amount: 0, discount_tax_basis: 'inclusive' });
  sheet.patchParty({ gstin: '36abcde1234f1z5' });
  expect(party()).toMatchObject({ gstin: '36ABCDE1234F1Z5', state_code: '36' });
  expect(sheet.bill().tax).toEqual({ hasGstin: true, isIgst: true });
  expect(sheet.bill().lines[0]).toMatchObject({
    cgst_amount: 0,
    igst_amount: 18,
    discount_tax_basis: 'exclusive',
  });
});

test('a saved party stays the account until its particulars are changed by hand', () => {
  if (saved) sheet.selectParty(saved);
  expect(party()).toMatchObject({ account_id: 'ravi', address_id: 'home', place: 'Tenali', phone: '98' });
  expect(sheet.bill().invoice.transport).toBe('VRL');
  sheet.typePartyName('Ravi, Tenali');
  expect(party().account_id).toBe('ravi');
  sheet.patchParty({ place: 'Guntur' });
  expect(party()).toMatchObject({ account_id: '', address_id: '', name: 'Ravi, Tenali', place: 'Guntur' });
  if (saved) sheet.selectParty(saved);
  sheet.typePartyName('Somebody');
  expect(party()).toEqual({ ...blankParty('37'), name: 'Somebody' });
});

test('only a saved account can buy on credit', () => {
  sheet.typePartyName('Somebody');
  sheet.setPaymentMode('credit');
  expect(party()).toEqual(blankParty('37'));
  if (saved) sheet.selectParty(saved);
  sheet.setPaymentMode('cash');
  sheet.setPaymentMode('credit');
  expect(party().account_id).toBe('ravi');
});

test('the due date never comes before the bill or its receipt', () => {
  sheet.facts.docType = 'PIN';
  sheet.patchInvoice({ ...blankInvoiceForm('2026-04-10'), due_date: '2026-04-11' });
  sheet.setDates({ posting_date: '2026-04-12' });
  expect(sheet.bill().invoice.due_date).toBe('2026-04-12');
  sheet.setDates({ invoice_date: '2026-04-09' });
  expect(sheet.bill().invoice.due_date).toBe('2026-04-12');
});

test('what the program fills in is no change of the user', () => {
  const before = sheet.bill();
  sheet.fill(bill => bill);
  expect(sheet.bill()).toBe(before);
  sheet.fill(bill => ({ ...bill, shipTo: true }));
  expect(touch).not.toHaveBeenCalled();
  sheet.setShipTo(false);
  expect(touch).toHaveBeenCalledOnce();
});

test('lines of a return take the only bill they can refer to, and lose one that is no longer listed', () => {
  const original: ReturnBillLine = {
    ...{
      key: 'k',
      product_id: 'neem',
      invoice_no: 'S-1',
      invoice_date: '2026-05-01',
      batch: '',
      batch_id: '',
    },
    ...{
      manufactured: '',
      expiry: '',
      quantity: 5,
      bill_quantity: 5,
      returned: 0,
      unit_price: 50,
      included_unit_price: 59,
      tax_rate: 18,
    },
    year: '',
  };
  const { tax } = sheet.bill();
  const line = { ...blankBillLine('1'), product_id: 'neem' };
  const [chosen] = withOriginals([line], [original], tax);
  expect(chosen).toMatchObject({ ref_key: 'k', original_invoice_number: 'S-1', unit_price: 50 });
  const typed = { ...line, ref_key: 'typed', original_invoice_number: 'OLD' };
  const lost = chosen ? withOriginals([chosen, typed], [], tax) : [];
  expect(lost).toMatchObject([
    { ref_key: '', original_invoice_number: '', original_invoice_date: '' },
    { ref_key: 'typed', original_invoice_number: 'OLD' },
  ]);
});
