/*
 * Checks what a user is told about a receipt whose save ends after he has gone on, and that a late
 * answer disturbs neither the entry nor the address he is at by then. saveReceipt types the
 * receipt, presses F3 and returns while the save still hangs. A test then moves about and calls
 * end to let the answer come, and whether it moves before or after that call is what sets the
 * cases apart. Drafts are kept in a store that tests can also fill themselves.
 */
import { listAccounts } from '@zarvo/native-contract/books/accounts/accounts';
import { listIssuedCheques } from '@zarvo/native-contract/books/issued-cheques/issued-cheques';
import {
  createAccountingVoucher,
  getAccountingVoucher,
} from '@zarvo/native-contract/books/vouchers/vouchers';
import { readBuild } from '@zarvo/native-contract/runtime';
import { Refusal } from '@zarvo/service/refusal';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import '~/app/page.css';
import { sampleSeries } from '~/entry/testing/sample-series';
import { nextFrameDrawn } from '~/kit/keyboard/next-frame';
import { sampleAccount } from '~/masters/testing/sample-account';
import { answered, lateAnswer, recorded } from '~/testing/answered';
import { DraftBooks } from '~/testing/draft-books';
import { keysArrive } from '~/testing/keys-arrive';
import { closeApp, openApp } from '~/testing/open-app';
import { RECEIPT_BOOK } from './testing/receipt-book';

afterEach(closeApp);

const TAKEN = 'The number R-5 is taken.';
const LOOK =
  'Zarvo could not confirm whether it was saved. Look for it in the voucher list before entering it again.';

/**
 * A receipt of 101 from Lakshmi at a second computer that is being saved. It gets its answer only on request, or isn't
 * even sent before that.
 */
async function saveReceipt(
  answer: { data: string[] } | Refusal,
  waits: 'sent' | 'unsent' = 'sent',
  isDraft = true,
  /** What the books say of it when it is saved again. */
  later = answer,
) {
  // The first save takes the first answer and the second takes the later one; any further save
  // gets the first again. Without a later answer a repeated save ends like the first.
  const answers = [answer, later];
  const drafts = new DraftBooks();
  // One promise holds back the build as well as the save. Once it is resolved it stays so, and a
  // second save is answered without waiting.
  const coming = lateAnswer();
  const build = { product: 'desktop', version: '1.4.2', commit: '', schema: '' };
  const app = await openApp('/transactions/accounting/new?type=receipt', {
    mode: 'connected_primary',
    answers: [
      ...drafts.answers,
      answered(listAccounts, [
        sampleAccount({ id: 'cash00000000000', display_name: 'Cash', account_type: 'c' }),
        sampleAccount({ id: 'lakshmi00000000', display_name: 'Lakshmi' }),
        sampleAccount({ id: 'srinivas0000000', display_name: 'Srinivas' }),
      ]),
      recorded('accounting_transaction_types', [RECEIPT_BOOK]),
      recorded('document_series', [
        sampleSeries({ id: 's', series: 'R-', accounting_transaction_type: RECEIPT_BOOK.id }),
      ]),
      answered(readBuild, async () => {
        // The save asks for the build before it sends the voucher, so holding this back keeps the
        // voucher from being sent at all.
        if (waits === 'unsent') await coming.promise;
        return build;
      }),
      answered(createAccountingVoucher, async () => {
        await coming.promise;
        return answers.shift() ?? answer;
      }),
      answered(listIssuedCheques, { data: [] }),
      answered(getAccountingVoucher, new Refusal(404, 'Gone')),
    ],
  });
  const party = app.screen.getByRole('combobox', { name: 'Received from, row 1' });
  await expect.element(party).toHaveFocus();
  await userEvent.keyboard('Lakshmi{Enter}{Enter}101');
  // Otherwise F3 follows the amount at once, and the address need not name a draft yet when the
  // save begins.
  if (isDraft) await expect.poll(app.path).toContain('draft=');
  await userEvent.keyboard('{F3}');
  // Returns only when the save is really under way. If a test left earlier, it would be leaving an
  // entry that nobody has saved.
  await expect.poll(() => app.sent(waits === 'sent' ? createAccountingVoucher : readBuild)).toHaveLength(1);
  const choose = async (pad: string, keys: string) => {
    await userEvent.keyboard(`{Alt>}${pad}{/Alt}`);
    // Until the menu is there, the letters would be typed into the entry instead of choosing from
    // it.
    await expect.element(app.screen.getByRole('menu').first()).toBeVisible();
    await userEvent.keyboard(keys);
  };
  return { ...app, drafts, party, choose, end: coming.resolve };
}

