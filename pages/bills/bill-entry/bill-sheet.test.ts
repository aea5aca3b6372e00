/*
 * Tests the rules of BillSheet by driving it as the screen would, without drawing anything. Each
 * test starts from a new bill in a company of state 37, tells the sheet further facts through
 * know, and then makes the changes of a user or, through fill, those of the program. What comes
 * out is read from bill(), where amounts, tax, party and dates have already followed the change.
 * Several tests go to a wrong choice and back, because what was typed before has to survive that.
 */
import { blankInvoiceForm } from '@zarvo/bill-model/bill-draft';
import { blankBillLine } from '@zarvo/bill-model/bill-line';
import { setDiscountPercent, setLineRate, setLineUnits } from '@zarvo/bill-model/line-changes';
import { godownStockMap } from '@zarvo/bill-model/line-godowns';
import type { ReturnBillLine } from '@zarvo/native-contract/books/bills/bill-lookups';
import { addDays } from '@zarvo/values/calendar-date';
import { beforeEach, expect, test, vi } from 'vitest';
import { blankAddress } from '~/masters/account-addresses';
import { sampleAccount } from '~/masters/testing/sample-account';
import { workingDate } from '~/runtime/working-date';
import { stockItem } from '~/stock/testing/stock-item';
import { partyOptions } from '../bill-party';
import { blankParty, newBill } from './bill-draft-value';
import { BillSheet } from './bill-sheet';
import { taxedParty, withOriginals } from './line-list';

const ravi = sampleAccount({
  id: 'ravi',
  display_name: 'Ravi, Tenali',
  addresses: [
    { ...blankAddress, id: 'home', account: 'ravi', place: 'Tenali', phone: '98', default_transport: 'VRL' },
  ],
});
/**
 * The type allows for an empty list, so the tests check for a party before they use it.
 */
const [saved] = partyOptions([ravi]);

/**
 * Three batches of one item that together hold the 10 units on hand, so an order for 10 empties
 * them exactly.
 */
const batches = [4, 4, 2].map((closing_stock, index) => ({
  id: `b${index}`,
  number: `B${index}`,
  manufacturing_date: '',
  expiry_date: '2027-01-01',
  opening_stock: 0,
  closing_stock,
}));
/**
 * At 18 % the price of 118 is 100 and 18 of tax, which keeps the expected amounts below easy to
 * check.
 */
const neem = stockItem({ id: 'neem', gst_rate: 18, sale_price: 118, quantity_on_hand: 10, batches });

/**
 * One billed line that a return can refer to. Its two prices belong together: 50 before tax is 59
 * with 18 %.
 */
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
    left: 5,
    state_code: '37',
    taken_off: 0,
    returned: 0,
    billed_rate: 60,
    unit_price: 50,
    included_unit_price: 59,
    tax_rate: 18,
  },
  year: '',
};

/**
 * Made anew before each test, so no bill carries over.
 */
let sheet: BillSheet;
/**
 * Stands for the callback that reports a change by the user; what the program fills in must not
 * reach it.
 */
const touch = vi.fn();
/**
 * A function, since the sheet puts a new bill in place at a change and a party read earlier would
 * be out of date.
 */
const party = () => sheet.bill().invoice.party;
/**
 * Pairs of id and units, so one comparison covers the order of the lines, how they were split and
 * the blank line at the end.
 */
const units = () => sheet.bill().lines.map(line => [line.id, line.quantity]);

beforeEach(() => {
  // The mock is shared by all tests, so its calls have to be forgotten between them.
  touch.mockClear();
  sheet = new BillSheet(newBill(false), new Map(), touch);
  // Later calls of know add to these facts: a test that gives just a type and return lines still
  // has 36 taken for another state.
  sheet.know({ companyState: '37', masters: new Map([['neem', neem]]) });
});

