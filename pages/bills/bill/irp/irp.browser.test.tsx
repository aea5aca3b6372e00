/*
 * Opens the bill page in a browser, works it mostly by keys, and checks both what the screen says
 * and what was sent. `openBill` serves one saved bill and lets the test's own function play the
 * portal; a reply that isn't a refusal becomes the bill's `irn_details`, so the next read of the
 * bill shows it. The generating, cancelling and settling calls are recorded in `calls`. Steps
 * depend on order: keys go to whatever has the focus, so a test waits for a text or for the focus
 * before it types on.
 */
import { DOC_NAMES } from '@zarvo/bill-model/document-types';
import { sampleSavedInvoice, sampleSavedLine } from '@zarvo/bill-model/sample-bill';
import { getInvoice } from '@zarvo/native-contract/books/bills/bills';
import { readDocumentRegister } from '@zarvo/native-contract/books/documents/document-register';
import type { IrnDetails, SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import {
  cancelEinvoice,
  cancelEwayBill,
  generateEinvoice,
  generateEwayBill,
  readTransporterName,
  settleFiled,
} from '@zarvo/native-contract/books/e-invoice/e-invoice';
import { NO_PORTAL_LOGIN } from '@zarvo/native-contract/control/gst-portal';
import { Refusal } from '@zarvo/service/refusal';
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '~/app/page.css';
import { answered } from '~/testing/answered';
import { closeApp, openApp } from '~/testing/open-app';

afterEach(closeApp);

const ID = 'bill00000000001';
/**
 * There is no `signed_qr_code` here, not even an empty one, so `notice` stays quiet. There is no
 * `einvoice_cancel_by` either, and `cancelTarget` takes that as no limit, so the tests don't
 * depend on the day they run.
 */
const IRN = { irn: 'a'.repeat(64), einvoice_status: 'ACT', acknowledged_at: '2026-08-14 19:29:00' };
const EWAY = {
  eway_bill_number: '381001234567',
  eway_bill_details: { EwbDt: '2026-08-14 19:29:00', EwbVehicleNo: 'AP16TX1234' },
};

type PortalCall = { path: string; body: unknown };
/**
 * A refusal is returned, not thrown; `openBill` tells the two apart by `instanceof`.
 */
type PortalReply = IrnDetails | Refusal;

/** A bill whose portal answers by `answer`: what it then has, or its refusal. */
async function openBill(
  fields: Partial<SavedInvoice>,
  answer: (call: PortalCall) => PortalReply | Promise<PortalReply>,
  transporter: () => Promise<string> = async () => 'VINDHYA ROADLINES',
) {
  // The test gets this same array, and it grows while the test runs.
  const calls: PortalCall[] = [];
  // `saved` is replaced on each successful reply, and the answer to `getInvoice` reads it anew
  // each time. `fields` comes last, so a test can override the id and the items, too.
  let saved = sampleSavedInvoice({ id: ID, items: [sampleSavedLine()], ...fields });
  // The call is recorded before the reply is awaited, so one that is still unanswered is already
  // in `calls`. A refusal leaves the bill as it was.
  const ask = async (path: string, body: unknown) => {
    calls.push({ path, body });
    const told = await answer({ path, body });
    if (told instanceof Refusal) return told;
    // The details are replaced, not merged: a reply has to repeat whatever the bill should keep.
    // That is why cancelling the e-way bill answers with `IRN` and `EWAY` again.
    saved = { ...saved, irn_details: told };
    return undefined;
  };
  // Asked after `ask` has stored the reply, and passed over when `ask` returned a refusal. An
  // empty code raises the notice, an absent one doesn't.
  const notice = () =>
    saved.irn_details?.signed_qr_code === '' ? { notice: 'The portal has made it already.' } : undefined;
  const app = await openApp(`/transactions/invoices/${ID}`, {
    answers: [
      answered(getInvoice, () => saved),
      answered(readDocumentRegister, { data: [] }),
      answered(readTransporterName, async () => ({ name: await transporter() })),
      answered(generateEinvoice, async ({ body }) => (await ask('generate-irn', body)) ?? notice()),
      answered(generateEwayBill, ({ body }) => ask('generate-ewb', body)),
      answered(cancelEinvoice, ({ body }) => ask('cancel-irn', body)),
      answered(cancelEwayBill, ({ body }) => ask('cancel-ewb', body)),
      answered(settleFiled, ({ body }) => ask('settle-filed', body)),
    ],
  });
  // Notes have another name in their heading, so it is taken from the type. Waiting for the focus
  // matters, since the tests go on with function keys.
  const heading = `${DOC_NAMES[saved.invoice_type]} A45`;
  await expect.element(app.screen.getByRole('heading', { name: heading })).toHaveFocus();
  return { ...app, calls };
}

// Takes one bill from refusal to both documents and back. The e-way bill has to go first: while it
// is active, `cancelTarget` doesn't offer the e-invoice.
test('a sale gets both documents by keys, once nothing is refused any more, and loses them again', async () => {
  // Read again at each call, so setting it to false changes the next reply.
  let isRefused = true;
  const { screen, calls } = await openBill({}, ({ path }) => {
    if (path === 'cancel-irn') return { ...IRN, einvoice_status: 'CNL' };
    if (path === 'cancel-ewb') return { ...IRN, ...EWAY, eway_bill_cancelled_at: '2026-08-14 20:00:00' };
    if (!isRefused) return { ...IRN, ...EWAY };
    // Status 400 with a record of fields is what `refusedFields` turns into the rows of the table;
    // the key becomes the row's first cell.
    return new Refusal(400, 'Refused', '', { 'BuyerDtls.Pin': { message: 'Set the pincode.' } });
  });
  await userEvent.keyboard('{F3}');
  await expect.element(screen.getByLabelText('Transporter ID')).toHaveFocus();
  // The first F3 has just opened the form; the second one sends it.
  expect(calls).toEqual([]);
  await userEvent.keyboard('37AAAAA0000A1Z5');
  await expect
    .element(screen.getByRole('textbox', { name: 'Transporter Name' }))
    .toHaveValue('VINDHYA ROADLINES');
  await userEvent.selectOptions(screen.getByLabelText('Transport mode'), 'Road');
  // Nobody chose a vehicle type: R comes with Road, and is expected in the body below.
  await expect.element(screen.getByLabelText('Vehicle type')).toHaveValue('R');
  await userEvent.fill(screen.getByLabelText('Vehicle Number', { exact: true }), 'AP16TX1234');
  await userEvent.keyboard('{F3}');
  await expect.element(screen.getByRole('cell', { name: 'BuyerDtls.Pin' })).toBeVisible();
  // Changed once the refusal is on the screen; any earlier, the call under way could still be
  // accepted.
  isRefused = false;
  // The focus is on the field that had it when F3 was pressed, so a correction can be typed at
  // once.
  await expect.element(screen.getByLabelText('Vehicle Number', { exact: true })).toHaveFocus();
  await userEvent.click(screen.getByRole('button', { name: /^Generate e-invoice and/ }));
  await expect.element(screen.getByText('381001234567')).toBeVisible();
  // The last call is looked at because the refused one was recorded before it.
  expect(calls.at(-1)).toMatchObject({
    path: 'generate-irn',
    body: { EwbDtls: { TransName: 'VINDHYA ROADLINES', VehNo: 'AP16TX1234', VehType: 'R', Distance: 0 } },
  });

  await expect.element(screen.getByRole('heading', { name: 'Sale A45' })).toHaveFocus();
  await userEvent.keyboard('{F4}');
  // Both documents are active now, so the way to a change begins with the e-way bill.
  await expect.element(screen.getByText('Cancel its e-way bill first.').first()).toBeVisible();
  await userEvent.keyboard('{F6}');
  const dialog = screen.getByRole('dialog');
  await expect.element(dialog.getByLabelText('Reason')).toHaveFocus();
  await userEvent.selectOptions(dialog.getByLabelText('Reason'), 'Others');
  await userEvent.keyboard('{F3}');
  // Others says nothing by itself, so F3 asks for a remark and the dialog stays open.
  await expect.element(dialog.getByText('Type a remark for cancelling the e-way bill.')).toBeVisible();
  await userEvent.fill(dialog.getByLabelText('Remark'), ' Lorry broke down ');
  await userEvent.keyboard('{F3}');
  await expect.element(screen.getByText('E-way bill 381001234567 cancelled').first()).toBeVisible();
  // The cancelled e-way bill's number is still in the details; the button has to go by the
  // cancellation.
  await expect.element(screen.getByRole('button', { name: 'Print e-way bill' })).not.toBeInTheDocument();
  // The label Others is sent as `other`, and the remark without the spaces typed around it.
  expect(calls.at(-1)).toEqual({ path: 'cancel-ewb', body: { reason: 'other', remark: 'Lorry broke down' } });
  await expect.element(screen.getByRole('heading', { name: 'Sale A45' })).toHaveFocus();
  await expect.element(screen.getByRole('button', { name: 'Cancel e-invoice', exact: true })).toBeVisible();
  // The same key now cancels the e-invoice, as the e-way bill is no longer active.
  await userEvent.keyboard('{F6}');
  await expect.element(dialog.getByText(/never takes this bill number again/)).toBeVisible();
  await userEvent.selectOptions(dialog.getByLabelText('Reason'), 'Duplicate');
  // Enter moves on from the reason to the remark, so one run of keys fills in the dialog and sends
  // it.
  await userEvent.keyboard('{Enter}Entered twice{F3}');
  await expect.element(screen.getByText('E-invoice cancelled', { exact: true }).first()).toBeVisible();
  await expect.element(screen.getByText(/still counts everywhere until you delete it/)).toBeVisible();
  await expect.element(screen.getByRole('heading', { name: 'Sale A45' })).toHaveFocus();
});

// Covers a bill that owes an e-way bill alone, and failures with status 409, 502 and 503, whose
// own message is shown instead of the general sentence.
test('an e-way bill alone asks where the goods go; what isn’t the details’ fault is told as it is', async () => {
  // Without a GSTIN no e-invoice is owed, and 60,000 is above the 50,000 up to which such goods
  // need no e-way bill. The empty place makes the form ask for one.
  const party_details = { ...sampleSavedInvoice().party_details, gstin: '', place: '' };
  const failures = [
    new Refusal(409, 'The portal is being asked about this document.'),
    new Refusal(502, 'The e-invoice portal has not answered.'),
    new Refusal(503, 'The e-invoice portal is not set up.'),
  ];
  // Each lookup puts its own `resolve` here, so the test decides when the transporter's name
  // arrives. Until a lookup has begun, calling it does nothing.
  let find = (_: string) => {};
  const { screen, calls } = await openBill(
    { party_details, net_amount: 60_000 },
    () => failures.shift() ?? {},
    () => new Promise(resolve => (find = resolve)),
  );
  await userEvent.click(screen.getByText('Generate e-way bill').first());
  // The letter is dropped on the way: 5222a01 is sent as 522201.
  await userEvent.fill(screen.getByLabelText('Delivery PIN code'), '5222a01');
  const place = screen.getByRole('combobox', { name: 'Delivery place' });
  await userEvent.click(place);
  await userEvent.keyboard('T');
  // A place that no saved one matches can still be typed to its end, and is kept as typed.
  await expect.element(screen.getByText(/^No saved match/)).toBeVisible();
  await userEvent.keyboard('enali');
  await expect.element(place).toHaveValue('Tenali');
  await userEvent.fill(screen.getByLabelText('Transporter ID'), '37A');
  await userEvent.click(screen.getByRole('button', { name: 'Generate e-way bill', exact: true }));
  await expect.element(screen.getByText('Transporter Name is required.').first()).toBeVisible();
  // The missing name was found before anything was sent.
  expect(calls).toEqual([]);
  await userEvent.fill(screen.getByLabelText('Transporter ID'), '37AAAAA0000A1Z5');
  const transporter = screen.getByRole('textbox', { name: 'Transporter Name' });
  // Typed while the lookup is still open. The name found afterwards must not replace it, which the
  // `TransName` of the first call proves.
  await userEvent.fill(transporter, 'Ramesh');
  find('VINDHYA ROADLINES');
  // Loops over a copy, because each reply shifts a failure off the same array. Without the copy,
  // the second round would wait for the 503 while the portal answered with the 502.
  for (const { message } of [...failures]) {
    await userEvent.click(screen.getByRole('button', { name: 'Generate e-way bill', exact: true }));
    await expect.element(screen.getByText(message).first()).toBeVisible();
  }
  const given = { TransName: 'Ramesh', ToPincode: '522201', ToPlace: 'Tenali' };
  expect(calls[0]).toMatchObject({ path: 'generate-ewb', body: given });
});

// The answer arrives when another page is open: it has to name its bill, and must not take the
// focus from the search field.
test('whoever has left the bill learns what became of it, and types on', async () => {
  // Holds the `resolve` of the latest call, so the portal answers when the test says so.
  let answer = (_: PortalReply) => {};
  const { screen, router } = await openBill({}, () => new Promise(resolve => (answer = resolve)));
  const leave = async () => {
    await userEvent.keyboard('{F3}');
    await userEvent.click(screen.getByRole('button', { name: 'Generate e-invoice', exact: true }));
    // Waits until the work has begun, so that the page is left in the midst of it.
    await expect.element(screen.getByText('Generating document…')).toBeVisible();
    await router.navigate({ to: '/transactions/invoices', search: {} });
    await userEvent.click(screen.getByRole('searchbox', { name: 'Find' }));
  };
  await leave();
  // The message is told with the name of the bill, as no table is there to show the field.
  answer(new Refusal(400, 'Refused', '', { 'DocDtls.Dt': { message: 'It is too old.' } }));
  await expect.element(screen.getByText('Sale A45 · It is too old.').first()).toBeVisible();

  await router.navigate({ to: '/transactions/invoices/$invoiceId', params: { invoiceId: ID } });
  await expect.element(screen.getByRole('heading', { name: 'Sale A45' })).toHaveFocus();
  await leave();
  answer(IRN);
  await expect.element(screen.getByText('Sale A45 has its e-invoice').first()).toBeVisible();
  // Typed without another click: the text lands in the search field only if the notice has left
  // the focus there.
  await userEvent.keyboard('ravi');
  await expect.element(screen.getByRole('searchbox', { name: 'Find' })).toHaveValue('ravi');

  const there = { params: { invoiceId: ID } };
  // Goes to the edit page without F4, to show that the route itself sends an uncancelled bill
  // back.
  await router.navigate({ to: '/transactions/invoices/$invoiceId/edit', ...there });
  await expect.element(screen.getByText('Cancel its e-invoice first.').first()).toBeVisible();
  expect(router.state.location.pathname).toBe(`/transactions/invoices/${ID}`);
});

/**
 * A request without an outcome: there is no `irn`, so it isn't known whether the portal made one.
 * The times are UTC; 13:59 is 19:29 in India.
 */
const ASKED: IrnDetails = {
  asked: {
    call: 'makeEinvoice',
    first_asked_at: '2026-08-14T13:59:00.000Z',
    asked_at: '2026-08-14T13:59:00.000Z',
  },
};

test('before a bill is changed or deleted, the portal is asked for an answer that got lost', async () => {
  // Used up in order, one for each settling call: F4, the first delete, the second delete, Go on,
  // and the last F4. An added step that asks the portal shifts those after it.
  const replies: PortalReply[] = [
    new Refusal(409, 'The portal may still be at it.'),
    new Refusal(409, "Zarvo can't ask the portal any more.", NO_PORTAL_LOGIN),
    new Refusal(409, "Zarvo can't ask the portal any more.", NO_PORTAL_LOGIN),
    ASKED,
    IRN,
  ];
  const { screen, calls, path } = await openBill({ irn_details: ASKED }, () => replies.shift() ?? IRN);
  // The page shows Indian time: 13:59 UTC and five and a half hours make 19:29.
  await expect.element(screen.getByText(/14\/08\/2026 19:29 · The portal has not answered/)).toBeVisible();
  await userEvent.keyboard('{F4}');
  // This refusal doesn't carry `NO_PORTAL_LOGIN`, so it is just told, and no question offers to go
  // on regardless.
  await expect.element(screen.getByText('The portal may still be at it.').first()).toBeVisible();

  const remove = '{Control>}{Delete}{/Control}';
  const question = screen.getByRole('alertdialog');
  await userEvent.keyboard(remove);
  await expect.element(question).toHaveTextContent('any more. Delete the bill all the same?');
  // Enter takes the careful answer: the question closes, and no call with `forgets: true` follows.
  await userEvent.keyboard('{Pause}{Enter}');
  await expect.element(question).not.toBeInTheDocument();
  expect(calls.map(({ body }) => body)).toEqual([{ forgets: false }, { forgets: false }]);
  await userEvent.keyboard(remove);
  await question.getByRole('button', { name: 'Go on' }).click();
  await expect.element(screen.getByRole('dialog')).toHaveTextContent('Delete sale A45');
  // The lost answer is given up only after somebody has chosen Go on.
  expect(calls.at(-1)?.body).toEqual({ forgets: true });
  await userEvent.keyboard('{Escape}');

  // This time the portal answers with an e-invoice, so the bill that seemed free to change turns
  // out to be filed.
  await userEvent.keyboard('{F4}');
  await expect.element(screen.getByText('Cancel its e-invoice first.').first()).toBeVisible();
  expect(path()).toBe(`/transactions/invoices/${ID}`);
});

test('a cancellation without an answer stands on the bill at once', async () => {
  // A copy, because the reply below changes it in place and `IRN` is shared with the other tests.
  const details: IrnDetails = { ...IRN };
  const { screen } = await openBill({ irn_details: details }, () => {
    // `ask` stores nothing on a refusal, so the open request is written into the details
    // themselves before the refusal is returned.
    Object.assign(details, ASKED);
    return new Refusal(502, 'The e-invoice portal has not answered.');
  });
  await userEvent.keyboard('{F6}');
  const dialog = screen.getByRole('dialog');
  await userEvent.selectOptions(dialog.getByLabelText('Reason'), 'Duplicate');
  await userEvent.keyboard('{Enter}Entered twice{F3}');
  await expect.element(dialog.getByText('The e-invoice portal has not answered.')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  // The page shows the open request without being opened again, so it has read the bill anew after
  // the failure.
  await expect.element(screen.getByText(/· The portal has not answered/)).toBeVisible();
});

test('whoever wants to delete a bill that the portal has is told at once why it stays', async () => {
  const { screen } = await openBill({ irn_details: IRN }, () => IRN);
  await userEvent.keyboard('{Control>}{Delete}{/Control}');
  await expect.element(screen.getByText('Cancel its e-invoice first.').first()).toBeVisible();
  // Checked after the message has appeared; before that, a missing dialog would prove nothing.
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
});

test('a bill whose e-invoice is cancelled is changed only by who wants to all the same', async () => {
  const { screen, router, path } = await openBill(
    { irn_details: { ...IRN, einvoice_status: 'CNL' } },
    () => IRN,
  );
  // A locator looks for its element when it is used, so it can be made before there is a question.
  const question = screen.getByRole('alertdialog');
  const refuse = async () => {
    await expect
      .element(question)
      .toHaveTextContent("its number can't be used again. Enter the sale as a new bill.");
    await userEvent.keyboard('{Pause}{Enter}');
    await expect.element(question).not.toBeInTheDocument();
    // Polled, since the route may still be changing when the question closes.
    await expect.poll(path).toBe(`/transactions/invoices/${ID}`);
  };
  await userEvent.keyboard('{F4}');
  await refuse();
  // The address of the edit page has to ask the same question as F4.
  await router.navigate({ to: '/transactions/invoices/$invoiceId/edit', params: { invoiceId: ID } });
  await refuse();
  await userEvent.keyboard('{F4}');
  await question.getByRole('button', { name: 'Change it' }).click();
  await expect.poll(path).toBe(`/transactions/invoices/${ID}/edit`);
});

// Goes through the ways out of the error table, where the first pattern that fits wins.
// `BuyerDtls.Pin` has to meet the pincode's pattern before the one for a buyer's fields. A note's
// lines have codes of their own, so the same HSN error points to the line and not to a product.
test.each([
  ['SIN', 'BuyerDtls.Pin', 'If the town was wrong, too, choose the customer again on the bill (F4).'],
  ['SIN', 'HsnCd', 'Correct the HSN code of the product, then open the bill (F4) and save it.'],
  ['CNI', 'ItemList.1.HsnCd', 'Correct the HSN code on its line (F4) and save the note.'],
  ['CNI', 'Portal', 'Try again in a few minutes.'],
] as const)('a %s whose %s is refused says what to do: %s', async (invoice_type, field, way) => {
  const refusal = new Refusal(400, 'Refused', '', { [field]: { message: 'Wrong.' } });
  const { screen } = await openBill({ invoice_type }, () => refusal);
  await userEvent.keyboard('{F3}');
  await userEvent.click(screen.getByRole('button', { name: 'Generate e-invoice', exact: true }));
  // A string is looked for within the paragraph, so `way` may be just its end.
  await expect.element(screen.getByText(/^The e-invoice was not generated\./)).toHaveTextContent(way);
});

test('the pincode of a buyer who has no account is asked for, and again once it is refused', async () => {
  // With no account there is nowhere else to correct the pincode, so the form asks for it.
  const party_details = { ...sampleSavedInvoice().party_details, account_id: '', pincode: '' };
  let isRefused = true;
  const { screen, calls } = await openBill({ party_details }, () =>
    isRefused
      ? new Refusal(400, 'Refused', '', { 'BuyerDtls.Pin': { message: '3039: Wrong.' } })
      : { ...IRN, signed_qr_code: '' },
  );
  const pincode = screen.getByRole('textbox', { name: 'Delivery PIN code' });
  const generate = () =>
    userEvent.click(screen.getByRole('button', { name: 'Generate e-invoice', exact: true }));
  await userEvent.keyboard('{F3}');
  await generate();
  // The empty pincode is caught before sending, which is why two calls are expected at the end and
  // not three.
  await expect.element(screen.getByText('Enter the delivery PIN code: six digits.').first()).toBeVisible();
  await expect.element(pincode).toHaveFocus();
  await userEvent.keyboard('500072');
  await generate();
  // The advice doesn't mention an account, unlike that for a buyer who has one.
  await expect
    .element(screen.getByText(/not generated. Enter the right pincode and try again/))
    .toBeVisible();
  isRefused = false;
  await userEvent.fill(pincode, '522201');
  await generate();
  // The reply had an empty `signed_qr_code`: the e-invoice is active, but there is no code to
  // print.
  await expect.element(screen.getByText("Only on the portal's own site")).toBeVisible();
  await expect.element(screen.getByText('The portal has made it already.').first()).toBeVisible();
  expect(calls.map(({ body }) => body)).toEqual([{ ToPincode: '500072' }, { ToPincode: '522201' }]);
});
