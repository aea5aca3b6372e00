/*
 * Checks what a shop is told when it files its monthly return, and that the file itself stays
 * valid and complete. The tests save bills in a sample shop, then spoil or change stored data
 * directly in SQL to reach states that typing alone would hardly give. After each change they read
 * the file or the remarks again through the books' own addresses, so the order of the steps
 * matters: later expectations build on earlier bills.
 */
import { blankBillLine } from '@zarvo/bill-model/bill-line';
import { lineForItem } from '@zarvo/bill-model/item-line';
import { setChargeAmount } from '@zarvo/bill-model/line-changes';
import type { FilingRemark } from '@zarvo/native-contract/books/reports/gst/gstr-1';
import { rows, run, value } from '@zarvo/service/database';
import Database from 'better-sqlite3';
import { expect, onTestFinished, test } from 'vitest';
import { expectReturnsToAgree } from '../../../testing/agreeing-returns';
import { answeringBooks } from '../../../testing/answering-books';
import { portalFile } from '../../../testing/portal-file';
import { type SampleShop, sampleShop } from '../../../testing/sample-shop';
import { twoYears } from '../../../testing/two-years';
import { correctPartyGstin } from '../../accounts/save-address';
import { AREAS } from '../../areas';
import { billParty, saveInvoice } from '../../sample/save-invoice';
import { Change } from '../../writing/change';

const MONTH = 'month=07&year=2025';

/**
 * Only the GSTIN differs between these sales; the state is fixed to 37, which agrees with the
 * GSTINs used here. An empty GSTIN makes a buyer without one. The bill takes the next number of
 * its series, so the order of calls decides the numbers.
 */
async function sale({ page }: SampleShop, gstin: string): Promise<string> {
  const typed = await page.plainBill('SIN', '2025-07-10', 2);
  const party = { ...typed.draft.party, gstin, state_code: '37' };
  return page.save({ ...typed, draft: { ...typed.draft, party } });
}

test('a month with every fault is filed after the corrections that are named, without deleting a bill', async () => {
  const shop = sampleShop();
  const { database, masters, page, books } = shop;
  const [item] = masters.items;
  const { freight } = masters.charges;
  const { series } = masters.book('SIN', item?.category ?? '');
  // The number set here is the one that the next bill gets.
  const number = (name: string, next: number) =>
    run(
      database,
      'UPDATE document_series SET series = ?, current_number = ? WHERE id = ?',
      name,
      next,
      series,
    );
  const file = () => books.read(`reports/gstr-1?${MONTH}&download=true`);

  // A series that grows out of what the portal takes, with a number that no bill ever had.
  number('PEST/2025-26/', 997);
  await sale(shop, '37AAAPL1111A1ZP');
  // The jump from 997 to 999 leaves out 998, which no bill has. The next sales go on with 999,
  // 1000, 1001 and 1002.
  number('PEST/2025-26/', 999);
  const mistyped = await sale(shop, '37AAAPL1111A1Z1');
  // PEST/2025-26/999 has 16 characters, the most that a GST invoice number may have; 1000 makes it
  // 17.
  const tooLong = await sale(shop, '37AAAPL1111A1ZP');
  await sale(shop, '');
  // The last two bills have numbers of 17 characters as well, but neither is expected among those
  // left out: one has a buyer without a GSTIN, and the other is deleted at once.
  await books.write('DELETE', `invoice/${await sale(shop, '')}`);

  // A service's code that nobody can file, in the charge and on its bill, and a product without any.
  number('P-', 2000);
  // Charges are kept in the stock table beside goods, so the code of freight is spoilt there.
  run(database, "UPDATE stock SET hsn = '99651' WHERE id = ?", freight.id);
  run(database, "UPDATE stock_groups SET hsn = ''");
  const typed = await page.plainBill('SIN', '2025-07-12', 2);
  const charge = lineForItem(blankBillLine('2'), { ...freight, hsn: '99651' }, 'SIN', typed.tax, []);
  await page.save({ ...typed, lines: [...typed.lines, setChargeAmount(charge, 40, typed.tax)] });
  // The saved lines lose their codes too, except the charge's, so no bill can supply the code that
  // the stock group lacks.
  run(database, "UPDATE invoice_items SET hsn = '' WHERE hsn <> '99651'");

  // Refusals come one at a time: first the charge with its bill, and once that is corrected, the
  // product. Correcting the charge and the group is enough; no bill is saved again.
  await expect(file()).rejects.toThrow('Freight with 99651 (P-2000)');
  const fields = { name: 'Freight', kind: 'ADDG', gst_rate: 18, posting_account: freight.posting_account };
  await books.write('PUT', `charges/${freight.id}`, { ...fields, hsn: '996511' });
  await expect(file()).rejects.toThrow(item?.name);
  run(database, "UPDATE stock_groups SET hsn = '3808'");

  const filed = await file();
  expect(portalFile.safeParse(filed).error).toBeUndefined();
  const { data: remarks } = await books.read(`reports/gstr-1/remarks?${MONTH}`);
  // Matching an array also checks its length, so a fourth remark would fail here.
  expect(remarks).toMatchObject(
    [
      { text: /^Not in the file/, documents: [{ invoice_id: tooLong, number: 'PEST/2025-26/1000' }] },
      { text: /cannot exist/, documents: [{ invoice_id: mistyped, number: 'PEST/2025-26/999' }] },
      { text: /PEST\/2025-26\/1000 to PEST\/2025-26\/1002 \(3 documents\)/, documents: [] },
    ].map(({ text, documents }) => ({ text: expect.stringMatching(text), documents })),
  );
  // The gap at 998 splits the series into two ranges of one bill each. The range from 1000 to 1002
  // can't be told to the portal and appears only in the remark above.
  expect(filed.doc_issue.doc_det[0].docs).toEqual(
    [
      { from: 'PEST/2025-26/997', to: 'PEST/2025-26/997' },
      { from: 'PEST/2025-26/999', to: 'PEST/2025-26/999' },
      { from: 'P-2000', to: 'P-2000' },
    ].map((range, index) => ({ num: index + 1, ...range, totnum: 1, cancel: 0, net_issue: 1 })),
  );

  // Only that one bill is missing, in the summary by code as well.
  const taxable = (rows: { txval: number }[]) => rows.reduce((sum, { txval }) => sum + txval, 0);
  const { hsn_b2b, hsn_b2c } = filed.hsn;
  // The bill left out is the only document of the first remark, so this relies on the order
  // checked above.
  const [
    {
      documents: [leftOut],
    },
  ] = remarks as [FilingRemark];
  // The deleted bill is gone from this table, so the summary and the one missing bill must add up
  // to the whole sum, turned from paise into rupees.
  const billed = Number(value(database, 'SELECT sum(taxable_amount) / 100.0 FROM invoice_master'));
  expect(taxable([...hsn_b2b, ...hsn_b2c]) + (leftOut?.taxable ?? 0)).toBeCloseTo(billed);
  expectReturnsToAgree(database, { start: '2025-07-01', end: '2025-07-31' });
});

