import { sampleRead, sampleReadCharge, sampleReadLine } from '@zarvo/bill-model/bill-read/sample-read';
import type {
  BillReadAnswer,
  BillReadResult,
  ReadLine,
} from '@zarvo/native-contract/books/bill-reads/bill-reads';
import type { PrintedBill } from '@zarvo/native-contract/control/bill-reads';
import { value, values } from '@zarvo/service/database';
import { expect, test } from 'vitest';
import { answeringBooks } from '../../testing/answering-books';
import { AREAS } from '../areas';
import { OFFLINE, type Online } from '../outside/online';
import { openSample } from '../sample/open-sample';
import { saveInvoice } from '../sample/save-invoice';
import { Change } from '../writing/change';

const PHOTOS = {
  kind: 'bill',
  images: [{ media_type: 'image/jpeg', data: 'AAAA' }],
  key: 'AbCdEfGhIjKlMnOpQrStUv',
};

const OUTCOME = {
  reads: ['read'],
  header: 'photo',
  supplier_gstin: '',
  invoice_number: '1',
  lines: 2,
  changes: [],
  saved: {
    invoice_number: '1',
    invoice_date: '2025-09-12',
    lines: [],
    charges: [],
    totals: { taxable: 0, cgst: 0, sgst: 0, igst: 0, net: 0 },
  },
};

/** Products with their packings, and how many come in a case. */
const PRODUCTS: [name: string, company: string, technical: string, packings: string[], pieces: number][] = [
  ['TEJAS', 'KAVERI CROP CARE', 'FIPRONIL 5% SC', ['100ML', '250ML', '1LTR'], 10],
  ['TEJAS GOLD', 'KAVERI CROP CARE', 'FIPRONIL 5% SC', ['250ML'], 0],
  ['BHOOMI DAP 18-46-0', 'KAVERI FERTILISERS', '', ['50KG'], 0],
  ['BHOOMI ZINC SULPHATE', 'KAVERI FERTILISERS', '', ['25KG'], 0],
  ['MOTI NEEM CAKE', 'KAVERI FERTILISERS', '', ['40KG'], 0],
];

/** A shop whose supplier's bills are read as the test says. */
function openShop() {
  const { database, masters } = openSample();
  const change = new Change(database);
  const category = masters.items[0]?.category ?? '';
  for (const [name, company, technical, packings, pieces_per_case] of PRODUCTS) {
    const group = change.insert('stock_groups', {
      name,
      category,
      company: change.insert('item_companies', { name: company }),
      technical_name: (technical && change.insert('technical_names', { name: technical })) || null,
      hsn: '3808',
      gst_rate: 18,
    });
    for (const label of packings) {
      const known = value<string>(database, 'SELECT id FROM packings WHERE label = ?', label);
      const size = { label, quantity: Number.parseFloat(label), unit: 'kg' };
      const packing = known ?? change.insert('packings', size);
      change.insert('stock', { entry_type: 'ITEM', group, packing, pieces_per_case });
    }
  }
  const supplier = masters.suppliers.find(({ gstin }) => gstin);
  if (!supplier) throw new Error('No supplier has a GSTIN.');

  const service = { bill: {} as Partial<PrintedBill>, asked: 0, whileReading: async () => {} };
  const online: Online = {
    ...OFFLINE,
    async readBill() {
      service.asked++;
      await service.whileReading();
      const { supplier_gstin = supplier.gstin } = service.bill;
      return sampleRead({ ...(service.bill as BillReadResult), supplier_gstin });
    },
  };
  const books = answeringBooks(database, AREAS, new Date('2025-09-12'), online);
  const read = async (bill: Partial<PrintedBill>): Promise<BillReadResult> => {
    service.bill = bill;
    return ((await books.write('POST', 'bill-reads', PHOTOS)) as BillReadAnswer).result;
  };
  const nameOf = (id: string) =>
    value<string>(
      database,
      `SELECT product.name || ' ' || label FROM stock item JOIN stock_groups product ON product.id = "group"
       JOIN packings ON packings.id = packing WHERE item.id = ?`,
      id,
    );
  return { database, masters, change, supplier, service, books, read, nameOf };
}

const lines = (...printed: Partial<ReadLine>[]) => ({
  lines: printed.map(line => sampleReadLine({ printed_pack: '', ...line })),
});

