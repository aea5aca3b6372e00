/*
 * Checks that the books and a simulated portal agree again after answers got lost on the way. The
 * first test lets seeded shops file, cancel, change and delete bills at random over a lossy
 * network, has them finish what is open, and then compares both sides. The others play one loss
 * each on a single bill from openSale, with a clock that is moved by hand. Throughout, a lost
 * 'question' means that the portal did nothing, while a lost 'answer' means that it did the work
 * and the shop wasn't told.
 */
import { lineUnits } from '@zarvo/bill-model/bill-line';
import { einvoiceActive, einvoiceCancelled, ewayBillActive } from '@zarvo/bill-model/irp';
import { setLineUnits } from '@zarvo/bill-model/line-changes';
import { run, values } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { expect, test, vi } from 'vitest';
import { StandInPortal } from '../../../scripts/stand-in-portal.mjs';
import { BY_ROAD, HOUR_MS, MINUTE_MS, openPortalShop } from '../../testing/portal-shop';
import { readCompany } from '../company/particulars';
import { Random } from '../sample/random';
import { einvoiceDocument } from './einvoice-document';
import { readFiledBill } from './filed-bill';

/** How many shops lose answers; `ZARVO_ROUNDS=500` finds rarer moments. */
const ROUNDS = Number(process.env.ZARVO_ROUNDS ?? 12);
const openShop = () => openPortalShop(now => new StandInPortal(now));
const CANCEL = { reason: 'order_cancelled', remark: 'Not wanted' };
/**
 * With the five bills of openLossyShop that makes up to 60 deeds for each seed.
 */
const DEEDS_PER_BILL = 12;

/** What a shop does with its bills while each third answer of the portal gets lost. */
async function openLossyShop(seed: number) {
  // Deeds, losses and waiting times are drawn from the one seeded Random, so the seed named in a
  // failed expectation plays the same round again. An added or removed draw changes what follows
  // in each round.
  const shop = openShop();
  const { portal, network, database, masters, page, ask, irn, books, later } = shop;
  const random = new Random(seed);
  const farmer = masters.customers.find(({ gstin }) => !gstin);
  const ids: string[] = [];
  for (const units of [2, 3, 4, 5000, 6000]) {
    // From the bill of 5000 units on, a customer without GSTIN stands first in the list. openSale
    // gets its farmer's bill in the same way.
    if (units === 5000 && farmer) masters.customers.unshift(farmer);
    ids.push(await page.save(await page.plainBill('SIN', '2025-09-12', units)));
  }
  // The start shifts which calls are hit. From 1, the counter goes to 2 (passes), 3 (lost), 4 and
  // 5 (pass), 6 (lost).
  let answers = random.between(0, 2);
  network.loses = () => {
    answers += 1;
    if (answers % 3) return false;
    return random.chance(0.3) ? 'question' : 'answer';
  };
  const transport = () => ({ ...BY_ROAD, VehNo: `AP16TX${random.between(1000, 9999)}` });
  // A buyer without GSTIN gets a bare e-way bill. For the others an e-invoice is asked for, by
  // default in about six of ten cases together with its e-way bill.
  const file = async (id: string, isWhole = random.chance(0.6)) => {
    const { gstin } = readFiledBill(database, id).buyer;
    if (!gstin) await ask(id, 'generate-ewb', transport());
    else await ask(id, 'generate-irn', isWhole ? { EwbDtls: transport() } : {});
  };
  // An open question blocks changing and deleting, so both deeds settle it first. If settling is
  // refused, the deed ends there and the bill stays as it was.
  const free = (id: string) => ask(id, 'settle-filed', { forgets: false });
  // Filing stands here three times among eight deeds, so that there is often something to cancel,
  // change or find again.
  const deeds: ((id: string) => Promise<unknown>)[] = [
    id => file(id),
    id => file(id),
    id => file(id),
    async id => ask(id, 'generate-ewb', transport()),
    async id => ask(id, 'cancel-ewb', CANCEL),
    async id => ask(id, 'cancel-irn', CANCEL),
    async id => {
      await free(id);
      const bill = await page.openBill(id);
      // One more unit on each line changes the total, so a bill filed afterwards must reach the
      // portal with its new content.
      const lines = bill.lines.map(line => setLineUnits(line, lineUnits(line) + 1, bill.tax));
      await page.save({ ...bill, lines });
    },
    async id => {
      await free(id);
      await books.write('DELETE', `invoice/${id}`);
    },
  ];
  // Read afresh at each call, because deeds delete bills.
  const saved = () => values<string>(database, 'SELECT id FROM invoice_master ORDER BY entry');
  return {
    ...{ portal, network, database, irn, ask, saved },
    async live(): Promise<void> {
      for (let deed = 0; deed < ids.length * DEEDS_PER_BILL; deed++) {
        const left = saved();
        if (!left.length) return;
        await random.pick(deeds)(random.pick(left)).catch(expectKnown);
        // The steps fall on both sides of the limits that matter: two minutes until a request
        // counts as over, 24 hours for cancelling, and two days after which the portal tells
        // little of an e-invoice.
        later(random.pick([0, 5000, MINUTE_MS, 3 * MINUTE_MS, 5 * HOUR_MS, 72 * HOUR_MS]));
      }
    },
    /** Gets each bill what it owes, as its panel goes on asking for. */
    async finish(): Promise<void> {
      for (const id of saved()) {
        // The bound keeps a bill that can't be settled from looping forever; the comparisons after
        // it then fail instead.
        for (let press = 0; press < 20; press++) {
          const known = await irn(id);
          const { gstin } = readFiledBill(database, id).buyer;
          const isFiled = ewayBillActive(known) && (!gstin || einvoiceActive(known));
          // Done means that no question is open and that the bill is either filed or its e-invoice
          // cancelled. Without a GSTIN the e-way bill alone makes it filed.
          if (!known.asked && (isFiled || einvoiceCancelled(known))) break;
          // What the panel no longer asks for, a press of F4 finds out.
          await (isFiled ? free(id) : file(id, true)).catch(expectKnown);
        }
      }
    },
  };
}