test('ten units over batches of 4, 4 and 2 are three picks, and a blank line stays last', () => {
  sheet.pickItem('1', neem);
  sheet.updateLine('1', line => setLineUnits(line, 10, sheet.bill().tax));
  // The id of the line that takes the remaining units comes back: 6 after the first batch, 2 after
  // the second.
  const second = sheet.pickBatch('1', 'b0') ?? '';
  const third = sheet.pickBatch(second, 'b1') ?? '';
  // The last batch covers its 2 units, so there is nothing to move and no new id.
  expect(sheet.pickBatch(third, 'b2')).toBeUndefined();
  expect(units()).toEqual([
    ['1', 4],
    [second, 4],
    [third, 2],
    ['2', 0],
  ]);
  // The lines made by splitting are known as copies; the line that was split first is not among
  // them.
  expect(sheet.batchCopies()).toEqual(new Set([second, third]));
  // A charge goes in before the blank line, not after it.
  const charge = sheet.addCharge();
  expect(sheet.bill().lines.map(({ id }) => id)).toEqual(['1', second, third, charge, '2']);
  for (const id of ['1', second, third, charge]) sheet.removeLine(id);
  expect(units()).toEqual([['2', 0]]);
});

test('goods of another batch keep the dates of the line that they are copied from, wherever these were typed', () => {
  sheet.know({ docType: 'PIN' });
  // Types into whichever line is last, as the sheet keeps a blank one there, and returns its id.
  const typeBatch = (expiry: string) => {
    const { lines } = sheet.bill();
    const id = lines.at(-1)?.id ?? '';
    sheet.pickItem(id, neem);
    sheet.updateLine(id, line => ({ ...line, batch_id: '', batch_number: 'F1', expiry }));
    return id;
  };
  typeBatch('2027-08-31');
  // The line copied from has no expiry itself. The date comes from the first line, which has the
  // same batch number F1.
  const copy = sheet.addBatch(typeBatch(''));
  expect(sheet.bill().lines.find(({ id }) => id === copy)).toMatchObject({
    batch_number: '',
    expiry: '2027-08-31',
  });
});

test('a corrected batch number keeps its dates, and one that is known already has its own', () => {
  const ofBill = { manufacturing_date: '', expiry_date: '2027-08-31', opening_stock: 0, closing_stock: 30 };
  // Two batches share the number G1 and differ in expiry alone: g0 ends in 2028, g1 in 2027.
  const ofG1 = ['2028-08-31', '2027-08-31'].map(expiry_date => ({ ...ofBill, number: 'G1', expiry_date }));
  const known = [
    ...batches,
    { id: 'f1', number: 'F1', ...ofBill },
    ...ofG1.map((batch, place) => ({ ...batch, id: `g${place}` })),
  ];
  sheet.know({ docType: 'PIN' });
  // Each pick leaves a new blank line with the next id, which is what makes 2 and 3 available in
  // turn.
  for (const id of ['1', '2', '3']) sheet.pickItem(id, neem);
  const ofF1 = { batch_id: 'f1', batch_number: 'F1', manufactured: '' };
  // Just the first line has the expiry typed, though all three are of batch F1. The blank fourth
  // line finds no entry here and stays as it is.
  const saved = ['2027-08-31', '', ''].map(expiry => ({ ...ofF1, expiry, invoice_item_id: 'saved' }));
  sheet.fill(bill => ({ ...bill, lines: bill.lines.map((line, place) => ({ ...line, ...saved[place] })) }));
  // Names the batch once for each letter, as typing does: F2 arrives as F and then F2. A date has
  // to outlast the unfinished numbers in between.
  const named = (id: string, typed: string) => {
    for (const end of [...typed].keys()) sheet.nameBatch(id, typed.slice(0, end + 1), known);
    const line = sheet.bill().lines.find(other => other.id === id);
    return [line?.batch_id, line?.expiry];
  };
  expect(named('2', 'F2')).toEqual(['', '2027-08-31']);
  // Of two batches with one number, the dates tell which is meant.
  expect(named('2', 'G1')).toEqual(['g1', '2027-08-31']);
  expect(named('2', 'B0')).toEqual(['b0', '']);
  expect(named('2', 'F1')).toEqual(['f1', '']);
  expect(named('1', 'B0')).toEqual(['b0', '']);
  // The line that had their date is of another batch by now.
  expect(named('3', 'F3')).toEqual(['', '2027-08-31']);
  expect(named('2', 'F3')).toEqual(['', '']);

  // What is typed goes past the number of another batch.
  sheet.pickItem('4', neem);
  expect(named('4', 'F32')).toEqual(['', '']);
});

