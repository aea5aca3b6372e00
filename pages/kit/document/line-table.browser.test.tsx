import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../theme/tokens.css';
import { LineTable } from './line-table';

const COLUMNS = [
  {
    key: 'name',
    title: 'Item',
    cell: (name: string) =>
      name === 'Freight' ? (
        name
      ) : (
        <a href={`#${name}`} tabIndex={-1}>
          {name}
        </a>
      ),
  },
];

function Lines({ rows }: { rows: string[] }) {
  return (
    <main id="main-content">
      <h1 data-page-heading="" tabIndex={-1}>
        Bill 12
      </h1>
      <LineTable label="Lines" columns={COLUMNS} rows={rows} rowKey={name => name} />
    </main>
  );
}

const focused = () => document.activeElement?.textContent;

test('lines are walked and opened by keys, and left at the top', async () => {
  const screen = await render(<Lines rows={['Urea', 'Neem', 'Freight']} />);
  await userEvent.keyboard('{Tab}{ArrowDown}');
  expect(focused()).toBe('2Neem');
  await userEvent.keyboard('{Enter}{End}{ArrowDown}{Enter}');
  expect(focused()).toBe('3Freight');
  expect(location.hash).toBe('#Neem');

  // The last row left takes the place of one that is gone.
  await screen.rerender(<Lines rows={['Urea']} />);
  await userEvent.keyboard('{Tab}');
  expect(focused()).toBe('1Urea');
  await userEvent.keyboard('{ArrowUp}');
  expect(focused()).toBe('Bill 12');

  await screen.rerender(<Lines rows={[]} />);
  await expect.element(screen.getByText('No lines recorded.')).toBeVisible();
  expect(document.querySelector('tr[tabindex="0"]')).toBeNull();
});
