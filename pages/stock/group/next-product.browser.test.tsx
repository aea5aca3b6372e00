/*
 * Drives the new product screen by keyboard in a browser, typing ahead of the screen as a quick
 * typist would. The books behind it are faked: a created group is remembered and shows up in later
 * lists of groups and items. Two helpers belong together, one giving the keystrokes for a product
 * and the other the product that those must save. The tests then compare what the books received
 * with what was typed.
 */
import { listItems } from '@zarvo/native-contract/books/items/items';
import { listPlaces } from '@zarvo/native-contract/books/places/places';
import {
  createStockGroup,
  listStockGroups,
  type StockGroupBody,
} from '@zarvo/native-contract/books/stock-groups/stock-groups';
import { titleCaseItemName } from '@zarvo/values/item-name';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { type Answered, answered, lateAnswer } from '~/testing/answered';
import { openApp } from '~/testing/open-app';
import { PRODUCT_LISTS } from '~/testing/product-lists';
import { stockItem } from '../testing/stock-item';

/** Books that take every product. */
function openBooks(answer = Promise.resolve()): { saved: StockGroupBody[]; answers: Answered[] } {
  // Shared by all answers: a create adds to it, and the lists read it when asked, so a product
  // saved first is known when the second is typed.
  const saved: StockGroupBody[] = [];
  // The id is the first word in small letters, which gives paths such as /stock/groups/neem. The
  // list has the number of packings where the body has the packings themselves.
  const shown = (group: StockGroupBody) => ({
    ...group,
    id: group.name.toLowerCase().replace(/ .*/, ''),
    ingredients: [],
    items: group.items.length,
  });
  const itemsOf = (group: StockGroupBody) =>
    group.items.map(line => {
      const name = titleCaseItemName(group.name, line.packing_label);
      return stockItem({ ...line, id: name, name, group: shown(group).id, product_name: group.name });
    });
  const answers = [
    answered(createStockGroup, async ({ body }) => {
      // The body is recorded after the wait, so a test that holds the answer back also holds back
      // the saved product.
      await answer;
      saved.push(body);
      return { data: shown(body) };
    }),
    answered(listStockGroups, () => ({ data: saved.map(shown) })),
    answered(listItems, () => saved.flatMap(itemsOf)),
    ...PRODUCT_LISTS,
  ];
  return { saved, answers };
}

/** What is typed behind the name of a product with three packings. */
function rest(code: string, lastMrp = 300): string {
  // The keys depend on the order of the form's fields; a field added or moved there needs a change
  // here.
  const header = '{Enter}{Enter}acm{Enter}{Enter}{Enter}18{Enter}{Enter}{Enter}{Enter}{Enter}{Enter}';
  // After the code, two arrows pass over the case size and the register page to the purchase
  // price; the arrow after 250 passes over the price before GST to the MRP.
  const packings = ['100', '1l', '5'].map(
    (packing, place) =>
      `${packing}{Enter}${code}${place + 1}{Enter}{ArrowRight}{ArrowRight}200{Enter}250{Enter}{ArrowRight}`,
  );
  // The join types 300 as MRP and F9 for a new row between packings, so the last row alone gets
  // the given MRP.
  return `${header}${packings.join('300{F9}')}${lastMrp}{Enter}`;
}

function product(name: string): object {
  // The codes follow from the first letter, so the one given to the typing helper must match: "n"
  // for NEEM gives n1, n2 and n3.
  const items = ['100ML', '1LTR', '5LTR'].map((packing_label, place) => ({
    packing_label,
    sku: `${name[0]}${place + 1}`.toLowerCase(),
    purchase_price: 200,
    sale_price: 250,
    mrp: 300,
  }));
  return { name, company_name: 'ACME AGRO', gst_rate: 18, items };
}