/** The user reads a sentence; nothing else may go wrong. */
function expectKnown(error: unknown): void {
  // A failed expectation in here rejects the deed, so a TypeError, say, ends the test instead of
  // passing for a refusal.
  expect(error).toBeInstanceOf(Refusal);
}

test('with a portal that loses each third answer, the books have each e-invoice and e-way bill, and no other is there', async () => {
  for (let seed = 1; seed <= ROUNDS; seed++) {
    const { portal, database, irn, saved, live, finish } = await openLossyShop(seed);
    await live();
    await finish();
    const company = readCompany(database);
    const known = await Promise.all(saved().map(async id => ({ id, details: await irn(id) })));
    const { einvoices, ewayBills } = portal.active;
    const told = known.filter(({ details }) => einvoiceActive(details));
    // Equal sorted lists rule out both faults at once: an e-invoice that the books miss, and one
    // that they believe in but the portal lacks.
    expect(einvoices.map(({ result }) => result.Irn).sort(), `seed ${seed}`).toEqual(
      told.map(({ details }) => details.irn).sort(),
    );
    for (const { id, details } of told) {
      const { document } = einvoices.find(({ result }) => result.Irn === details.irn) ?? {};
      // The transport is taken out because the document built from the books for comparison is
      // made without any. The rest must match field by field, which also catches a bill that was
      // changed after it was sent.
      const { EwbDtls: _, ...filed } = document ?? {};
      expect(filed, `seed ${seed}`).toEqual(einvoiceDocument(readFiledBill(database, id), company));
    }
    const travelling = known.filter(({ details }) => ewayBillActive(details));
    // The vehicle is compared along with the number, since a repeated request may name another
    // vehicle than the one that got through.
    const named = ewayBills.map(({ ewayBill }) => [String(ewayBill?.EwbNo), ewayBill?.VehNo]);
    expect(named.sort(), `seed ${seed}`).toEqual(
      travelling
        .map(({ details }) => [details.eway_bill_number, details.eway_bill_details?.EwbVehicleNo])
        .sort(),
    );
    for (const { id, details } of known) {
      const { gstin } = readFiledBill(database, id).buyer;
      const owes = !einvoiceCancelled(details);
      // Expected are [true, true] with a GSTIN, [false, true] without one, and [false, false] once
      // the e-invoice is cancelled, so no e-way bill may outlive it.
      expect([einvoiceActive(details), ewayBillActive(details)], `seed ${seed}`).toEqual([
        owes && gstin !== '',
        owes,
      ]);
    }
  }
});