test.each<[string, Partial<ReadLine>, string, 'high' | 'low']>([
  ['as it is called', { description: 'TEJAS 250 ML' }, 'TEJAS 250ML', 'high'],
  ['without blanks, with its company', { description: 'KAVERICROPCARETEJAS250ML' }, 'TEJAS 250ML', 'high'],
  [
    'with its substance, the pack beside it',
    { description: 'Tejas (Fipronil 5% SC)', printed_pack: '10 X 1 L' },
    'TEJAS 1LTR',
    'high',
  ],
  ['shortened', { description: 'BHOOMI ZNC SULPH. 25 KG BAG' }, 'BHOOMI ZINC SULPHATE 25KG', 'high'],
  [
    'with numbers run into the pack',
    { description: 'BHOOMI DAP 18-46-050KG' },
    'BHOOMI DAP 18-46-0 50KG',
    'high',
  ],
  [
    'by weight, without a pack',
    { description: 'BHOOMI ZINC SULPHATE', printed_quantity: 50, printed_unit: 'KG' },
    'BHOOMI ZINC SULPHATE 25KG',
    'high',
  ],
  ['without any pack', { description: 'MOTI NEEM CAKE' }, 'MOTI NEEM CAKE 40KG', 'low'],
  ['in a pack that the shop has not', { description: 'MOTI NEEM CAKE 10KG' }, 'MOTI NEEM CAKE 40KG', 'low'],
  ['with a word that no product has', { description: 'TEJAS SUPER 250ML' }, 'TEJAS 250ML', 'low'],
  ['with letters that photos show alike', { description: 'TEJA5 G0LD 250ML' }, 'TEJAS GOLD 250ML', 'high'],
  ['with a misread letter', { description: 'TEJAZ GOLD 250ML' }, 'TEJAS GOLD 250ML', 'low'],
  [
    'with a ruled line before its pack',
    { description: 'TEJAS', printed_pack: '1250ML' },
    'TEJAS 250ML',
    'high',
  ],
  [
    'by weight, without a pack, of a product with several',
    { description: 'TEJAS', printed_quantity: 1.1, printed_unit: 'LTR' },
    'TEJAS 100ML',
    'low',
  ],
])('a line printed %s finds its item', async (_, printed, name, confidence) => {
  const { read, nameOf } = openShop();
  const [line] = (await read(lines(printed))).lines;
  expect([nameOf(line?.item_id ?? ''), line?.confidence]).toEqual([name, confidence]);
});

test.each<[string, Partial<ReadLine>, object]>([
  [
    'kilograms',
    { description: 'BHOOMI ZINC SULPHATE 25KG', printed_quantity: 50, printed_unit: 'KGS', rate: 40 },
    { units: 2, cases: 0, rate: 1000 },
  ],
  [
    'tonnes',
    { description: 'BHOOMI DAP 18-46-0 50KG', printed_quantity: 4.25, printed_unit: 'MT', rate: 26_879 },
    { units: 85, cases: 0, rate: 1343.95 },
  ],
  [
    'litres or kilograms',
    { description: 'BHOOMI ZINC SULPHATE 25KG', printed_quantity: 50, printed_unit: 'L/KG', rate: 40 },
    { units: 2, cases: 0, rate: 1000 },
  ],
  [
    'cases',
    { description: 'TEJAS 250ML', printed_quantity: 3, printed_unit: 'Case', rate: 2000 },
    { units: 30, cases: 3, rate: 200 },
  ],
  [
    'cases of a printed size',
    { description: 'TEJAS GOLD 20X250ML', printed_quantity: 2, printed_unit: 'CTN', rate: 4000 },
    { units: 40, cases: 2, rate: 200 },
  ],
  [
    'cases of nobody knows how many',
    { description: 'TEJAS GOLD 250ML', printed_quantity: 2, printed_unit: 'CTN' },
    { units: 0, rate: 0 },
  ],
  [
    'the bundle, which may be less than a case',
    { description: 'TEJAS 250ML', printed_quantity: 3, printed_unit: 'BDL', rate: 2000 },
    { units: 0, rate: 0 },
  ],
  [
    'packs of which some are free',
    { description: 'TEJAS 250ML', printed_quantity: 24, printed_free: 4, printed_unit: '', rate: 412.5 },
    { units: 28, cases: 0, rate: 353.57 },
  ],
  [
    'packs',
    { description: 'TEJAS 250ML', printed_quantity: 4, printed_unit: 'NOS', rate: 210 },
    { units: 4, cases: 0, rate: 210 },
  ],
])('a line billed by %s is counted in packs', async (_, printed, packs) => {
  const { read } = openShop();
  expect((await read(lines(printed))).lines[0]).toMatchObject(packs);
});