test('an item lies in the godown that is proposed for it, however it came on the bill', () => {
  const stock = {
    locations: [{ id: 'main', name: 'Main', code: '' }],
    balances: [{ product: 'neem', location: 'main', quantity: 10 }],
    ...{ last_inward: {}, last_outward: {} },
  };
  // The map is derived from the same stock that is handed over with it, so the two agree.
  sheet.know({ godowns: { stock, map: godownStockMap(stock) } });
  sheet.pickItem('1', stockItem({ id: 'urea' }));
  // No godown has a balance of this item, so none is proposed; the next pick on the same line must
  // fill it in again.
  expect(sheet.bill().lines[0]?.stock_location).toBeUndefined();
  sheet.pickItem('1', neem);
  expect(sheet.bill().lines[0]?.stock_location).toBe('main');
});

test('lines are taxed anew when the party gets a GSTIN or is in another state', () => {
  sheet.pickItem('1', neem);
  sheet.updateLine('1', line => setLineUnits(line, 1, sheet.bill().tax));
  const [before] = sheet.bill().lines;
  // The price of 118 includes tax: 100 is taxed with 18, of which CGST is half.
  expect(before).toMatchObject({ cgst_amount: 9, igst_amount: 0, discount_tax_basis: 'inclusive' });
  // Typed in small letters to show that the GSTIN is put in capitals, and that its first two
  // digits give the state. State 36 differs from the company's 37, so the whole 18 becomes IGST.
  sheet.patchParty({ gstin: '36abcde1234f1z5' });
  expect(party()).toMatchObject({ gstin: '36ABCDE1234F1Z5', state_code: '36' });
  expect(sheet.bill().tax).toEqual({ hasGstin: true, isIgst: true });
  expect(sheet.bill().lines[0]).toMatchObject({
    cgst_amount: 0,
    igst_amount: 18,
    discount_tax_basis: 'exclusive',
  });
});

test('a bill that becomes a return takes its items back at what they were bought for', () => {
  sheet.pickItem('1', { ...neem, batches: batches.slice(0, 1) });
  sheet.updateLine('1', (line, tax) => setDiscountPercent(setLineUnits(line, 3, tax), 10, tax));
  sheet.chooseType({ id: 'other sale', invoice_type: 'SIN' });
  // 3 × 118 is 354, and 10 % less is 318.60. Moving to another type of sale leaves this alone.
  expect(sheet.bill().lines[0]).toMatchObject({ quantity: 3, net_amount: 318.6 });
  const { lines } = sheet.bill();
  sheet.chooseType({ id: 'back', invoice_type: 'PR' });
  sheet.chooseType({ id: 'other back', invoice_type: 'PR' });
  // Choosing a type by arrows leads through others: nothing that was typed is lost by that.
  sheet.chooseType({ id: 'sale', invoice_type: 'SIN' });
  // Compared by identity: the very lines of the sale come back, not a new calculation that happens
  // to be equal.
  expect(sheet.bill().lines).toBe(lines);
  sheet.chooseType({ id: 'back', invoice_type: 'PR' });
  expect(sheet.bill().invoice).toMatchObject({ transaction_type: 'back', document_series: '' });
  // With no supplier bill known yet there is no price to return at. The units stay, while batch,
  // discount and amount of the sale are dropped.
  expect(sheet.bill().lines[0]).toMatchObject({ quantity: 3, batch_id: '', discounts: [], net_amount: 0 });

  // The supplier of this return is chosen only now, and the bills that he sent are read.
  const bought = { ...original, quantity: 10, bill_quantity: 10, unit_price: 30, included_unit_price: 35.4 };
  sheet.fill(bill => ({ ...bill, lines: withOriginals(bill.lines, [bought], bill.tax, sheet.facts()) }));
  // 3 × 35.40 is 106.20, the price with tax, because this party has no GSTIN.
  expect(sheet.bill().lines[0]).toMatchObject({ quantity: 3, ref_key: 'k', net_amount: 106.2 });
  sheet.updateLine('1', (line, tax) => setLineRate(line, 20, tax));
  sheet.fill(bill => ({ ...bill, lines: withOriginals(bill.lines, [bought], bill.tax, sheet.facts()) }));
  // The bills are read a second time, and the typed rate of 20 has to outlast that: 3 × 20 is 60.
  expect(sheet.bill().lines[0]?.net_amount).toBe(60);
});

