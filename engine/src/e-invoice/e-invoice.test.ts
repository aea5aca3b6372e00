/*
 * Puts a shop's bills through the whole life of e-invoices and e-way bills: making, cancelling,
 * lost answers, refusals and later corrections. Most tests open a shop of their own, act through
 * its page and ask, and compare what the books keep with what the portal has. The portal's made
 * counts e-invoices only, which shows that none was made twice. The last test files a whole sample
 * year instead, to prove that no kind of document is refused.
 */
import { recomputeLine } from '@zarvo/bill-model/line-figures';
import type { HsnRow } from '@zarvo/native-contract/books/reports/gst/gst-return-register';
import { PORTAL_CALLS } from '@zarvo/native-contract/control/gst-portal';
import { rows, run, value } from '@zarvo/service/database';
import { expect, test } from 'vitest';
import { StandInPortal } from '../../../scripts/stand-in-portal.mjs';
import { answeringBooks } from '../../testing/answering-books';
import { BY_ROAD, completeCompany, HOUR_MS, openPortalShop } from '../../testing/portal-shop';
import { AREAS } from '../areas';
import { OFFLINE, type Online } from '../outside/online';
import { openSample } from '../sample/open-sample';
import { SMALL_YEAR } from '../sample/sample-books';
import { saveInvoice } from '../sample/save-invoice';
import { Change } from '../writing/change';

/**
 * The portal is built on the shop's clock, so the time that later moves counts for the portal's
 * limits too.
 */
const openShop = () => openPortalShop(now => new StandInPortal(now));

const CANCEL = { reason: 'order_cancelled', remark: 'Not wanted' };

test('a sale gets its e-invoice and e-way bill; they are cancelled in turn, and only for a day', async () => {
  const { later, portal, books, page, ask, irn } = openShop();
  const id = await page.save(await page.plainBill('SIN', '2025-09-12', 2));
  // One request makes both: the details of transport go along with the e-invoice.
  await ask(id, 'generate-irn', { EwbDtls: BY_ROAD });
  // The portal numbers everything in one row, so the e-way bill gets 2 after the e-invoice. The
  // last moment to cancel is 24 hours after the acknowledgement.
  expect(await irn(id)).toMatchObject({
    irn: expect.stringMatching(/^0{16}[\da-f]{48}$/),
    acknowledged_at: '2025-09-12 10:30:00',
    einvoice_cancel_by: '2025-09-13 10:30:00',
    eway_bill_number: '2',
    eway_bill_details: {
      EwbVehicleNo: 'AP16TX1234',
      PinDistance: '245',
      EwbValidTill: '2025-09-14 10:30:00',
    },
  });
  // While the e-invoice is active, the bill can be neither saved again nor deleted, and the
  // e-invoice itself has to wait for its e-way bill.
  await expect(page.save({ ...(await page.openBill(id)) })).rejects.toThrow('Cancel its e-invoice first.');
  await expect(books.write('DELETE', `invoice/${id}`)).rejects.toThrow('Cancel its e-invoice first.');
  await expect(ask(id, 'cancel-irn', CANCEL)).rejects.toThrow('Cancel its e-way bill first.');

  await ask(id, 'cancel-ewb', { reason: 'duplicate', remark: '' });
  // Now 20 hours have passed since the e-invoice was made, and the second e-way bill starts its
  // own time here.
  later(20 * HOUR_MS);
  await ask(id, 'generate-ewb', { ...BY_ROAD, Distance: 30 });
  // The new e-way bill takes the place of the old one, which moves to the list of cancelled ones;
  // the time of cancelling is empty again.
  expect(await irn(id)).toMatchObject({
    eway_bill_number: '3',
    eway_bill_cancelled_at: '',
    cancelled_eway_bills: [
      { eway_bill_number: '2', cancelled_at: '2025-09-12 10:30:00', reason: 'duplicate', remark: '' },
    ],
  });
  // That makes 25 hours for the e-invoice but only 5 for the second e-way bill. So the e-way bill
  // can still be cancelled, while the portal refuses the e-invoice with its own code 2270.
  later(5 * HOUR_MS);
  await ask(id, 'cancel-ewb', CANCEL);
  await expect(ask(id, 'cancel-irn', CANCEL)).rejects.toMatchObject({
    status: 400,
    data: { 2270: { message: expect.stringContaining('time limit') } },
  });
  // Back at 20 hours the same cancellation goes through.
  later(-5 * HOUR_MS);
  await ask(id, 'cancel-irn', CANCEL);
  expect(await irn(id)).toMatchObject({ einvoice_status: 'CNL', einvoice_cancel_reason: 'order_cancelled' });
  // A cancelled e-invoice doesn't free the number: the bill can't be filed a second time.
  await expect(ask(id, 'generate-irn')).rejects.toThrow("can't be used again");
  expect(portal.made).toBe(1);

  // A bill with a cancelled e-invoice is listed among the changed documents, and the deletion that
  // was refused above now works.
  const { data } = await books.read(`document-register?${YEAR}&changed=true`);
  expect(data).toMatchObject([{ status: ['C'] }]);
  await books.write('DELETE', `invoice/${id}`);
});

