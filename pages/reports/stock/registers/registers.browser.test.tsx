/*
 * Drives registers and Form X in a real browser, by keyboard wherever the order of keys matters.
 * Each test opens the app at a route, and most give it prepared answers in place of the server's.
 * They then check what is visible, where the focus is, and what reached the address or the
 * request.
 */
import { changeCompanyParticulars } from '@zarvo/native-contract/books/company/company';
import { getFormN } from '@zarvo/native-contract/books/reports/stock/stock-registers';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { answered } from '~/testing/answered';
import { openApp } from '~/testing/open-app';

/**
 * Opens with 9 and sells 4, so it has two lines: 'neem:1' for the opening and 'neem:2' for the
 * sale, which alone has a bill.
 */
const neem = {
  ...{ item_id: 'neem', item_name: 'Neem', company_name: '', technical_name: '', register_page: '' },
  ...{ cib_registration_number: '', cib_registration_date: '' },
  ...{ manufacturer_name: '', manufacturer_short_name: '' },
  ...{ opening_stock: 9, entries: [{ date: '2026-06-01', sales: 4, invoice_id: 'bill1' }] },
};

test('a mark on any line is its item’s, and Enter leads to the line’s bill', async () => {
  // Only the first part holds the item; if each part gave it, it would be listed several times.
  const { router } = await openApp('/reports/stock-reports/form-n', {
    answers: [answered(getFormN, ({ query }) => ({ data: { rows: query.third === 'first' ? [neem] : [] } }))],
  });
  const search = () => router.state.location.search;
  await expect.element(page.getByRole('grid').getByText('01-06-2026')).toBeVisible();
  // The keys go to a line of the item, yet `sel` must hold 'neem' and not the id of that line.
  await userEvent.keyboard('{Control>}{ArrowDown}{/Control}{End}{F2}');
  await expect.poll(search).toMatchObject({ sel: ['neem'] });
  await expect.element(page.getByText('1 marked — F10 prints only these')).toBeVisible();
  await userEvent.keyboard('{F2}');
  await expect.poll(search).not.toHaveProperty('sel');
  // Leads to the bill only from the sale's line: the item's heading would open the ledger, and the
  // opening line nothing.
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => router.state.location.pathname).toBe('/transactions/invoices/bill1');
});

test('the first items of a register stand there while the rest is read', async () => {
  // The promise runs its function at once, so `sendRest` is the real resolver before the app
  // opens.
  let sendRest = () => {};
  const rest = new Promise<void>(resolve => {
    sendRest = resolve;
  });
  await openApp('/reports/stock-reports/form-n', {
    answers: [
      answered(getFormN, ({ query: { third } }) => {
        // The beginning is answered immediately while the other parts wait for `rest`, which holds
        // the screen half loaded for the checks below.
        if (third === 'beginning') return { data: { rows: [neem] } };
        const zinc = { ...neem, item_id: 'zinc', item_name: 'Zinc' };
        return rest.then(() => ({ data: { rows: third === 'first' ? [neem, zinc] : [] } }));
      }),
    ],
  });
  await expect.element(page.getByRole('grid').getByText('01-06-2026')).toBeVisible();
  await expect.element(page.getByText('Loading the rest…')).toBeVisible();
  // The count must not show yet, as one item would pass for the whole register.
  await expect.element(page.getByText('1 item', { exact: true })).not.toBeInTheDocument();
  sendRest();
  await expect.element(page.getByText('2 items', { exact: true })).toBeVisible();
});

test('what was typed for Form X is kept for the company by key, and the keys go on', async () => {
  const { sent } = await openApp('/reports/stock-reports/form-x', {
    answers: [answered(changeCompanyParticulars, undefined)],
  });
  const signatory = page.getByLabelText('Signatory');
  await expect.element(signatory).toHaveFocus();
  // Enter moves on from Signatory, so the name lands in the next field, which is sent as `father`.
  await userEvent.keyboard('{Enter}Rama Rao');
  const keep = page.getByRole('button', { name: 'Keep for the company' });
  await expect.element(keep).toBeVisible();
  await userEvent.keyboard('{Enter}{Enter}{Enter}{Enter}');
  await expect.element(keep).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('Company particulars saved.')).toBeVisible();
  expect(sent(changeCompanyParticulars)[0]?.body).toMatchObject({ father: 'Rama Rao' });
  await expect.element(signatory).toHaveFocus();
});

test('keys stay where they were typed, also in a field that was emptied of the company’s value', async () => {
  await openApp('/reports/stock-reports/form-x');
  const place = page.getByLabelText('Place');
  await expect.element(place).toHaveValue('GUNTUR');
  await place.click();
  await userEvent.keyboard('{Home}New ');
  await expect.element(place).toHaveValue('New GUNTUR');
  // Between Backspace and the typing the field is empty; if it took the company's 'GUNTUR' back
  // then, the value wouldn't be just 'Tenali'.
  await userEvent.keyboard('{Control>}a{/Control}{Backspace}Tenali{Enter}');
  await expect.element(place).toHaveValue('Tenali');
});
