/*
 * Drives the company and year picker with real key presses in a browser, and checks the notice
 * that OutsideYear shows for a year that is over or yet to begin. A scripted shop stands behind
 * the page: its stores feed the lists, and its bridge records the calls that the tests then check.
 * Shop and session are set anew before each test, while the tests of the notice also set the
 * working year and set it back at their end.
 */
import type { ControlStore } from '@zarvo/native-contract/control/stores';
import { formatDate } from '@zarvo/values/format';
import { useState } from 'react';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { LaterPart } from '~/runtime/later-part';
import { setActiveSession } from '~/runtime/session/active-session';
import { calendarDate, setWorkingYear } from '~/runtime/working-date';
import { CompanyBandButton } from './company-band-button';
import { OpenBooksPicker } from './company-year-picker';
import { OutsideYear } from './outside-year';
import { authorityOf, storeOf, yearOf } from './testing/sample-stores';
import { forgetShop, HERE, scriptShop, showInPage } from './testing/scripted-shop';

const lastYear = yearOf({ ledger_id: 'year-24', fy_start: '2024-04-01', fy_end: '2025-03-31' });

function company(store_id: string, trade_name: string, store: Partial<ControlStore> = {}): ControlStore {
  const authority = authorityOf({ primary_device_id: HERE, primary_label: 'Counter PC' });
  return storeOf({ store_id, trade_name, authority, ledgers: [lastYear, yearOf()], ...store });
}

/**
 * Balaji has a place to search by. Annapurna has neither an assigned main device nor a verified
 * backup, which makes its year the one that can't open.
 */
const STORES = [
  company('lakshmi', 'Sri Lakshmi Traders'),
  company('balaji', 'Balaji Agencies', { place: 'Tenali' }),
  company('annapurna', 'Annapurna Fertilisers', {
    place: 'Vijayawada',
    authority: authorityOf({ status: 'unassigned' }),
    ledgers: [yearOf({ latest_verified_backup_id: '' })],
  }),
];

let shop: ReturnType<typeof scriptShop>;

// The session makes Sri Lakshmi Traders the open company, so choosing its year-25 must close the
// dialog and open nothing.
beforeEach(() => {
  shop = scriptShop({ stores: STORES });
  setActiveSession({
    apiBaseUrl: 'http://127.0.0.1:4100',
    headers: {},
    mode: 'managed_primary',
    storeId: 'lakshmi',
    ledgerId: 'year-25',
  });
});

afterEach(forgetShop);

/**
 * The loader resolves with the component imported above, so no test waits for a separate download.
 */
const picker = new LaterPart(async () => OpenBooksPicker);

/**
 * Waits for the button before it presses the shortcut, and afterwards for the focus in the find
 * field and for a company in the list. Without these waits the keys a test types next could get
 * lost.
 */
async function openPicker() {
  const page = await showInPage(<CompanyBandButton picker={picker}>Sri Lakshmi Traders</CompanyBandButton>);
  await expect.element(page.screen.getByRole('button')).toBeVisible();
  await userEvent.keyboard('{Alt>}{Shift>}c{/Shift}{/Alt}');
  await expect.element(page.screen.getByLabelText('Find a company')).toHaveFocus();
  await expect.element(page.screen.getByText('Annapurna Fertilisers')).toBeVisible();
  return page;
}

/** As over open books, where it stays on the page while it is closed. */
function StandingPicker() {
  const [open, setOpen] = useState(false);
  return (
    <>
      <button type="button" onClick={() => setOpen(true)}>
        Company
      </button>
      <OpenBooksPicker open={open} onClose={() => setOpen(false)} />
    </>
  );
}

test('a company that was made meanwhile stands in the picker as soon as that opens', async () => {
  const { screen } = await showInPage(<StandingPicker />);
  await expect.poll(() => shop.bridge.getDevice).toHaveBeenCalled();
  // Changed only after the standing picker has begun to ask the bridge, so the new company has to
  // come with the opening. The wait below is 10 s, shorter than the round of 15 s.
  shop.shop.stores = [...STORES, company('new', 'Ravi Stores')];
  await userEvent.click(screen.getByRole('button', { name: 'Company' }));
  // The next round of questions would bring it after 15 s.
  await expect.element(screen.getByText('Ravi Stores'), { timeout: 10_000 }).toBeVisible();
});