test('whoever files a month is told of parties that have a GSTIN by now, and of bills to the shop itself', async () => {
  const shop = sampleShop();
  const { database, masters, page, books } = shop;
  // A party without a GSTIN is preferred, and the first one serves where all have one.
  const [customer, supplier] = [masters.customers, masters.suppliers].map(
    parties => parties.find(({ gstin }) => !gstin) ?? parties[0],
  );
  if (!customer || !supplier) throw new Error('The sample has no parties.');
  const toKnown = await sale(shop, '');
  const bought = await page.plainBill('PIN', '2025-07-04', 1);
  const party = { ...billParty(supplier), gstin: '' };
  const purchase = await page.save({ ...bought, draft: { ...bought.draft, party } });
  // With no GSTIN in any address, the sale and the purchase without one agree with their accounts,
  // and nothing is to be told.
  run(database, "UPDATE accounts_addresses SET gstin = ''");
  run(database, "UPDATE stock_groups SET hsn = '3808'");
  const remarks = async () => (await books.read(`reports/gstr-1/remarks?${MONTH}`)).data;
  expect(await remarks()).toEqual([]);

  // Now all accounts have a GSTIN, which turns the two bills saved before into remarks. The next
  // sale carries another GSTIN than its account.
  run(database, "UPDATE accounts_addresses SET gstin = '37AAAPL1111A1ZP'");
  const toRenamed = await sale(shop, '37ABCDE1234F1ZZ');
  run(database, "UPDATE company_info SET value = '37AAAPL1111A1ZP' WHERE key = 'gstin'");
  // This sale has the GSTIN of its account, so it is told only because the shop has the same one.
  const toItself = await sale(shop, '37AAAPL1111A1ZP');
  expect(await remarks()).toMatchObject([
    { text: expect.stringContaining('to the shop itself'), documents: [{ invoice_id: toItself }] },
    {
      text: expect.stringContaining('another GSTIN than the account has'),
      documents: [{ invoice_id: toRenamed }],
    },
    { text: expect.stringContaining('buyers without a GSTIN'), documents: [{ invoice_id: toKnown }] },
    { text: expect.stringContaining('without input tax'), documents: [{ invoice_id: purchase }] },
  ]);

  // What has an e-invoice can't be changed.
  run(
    database,
    `INSERT INTO irn_details (invoice, details) VALUES (?, '{"irn":"1","einvoice_status":"ACT"}')`,
    toRenamed,
  );
  // The remark keeps its place, but its advice changes: with an active e-invoice, the bill can
  // only be put right by a credit note.
  expect((await remarks())[1]).toMatchObject({
    text: expect.stringContaining('by a credit note'),
    documents: [{ invoice_id: toRenamed }],
  });

  run(
    database,
    `UPDATE invoice_party_details SET gstin = '37AAAPL1111A1Z1'
     WHERE id = (SELECT party FROM invoice_master WHERE id = ?)`,
    purchase,
  );
  // The purchase now has a GSTIN, though a mistyped one, so it moves from the remark on missing
  // input tax to one that stands before the buyers without a GSTIN.
  expect((await remarks()).slice(2)).toMatchObject([
    { text: expect.stringMatching(/^Purchases .* cannot exist/), documents: [{ invoice_id: purchase }] },
    { text: expect.stringContaining('buyers without a GSTIN') },
  ]);

  // A fault in the shop's own GSTIN belongs to no bill, so this remark comes first and names no
  // documents.
  run(database, "UPDATE company_info SET value = '37AAAPL1111A1Z1' WHERE key = 'gstin'");
  expect((await remarks())[0]).toEqual({
    text: expect.stringContaining("the shop's own GSTIN"),
    documents: [],
  });
});