test('a bill keeps the code that its e-invoice has, whatever the product gets later', async () => {
  const { database, books, page, ask } = openShop();
  const bill = () => page.plainBill('SIN', '2025-09-12', 2);
  const [filed, unfiled] = [await page.save(await bill()), await page.save(await bill())];
  // With no code on their lines, both bills depend on the code of the product's group.
  run(database, "UPDATE invoice_items SET hsn = ''");
  run(database, "UPDATE stock_groups SET hsn = '3809'");
  await ask(filed, 'generate-irn');
  // The filed bill has gone to the portal with 3809, so this later change may reach only the
  // unfiled one.
  run(database, "UPDATE stock_groups SET hsn = '3808'");
  // Gives each row of the return as text, such as '3808: 2', so that code and quantity are
  // compared together.
  const codes = async () => {
    const { data } = await books.read(
      `reports/gst-return-register?return_type=gstr1&hsn_grouping=hsn&${YEAR}`,
    );
    return data.hsn.map(({ hsn, quantity }: HsnRow) => `${hsn}: ${quantity}`);
  };
  expect(await codes()).toEqual(['3808: 2', '3809: 2']);
  // A wrong code that could be filed stays on its bill until that is saved again.
  run(database, "UPDATE invoice_items SET hsn = '3809'");
  // Both lines now hold 3809 themselves, and the group's 3808 no longer counts: 2 and 2 units make
  // 4.
  expect(await codes()).toEqual(['3809: 4']);
  // Saving takes the code from the group anew, so 2 units move back to 3808.
  await page.save(await page.openBill(unfiled));
  expect(await codes()).toEqual(['3808: 2', '3809: 2']);
});

test('an answer that got lost is asked for again: nothing is made or cancelled twice', async () => {
  const { portal, network, page, ask, irn } = openShop();
  const id = await page.save(await page.plainBill('SIN', '2025-09-12', 2));
  // Asks the same thing twice and loses the answer to the first. The portal has acted by then, but
  // the books only see a failure with status 502, so the second request must find what was already
  // done.
  const twice = async (call: string, what: string, body?: object) => {
    network.loses = asked => asked === call && 'answer';
    await expect(ask(id, what, body)).rejects.toMatchObject({ status: 502 });
    // Without this reset the second answer would be lost as well.
    network.loses = () => false;
    await ask(id, what, body);
    return irn(id);
  };
  // The numbers prove it: a second e-invoice would have used up 2, and the e-way bill couldn't
  // have got it.
  expect(await twice('makeEinvoice', 'generate-irn')).toMatchObject({ acknowledgement_number: '1' });
  expect(await twice('addEwayBill', 'generate-ewb', BY_ROAD)).toMatchObject({ eway_bill_number: '2' });
  expect(await twice('cancelEwayBill', 'cancel-ewb', CANCEL)).toMatchObject({
    eway_bill_cancelled_at: '2025-09-12 10:30:00',
  });
  expect(await twice('cancelEinvoice', 'cancel-irn', CANCEL)).toMatchObject({ einvoice_status: 'CNL' });
  expect(portal.made).toBe(1);
});