test('what a printed name turned out to be is remembered, until a later bill says otherwise', async () => {
  const { database, supplier, books, read, nameOf } = openShop();
  const printed = lines({ description: 'KF ORG. MANURE' }, { description: 'TJS', printed_pack: '100ML' });
  const found = async () => (await read(printed)).lines.map(line => [nameOf(line.item_id), line.confidence]);
  const items = values<string>(database, "SELECT id FROM stock WHERE entry_type = 'ITEM'");
  // As it was read, and as the account has it.
  const gstins = { supplier_gstin: supplier.gstin, saved: { ...OUTCOME.saved, supplier_gstin: '' } };
  const report = (...chosen: string[]) =>
    books.write('POST', 'bill-reads/outcome', {
      ...OUTCOME,
      ...gstins,
      items: printed.lines.map(({ description, product_code: code, hsn }, index) => {
        const item_id = items.find(id => nameOf(id) === chosen[index]);
        return { description, code, hsn, item_id, item: '', match: 'none', changed: true, bought: false };
      }),
    });
  expect((await found()).map(([, confidence]) => confidence)).toEqual(['low', 'low']);

  await report('BHOOMI ZINC SULPHATE 25KG', 'TEJAS 250ML');
  // The name stands for the product: which packing it is, a column of its own says.
  expect(await found()).toEqual([
    ['BHOOMI ZINC SULPHATE 25KG', 'high'],
    ['TEJAS 100ML', 'high'],
  ]);
  const [again] = (await read(lines({ description: 'KF 0RG. MANURE' }))).lines;
  expect([nameOf(again?.item_id ?? ''), again?.confidence]).toEqual(['BHOOMI ZINC SULPHATE 25KG', 'high']);
  gstins.supplier_gstin = `misread${supplier.gstin.slice(7)}`;
  gstins.saved.supplier_gstin = supplier.gstin;
  await report('MOTI NEEM CAKE 40KG', 'TEJAS 100ML');
  expect((await found())[0]).toEqual(['MOTI NEEM CAKE 40KG', 'high']);
  expect(value(database, 'SELECT count(*) FROM supplier_items')).toBe(2);
});

test.each<[string, Partial<ReadLine>, string, Partial<ReadLine>, string, 'high' | 'low']>([
  ['no pack, of a product with several', { description: 'KSC' }, 'TEJAS 1LTR', {}, 'TEJAS 1LTR', 'low'],
  ['its pack', { description: 'KSC 1 LTR' }, 'TEJAS 1LTR', {}, 'TEJAS 1LTR', 'high'],
  [
    'another pack than before',
    { description: 'KSC', printed_pack: '1 LTR' },
    'TEJAS 1LTR',
    { printed_pack: '500 ML' },
    'TEJAS 1LTR',
    'low',
  ],
  [
    'a pack that the shop calls otherwise',
    { description: 'KSC 500 ML' },
    'TEJAS 1LTR',
    {},
    'TEJAS 1LTR',
    'high',
  ],
  [
    'the words of another item, which it was misread for',
    { description: 'TEJAS 250 ML' },
    'TEJAS GOLD 250ML',
    {},
    'TEJAS GOLD 250ML',
    'low',
  ],
])('a remembered name with %s', async (_, printed, chosen, change, name, confidence) => {
  const { database, supplier, books, read, nameOf } = openShop();
  const item_id = values<string>(database, "SELECT id FROM stock WHERE entry_type = 'ITEM'").find(
    id => nameOf(id) === chosen,
  );
  const item = { code: '', hsn: '', item_id, item: '', match: 'none', changed: true, bought: false };
  await books.write('POST', 'bill-reads/outcome', {
    ...{ ...OUTCOME, supplier_gstin: supplier.gstin },
    saved: { ...OUTCOME.saved, supplier_gstin: supplier.gstin },
    items: [{ ...item, description: printed.description }],
  });
  const [line] = (await read(lines({ ...printed, ...change }))).lines;
  expect([nameOf(line?.item_id ?? ''), line?.confidence]).toEqual([name, confidence]);
});

