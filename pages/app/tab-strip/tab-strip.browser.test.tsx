import type { TabState, TabStripState, TabsBridge } from '@zarvo/native-contract/bridge';
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '~/app/page.css';
import { setTheme } from '~/runtime/appearance/theme';
import { accessibilityFaults } from '~/testing/accessibility';
import { TabStrip } from './tab-strip';

function tab(id: string, title: string, more: Partial<TabState> = {}): TabState {
  return {
    id,
    title,
    company: 'Ram Traders',
    year: '2024-25',
    url: '/',
    dirty: false,
    loading: false,
    ...more,
  };
}

async function open(state: TabStripState) {
  let push: (state: TabStripState) => void = () => {};
  const done = async () => {};
  const bridge = {
    state: async () => state,
    onState: (listener: (state: TabStripState) => void) => {
      push = listener;
      return () => {};
    },
    frame: async () => ({ insetLeft: 0, insetRight: 140, fullScreen: false }),
    onFrame: () => () => {},
    navigate: vi.fn(done),
    activate: vi.fn(done),
    close: vi.fn(done),
    move: vi.fn(done),
    create: vi.fn(async () => 'new'),
    reopen: vi.fn(done),
    installUpdate: vi.fn(done),
    setBar: vi.fn(done),
  } satisfies Partial<TabsBridge>;
  vi.stubGlobal('zarvoTabs', bridge);
  const screen = await render(<TabStrip />);
  return { screen, bridge, push: (next: TabStripState) => push(next) };
}

const two = { activeId: 'a', tabs: [tab('a', 'Sale bill', { dirty: true }), tab('b', 'Day book')] };

afterEach(() => {
  vi.unstubAllGlobals();
});

test('keys on a tab go to the others, move it and close it', async () => {
  const { screen, bridge, push } = await open(two);
  const first = screen.getByRole('tab', { name: /Sale bill/ });
  await expect.element(first).toHaveAttribute('aria-selected', 'true');
  expect(await accessibilityFaults()).toEqual([]);
  first.element().focus();
  await userEvent.keyboard('{ArrowLeft}');
  await expect.element(screen.getByRole('tab', { name: /Day book/ })).toHaveFocus();
  await userEvent.keyboard('{Home}{Control>}{Shift>}{ArrowLeft}{/Shift}{/Control}');
  expect(bridge.move.mock.calls).toEqual([['a', 1]]);
  await userEvent.keyboard('{Delete}');
  expect(bridge.close.mock.calls).toEqual([['a']]);
  push({ activeId: 'b', tabs: [tab('b', 'Day book')] });
  await expect.element(screen.getByRole('tab')).toHaveFocus();
});

test('a failed action says why until the next one', async () => {
  const { screen, bridge } = await open(two);
  bridge.close.mockRejectedValueOnce(new Error('The tab is still saving.'));
  await userEvent.click(screen.getByRole('button', { name: 'Close Day book' }));
  await expect.element(screen.getByRole('alert')).toHaveTextContent('The tab is still saving.Dismiss');
  await userEvent.click(screen.getByRole('button', { name: 'New tab' }));
  await expect.element(screen.getByRole('alert')).not.toBeInTheDocument();
});

test('without tabs a new one can be opened, and there is nowhere to go back to', async () => {
  const { screen } = await open({ activeId: '', tabs: [] });
  await expect.element(screen.getByRole('button', { name: 'Back' })).toBeDisabled();
  await expect.element(screen.getByRole('button', { name: 'New tab' })).toBeEnabled();
});

test('the window learns the height and the colours of the strip, each once', async () => {
  setTheme('light');
  const { bridge } = await open(two);
  await expect.poll(() => bridge.setBar).toHaveBeenCalled();
  const before = bridge.setBar.mock.calls.length;
  setTheme('white');
  await expect.poll(() => bridge.setBar).toHaveBeenCalledTimes(before + 1);
  expect(bridge.setBar).toHaveBeenLastCalledWith({
    height: 40,
    background: '#e9ecf0',
    foreground: '#1a1c1f',
  });
  setTheme('light');
});