test('the draft of a refused receipt is named in no address but its own', async () => {
  const { screen, choose, end, path } = await saveReceipt(new Refusal(400, TAKEN), 'sent', false);
  end();
  await expect.element(screen.getByText(TAKEN)).toBeVisible();
  await choose('1', 'fn');
  await expect.poll(path).toMatch(/^\/transactions\/invoice-outward\/new/);
  // The refused receipt may get its draft late. The address is looked at only after this wait, so
  // that a draft id added to the invoice by then would be noticed.
  await keysArrive();
  expect(path()).not.toContain('draft=');
});

test('whoever has begun the next receipt by the menu goes on with it, whatever becomes of the last one', async () => {
  const { screen, party, choose, end, path } = await saveReceipt({ data: ['v1'] });
  await choose('1', 'bn');
  await expect.element(party).toHaveValue('');
  // Half of the name is typed before the answer and half after it. Only if neither the field nor
  // the cursor was touched in between do they make up Srinivas.
  await userEvent.keyboard('Sri');
  await expect.element(party).toHaveValue('Sri');
  end();
  await expect.element(screen.getByText('1 receipt saved')).toBeVisible();
  await keysArrive();
  await userEvent.keyboard('nivas{Enter}');
  await expect.element(party).toHaveValue('Srinivas');
  await expect.poll(path).toContain('draft=');
  expect(document.body.textContent).not.toContain('Drafts (1 Z)');
});

test('whoever types on slowly has not read that his receipt is refused, and hears of it on the next screen', async () => {
  const { screen, choose, end } = await saveReceipt(new Refusal(400, TAKEN), 'sent', false);
  // A busy computer would make longer pauses than his.
  let now = performance.now();
  // The clock stands still except for the steps of 500 ms below, so the pauses between keys are
  // the same on a slow computer. Shift counts as a key but types nothing into the entry.
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => now);
  onTestFinished(() => clock.mockRestore());
  end();
  await expect.element(screen.getByText(TAKEN)).toBeVisible();
  for (const key of ['{Shift}', '{Shift}', '{Shift}']) {
    now += 500;
    await userEvent.keyboard(key);
  }
  await choose('2', 'd');
  await expect.element(screen.getByText('Voucher not saved · Lakshmi · ₹101.00').first()).toBeVisible();
});

test('a receipt that is refused after its user has begun the next one says why, and leads back to it', async () => {
  const { screen, party, choose, end } = await saveReceipt(new Refusal(400, TAKEN));
  await choose('1', 'bn');
  await expect.element(party).toHaveValue('');
  // The refusal arrives while another party is already in the field. It may tell of Lakshmi, but
  // must leave Srinivas there; only Open changes the entry, and the one it replaces goes to
  // Drafts.
  await userEvent.keyboard('Srinivas{Enter}');
  end();
  const told = screen.getByText('Voucher not saved · Lakshmi · ₹101.00').first();
  await expect.element(told).toBeVisible();
  await expect.element(screen.getByText(TAKEN).first()).toBeVisible();
  await expect.element(party).toHaveValue('Srinivas');
  await userEvent.click(screen.getByRole('button', { name: 'Open', includeHidden: true }));
  await expect.element(party).toHaveValue('Lakshmi');
  await expect.element(screen.getByText('The unfinished entry is kept in Drafts (1 Z).')).toBeVisible();
});

test('what was said of a receipt that was left unsaved goes once it is saved', async () => {
  const { screen, choose, end, path, router, party } = await saveReceipt(
    new Refusal(400, TAKEN),
    'sent',
    true,
    { data: ['v1'] },
  );
  // Kept while it still names the draft, because it is the way back to the refused receipt after
  // the user has left.
  const address = path();
  await choose('2', 'd');
  end();
  const told = screen.getByText('Voucher not saved · Lakshmi · ₹101.00').first();
  await expect.element(told).toBeVisible();
  await expect.element(party).not.toBeInTheDocument();
  await router.navigate({ href: address });
  await expect.element(party).toHaveValue('Lakshmi');
  // The second save gets the answer for later, which accepts it. The old message must go then,
  // since it would call a saved receipt unsaved.
  await userEvent.keyboard('{F3}');
  await expect.element(screen.getByText('1 receipt saved')).toBeVisible();
  await expect.element(told).not.toBeInTheDocument();
});