test('another company and year open by keys alone', async () => {
  const { screen } = await openPicker();
  // The arrows move the selection while the focus stays in the find field, so the text that
  // follows still lands there.
  await userEvent.keyboard('{ArrowUp}{ArrowDown}{ArrowDown}');
  // Finds Balaji Agencies by its place, as its name doesn't contain these letters. Enter then
  // moves on to the years.
  await userEvent.keyboard('tenali{Enter}');
  await expect.element(screen.getByRole('grid', { name: 'Years of Balaji Agencies' })).toHaveFocus();
  // The company has two years: ArrowDown reaches the older one, and PageDown has to stay on that
  // last row instead of running past it.
  await userEvent.keyboard('{ArrowDown}{PageDown}{Enter}');
  await expect
    .poll(() => shop.bridge.openLedger)
    .toHaveBeenCalledExactlyOnceWith({
      storeId: 'balaji',
      ledgerId: 'year-24',
      mode: 'local',
    });
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
});

test('a year that cannot open says why, the open one only closes the dialog', async () => {
  const { screen } = await openPicker();
  // The first Enter goes to the years, the second chooses the year.
  await userEvent.keyboard('annapurna{Enter}{Enter}');
  await expect.element(screen.getByRole('status')).toHaveTextContent('No backup of this year yet.');
  // ArrowLeft returns to the companies and Escape then clears the find text; otherwise the next
  // name would be added to “annapurna”.
  await userEvent.keyboard('{ArrowLeft}{Escape}');
  await expect.element(screen.getByLabelText('Find a company')).toHaveValue('');
  await userEvent.keyboard('lakshmi{Enter}{Enter}');
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
  expect(shop.bridge.openLedger).not.toHaveBeenCalled();
});

test('Escape goes back step by step; letters typed in the list look for a company', async () => {
  const { screen } = await openPicker();
  // ArrowLeft puts the focus on the list, not in the field. The first q is therefore passed on by
  // the list's key handler, and the second is typed in the field itself; a letter entered twice
  // would show as “qqq”.
  await userEvent.keyboard('{Enter}{ArrowLeft}qq');
  const find = screen.getByLabelText('Find a company');
  await expect.element(find).toHaveValue('qq');
  await expect.element(screen.getByText('No company matches “qq”.')).toBeVisible();
  // The selected company keeps its years on the page even when the find text matches no company.
  await expect.element(screen.getByRole('grid', { name: 'Years of Sri Lakshmi Traders' })).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(find).toHaveValue('');
  await expect.element(find).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
});

test('F4 leads to the devices of the selected company', async () => {
  const { router } = await openPicker();
  await userEvent.keyboard('balaji{F4}');
  await expect.poll(() => router.state.location.href).toBe('/settings/devices?store=balaji');
});

test('an entry in a year that has ended names the newer one, and says that it follows', async () => {
  // Of the company's years only the one after 2025-03-31 counts as newer, so the notice can name
  // 2025-26.
  setWorkingYear('Sri Lakshmi Traders', '2024-04-01', '2025-03-31');
  const { screen } = await showInPage(<OutsideYear isEntry />);
  const said =
    'Today’s work belongs in 2025-26: open it with Alt+Shift+C. What is entered here late, 2025-26 takes over.';
  await expect.element(screen.getByText(said)).toBeVisible();
  setWorkingYear('', '', '');
});

test('a year that has ended tells that the next one waits for the internet', async () => {
  // No year of the company starts after 2026-03-31, so the notice has no newer year to name and
  // tells how the next one comes about.
  setWorkingYear('Sri Lakshmi Traders', '2025-04-01', '2026-03-31');
  const session = { apiBaseUrl: '', headers: {}, mode: 'managed_primary', storeId: 'lakshmi' } as const;
  setActiveSession({ ...session, ledgerId: 'year-25', offline: true });
  const { screen } = await showInPage(<OutsideYear />);
  await expect.element(screen.getByText(/made once the internet is back/)).toBeVisible();
  setWorkingYear('', '', '');
});

test('an entry in a year that has yet to begin tells the device’s date, which may be wrong', async () => {
  // So far ahead that the device's date lies before it whenever the test runs.
  setWorkingYear('Sri Lakshmi Traders', '2999-04-01', '3000-03-31');
  const { screen } = await showInPage(<OutsideYear isEntry />);
  const said = `This year begins on 01-04-2999, and this device’s date is ${formatDate(calendarDate())}.`;
  await expect.element(screen.getByText(said)).toBeVisible();
  setWorkingYear('', '', '');
});
