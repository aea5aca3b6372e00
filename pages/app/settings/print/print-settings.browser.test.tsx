/*
 * Walks through the print settings in the whole application, with the answers of the books played
 * by the test. It covers the printer choice, which counts without saving, then the preview of an
 * unsaved font, and last a save that meets somebody else's changes.
 */
import {
  getPrintFont,
  getPrintSettings,
  putPrintSettings,
} from '@zarvo/native-contract/books/print-settings/print-settings';
import { previewPrint } from '@zarvo/native-contract/books/print-views/print-views';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '~/app/page.css';
import { loadPrinterChoice } from '~/bills/print-choices';
import { accessibilityFaults } from '~/testing/accessibility';
import { answered } from '~/testing/answered';
import { openApp } from '~/testing/open-app';

/**
 * Only Wide is broader than the full-size advance of 0.5, so only its label names a size: 100 ×
 * 0.5 / 0.6 rounds to 83%.
 */
const FONTS = [
  { id: 'narrow', label: 'Narrow', description: 'The usual one.', advance: 0.5 },
  { id: 'wide', label: 'Wide', description: 'Easy to read.', advance: 0.6 },
  { id: 'plain', label: 'Plain', description: 'Without serifs.', advance: 0.5 },
];

test('fonts are tried out, then saved for everybody; the printer is this computer’s at once', async () => {
  const settings = { bills: 'narrow', vouchers: 'narrow', reports: 'narrow' };
  // Not awaited yet, so that the printers can be put on the bridge before the screen asks for
  // them.
  const opening = openApp('/settings/print', {
    answers: [
      answered(getPrintFont, { css: '', family: 'Inter Variable' }),
      answered(previewPrint, ({ parameters }) => `/preview/${parameters.sample}`),
      answered(getPrintSettings, () => ({ ...settings, fonts: FONTS })),
      answered(putPrintSettings, ({ body }) => {
        // Changes the one object that the reading answer also spreads, so a later read returns
        // what was saved.
        Object.assign(settings, body);
        return { ...settings, fonts: FONTS };
      }),
    ],
  });
  // Not yet asked for: the screen loads first.
  Object.assign(window.zarvo ?? {}, { printers: async () => [{ name: 'tm', label: 'Counter printer' }] });
  const { screen, sent } = await opening;
  const printer = screen.getByLabelText('Printer');
  await expect.element(printer).toHaveFocus();
  await expect.element(printer).toHaveTextContent('Counter printer');
  await userEvent.selectOptions(printer, 'Counter printer');
  expect(loadPrinterChoice()).toEqual({ ask: false, name: 'tm' });

  await expect.element(screen.getByTitle('Preview: Bill, full page')).toBeVisible();
  const vouchers = screen.getByRole('combobox', { name: 'Vouchers' });
  await userEvent.selectOptions(vouchers, 'Wide: Easy to read. Prints at 83% size.');
  // The preview began with a bill. Choosing a font for vouchers moves it to the first voucher
  // sample, the receipt.
  const preview = screen.getByTitle('Preview: Receipt or payment');
  await expect.element(preview).toHaveAttribute('srcdoc', expect.stringContaining('/preview/receipt'));
  await expect.element(preview).toHaveAttribute('sandbox', 'allow-scripts');
  expect(await accessibilityFaults('main')).toEqual([]);

  // Somebody else chooses meanwhile.
  Object.assign(settings, { reports: 'wide', vouchers: 'plain' });
  await userEvent.keyboard('{Tab}{Tab}{F3}');
  await expect.element(screen.getByText('Print fonts saved. The next print uses them.')).toBeVisible();
  // Vouchers was chosen here, so wide wins over the other person's plain. Reports was not touched
  // here, so their wide is kept although this screen had loaded narrow.
  expect(sent(putPrintSettings)[0]?.body).toEqual({ bills: 'narrow', vouchers: 'wide', reports: 'wide' });
  await expect
    .element(screen.getByText('Somebody had meanwhile set Vouchers to Plain: what you typed stands now.'))
    .toBeVisible();
  await expect.element(vouchers).toHaveFocus();
});