test('goods come back with the tax that they were billed with, though the state was corrected since', () => {
  sheet.know({ docType: 'SR', returnLines: [{ ...original, state_code: '37' }] });
  sheet.patchParty({ name: 'Ravi', state_code: '36' });
  expect(sheet.bill().tax.isIgst).toBe(true);
  sheet.pickItem('1', neem);
  // The pick takes the only original there is, and its state 37 now decides the tax in place of
  // the party's 36.
  expect(sheet.bill().tax.isIgst).toBe(false);
  // The name stays that of the party; the state is the one the goods were billed in.
  expect(taxedParty(sheet.bill(), 'SR')).toMatchObject({ name: 'Ravi', state_code: '37' });
  sheet.removeLine('1');
  // With the last line that refers to a bill gone, the party's own state counts again.
  expect(sheet.bill().tax.isIgst).toBe(true);
});

test('a purchase return begins on credit, and a bill that was a sale has its cash and its customer again', () => {
  const payment = () => [sheet.bill().invoice.payment_mode, party().name];
  sheet.typePartyName('Somebody');
  // A GSTIN of another state changes the tax of the sale, so the return with its empty party could
  // disturb the lines if they weren't kept.
  sheet.patchParty({ gstin: '36ABCDE1234F1Z5' });
  sheet.pickItem('1', neem);
  const { lines } = sheet.bill();
  sheet.chooseType({ id: 'back', invoice_type: 'PR' });
  expect(payment()).toEqual(['credit', '']);
  sheet.chooseType({ id: 'sale', invoice_type: 'SIN' });
  expect(payment()).toEqual(['cash', 'Somebody']);
  expect(sheet.bill().lines).toBe(lines);

  sheet.chooseType({ id: 'back', invoice_type: 'PR' });
  sheet.setPaymentMode('cash');
  sheet.typePartyName('Vindhya');
  sheet.chooseType({ id: 'sale', invoice_type: 'SIN' });
  sheet.chooseType({ id: 'other back', invoice_type: 'PR' });
  // The return side is remembered as well: its cash and its supplier come back, even under another
  // type of return.
  expect(payment()).toEqual(['cash', 'Vindhya']);
});

test('an alternative takes the place of an item with as many units', () => {
  sheet.pickItem('1', neem);
  sheet.updateLine('1', (line, tax) => setLineUnits(line, 3, tax));
  sheet.replaceItem('1', { ...neem, id: 'gold', sale_price: 295 });
  // The price is that of the new item and the units are those of the old one: 3 × 295 is 885.
  expect(sheet.bill().lines[0]).toMatchObject({ product_id: 'gold', quantity: 3, net_amount: 885 });
});

test.each(['37ABCDE1234F1Z5', ''])(
  'a purchase costs the same whether the supplier or the items are chosen first: GSTIN "%s"',
  gstin => {
    const costly = { ...neem, purchase_price: 90 };
    // Picks the item again on the same line, so that it is priced under whatever party is set at
    // that moment.
    const typeItem = () => {
      sheet.pickItem('1', costly);
      sheet.updateLine('1', (line, tax) => setLineUnits(line, 10, tax));
      return sheet.bill().lines[0];
    };
    sheet.know({ docType: 'PIN' });
    sheet.patchParty({ gstin });
    const supplierFirst = typeItem();
    // Goes to the opposite case, types the item there and then returns to the first GSTIN. Price
    // and total must match those of the direct way.
    sheet.patchParty({ gstin: gstin ? '' : '37ABCDE1234F1Z5' });
    typeItem();
    sheet.patchParty({ gstin });
    const { included_unit_price, net_amount } = sheet.bill().lines[0] ?? {};
    expect([included_unit_price, net_amount]).toEqual([
      supplierFirst?.included_unit_price,
      supplierFirst?.net_amount,
    ]);
  },
);

test.each(['PIN', 'SIN'] as const)('a saved %s keeps its total when its party gets a GSTIN', docType => {
  sheet.know({ docType });
  sheet.pickItem('1', neem);
  sheet.updateLine('1', (line, tax) => setLineRate(setLineUnits(line, 10, tax), 118, tax));
  const { lines } = sheet.bill();
  // An invoice item id marks a line as saved. Lines without an item don't get one.
  const saved = lines.map(line => ({ ...line, invoice_item_id: line.product_id && 'saved' }));
  sheet.fill(bill => ({ ...bill, lines: saved }));
  sheet.patchParty({ gstin: '37ABCDE1234F1Z5' });
  // The rate of 118 with tax becomes 100 before tax, and ten units still come to 1,180.
  expect(sheet.bill().lines[0]).toMatchObject({ unit_price: 100, taxable_amount: 1000, net_amount: 1180 });
  sheet.updateLine('1', (line, tax) => setLineUnits(line, 5, tax));
  // The converted rate holds for new units too: 5 × 118 is 590.
  expect(sheet.bill().lines[0]?.net_amount).toBe(590);
});