test.each<[string, string[], Partial<ReadLine>, Partial<ReadLine>]>([
  ['differs by such a sign', ['KLI043', 'KL2210'], { batch: 'KL1043' }, { batch: 'KLI043', note: '' }],
  [
    'is one of the two readings',
    ['KLO43'],
    { batch: 'KL043', other_batch: 'KLO43' },
    { batch: 'KLO43', note: '' },
  ],
  [
    'is the other reading of an S',
    ['SC4115'],
    { batch: '5C4115', other_batch: 'SC4115' },
    { batch: 'SC4115', note: '' },
  ],
  [
    'is another one',
    ['KL044'],
    { batch: 'KL043', other_batch: 'KLO43', note: 'Free goods.' },
    { batch: 'KL043', note: 'Free goods. Unclear on the photo: batch, KL043 or KLO43.' },
  ],
  ['was entered in both ways', ['KL043', 'KLO43'], { batch: 'KLO43' }, { batch: 'KLO43', note: '' }],
])('a batch with an O or I, when the one that the item has %s', async (_, known, printed, found) => {
  const { database, change, read, nameOf } = openShop();
  const item = values<string>(database, "SELECT id FROM stock WHERE entry_type = 'ITEM'").find(
    id => nameOf(id) === 'TEJAS 250ML',
  );
  for (const number of known) change.insert('stock_batches', { item: item ?? '', number });
  const [line] = (await read(lines({ description: 'TEJAS 250 ML', ...printed }))).lines;
  expect(line).toMatchObject(found);
});

test('an item at half of what it cost last time is asked for, whatever the line is called', async () => {
  const { change, masters, supplier, read } = openShop();
  const [item] = masters.items;
  if (!item) throw new Error('The sample has no item.');
  const bill = { type: 'PIN', date: '2025-06-01', party: supplier, payment: 'credit' } as const;
  // The supplier prints free goods on a line of their own.
  const goods = [
    { item, units: 10 },
    { item, units: 1, rate: 0 },
  ];
  saveInvoice(change, masters, { ...bill, lines: goods });
  const rate = item.purchasePrice;
  const found = async (part: number) => {
    const line = { description: item.name, printed_quantity: 4, taxable: 4 * part * rate };
    const [{ item_id, confidence, note } = { item_id: '', confidence: '', note: '' }] = (
      await read(lines(line))
    ).lines;
    return [item_id === item.id, confidence, note];
  };
  expect(await found(1.2)).toEqual([true, 'high', '']);
  expect(await found(0.5)).toEqual([true, 'low', expect.stringMatching(/cost ₹[\d,.]+ last time/)]);
});

test('what an item cost last time tells whether it is a dozen or a bundle itself, and what an unclear unit counts', async () => {
  const { change, masters, supplier, read } = openShop();
  const item = masters.items.find(({ factor }) => factor > 1);
  if (!item) throw new Error('The sample has no item of several litres or kilograms.');
  const { name: description, factor, purchasePrice: rate } = item;
  const unitsOf = async (printed_unit: string, packs: number, unit_unclear = false) => {
    const line = { description, printed_quantity: 2 * factor, printed_unit, unit_unclear };
    return (await read(lines({ ...line, taxable: packs * rate }))).lines[0]?.units;
  };
  const unit = item.unit === 'kg' ? 'KG' : 'L';
  expect([await unitsOf('DOZ', 2 * factor), await unitsOf('BDL', 2 * factor)]).toEqual([24 * factor, 0]);
  expect(await unitsOf(unit, 2, true)).toBe(0);

  const bill = { type: 'PIN', date: '2025-06-01', party: supplier, payment: 'credit' } as const;
  saveInvoice(change, masters, { ...bill, lines: [{ item, units: 10 }] });
  expect([await unitsOf('DOZ', 2 * factor), await unitsOf('DOZ', 24 * factor)]).toEqual([
    2 * factor,
    24 * factor,
  ]);
  expect(await unitsOf('BDL', 2 * factor)).toBe(2 * factor);
  expect([await unitsOf(unit, 2, true), await unitsOf(unit, 2 * factor, true)]).toEqual([2, 2 * factor]);
});

test.each([
  [101, 'high', ''],
  [99, 'low', 'Costs ₹100.00, more than its MRP of ₹99.00.'],
])('an item that was never bought, with an MRP of %s', async (mrp, confidence, note) => {
  const { database, read } = openShop();
  database.prepare('UPDATE stock SET mrp = ?').run(mrp);
  const [line] = (await read(lines({ description: 'TEJAS 250 ML' }))).lines;
  expect(line).toMatchObject({ confidence, note });
});

