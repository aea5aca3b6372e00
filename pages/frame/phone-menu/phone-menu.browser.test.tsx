/*
 * Runs the whole application at phone size and works its menu sheet by taps, typing, keys and the
 * browser's Back. A shared helper opens the application and hands out the button, the sheet and
 * its search field, and the application is closed after each test. The tests cover the reach and
 * size of the links, the focus after closing and after a choice, the search, requests from
 * elsewhere, and signing out.
 */
import { createBrowserHistory, type RouterHistory } from '@tanstack/react-router';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import '~/app/page.css';
import { buildMenuPads } from '~/runtime/menu/build-menu-pads';
import { buildMenuSearchIndex } from '~/runtime/menu/menu-search';
import { reportCatalog } from '~/runtime/menu/report-catalog';
import { accessibilityFaults } from '~/testing/accessibility';
import { holdPhone } from '~/testing/hold-phone';
import { closeApp, openApp } from '~/testing/open-app';
import { openMenu } from '../menu/open-menu';

afterEach(closeApp);

/**
 * The phone is held before the application opens, so that its first drawing already has the
 * phone's menu. The sheet and search are locators, looked up when used, so they can be made while
 * the sheet is still closed.
 */
async function openPhone(address = '/', history?: RouterHistory) {
  await holdPhone();
  const app = await openApp(address, history && { history });
  const button = app.screen.getByRole('button', { name: 'Menu', exact: true });
  await expect.element(button).toBeVisible();
  const sheet = app.screen.getByRole('dialog', { name: 'Menu' });
  return { ...app, button, sheet, search: sheet.getByRole('searchbox', { name: 'Find a page or report' }) };
}

test('a thumb reaches every screen', async () => {
  const { button, sheet } = await openPhone();
  await userEvent.click(button);
  // Opened by its button, the sheet itself has the focus and not the search field, since
  // start.searching is false.
  await expect.element(sheet).toHaveFocus();
  const pads = [
    ...sheet.getByRole('navigation', { name: 'Menu pads' }).element().querySelectorAll('section'),
  ];
  // The main menu's own address counts as reached from the start, as the application already
  // stands on it.
  const reached = new Set<string | null>(['/']);
  const small: string[] = [];
  const look = (element: Element) => {
    for (const target of element.querySelectorAll('a, button')) {
      // Links and buttons lower than 44 pixels are gathered by their text, so that a failure names
      // them.
      if (target.getBoundingClientRect().height < 44) small.push(target.textContent);
      if (target.matches('a')) reached.add(target.getAttribute('href'));
    }
  };
  // Unfolding a pad folds the one before it, so its links must be gathered while it is open.
  for (const pad of pads) {
    await userEvent.click(pad.querySelector('button') as Element);
    // Taken after the pad has unfolded: its heading is then expanded and drops out, which leaves
    // the entries that have a menu of their own.
    const folded = [...pad.querySelectorAll<HTMLElement>('button[aria-expanded=false]')];
    look(pad);
    for (const entry of folded) {
      entry.click();
      // The actions are drawn once the entry reports itself expanded. The next entry folds this
      // one again, so the look can't wait until the loop has ended.
      await expect.poll(() => entry.getAttribute('aria-expanded')).toBe('true');
      look(pad);
    }
  }
  // Gathers what stands outside the pads too, such as the day status link and the close button.
  look(sheet.element());
  // The expected addresses come from the report catalog and not from the sheet, so a screen that
  // the sheet leaves out shows up here by its title.
  const all = buildMenuSearchIndex(
    buildMenuPads(reportCatalog, { readOnly: false, online: false, multiKeys: [] }),
  );
  expect(all.filter(({ to }) => !reached.has(to)).map(({ title }) => title)).toEqual([]);
  expect(small).toEqual([]);
});