test('an e-invoice stays when its e-way bill is refused, and another bill’s is never taken', async () => {
  const { portal, network, database, page, ask, irn } = openShop();
  // Makes the portal refuse the e-way bill while it still makes the e-invoice.
  portal.ewayProblem = '4026: The distance between these pincodes is too long';
  const id = await page.save(await page.plainBill('SIN', '2025-09-12', 2));
  // The request succeeds, since the e-invoice was made; the refusal of the e-way bill comes back
  // in the data, under the field to correct.
  const answer = await ask(id, 'generate-irn', { EwbDtls: BY_ROAD });
  expect(answer).toMatchObject({ data: { Distance: { message: portal.ewayProblem } } });
  const { irn: number, eway_bill_number } = await irn(id);
  // An IRN has 64 characters, and no number of an e-way bill was kept.
  expect([number?.length, eway_bill_number]).toEqual([64, undefined]);

  // As when the year's books were restored, and the number was given again.
  run(database, 'DELETE FROM irn_details');
  // With the details gone the books no longer know of the e-invoice, so the bill can be saved
  // again. Asking then takes over the one that the portal has, because it still matches the bill.
  const bill = await page.openBill(id);
  await page.save(bill);
  await ask(id, 'generate-irn');
  // Another code or a total that differs by 50 paise means that the portal's e-invoice belongs to
  // some other bill. It must be refused by name, not taken over.
  for (const change of ['invoice_items SET hsn = 2833', 'invoice_master SET net_amount = net_amount + 50']) {
    run(database, 'DELETE FROM irn_details');
    run(database, `UPDATE ${change}`);
    await expect(ask(id, 'generate-irn')).rejects.toMatchObject({
      data: { 'DocDtls.No': { message: expect.stringContaining(`isn't this bill's: IRN ${number}`) } },
    });
  }

  // Runs while a call to the portal is under way: saving the bill at that moment has to be
  // refused, or the bill could differ from what is being filed.
  network.duringCall = () =>
    expect(page.openBill(id).then(opened => page.save(opened))).rejects.toThrow('Try again in a moment');
  await expect(ask(id, 'generate-irn')).rejects.toThrow("isn't this bill's");
  expect(portal.made).toBe(1);
});

test('what the portal would refuse is named first; the party’s account fills in what the bill lacks', async () => {
  const { portal, database, books, page, customer, ask } = openShop();
  const bill = await page.plainBill('SIN', '2025-09-12', 2);
  // The bill itself lacks pincode and address, so whatever the portal gets must come from the
  // party's account.
  const party = { ...bill.draft.party, pincode: '', address_1: '' };
  const id = await page.save({ ...bill, draft: { ...bill.draft, party } });
  const setPincode = (pincode: string) =>
    run(database, 'UPDATE accounts_addresses SET pincode = ? WHERE account = ?', pincode, customer.account);
  setPincode('');
  // This number has 17 characters, one more than the portal takes.
  run(database, "UPDATE invoice_master SET invoice_number = 'S/2025-26/0000001'");
  await expect(ask(id, 'generate-irn')).rejects.toMatchObject({
    data: {
      'DocDtls.No': { message: expect.stringMatching(/^S\/2025-26\/0000001 .* at most 16/) },
      'BuyerDtls.Pin': { message: 'Type the pincode, six digits, on the party.' },
    },
  });
  // Both problems were named without a single call to the portal.
  expect(portal.asked).toEqual([]);

  run(database, "UPDATE invoice_master SET invoice_number = 'S/1'");
  // Six digits pass the check made beforehand, so this time it is the portal that refuses, with
  // its own code 3039.
  setPincode('622201');
  await expect(ask(id, 'generate-irn')).rejects.toMatchObject({
    data: { 'BuyerDtls.Pin': { message: expect.stringMatching(/^3039: /) } },
  });
  const pincodes = async () =>
    (await books.read(`reports/gst-einvoice-export?${YEAR}`)).data.rows.map(
      (line: { pincode: string }) => line.pincode,
    );
  // Five digits are no pincode: the export leaves the field empty and doesn't pass on the wrong
  // one.
  setPincode('52220');
  expect(await pincodes()).toEqual(['']);
  setPincode('522201');
  expect(await pincodes()).toEqual(['522201']);
  await ask(id, 'generate-irn');
});

