import { getRegisterNames, type RegisterNames } from '@zarvo/native-contract/books/reports/lines/registers';
import {
  type DailyTrade,
  getDailyTrade,
} from '@zarvo/native-contract/books/reports/lines/stock-transactions';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '~/app/page.css';
import { answered } from '~/testing/answered';
import { openApp } from '~/testing/open-app';

const trade: DailyTrade = {
  bills: {
    ...{ entry: [1, 2], invoice_id: ['i1', 'i2'], date: ['2026-05-02', '2026-05-03'] },
    ...{ reference: ['P-1', 'P-2'], party_id: ['', ''], party_name: ['Ravi', 'Ravi'] },
    ...{ payment_mode: ['cash', 'cash'], book: ['', ''] },
  },
  lines: {
    ...{ entry: [1, 1, 2], item_id: ['urea', 'zinc', 'urea'], batch_number: ['', '', ''] },
    ...{ units: [2000, 2000, 2000], paise: [1000, 1000, 1000] },
  },
};
const names: RegisterNames = {
  products: {
    ...{ id: ['urea', 'zinc'], name: ['Urea', 'Zinc'], group: ['Urea', 'Zinc'], company: ['', ''] },
    ...{ group_code: ['', ''], packing_factor: [0, 0] },
  },
  parties: { id: [], name: [], trade_name: [], area: [], representative: [] },
};

test('a marked group marks its lines, whatever groups stand in it, and none of the next', async () => {
  const { screen } = await openApp(
    '/reports/stock-reports/sale-ara?at=i1:0&start_date=2026-05-01&end_date=2026-05-31',
    {
      answers: [answered(getRegisterNames, { data: names }), answered(getDailyTrade, { data: trade })],
    },
  );
  await expect.element(screen.getByText('3 lines in 2 groups')).toBeVisible();
  await expect.element(screen.getByRole('grid')).toHaveFocus();
  await userEvent.keyboard('{ArrowUp}{ArrowUp}{F2}');
  await expect.element(screen.getByText('2 marked — F10 prints only these')).toBeVisible();
  await userEvent.keyboard('{ArrowUp}{F2}');
  await expect.element(screen.getByText('marked — ')).not.toBeInTheDocument();
});
