import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '~/app/page.css';
import { loadPrinterChoice } from '~/bills/print-choices';
import { accessibilityFaults } from '~/testing/accessibility';
import { closeApp, openApp } from '~/testing/open-app';

afterEach(closeApp);

const FONTS = [
  { id: 'narrow', label: 'Narrow', description: 'The usual one.', advance: 0.5 },
  { id: 'wide', label: 'Wide', description: 'Easy to read.', advance: 0.6 },
];

test('fonts are tried out, then saved for everybody; the printer is this computer’s at once', async () => {
  const settings = { bills: 'narrow', vouchers: 'narrow', reports: 'narrow' };
  const opening = openApp('/settings/print', {
    answer: ({ method, path, body }) => {
      if (path.startsWith('/api/zarvo/print-fonts/')) return { body: { css: '', family: 'Inter Variable' } };
      if (path.startsWith('/api/zarvo/print-settings/preview/')) return { body: path };
      if (path !== '/api/zarvo/print-settings') return;
      if (method === 'PUT') Object.assign(settings, body);
      return { body: { ...settings, fonts: FONTS } };
    },
  });
  // Not yet asked for: the screen loads first.
  Object.assign(window.zarvo ?? {}, { printers: async () => [{ name: 'tm', label: 'Counter printer' }] });
  const { screen, asked } = await opening;
  const printer = screen.getByLabelText('Printer');
  await expect.element(printer).toHaveFocus();
  await expect.element(printer).toHaveTextContent('Counter printer');
  await userEvent.selectOptions(printer, 'Counter printer');
  expect(loadPrinterChoice()).toEqual({ ask: false, name: 'tm' });

  await expect.element(screen.getByTitle('Preview: Bill, full page')).toBeVisible();
  const vouchers = screen.getByLabelText('Vouchers');
  await userEvent.selectOptions(vouchers, 'Wide: Easy to read. Prints at 83% size.');
  const preview = screen.getByTitle('Preview: Receipt or payment');
  await expect.element(preview).toHaveAttribute('srcdoc', expect.stringContaining('/preview/receipt'));
  await expect.element(preview).toHaveAttribute('sandbox', 'allow-scripts');
  expect(await accessibilityFaults('main')).toEqual([]);

  await userEvent.keyboard('{Tab}{Tab}{F3}');
  await expect.element(screen.getByText('Print fonts saved. The next print uses them.')).toBeVisible();
  expect(asked.find(({ method }) => method === 'PUT')?.body).toEqual({ ...settings, vouchers: 'wide' });
  await expect.element(vouchers).toHaveFocus();
});