test('a wrong party on the way to the right one moves no paisa of a saved return and loses none of its bills', () => {
  const gstin = '37ABCDE1234F1Z5';
  // Plays the part of the lookup that answers with the bills of the party chosen at that moment.
  const answer = (lines: ReturnBillLine[]) =>
    sheet.fill(bill => ({ ...bill, lines: withOriginals(bill.lines, lines, bill.tax, sheet.facts()) }));
  sheet.know({ docType: 'SR', returnLines: [original] });
  sheet.patchParty({ name: 'Ravi', gstin });
  sheet.pickItem('1', neem);
  // An odd rate on purpose: 18 % of 83.27 is 14.9886, rounded to 14.99, so converting it back and
  // forth could easily lose a paisa.
  sheet.updateLine('1', (line, tax) => setLineRate(setLineUnits(line, 1, tax), 83.27, tax));
  const saved = sheet.bill().lines.map(line => ({ ...line, invoice_item_id: line.product_id }));
  sheet.fill(bill => ({ ...bill, lines: saved }));
  sheet.patchParty({ gstin: '' });
  answer([]);
  sheet.patchParty({ state_code: '36' });
  // The reference is gone, as the wrong party has no such bill, yet the tax is still 14.99 and has
  // just moved to IGST.
  expect(sheet.bill().lines[0]).toMatchObject({ original_invoice_number: '', igst_amount: 14.99 });
  sheet.patchParty({ gstin });
  answer([original]);
  // The whole line is compared, so reference, price and tax must all be back as they were saved.
  expect(sheet.bill().lines[0]).toEqual(saved[0]);

  sheet.patchParty({ gstin: '' });
  sheet.updateLine('1', (line, tax) => setLineUnits(line, 2, tax));
  sheet.patchParty({ gstin });
  // Going back to the right party must not undo units that were typed in between.
  expect(sheet.bill().lines[0]?.quantity).toBe(2);
});

test('a saved party stays the account until its particulars are changed by hand', () => {
  if (saved) sheet.selectParty(saved);
  expect(party()).toMatchObject({ account_id: 'ravi', address_id: 'home', place: 'Tenali', phone: '98' });
  expect(sheet.bill().invoice.transport).toBe('VRL');
  // Typing the same name again is no change, so the link to the account holds.
  sheet.typePartyName('Ravi, Tenali');
  expect(party().account_id).toBe('ravi');
  // Another place cuts the link but keeps the other particulars, whereas another name, further
  // down, leaves nothing but that name and the state.
  sheet.patchParty({ place: 'Guntur' });
  expect(party()).toMatchObject({ account_id: '', address_id: '', name: 'Ravi, Tenali', place: 'Guntur' });
  if (saved) sheet.selectParty(saved);
  sheet.typePartyName('Somebody');
  expect(party()).toEqual({ ...blankParty('37'), name: 'Somebody' });
});

test('the usual transport of a wrong party leaves the bill with him, and one that was typed stays', () => {
  if (!saved) throw new Error('There is no party.');
  const by = (default_transport: string) =>
    sheet.selectParty({
      ...saved,
      address: { ...blankAddress, id: 'a', account: 'ravi', default_transport },
    });
  const transports = ['VRL', 'Navata', ''].map(transport => {
    by(transport);
    return sheet.bill().invoice.transport;
  });
  // A transport that came with a party is replaced by that of the next one, even by an empty one.
  expect(transports).toEqual(['VRL', 'Navata', '']);
  sheet.patchInvoice({ transport: 'Own van' });
  by('VRL');
  expect(sheet.bill().invoice.transport).toBe('Own van');
});