test('whoever files March is told of a GSTIN that is typed into the next year’s books', async () => {
  const { lastFile, database: next } = twoYears();
  const old = new Database(lastFile);
  onTestFinished(() => void old.close());
  // The bill must name an address, because the correction below is made by address id in both
  // books.
  const [billed] = rows<{ address: string; party: string }>(
    old,
    `SELECT party.address_id AS address, party.name AS party
     FROM invoice_master bill JOIN invoice_party_details party ON party.id = bill.party
     WHERE invoice_type = 'SIN' AND date BETWEEN '2026-03-01' AND '2026-03-31' AND address_id IS NOT NULL LIMIT 1`,
  );
  // The old books are asked anew each time, so the answer takes in what was typed into either file
  // since.
  const told = async () => {
    const { data } = await answeringBooks(old, AREAS).read('reports/gstr-1/remarks?month=03&year=2026');
    return (data as FilingRemark[]).find(({ text }) => text.includes('books of the next year'))?.documents;
  };
  expect(await told()).toBeUndefined();
  // Typed into the next year's books only, the GSTIN is missing in the books that file March, and
  // the party's bills are named.
  correctPartyGstin(new Change(next), billed?.address ?? '', '37AAAPL1111A1ZP');
  const documents = await told();
  expect(new Set(documents?.map(({ party }) => party))).toEqual(new Set([billed?.party]));
  // Once both books have the GSTIN, they agree and the remark goes away.
  correctPartyGstin(new Change(old), billed?.address ?? '', '37AAAPL1111A1ZP');
  expect(await told()).toBeUndefined();
});

test('loose goods are told with two decimals, rounded once', async () => {
  const { database, page, books } = sampleShop();
  // The three bills add up to 1.375 + 0.25 + 0.001 = 1.626, which is told as 1.63 in a single row.
  for (const units of [1.375, 0.25, 0.001]) await page.save(await page.plainBill('SIN', '2025-07-10', units));
  run(database, "UPDATE stock_groups SET hsn = '3808'");
  const { hsn } = await books.read(`reports/gstr-1?${MONTH}&download=true`);
  expect(Object.values(hsn)).toMatchObject([[{ qty: 1.63 }]]);
});

test('goods name their code in the summary, not a rebate on them; a large shop is told of short codes', async () => {
  const shop = sampleShop();
  const { database, masters, books } = shop;
  const [party] = masters.customers;
  if (!party) throw new Error('The sample has no customer.');
  const id = await sale(shop, '37AAAPL1111A1ZP');
  const amounts = [{ name: 'A rebate', amount: 1, tax_rate: 18 }];
  saveInvoice(new Change(database), masters, { type: 'CNI', date: '2025-07-11', party, amounts });
  // The same code and rate put the goods and the rebate into one row of the summary, whose
  // description must then be the category of the goods and not "A rebate".
  run(database, "UPDATE invoice_items SET hsn = '3102', tax_rate = 18");
  // Bills and accounts get the same GSTIN, so that no remark about parties gets in the way of the
  // empty list below.
  run(database, "UPDATE invoice_party_details SET gstin = '37AAAPL1111A1ZP', state_code = '37'");
  run(database, "UPDATE accounts_addresses SET gstin = '37AAAPL1111A1ZP'");
  const filed = await books.read(`reports/gstr-1?${MONTH}&download=true`);
  const category = value(
    database,
    'SELECT name FROM item_categories WHERE id = ?',
    masters.items[0]?.category,
  );
  expect(filed.hsn.hsn_b2b).toMatchObject([{ hsn_sc: '3102', desc: category }]);

  const texts = async () => {
    const { data } = await books.read(`reports/gstr-1/remarks?${MONTH}`);
    return (data as FilingRemark[]).map(({ text }) => text);
  };
  expect(await texts()).toEqual([]);
  // The amount is in paise: 6000000000 are 60 million rupees, enough for the shop to count as
  // large and need codes of 6 digits.
  run(database, 'UPDATE invoice_items SET taxable_amount = 6000000000 WHERE invoice = ?', id);
  run(
    database,
    `INSERT INTO irn_details (invoice, details) VALUES (?, '{"irn":"1","einvoice_status":"CNL"}')`,
    id,
  );
  // The first remark comes from the cancelled e-invoice on a bill that still stands, the second
  // from the 4 digits of 3102.
  expect(await texts()).toEqual([
    expect.stringContaining('e-invoices are cancelled'),
    expect.stringContaining('HSN codes of 6 digits, and these have 4: 3102.'),
  ]);
});
