/*
 * Drives the report finder in a browser, through a router whose only route is the screen and whose
 * history stays in memory. The steps form one chain: each starts from the filters and the focus
 * that the step before it left, so they can't be reordered freely.
 */
import { createMemoryHistory, createRootRoute, createRouter, RouterProvider } from '@tanstack/react-router';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '~/kit/theme/tokens.css';
import { reportCatalog } from '~/runtime/menu/report-catalog';
import { Screen } from './screen';

/**
 * Takes the expected number from the catalog itself, so adding a report doesn't break the test.
 * The word is plural, which suits any number but one.
 */
const countOf = (categories: typeof reportCatalog) =>
  `${categories.flatMap(({ reports }) => reports).length} reports`;

test('reports are found by name and category, and reached by keys', async () => {
  const router = createRouter({
    routeTree: createRootRoute({ component: Screen }),
    history: createMemoryHistory(),
  });
  const screen = await render(<RouterProvider router={router} />);
  const find = screen.getByLabelText('Find report');
  // A role is looked for in everything, which takes its time among so many links.
  const count = screen.getByText(/^\d+ reports?$/);
  await expect.element(count).toHaveTextContent(countOf(reportCatalog));
  await userEvent.selectOptions(screen.getByLabelText('Category'), 'Stock Reports');
  await userEvent.fill(find, 'ledger');
  await expect.element(count).toHaveTextContent('1 report');
  // Escape empties the text but leaves the category, so the count returns to that of Stock
  // Reports.
  await userEvent.keyboard('{Escape}');
  await expect
    .element(count)
    .toHaveTextContent(countOf(reportCatalog.filter(({ title }) => title === 'Stock Reports')));

  await userEvent.selectOptions(screen.getByLabelText('Category'), 'GST Reports');
  await userEvent.fill(find, 'ledger');
  await userEvent.keyboard('{Enter}');
  // Nothing matches here, so there is no link to go to and Enter leaves the focus in the field.
  await expect.element(find).toHaveFocus();
  await userEvent.click(screen.getByRole('button', { name: 'Show all reports' }));
  await expect.element(find).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  // With the filters cleared, Enter goes to the first link of the whole list.
  expect(document.activeElement).toBe(screen.container.querySelector('a'));
  await userEvent.click(find);
  await userEvent.keyboard('purchase analysis{Enter}');
  const links = [...screen.container.querySelectorAll('a')].filter(link =>
    link.textContent.startsWith('Purchase Analysis'),
  );
  // Two link texts begin with the same words; Enter has to reach the upper one.
  expect(document.activeElement).toBe(links[0]);
  expect(links.map(link => link.getAttribute('href'))).toEqual([
    '/reports/analytical-reports/purchase-analysis',
    '/reports/analytical-reports/supplier-purchase-analysis',
  ]);
});