test('only a saved account can buy on credit, and who paid cash is still there when the bill goes back to it', () => {
  sheet.typePartyName('Somebody');
  sheet.setPaymentMode('credit');
  // The typed name belongs to no account, so credit drops it. It is kept aside for a return to
  // cash.
  expect(party()).toEqual(blankParty('37'));
  sheet.setPaymentMode('cash');
  expect(party().name).toBe('Somebody');
  sheet.setPaymentMode('credit');
  if (saved) sheet.selectParty(saved);
  sheet.setPaymentMode('cash');
  sheet.setPaymentMode('credit');
  // A saved account may pay either way, so changing the mode leaves it in place.
  expect(party().account_id).toBe('ravi');
  sheet.clearParty();
  sheet.setPaymentMode('cash');
  // Clearing also forgets the name kept aside; otherwise “Somebody” would be back here.
  expect(party()).toEqual(blankParty('37'));
});

test('the due date never comes before the bill or its receipt', () => {
  sheet.know({ docType: 'PIN' });
  sheet.patchInvoice({ ...blankInvoiceForm('2026-04-10'), due_date: '2026-04-11' });
  sheet.setDates({ posting_date: '2026-04-12' });
  // The receipt on the 12th pushes the due date on from the 11th.
  expect(sheet.bill().invoice.due_date).toBe('2026-04-12');
  sheet.setDates({ invoice_date: '2026-04-09' });
  expect(sheet.bill().invoice.due_date).toBe('2026-04-12');
  // No credit days were given: a mistyped month that is corrected gives none, either.
  sheet.setDates({ invoice_date: '2026-08-09' });
  sheet.setDates({ invoice_date: '2026-04-08', posting_date: '2026-04-10' });
  // The due date comes down again with the corrected dates: it had merely been pushed along, and
  // the receipt on the 10th is now the later of the two.
  expect(sheet.bill().invoice.due_date).toBe('2026-04-10');
  sheet.patchInvoice({ due_date: '2026-05-10' });
  sheet.setDates({ posting_date: '2026-04-09' });
  // A due date typed beyond the receipt stands for credit that was given, so an earlier receipt
  // doesn't move it.
  expect(sheet.bill().invoice.due_date).toBe('2026-05-10');
});

test('the date of a supplier bill goes with a received date that is corrected, until somebody types it', () => {
  const [today, dated] = [workingDate(), () => sheet.bill().invoice.invoice_date];
  sheet.know({ docType: 'PIN' });
  // Two dates in turn, since the bill date has to follow a correction too and not just the first
  // entry.
  for (const days of [-20, -2]) {
    sheet.setDates({ posting_date: addDays(today, days) });
    expect(dated()).toBe(addDays(today, days));
  }
  sheet.setDates({ posting_date: today });
  expect(dated()).toBe(today);
  sheet.setDates({ invoice_date: addDays(today, -5) });
  sheet.setDates({ posting_date: addDays(today, -1) });
  // Once typed, the bill date stays five days back although the received date moves.
  expect(dated()).toBe(addDays(today, -5));
});

test('what the program fills in is no change of the user', () => {
  const before = sheet.bill();
  sheet.fill(bill => bill);
  // A fill that returns the same bill leaves the object itself in place, so whatever compares by
  // identity sees no change.
  expect(sheet.bill()).toBe(before);
  sheet.fill(bill => ({ ...bill, shipTo: true }));
  expect(touch).not.toHaveBeenCalled();
  sheet.setShipTo(false);
  expect(touch).toHaveBeenCalledOnce();
});

test('lines of a return take the only bill they can refer to, and lose one that is no longer listed, with its price', () => {
  const { tax } = sheet.bill();
  sheet.know({ docType: 'SR' });
  const line = { ...blankBillLine('1'), product_id: 'neem' };
  const [chosen] = withOriginals([line], [original], tax, sheet.facts());
  // The line named no bill, and the single original is taken along with its price of 50.
  expect(chosen).toMatchObject({ ref_key: 'k', original_invoice_number: 'S-1', unit_price: 50 });
  const typed = { ...line, ref_key: 'typed', original_invoice_number: 'OLD' };
  // The same empty list treats the two lines differently: the reference taken from a listed bill
  // goes, with its price, while the one marked typed keeps its number.
  const lost = chosen ? withOriginals([chosen, typed], [], tax, sheet.facts()) : [];
  expect(lost).toMatchObject([
    { ref_key: '', original_invoice_number: '', original_invoice_date: '', unit_price: 0 },
    { ref_key: 'typed', original_invoice_number: 'OLD' },
  ]);
});