async function openSale(hasGstin = true) {
  const shop = openShop();
  const farmer = shop.masters.customers.find(({ gstin }) => !gstin);
  if (!hasGstin && farmer) shop.masters.customers.unshift(farmer);
  const units = hasGstin ? 2 : 5000;
  const id = await shop.page.save(await shop.page.plainBill('SIN', '2025-09-12', units));
  const { network, page, books, ask } = shop;
  return {
    ...shop,
    id,
    lose: async (cut: 'question' | 'answer', what = 'generate-irn', body: object = {}) => {
      // Only calls that make or add something are cut, so cancelling and looking up still work.
      // The 502 shows that the loss took place, and the network is whole again afterwards.
      network.loses = call => /^(make|add)/.test(call) && cut;
      await expect(ask(id, what, body)).rejects.toMatchObject({ status: 502 });
      network.loses = () => false;
    },
    settle: (forgets = false) => ask(id, 'settle-filed', { forgets }),
    // Saves the bill just as it was opened; even that is refused while a question is open.
    change: async () => page.save(await page.openBill(id)),
    remove: () => books.write('DELETE', `invoice/${id}`),
  };
}

test('while nobody knows whether the portal has a bill, it stays as it is; what the portal has is kept', async () => {
  const { id, lose, settle, change, remove, irn, ask } = await openSale();
  await lose('answer', 'generate-irn', { EwbDtls: BY_ROAD });
  // An exact match: the page learns the call and its times, but not the document that the stored
  // note also holds.
  expect(await irn(id)).toEqual({
    asked: { call: 'makeEinvoice', first_asked_at: expect.any(String), asked_at: expect.any(String) },
  });
  for (const act of [change, remove]) await expect(act()).rejects.toThrow('The portal may have this bill');
  await settle();
  expect(await irn(id)).toMatchObject({
    einvoice_status: 'ACT',
    eway_bill_details: { EwbVehicleNo: 'AP16TX1234' },
  });
  await expect(remove()).rejects.toThrow('Cancel its e-invoice first.');
  await ask(id, 'cancel-ewb', CANCEL);
  await ask(id, 'cancel-irn', CANCEL);
  await remove();
});

test('that the portal has nothing counts once it can be at it no more, and while it remembers', async () => {
  const { id, lose, settle, change, remove, irn, later, portal, ask } = await openSale();
  await lose('question');
  // After one minute the request might still be under way, so finding nothing proves nothing. The
  // second minute completes the two that settling waits for.
  later(MINUTE_MS);
  await expect(settle()).rejects.toThrow('Try again in two minutes.');
  later(MINUTE_MS);
  await settle();
  expect(await irn(id)).toEqual({});
  await change();

  await lose('question');
  // After 50 hours the portal's silence is no proof either, so settling refuses and the bill stays
  // locked. Sending it again decides: the first question never arrived, hence portal.made is 1.
  later(50 * HOUR_MS);
  await expect(settle()).rejects.toThrow('Ask for it once more (F3)');
  await expect(remove()).rejects.toThrow('The portal may have this bill');
  expect(await ask(id, 'generate-irn')).toBeNull();
  expect([portal.made, (await irn(id)).einvoice_status]).toEqual([1, 'ACT']);
});