test('the sheet opens at the shown screen, and a choice leads to the start of another', async () => {
  const { button, sheet, path, screen } = await openPhone('/settings/text-size');
  await userEvent.click(button);
  await expect.element(sheet.getByRole('button', { name: /^8/ })).toHaveAttribute('aria-expanded', 'true');
  await expect
    .element(sheet.getByRole('link', { name: /Text Size/ }))
    .toHaveAttribute('aria-current', 'page');
  expect(await accessibilityFaults()).toEqual([]);
  await userEvent.click(sheet.getByRole('link', { name: /Keyboard Shortcuts/ }));
  await expect.element(sheet).not.toBeInTheDocument();
  await expect.poll(path).toBe('/settings/keyboard');
  // After a choice the new screen's heading has the focus, not the menu button.
  await expect.element(screen.getByRole('heading', { level: 1 })).toHaveFocus();
});

test('the phone’s Back closes the menu and leaves the screen under it', async () => {
  // This test moves the real address of the test page, so it is put back at the end, even after a
  // failure.
  const address = location.href;
  const history = createBrowserHistory();
  onTestFinished(() => {
    history.destroy();
    window.history.replaceState(null, '', address);
  });
  for (const path of ['/settings/text-size', '/settings/keyboard']) {
    history.push(path);
    // Flushing after each push makes two separate entries in the browser's history, which the two
    // steps back below rely on.
    history.flush();
  }
  const { button, sheet, path } = await openPhone('', history);
  await userEvent.click(button);
  await expect.element(sheet).toBeVisible();
  // The first Back is used up by closing the sheet; the second, with the sheet gone, leads to the
  // earlier screen.
  window.history.back();
  await expect.element(sheet).not.toBeInTheDocument();
  // The browser's address may have moved before the block takes effect, so it is polled until it
  // stands at the kept screen again.
  await expect.poll(() => location.pathname).toBe('/settings/keyboard');
  expect(path()).toBe('/settings/keyboard');
  window.history.back();
  await expect.poll(path).toBe('/settings/text-size');
});

test('the search shows the menus until something is typed, and opens its first find', async () => {
  const { button, sheet, search, path } = await openPhone();
  await userEvent.click(button);
  // Blanks are trimmed away, so they count as no search and the menus stay.
  await userEvent.type(search, '  ');
  await expect.element(sheet.getByRole('navigation', { name: 'Menu pads' })).toBeVisible();
  // Enter has no link to follow here, so the sheet stays open with its message.
  await userEvent.type(search, 'xyzzy{Enter}');
  await expect.element(sheet.getByRole('status')).toHaveTextContent('No pages found. Try a different name.');
  await userEvent.fill(search, '8v');
  await userEvent.keyboard('{Enter}');
  await expect.poll(path).toBe('/settings/keyboard');
});

test('keys and other screens open it where they mean to', async () => {
  const { button, sheet, search } = await openPhone();
  await userEvent.keyboard('{Alt>}7{/Alt}');
  await expect.element(sheet.getByRole('button', { name: /^7/ })).toHaveAttribute('aria-expanded', 'true');
  await userEvent.keyboard('{Escape}');
  // Escape is a plain close, which gives the focus back to the button.
  await expect.element(button).toHaveFocus();
  await userEvent.keyboard('{Alt>}{Shift>}m{/Shift}{/Alt}');
  await expect.element(search).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(sheet).not.toBeInTheDocument();
  // Called as another screen would: pad 1 opens with its entry E already unfolded, so the links
  // under that entry show without a tap.
  openMenu('1', 'E');
  const entry = sheet.getByRole('button', { name: /G S T Inward/ });
  await expect.element(entry).toHaveAttribute('aria-expanded', 'true');
  await expect.element(sheet.getByRole('link', { name: /New Entries/ })).toBeVisible();
});

test('the signed-in account signs out there', async () => {
  const { button, sheet, tabs } = await openPhone();
  const setAccount = vi.fn(async () => undefined);
  // The stub takes the place of setAccount before the tap, so the sign-out calls it. The expected
  // [[null]] means one call with null as its sole argument.
  Object.assign(tabs, { setAccount });
  await userEvent.click(button);
  await expect.element(sheet.getByText('a@b.in')).toBeVisible();
  await userEvent.click(sheet.getByRole('button', { name: 'Sign out' }));
  await expect.poll(() => setAccount.mock.calls).toEqual([[null]]);
});