test('products typed one after the other from a list are all in the books as they were typed', async () => {
  const { saved, answers } = openBooks();
  const { screen, path } = await openApp('/stock/groups/new', { answers });
  const name = screen.getByLabelText('Group name');
  await expect.element(name).toHaveFocus();
  // Nothing is awaited between saving and the next name, so "karanj" is typed while the screen
  // changes over.
  await userEvent.keyboard(`neem${rest('n')}{F3}{F9}karanj`);
  await expect.element(name).toHaveValue('KARANJ');
  // An MRP of 30 below the sale price of 250 makes the books' rules refuse this save.
  await userEvent.keyboard(`${rest('k', 30)}{F3}`);
  await expect.element(screen.getByRole('alert')).toHaveTextContent('the sale price 250.00 is above the MRP');
  // Who leaves as before every product is asked, and what he types for the next one changes nothing.
  await userEvent.keyboard('{Escape}{Escape}{F9}sulphur{Enter}');
  const question = screen.getByRole('alertdialog', { name: /^This screen has unsaved changes/ });
  await expect.element(question.getByRole('button', { name: 'Cancel' })).toHaveFocus();
  await userEvent.keyboard('{Pause}{Escape}');
  await expect.element(question).not.toBeInTheDocument();
  await expect.element(screen.getByRole('grid')).toHaveFocus();
  // From the last column three steps left lead over opening stock and opening price to the MRP,
  // where 300 replaces the 30.
  await userEvent.keyboard('{End}{ArrowLeft}{ArrowLeft}{ArrowLeft}300{F3}{F9}sulphur');
  await expect.element(name).toHaveValue('SULPHUR');
  await userEvent.keyboard(`${rest('s')}{F3}`);
  await expect.poll(path).toBe('/stock/groups/sulphur');
  // The order counts as well, and KARANJ must have arrived once, with the corrected MRP.
  expect(saved).toMatchObject(['NEEM', 'KARANJ', 'SULPHUR'].map(product));
});

test('a saved product is only changed by who goes into its fields, and its F9 then adds a packing', async () => {
  const { saved, answers } = openBooks();
  const { screen, path } = await openApp('/stock/groups/new', { answers });
  const legend = screen.getByRole('toolbar', { name: 'Keyboard shortcuts' });
  const name = screen.getByLabelText('Group name');
  await expect.element(name).toHaveFocus();
  // Without the key for the next one.
  await userEvent.keyboard(`neem${rest('n')}{F3}zinc{Enter}{Tab}acm{Enter}18{Enter}{F3}`);
  await expect.poll(path).toBe('/stock/groups/neem');
  await expect.element(name).toHaveValue('NEEM');
  await expect.element(legend).toHaveTextContent('New product');
  expect(saved).toMatchObject([product('NEEM')]);
  await userEvent.keyboard('{Pause}{Control>}{ArrowDown}{/Control}');
  await expect.element(screen.getByRole('grid')).toHaveFocus();
  await expect.element(legend).toHaveTextContent('Add packing');
  // The same key means a new product before the grid has the focus and another packing once it
  // has.
  await userEvent.keyboard('{F9}');
  await expect.element(screen.getByText('4 packings')).toBeVisible();
});

test('a product that is there already is asked about once, and the next key in a quick hand is no answer', async () => {
  const { saved, answers } = openBooks();
  const { screen } = await openApp('/stock/groups/new', { answers });
  await expect.element(screen.getByLabelText('Group name')).toHaveFocus();
  await userEvent.keyboard(`neem${rest('n')}{F3}{F9}neem`);
  await expect.element(screen.getByRole('heading', { name: 'New group' })).toBeVisible();
  await expect.element(screen.getByLabelText('Group name')).toHaveValue('NEEM');
  await userEvent.keyboard(rest('n'));
  await expect.element(screen.getByText('3 packings')).toBeVisible();
  // The second F3 comes in the same run of keys as the first, so it must not confirm a question
  // that nobody has read.
  await userEvent.keyboard('{F3}{F9}zinc{Enter}{F3}');
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent('Neem 100ml is in the books already, with the code n1. Save again to have it twice.');
  await expect.element(screen.getByText('3 packings')).toBeVisible();
  expect(saved).toHaveLength(1);
  // Now F3 is a deliberate answer, and the books hold the product twice.
  await userEvent.keyboard('{Pause}{Pause}{F3}');
  await expect.poll(() => saved).toMatchObject([product('NEEM'), product('NEEM')]);
});

test('whoever leaves a new product that is being saved gets where he has chosen, and stays there', async () => {
  const answer = lateAnswer();
  const { saved, answers } = openBooks(answer.promise);
  const { screen, router, path } = await openApp('/stock/groups/new', {
    answers: [...answers, answered(listPlaces, { data: [{ id: 'p1', name: 'TENALI' }] })],
  });
  await expect.element(screen.getByLabelText('Group name')).toHaveFocus();
  await userEvent.keyboard(`neem${rest('n')}{F3}`);
  await expect.element(screen.getByRole('button', { name: 'Saving…' })).toBeVisible();
  // Not awaited, because the move is held up until the save is answered, as the unchanged path
  // below shows.
  void router.navigate({ to: '/accounts/places' });
  await userEvent.keyboard('Guntur{Enter}');
  expect(path()).toBe('/stock/groups/new');
  answer.resolve();
  // The list of places was answered with TENALI alone, so GUNTUR can come only from the keys typed
  // during the wait.
  await expect.element(screen.getByRole('gridcell', { name: 'GUNTUR' })).toBeVisible();
  expect([path(), saved.length]).toEqual(['/accounts/places', 1]);
});