test('an e-invoice that is asked for again after days is kept without its code', async () => {
  const { id, lose, later, ask, irn, books, portal } = await openSale();
  await lose('answer', 'generate-irn', { EwbDtls: BY_ROAD });
  later(72 * HOUR_MS);
  const other = { ...BY_ROAD, VehNo: 'TS 09 AB 0001' };
  expect(await ask(id, 'generate-irn', { EwbDtls: other })).toEqual({
    notice: expect.stringMatching(/Don't enter the sale again.* for AP16TX1234\.$/),
  });
  // The lookup no longer gives the e-invoice, so its number and time come from the duplicate note,
  // which carries no signed code. The vehicle kept is that of the first try, not the one asked for
  // now.
  const kept = await irn(id);
  expect(kept).toMatchObject({
    signed_qr_code: '',
    acknowledged_at: '2025-09-12 10:30:00',
    eway_bill_details: { EwbVehicleNo: 'AP16TX1234' },
  });
  expect(portal.active).toMatchObject({ einvoices: [{}], ewayBills: [{}] });
  // Tags and spaces are removed first, because the paper may break up the long IRN.
  const paper = String(await books.read(`invoice/print-view/${id}`)).replace(/<[^>]*>|\s/g, '');
  expect(paper).toContain(kept.irn);
});

test('whoever wants another vehicle than that of the e-way bill that is there can still cancel it', async () => {
  const { id, lose, ask } = await openSale(false);
  await lose('answer', 'generate-ewb', BY_ROAD);
  expect(await ask(id, 'generate-ewb', { ...BY_ROAD, VehNo: 'TS09AB0001' })).toEqual({
    notice: expect.stringContaining('AP16TX1234. Cancel it (F6)'),
  });
});

test('a farmer’s e-way bill that was made already is his; one that nobody here asked for is only named', async () => {
  const { id, lose, ask, irn, database, portal, network, later } = await openSale(false);
  await lose('answer', 'generate-ewb', BY_ROAD);
  later(72 * HOUR_MS);
  const other = { ...BY_ROAD, VehNo: 'TS09AB0001' };
  expect(await ask(id, 'generate-ewb', other)).toEqual({ notice: expect.stringContaining('AP16TX1234') });
  expect(await irn(id)).toMatchObject({
    eway_bill_number: '1',
    eway_bill_details: { EwbVehicleNo: 'AP16TX1234' },
  });
  // As when the books came back from a backup.
  run(database, 'DELETE FROM irn_details');
  // Without its row the shop has no note of having asked, so the request is no repeat and the
  // e-way bill may be someone else's. It is named in the refusal and not kept.
  await expect(ask(id, 'generate-ewb', other)).rejects.toThrow('The portal has the e-way bill 1');
  // When the lookup fails as well, the refusal still comes, just without a number. The portal's
  // one e-way bill stays untouched.
  network.loses = call => call === 'findBareEwayBill' && 'answer';
  await expect(ask(id, 'generate-ewb', other)).rejects.toThrow(
    'The portal has an e-way bill for this number',
  );
  expect([await irn(id), portal.active.ewayBills.length]).toEqual([{}, 1]);
});

test('a shop without a login at the portal changes and deletes each bill on which it has asked', async () => {
  const { network, id, lose, settle, change, remove, ask, irn } = await openSale();
  network.hasLogin = false;
  await expect(ask(id, 'generate-irn')).rejects.toMatchObject({ status: 503 });
  // Without a login the request didn't reach the portal, so nothing is in doubt and settling
  // succeeds at once.
  await settle();
  await change();

  network.hasLogin = true;
  await lose('answer');
  network.hasLogin = false;
  await expect(ask(id, 'generate-irn')).rejects.toMatchObject({ status: 503 });
  await expect(settle()).rejects.toMatchObject({
    code: 'NO_PORTAL_LOGIN',
    message: expect.stringContaining("can't ask it any more"),
  });
  await expect(remove()).rejects.toThrow('The portal may have this bill');
  // With forgets the note goes without an answer, although the portal does have the e-invoice
  // here. It is the way out when the portal can't be asked any more.
  await settle(true);
  expect(await irn(id)).toEqual({});
  await remove();
});

test.each(['API rate limit exceeded', '107: Invalid auth token', '1011: The token has expired'])(
  'a portal that answers "%s" has told nothing of what it was asked before',
  async message => {
    const { id, lose, settle, remove, irn, ask, portal, network, later } = await openSale(false);
    const refusal = { success: false, message, result: null, info: null };
    const whileRefused = async (act: () => Promise<unknown>) => {
      // Each call gets this refusal until the mock is restored; what the portal had made before
      // remains.
      const answers = vi.spyOn(portal, 'answer').mockReturnValue(refusal);
      await act();
      answers.mockRestore();
    };
    await lose('answer', 'generate-ewb', BY_ROAD);
    await whileRefused(async () => {
      // Five minutes are past the two-minute wait, so it is the refusal itself that keeps the bill
      // locked.
      later(5 * MINUTE_MS);
      await expect(settle()).rejects.toThrow('the bill has to stay as it is');
      await expect(ask(id, 'generate-ewb', BY_ROAD)).rejects.toMatchObject({ status: 400 });
    });
    await expect(remove()).rejects.toThrow('The portal may have this bill');
    await settle();
    expect(ewayBillActive(await irn(id))).toBe(true);

    // The same for cancelling: the question got lost, so the e-way bill is still active, and
    // settling must find that out rather than believe it cancelled.
    network.loses = call => call === 'cancelEwayBill' && 'question';
    await expect(ask(id, 'cancel-ewb', CANCEL)).rejects.toMatchObject({ status: 502 });
    network.loses = () => false;
    await whileRefused(async () => {
      later(5 * MINUTE_MS);
      await expect(settle()).rejects.toThrow('the bill has to stay as it is');
      await expect(ask(id, 'cancel-ewb', CANCEL)).rejects.toMatchObject({ status: 400 });
    });
    await settle();
    expect(ewayBillActive(await irn(id))).toBe(true);
    expect(portal.active.ewayBills).toHaveLength(1);
  },
);