test('a pincode that is corrected on the account counts until the portal has the bill', async () => {
  const { portal, database, books, page, customer, ask } = openShop();
  // The column's name is put into the statement, since only values can be bound; the text itself
  // is bound.
  const setHome = (column: string, text: string) =>
    run(database, `UPDATE accounts_addresses SET ${column} = ? WHERE account = ?`, text, customer.account);
  const listed = async () =>
    (await books.read(`reports/gst-einvoice-export?${YEAR}`)).data.rows.map(
      ({ pincode }: { pincode: string }) => pincode,
    );
  const bill = await page.plainBill('SIN', '2025-09-12', 2);
  const party = { ...bill.draft.party, pincode: '500072' };
  // Bill and account agree on a pincode that the portal refuses, so only a correction can help.
  setHome('pincode', '500072');
  const id = await page.save({ ...bill, draft: { ...bill.draft, party } });
  await expect(ask(id, 'generate-irn')).rejects.toMatchObject({
    data: { 'BuyerDtls.Pin': { message: expect.stringMatching(/^3039: Pincode-500072/) } },
  });
  // The correction is made on the account alone, yet the list shows it, although the bill still
  // holds 500072.
  setHome('pincode', '522002');
  expect(await listed()).toEqual(['522002']);
  // Another town's pincode says nothing of this bill.
  setHome('place', 'Nellore');
  expect(await listed()).toEqual(['500072']);
  // A space in front and capital letters make no other town: the places still count as the same,
  // and the account's pincode is used again.
  setHome('place', ` ${party.place.toUpperCase()}`);
  await ask(id, 'generate-irn');
  // Too late to matter: the list, the bill and the portal all stay at 522002, with which the bill
  // was filed.
  setHome('pincode', '522003');
  expect(await listed()).toEqual(['522002']);
  expect(await books.read(`invoice/${id}`)).toMatchObject({ party_details: { pincode: '522002' } });
  expect(portal.active.einvoices).toMatchObject([{ document: { BuyerDtls: { Pin: 522002 } } }]);

  // Once its e-invoice is cancelled, the bill leaves the list.
  await ask(id, 'cancel-irn', CANCEL);
  expect(await listed()).toEqual([]);
});

test('a buyer without an account has his pincode on the bill, also where the portal can’t be asked', async () => {
  const { network, books, page, ask } = openShop();
  const bill = await page.plainBill('SIN', '2025-09-12', 2);
  // Without the ids of an account and an address nothing can fill in the pincode, so the message
  // must send the user to the bill.
  const party = { ...bill.draft.party, address_id: '', account_id: '', pincode: '' };
  const id = await page.save({ ...bill, draft: { ...bill.draft, party, payment_mode: 'cash' } });
  await expect(ask(id, 'generate-irn')).rejects.toMatchObject({
    data: { 'BuyerDtls.Pin': { message: 'Type the pincode, six digits, on the bill.' } },
  });
  network.hasLogin = false;
  // The typed pincode is kept before the portal is asked. The request fails with 503 for want of a
  // login, yet the export has 522201.
  await expect(ask(id, 'generate-irn', { ToPincode: '522201' })).rejects.toMatchObject({ status: 503 });
  const { data } = await books.read(`reports/gst-einvoice-export?${YEAR}`);
  expect(data.rows).toMatchObject([{ pincode: '522201' }]);
});

test('goods without an e-invoice get their e-way bill too; the bill keeps where they go', async () => {
  const { page, masters, books, ask } = openShop();
  // A customer without a GSTIN is moved to the front of the masters, so that the bill is made out
  // to him.
  const farmer = masters.customers.find(({ gstin }) => !gstin);
  if (farmer) masters.customers.unshift(farmer);
  const bill = await page.plainBill('SIN', '2025-09-12', 5000);
  const party = { ...bill.draft.party, address_id: '', account_id: '', pincode: '', place: '' };
  const draft = { ...bill.draft, party, payment_mode: 'cash' as const };
  const id = await page.save({ ...bill, draft });
  // Such a sale gets no e-invoice, but goods on the road still need an e-way bill, for which the
  // destination is missing here.
  await expect(ask(id, 'generate-irn')).rejects.toThrow('Only sales, returns and notes');
  await expect(ask(id, 'generate-ewb', BY_ROAD)).rejects.toMatchObject({
    data: { toPincode: { message: expect.stringContaining('Type the pincode') } },
  });
  // The typed destination is stored on the bill's party. The e-way bill has number 1, as no
  // e-invoice came before it.
  await ask(id, 'generate-ewb', { ...BY_ROAD, ToPincode: '522202', ToPlace: 'Duggirala' });
  expect(await books.read(`invoice/${id}`)).toMatchObject({
    party_details: { pincode: '522202', place: 'Duggirala' },
    irn_details: { eway_bill_number: '1', eway_bill_details: { EwbDt: '2025-09-12 10:30:00' } },
  });
  await ask(id, 'cancel-ewb', CANCEL);

  // Units beside a typed amount are goods as well.
  const [line] = bill.lines;
  if (!line) throw new Error('The bill has no line.');
  // The line keeps its units but is now worth a typed amount, so its figures have to be computed
  // again before saving.
  const typed = { ...line, calculation_mode: 'amount', entered_amount: 60_000 } as const;
  const other = await page.save({ ...bill, draft, lines: [recomputeLine(typed, bill.tax)] });
  await ask(other, 'generate-ewb', { ...BY_ROAD, ToPincode: '522202', ToPlace: 'Duggirala' });
});

