/*
 * Opens a stock register in a real browser with prepared answers and works it by keyboard, to
 * check how groups are marked and when the print key takes effect. Both tests share the same names
 * and trade; the second holds back the company's answer until the key has been pressed.
 */
import { getRegisterNames, type RegisterNames } from '@zarvo/native-contract/books/reports/lines/registers';
import {
  type DailyTrade,
  getDailyTrade,
} from '@zarvo/native-contract/books/reports/lines/stock-transactions';
import { thousandths } from '@zarvo/values/thousandths';
import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import '~/app/page.css';
import { answered, lateAnswer, recorded } from '~/testing/answered';
import { openApp } from '~/testing/open-app';
import { COMPANY_INFO } from '~/testing/usual-answers';

/**
 * Bills and lines come as columns of equal length, joined by `entry`: the first bill has urea and
 * zinc, the second urea alone, which makes three lines in two product groups.
 */
const trade: DailyTrade = {
  bills: {
    ...{ entry: [1, 2], invoice_id: ['i1', 'i2'], date: ['2026-05-02', '2026-05-03'] },
    ...{ reference: ['P-1', 'P-2'], party_id: ['', ''], party_name: ['Ravi', 'Ravi'] },
    ...{ payment_mode: ['cash', 'cash'], book: ['', ''] },
  },
  lines: {
    ...{ entry: [1, 1, 2], item_id: ['urea', 'zinc', 'urea'], batch_number: ['', '', ''] },
    ...{ units: [2000, 2000, 2000].map(thousandths), paise: [1000, 1000, 1000] },
  },
};
const names: RegisterNames = {
  products: {
    ...{ id: ['urea', 'zinc'], name: ['Urea', 'Zinc'], group: ['Urea', 'Zinc'], company: ['', ''] },
    ...{ group_code: ['', ''], packing_factor: [0, 0] },
  },
  parties: { id: [], name: [], trade_name: [], area: [], representative: [] },
};

const answers = [answered(getRegisterNames, { data: names }), answered(getDailyTrade, { data: trade })];

test('a marked group marks its lines, whatever groups stand in it, and none of the next', async () => {
  const { screen } = await openApp(
    '/reports/stock-reports/sale-ara?at=i1:0&start_date=2026-05-01&end_date=2026-05-31',
    { answers },
  );
  await expect.element(screen.getByText('3 lines in 2 groups')).toBeVisible();
  // Keys go to whatever has the focus, so the grid must have it before the first arrow is sent.
  await expect.element(screen.getByRole('grid')).toHaveFocus();
  // The address starts at a line of the first bill. Two rows above it is a heading whose mark
  // covers two of the three lines.
  await userEvent.keyboard('{ArrowUp}{ArrowUp}{F2}');
  await expect.element(screen.getByText('2 marked — F10 prints only these')).toBeVisible();
  // The second F2 takes the marks away again, so the note about marked lines has to go.
  await userEvent.keyboard('{ArrowUp}{F2}');
  await expect.element(screen.getByText('marked — ')).not.toBeInTheDocument();
});

test('the print key of a register waits for the year that its dates come from', async () => {
  const company = lateAnswer();
  const { screen } = await openApp('/reports/stock-reports/sale-ara', {
    answers: [recorded('company_info', () => company.promise.then(() => COMPANY_INFO)), ...answers],
  });
  const printDocument = vi.fn(async (_document: { html: string }) => undefined);
  // The rest of the host object is spread back, so that only its printing is replaced.
  Object.assign(window, { zarvo: { ...Reflect.get(window, 'zarvo'), printDocument } });
  const { href } = location;
  // Only reports go to the host's printer.
  history.replaceState(null, '', '/reports');
  onTestFinished(() => history.replaceState(null, '', href));
  await expect.element(screen.getByRole('grid')).toBeVisible();
  await userEvent.keyboard('{F10}');
  // Resolved only after F10, so the print has to wait for the answer instead of being lost; the
  // result is then polled for.
  company.resolve();
  await expect.poll(() => printDocument.mock.calls[0]?.[0].html).toContain('Zinc');
});