test('a supplier whose bills print no GSTIN is known by his name', async () => {
  const { database, masters, books, read, nameOf } = openShop();
  const { hamali } = masters.charges;
  const account = masters.suppliers.find(({ gstin }) => !gstin);
  if (!account) throw new Error('Every supplier has a GSTIN.');
  const printed = {
    ...lines({ description: 'TJS', printed_pack: '100ML' }),
    charges: [sampleReadCharge({ label: 'P & F' })],
    supplier_gstin: '',
  };
  const found = async (supplier_name: string) => {
    const {
      lines: [line],
      charges: [charge],
    } = await read({ ...printed, supplier_name });
    return [nameOf(line?.item_id ?? ''), line?.confidence, charge?.charge_id];
  };
  const item_id = values<string>(database, "SELECT id FROM stock WHERE entry_type = 'ITEM'").find(
    id => nameOf(id) === 'TEJAS 100ML',
  );
  const [first] = printed.lines;
  const item = { description: first?.description, code: '', hsn: '', item_id, item: '', match: 'none' };
  await books.write('POST', 'bill-reads/outcome', {
    ...OUTCOME,
    supplier_name: account.name.toUpperCase(),
    saved: { ...OUTCOME.saved, supplier_gstin: '' },
    items: [{ ...item, changed: true, bought: false }],
  });
  saveInvoice(new Change(database), masters, {
    type: 'PIN',
    date: '2025-06-01',
    party: account,
    payment: 'credit',
    lines: [{ charge: hamali, amount: 20 }],
  });
  // Two photos show a letter differently.
  expect(await found(account.name.toUpperCase().replaceAll(' ', '').replaceAll('S', '5'))).toEqual([
    'TEJAS 100ML',
    'high',
    hamali.id,
  ]);
  expect((await found('SOMEBODY ELSE')).slice(1)).toEqual(['low', '']);
});

test('charges are found by name, or as the only one that the supplier billed before', async () => {
  const { database, masters, supplier, read } = openShop();
  const { hamali, freight, roundDown } = masters.charges;
  const charges = [
    sampleReadCharge({ label: 'FREIGHT CHARGES', kind: 'ADDG', gst_rate: 18 }),
    sampleReadCharge({ label: 'P & F' }),
    sampleReadCharge({ label: 'SPECIAL OFFER', kind: 'LESS' }),
  ];
  const found = async () => (await read({ lines: [], charges, round_off: -0.4 })).charges;
  const before = await found();
  expect(before.map(({ charge_id }) => charge_id)).toEqual([freight.id, '', '', roundDown.id]);
  expect(before.at(-1)).toMatchObject({ label: 'Round off', kind: 'LESS', amount: 0.4 });

  const [item] = masters.items;
  if (!item) throw new Error('The sample has no item.');
  saveInvoice(new Change(database), masters, {
    type: 'PIN',
    date: '2025-06-01',
    party: supplier,
    payment: 'credit',
    lines: [
      { item, units: 1 },
      { charge: hamali, amount: 20 },
    ],
  });
  expect((await found())[1]?.charge_id).toBe(hamali.id);
});

test.each<[string, number, number, ReadLine['discounts'][], number[]]>([
  [
    'in percent',
    60,
    18,
    [
      [{ type: 'percent', value: 3 }],
      [
        { type: 'amount', value: 500 },
        { type: 'percent', value: 3 },
      ],
    ],
    [1455, 485],
  ],
  [
    'in rupees',
    53.21,
    18,
    [
      [{ type: 'amount', value: 39.91 }],
      [
        { type: 'amount', value: 500 },
        { type: 'amount', value: 13.3 },
      ],
    ],
    [1460.09, 486.7],
  ],
  ['after the taxes', 60, 0, [[], [{ type: 'amount', value: 500 }]], [1500, 500]],
])('what is taken off the whole bill, %s', async (_, amount, gst_rate, discounts, values) => {
  const { read } = openShop();
  const bill = await read({
    ...lines(
      { gross: 1500, taxable: 1500 },
      { gross: 1000, discounts: [{ type: 'amount', value: 500 }], taxable: 500 },
    ),
    charges: [sampleReadCharge({ label: 'Cash Discount', kind: 'LESS', amount, gst_rate })],
  });
  expect(bill.lines.map(line => line.discounts)).toEqual(discounts);
  expect(bill.lines.map(line => line.taxable)).toEqual(values);
  expect(bill.charges).toHaveLength(gst_rate ? 0 : 1);
});

test('other saves go on while a bill is read, and no answer is told apart from a refusal', async () => {
  const { database, service, books, read } = openShop();
  service.whileReading = async () => {
    await books.write('POST', 'reference-options', { kind: 'narration', label: 'by cash' });
  };
  await read({});
  expect(value(database, "SELECT count(*) FROM reference_options WHERE label = 'by cash'")).toBe(1);
  const offline = answeringBooks(database, AREAS);
  await expect(offline.write('POST', 'bill-reads', PHOTOS)).rejects.toMatchObject({
    status: 503,
    code: 'CONTROL_UNREACHABLE',
  });
});