test('a receipt that is taken out of Drafts while the last one is being saved stays, and so does its address', async () => {
  const { screen, drafts, router, party, end, path } = await saveReceipt({ data: ['v1'] });
  const [draft] = drafts.drafts.values();
  const address = '/transactions/accounting/new?type=receipt&draft=other0000000001';
  // The other draft is a copy, so its party is Lakshmi too. If the end of the first save cleared
  // the screen, the field would be empty, and the address would no longer name this draft.
  drafts.add('other0000000001', { ...draft, id: 'other0000000001' });
  await router.navigate({ href: address });
  end();
  await expect.element(screen.getByText('1 receipt saved')).toBeVisible();
  await expect.element(party).toHaveValue('Lakshmi');
  await keysArrive();
  expect(path()).toBe(address);
});

test('a receipt whose mistake was mended before its user has left is not told as lost', async () => {
  const { screen, choose, end, party } = await saveReceipt({ data: ['v1'] }, 'sent', false);
  end();
  await expect.element(party).toHaveValue('');
  // The amount is missing, so this save ends in a message on the screen. The 101 typed next mends
  // it, but the receipt isn't saved again before its user leaves.
  await userEvent.keyboard('Lakshmi{Enter}{F3}');
  const problem = screen.getByRole('alert').filter({ hasText: /amount/i });
  await expect.element(problem).toBeVisible();
  await userEvent.keyboard('101');
  await expect.element(problem).not.toBeInTheDocument();
  await choose('2', 'd');
  await expect.element(party).not.toBeInTheDocument();
  await nextFrameDrawn();
  // An entry that was only left unfinished is reported as kept in Drafts. The failed attempt no
  // longer counts, as its mistake is gone.
  expect(document.body.textContent).toContain('The unfinished entry is kept in Drafts (1 Z).');
  expect(document.body.textContent).not.toContain('Voucher not saved');
});

test('whoever leaves a receipt right after its save hears that it is saved, and nothing else', async () => {
  const { screen, choose, end } = await saveReceipt({ data: ['v1'] }, 'sent', false);
  await choose('2', 'd');
  await nextFrameDrawn();
  // While the answer is still out, the screen must not guess: neither that the entry was left
  // unfinished nor that its save couldn't be confirmed.
  expect(document.body.textContent).not.toMatch(/unfinished|confirm/);
  end();
  await expect.element(screen.getByText('1 receipt saved')).toBeVisible();
  expect(document.body.textContent).not.toMatch(/unfinished|confirm/);
});

// A refusal and an undelivered save both leave the voucher unsaved, so the user may save it again.
// After a cut line nobody knows whether the books have it, and he is sent to the voucher list
// first, as a second save could enter it twice.
test.each([
  ['refused', new Refusal(400, TAKEN), 'Voucher not saved · Lakshmi · ₹101.00', TAKEN],
  ['lost', new Refusal(502, 'The line is cut.'), 'Voucher not confirmed · Lakshmi · ₹101.00', LOOK],
  // On his own entry he is told to press the save key, which is another entry's here.
  [
    'not delivered',
    new Refusal(503, 'Not delivered.', 'PRIMARY_NOT_DELIVERED'),
    'Voucher not saved · Lakshmi · ₹101.00',
    'Open it and save it again.',
  ],
])(
  'whoever is on another screen hears that his save was %s, and before that nothing',
  async (_, answer, told, why) => {
    const { screen, choose, end, path } = await saveReceipt(answer);
    await choose('2', 'd');
    end();
    await expect.element(screen.getByText(told).first()).toBeVisible();
    await expect.element(screen.getByText(why).first()).toBeVisible();
    await expect.poll(path).not.toContain('/transactions');
    expect(document.body.textContent).not.toContain('The unfinished entry');
  },
);

test('a receipt that is opened again while it is being saved gives way to the next one once the books have it', async () => {
  const { screen, router, party, end, path } = await saveReceipt({ data: ['v1'] }, 'unsent');
  const address = path();
  await router.navigate({ href: '/transactions/accounting/new?type=payment' });
  await expect.element(screen.getByRole('combobox', { name: 'Paid to, row 1' })).toHaveFocus();
  // The draft is opened again before its voucher has been sent, so it still shows Lakshmi. When
  // the save ends, this screen has to let go of the draft, or the same receipt could be saved once
  // more.
  await router.navigate({ href: address });
  await expect.element(party).toHaveValue('Lakshmi');
  end();
  await expect.element(screen.getByText('1 receipt saved')).toBeVisible();
  await expect.element(party).toHaveValue('');
  await expect.poll(path).not.toContain('draft=');
});