/**
 * An Indian financial year, from April to March, which holds every bill date used here. The tests
 * above may use it because they run after the whole module is loaded.
 */
const YEAR = 'start_date=2025-04-01&end_date=2026-03-31';

/** In paise. */
function sumOf(rows: Record<string, number>[], figure: string): number {
  // Each figure is rounded by itself, as 1.15 * 100 gives slightly less than 115 and such errors
  // would add up. A missing figure counts as zero.
  return rows.reduce((sum, row) => sum + Math.round((row[figure] ?? 0) * 100), 0);
}

test('the portal takes every document of a year, and the sheet for many bills lists every sale', async () => {
  const { database, masters } = openSample({ ...SMALL_YEAR, bills: 400 });
  completeCompany(database);
  const portal = new StandInPortal();
  // Everything outside stays offline except the portal, whose answers come straight from the
  // object above.
  const online: Online = {
    ...OFFLINE,
    async askPortal(call, { query, document = {} }) {
      // A call is known by name; its method and path come from the same table that the contract
      // gives.
      const { method, path } = PORTAL_CALLS[call];
      const asked = { method, path, query: new URLSearchParams(query), body: document };
      return portal.answer(asked) as Awaited<ReturnType<Online['askPortal']>>;
    },
  };
  const customer = masters.customers.find(({ gstin }) => gstin);
  const [item] = masters.items;
  if (!customer || !item) throw new Error('The sample has no masters.');
  // Thousands of packets at a price with many decimals.
  const [batch] = item.batches;
  // 7777 units at 12.34567 come to 96012.27559, more decimals than paise can hold, so the portal's
  // check of the sums meets a rounded amount.
  const lines = [{ item, units: 7777, rate: 12.34567, ...(batch && { batch }) }];
  saveInvoice(new Change(database), masters, {
    ...{ type: 'SIN', payment: 'credit', date: '2026-03-31', party: customer, lines },
  });
  // Notes with a typed amount and no goods are added, one credit and one debit.
  for (const type of ['CNI', 'DNI'] as const) {
    const amounts = [{ name: 'Rate difference', hsn: '3808', amount: 200, tax_rate: 18 }];
    saveInvoice(new Change(database), masters, { type, date: '2026-03-31', party: customer, amounts });
  }
  const { read, write } = answeringBooks(database, AREAS, new Date(), online);
  const documents = rows<{ id: string; type: string }>(
    database,
    `SELECT bill.id, invoice_type AS type FROM invoice_master bill JOIN invoice_party_details party ON party.id = bill.party
     WHERE gstin <> '' AND invoice_type IN ('SIN', 'SR', 'CNI', 'DNI')`,
  );
  // Makes sure that each of the four types occurs, or the loop below would prove less than it
  // seems to.
  expect(new Set(documents.map(({ type }) => type)).size).toBe(4);

  const { rows: listed } = (await read(`reports/gst-einvoice-export?${YEAR}`)).data;
  const sheet = await read(`reports/gst-einvoice-export/worksheet?${YEAR}`);
  const { worksheet_columns, worksheet_rows } = sheet.data;
  // Counts the same sales straight from the tables, as a measure that doesn't depend on the
  // reports. Only goods and ADDG lines of buyers with a GSTIN belong to it.
  const registered = `FROM invoice_items line JOIN invoice_master bill ON bill.id = line.invoice
    JOIN invoice_party_details party ON party.id = bill.party
    WHERE invoice_type = 'SIN' AND gstin <> '' AND line_type IN ('ITEM', 'ADDG')`;
  const taxable = value(database, `SELECT sum(line.taxable_amount) ${registered}`);
  // The stored sum is in paise already, so the rows in rupees are brought to paise by sumOf before
  // they are compared.
  expect(sumOf(listed, 'taxable')).toBe(taxable);
  expect(sumOf(worksheet_rows, 'Taxable value')).toBe(taxable);
  expect(worksheet_rows.length).toBe(listed.length);
  expect(worksheet_columns).toEqual(expect.arrayContaining(Object.keys(worksheet_rows[0])));

  // Refusals are collected, not thrown, so that a failure shows all of them at once with their
  // fields.
  const refused: unknown[] = [];
  for (const { id } of documents) {
    await write('POST', `invoice/${id}/generate-irn`).catch(error => refused.push(error.data ?? error));
  }
  expect(refused).toEqual([]);
  // One e-invoice at the portal and one row of details in the books for each document.
  expect(portal.made).toBe(documents.length);
  expect(value(database, 'SELECT count(*) FROM irn_details')).toBe(documents.length);
});
