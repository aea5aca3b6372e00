import { listDocumentBooks } from '@zarvo/native-contract/books/document-books/document-books';
import {
  countItemBills,
  listCategories,
  listItemAlternatives,
  listItems,
} from '@zarvo/native-contract/books/items/items';
import {
  createStockGroup,
  getStockGroup,
  listStockGroups,
  type StockGroupBody,
  updateStockGroup,
} from '@zarvo/native-contract/books/stock-groups/stock-groups';
import { Refusal } from '@zarvo/service/refusal';
import { titleCaseItemName } from '@zarvo/values/item-name';
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { billBook } from '~/bills/testing/bill-book';
import { type Answered, answered } from '~/testing/answered';
import { keysArrive } from '~/testing/keys-arrive';
import { closeApp, openApp } from '~/testing/open-app';
import { PRODUCT_LISTS } from '~/testing/product-lists';
import { itemLineOf } from '../item-line';
import { stockItem } from '../testing/stock-item';
import { blankGroup } from './model';

type SavedGroup = StockGroupBody & { id: string };

const neem: SavedGroup = {
  ...blankGroup,
  id: 'neem',
  name: 'NEEM OIL',
  company_name: 'ACME AGRO',
  gst_rate: 18,
  items: ['1LTR', '5LTR'].map(packing_label => itemLineOf(stockItem({ packing_label, sku: packing_label }))),
};

/** Books that keep what is saved, once they have refused a save with each of the sentences. */
function books(refusals: string[] = [], groups: SavedGroup[] = []): Answered[] {
  const shown = (group: SavedGroup) => ({ ...group, ingredients: [], items: group.items.length });
  const itemsOf = (group: SavedGroup) =>
    group.items.map(line => {
      const name = titleCaseItemName(group.name, line.packing_label);
      const quantity_on_hand = line.packing_label === '5LTR' ? -2 : 0;
      return stockItem({ ...line, id: `i-${line.packing_label}`, group: group.id, name, quantity_on_hand });
    });
  const first = () => {
    const [data] = groups.map(shown);
    return data ? { data } : new Refusal(404, 'Gone');
  };
  const save = ({ body }: { body: StockGroupBody }) => {
    const message = refusals.shift();
    if (message) return new Refusal(400, message);
    const isSent = ({ packing_label }: SavedGroup['items'][number]) =>
      body.items.some(line => line.packing_label === packing_label);
    const items = groups.flatMap(group => group.items).filter(line => !isSent(line));
    groups.splice(0, 1, { ...body, items: [...items, ...body.items], id: 'neem' });
    return first();
  };
  return [
    answered(createStockGroup, save),
    answered(updateStockGroup, save),
    answered(listStockGroups, () => ({ data: groups.map(shown) })),
    answered(getStockGroup, first),
    answered(listItems, () => groups.flatMap(itemsOf)),
    ...PRODUCT_LISTS,
  ];
}

afterEach(closeApp);

test('a new group is called saved also where the line is cut before its items can be read', async () => {
  const cut = answered(listItems, ({ query }) => (query.groups ? new Refusal(503, 'No internet.') : []));
  const { screen, path } = await openApp('/stock/groups/new', { answers: [cut, ...books()] });
  await expect.element(screen.getByLabelText('Group name')).toHaveFocus();
  await userEvent.keyboard('neem{Enter}{Enter}{Enter}{Enter}{Enter}18{Enter}3808');
  await userEvent.keyboard('{Enter}{Enter}{Enter}{Enter}{Enter}1l{Enter}N1{F3}');
  await expect.poll(path).toBe('/stock/groups/neem');
  await expect.element(screen.getByText('NEEM saved.').first()).toBeVisible();
});

test('a group with three packings is made by keys alone, and nothing typed is lost on the way', async () => {
  const { screen, sent, path } = await openApp('/stock/groups/new', {
    answers: books(['The disk is full.']),
  });
  await expect.element(screen.getByLabelText('Group name')).toHaveFocus();
  await userEvent.keyboard('neem oil{Enter}{Enter}acm{Enter}neem 1% ec{Enter}{Enter}');
  await expect.element(screen.getByLabelText('GST %')).toHaveFocus();
  await userEvent.keyboard('{Escape}18{Enter}380{F3}');
  // The refusal stands at its field, which has the focus.
  await expect.element(screen.getByLabelText('HSN')).toHaveFocus();
  await expect
    .element(screen.getByLabelText('HSN'))
    .toHaveAccessibleDescription('An HSN code is 4, 6 or 8 digits.');
  await userEvent.keyboard('3808{Enter}{Enter}1/2020{Enter}{Enter}{Enter}');

  await userEvent.keyboard(
    '1l{Enter}N1{Enter}10{Enter}{ArrowRight}100{Enter}150{Enter}{ArrowRight}140{Enter}',
  );
  await userEvent.keyboard('{F9}5{Enter}N5{F9}1{Enter}n5{F3}');
  await expect
    .element(screen.getByText('Neem Oil 1ltr: the sale price 150.00 is above the MRP 140.00. (and 1 more)'))
    .toBeVisible();
  await userEvent.keyboard('{End}{ArrowLeft}{ArrowLeft}{ArrowLeft}160{F3}');
  await expect.element(screen.getByText('Code n5 is given to two packings.')).toBeVisible();
  // The cursor stands on the code already.
  await userEvent.keyboard('N100{F3}');
  await expect.element(screen.getByText('Not saved — The disk is full.')).toBeVisible();
  await userEvent.keyboard('{F3}');

  await expect.poll(path).toBe('/stock/groups/neem');
  expect(sent(createStockGroup).at(-1)?.body).toMatchObject({
    name: 'NEEM OIL',
    company_name: 'ACME AGRO',
    technical_name: 'NEEM 1% EC',
    // A bill finds the product by it.
    category: 'c1',
    gst_rate: 18,
    hsn: '3808',
    cib_registration_date: '2020-01-01',
    items: [
      {
        packing_label: '1LTR',
        sku: 'N1',
        pieces_per_case: 10,
        purchase_price: 100,
        sale_price: 150,
        mrp: 160,
      },
      { packing_label: '5LTR', sku: 'N5' },
      { packing_label: '100ML', sku: 'N100' },
    ],
  });
  await expect.element(screen.getByRole('gridcell', { name: 'Neem Oil 5ltr' })).toBeVisible();
});

test('a group that a bill lacked goes back to the bill', async () => {
  const { router, screen } = await openApp('/accounts', { answers: books() });
  const entryReturn = {
    href: '/stock/items?q=bill',
    target: { field: 'line', line: '3' },
    name: 'neem oil',
  } as const;
  await router.navigate({ href: '/stock/groups/new', state: { entryReturn } });
  await expect.element(screen.getByLabelText('Group name')).toHaveValue('NEEM OIL');
  await userEvent.selectOptions(screen.getByLabelText('GST %'), '18');
  await userEvent.keyboard('{F9}1l{Enter}N1{F3}');
  await expect.poll(() => router.state.location.href).toBe('/stock/items?q=bill');
  expect(router.state.location.state.entryAdded).toMatchObject({ group: 'neem', target: { line: '3' } });
});

test('a saved group keeps a packing with stock, and asks before it is left with unsaved changes', async () => {
  const { screen, sent, path } = await openApp('/stock/groups/neem?item=i-5LTR', {
    answers: books([], [neem]),
  });
  const grid = screen.getByRole('grid', { name: 'Packings of the group' });
  await expect.element(grid).toHaveFocus();
  await userEvent.keyboard('{Control>}{Delete}{/Control}');
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent('Neem Oil 5ltr has stock or batches; merge it');
  await userEvent.keyboard('{End}{ArrowLeft}{ArrowLeft}{ArrowLeft}90{Enter}{Escape}');
  const question = screen.getByRole('alertdialog', { name: /^This screen has unsaved changes/ });
  await expect.element(question).toBeVisible();
  // Its Cancel: whoever presses the same key again stays.
  await userEvent.keyboard('{Pause}{Escape}');
  await expect.element(question).not.toBeInTheDocument();
  await expect.element(grid).toHaveFocus();
  await userEvent.keyboard('{F3}');
  await expect.element(screen.getByText('NEEM OIL saved.')).toBeVisible();
  expect(sent(updateStockGroup)[0]?.body.items).toMatchObject([{ id: 'i-5LTR', mrp: 90 }]);
  await expect.element(grid).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.poll(path).toBe('/stock/groups?at=neem');
});

test('a packing with stock and bills becomes another one only after a question', async () => {
  const { screen, sent } = await openApp('/stock/groups/neem?item=i-5LTR', {
    answers: [answered(countItemBills, { data: 12 }), ...books([], [neem])],
  });
  await expect.element(screen.getByRole('grid', { name: 'Packings of the group' })).toHaveFocus();
  await userEvent.keyboard('100{Enter}{F3}');
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent(/12 bills are of 5LTR\. F9 adds another packing\. Save again to change them all\.$/);
  expect(sent(updateStockGroup)).toEqual([]);
  await userEvent.keyboard('{Pause}{F3}');
  await expect.element(screen.getByText('NEEM OIL saved.')).toBeVisible();
  expect(sent(updateStockGroup)[0]?.body.items).toMatchObject([{ packing_label: '100ML' }]);
});

test('a new product is asked for its category, and what no bill sells yet stands last', async () => {
  const sold = ['c2', 'c3'].map(id => billBook(id, 'SIN', 'Sale', { item_categories: [id] }));
  const categories = ['PESTICIDES', 'SEEDS', 'FERTILIZERS'];
  const { screen, router } = await openApp('/stock/groups/new', {
    answers: [
      answered(listDocumentBooks, { data: { books: sold, voucher_books: [], series: [] } }),
      answered(
        listCategories,
        categories.map((name, place) => ({ id: `c${place + 1}`, name })),
      ),
      ...books([], [{ ...neem, category: '' }]),
    ],
  });
  const category = screen.getByLabelText('Category');
  await expect.element(screen.getByLabelText('Group name')).toHaveFocus();
  await userEvent.keyboard('Cotton{F3}');
  await expect.element(category).toHaveFocus();
  await expect.element(category).toHaveAccessibleDescription(/^Choose the category/);
  expect(category.element().textContent).toBe('—SEEDSFERTILIZERSPESTICIDES');
  expect(category.element().querySelector('optgroup')?.label).toBe('No bill book sells these yet (8 C)');

  // One that was saved without stays what it is, and says so.
  void router.navigate({ href: '/stock/groups/neem' });
  await userEvent.click(screen.getByRole('button', { name: /^Leave/ }));
  await userEvent.fill(screen.getByLabelText('HSN'), '3808');
  await userEvent.keyboard('{F3}');
  await expect
    .element(screen.getByText('NEEM OIL saved. No bill offers it until it has a category.'))
    .toBeVisible();
});

test('the packings of a product can be gone through while editing is paused', async () => {
  const { screen, allowEditing } = await openApp('/stock/groups/neem?item=i-1LTR', {
    answers: books([], [neem]),
  });
  const grid = screen.getByRole('grid', { name: 'Packings of the group' });
  await expect.element(grid).toHaveFocus();
  await keysArrive();
  allowEditing(false);
  await expect.element(grid).toHaveAttribute('aria-readonly', 'true');
  const current = () => grid.element().getAttribute('aria-activedescendant');
  const before = current();
  await userEvent.keyboard('{ArrowDown}');
  expect(current()).not.toBe(before);
});

test('a changed price puts back nothing that another computer has saved meanwhile', async () => {
  const groups = [neem];
  const { screen, sent } = await openApp('/stock/groups/neem?item=i-1LTR', { answers: books([], groups) });
  await expect.element(screen.getByRole('grid', { name: 'Packings of the group' })).toHaveFocus();
  const items = neem.items.map(line => ({ ...line, mrp: 500 }));
  groups.splice(0, 1, { ...neem, hsn: '3808', items });
  await userEvent.keyboard('{End}{ArrowLeft}{ArrowLeft}{ArrowLeft}{ArrowLeft}{ArrowLeft}90{Enter}{F3}');
  await expect.element(screen.getByText('NEEM OIL saved.')).toBeVisible();
  expect(sent(updateStockGroup)[0]?.body).toMatchObject({
    hsn: '3808',
    items: [{ id: 'i-1LTR', sale_price: 90, mrp: 500 }],
  });
});

test('a price that was typed into a packing is not lost in silence where somebody else has deleted that', async () => {
  const groups = [neem];
  const gone = 'Neem Oil 1ltr was deleted or merged meanwhile.';
  const { screen, sent } = await openApp('/stock/groups/neem?item=i-1LTR', {
    answers: books([gone], groups),
  });
  await expect.element(screen.getByRole('grid', { name: 'Packings of the group' })).toHaveFocus();
  groups.splice(0, 1, { ...neem, items: neem.items.slice(1) });
  await userEvent.keyboard('{End}{ArrowLeft}{ArrowLeft}{ArrowLeft}{ArrowLeft}{ArrowLeft}90{Enter}{F3}');
  await expect.element(screen.getByText(gone)).toBeVisible();
  expect(sent(updateStockGroup)[0]?.body.items).toMatchObject([{ id: 'i-1LTR', sale_price: 90 }]);
  await userEvent.keyboard('{Control>}{Delete}{/Control}{F3}');
  await expect.element(screen.getByText('Neem Oil 1ltr', { exact: true })).not.toBeInTheDocument();
});

test('what is typed isn’t left behind on the way to the opening stock or to another group', async () => {
  const other = stockItem({ id: 'k1', name: 'Karanj Oil 1ltr', group: 'karanj' });
  const items = neem.items.map(line => stockItem({ ...line, id: `i-${line.packing_label}` }));
  const { screen, path } = await openApp('/stock/groups/neem?item=i-1LTR', {
    answers: [
      answered(listItemAlternatives, { data: [{ ...other, match: 'same', shared: [] }] }),
      answered(listItems, [...items, other]),
      ...books([], [neem]),
    ],
  });
  await expect.element(screen.getByRole('grid', { name: 'Packings of the group' })).toHaveFocus();
  await keysArrive();
  const alert = screen.getByRole('alert');
  await userEvent.keyboard('{End}{ArrowLeft}{ArrowLeft}{ArrowLeft}90{Alt>}o{/Alt}');
  await expect.element(alert).toHaveTextContent('before going to the opening stock.');
  await userEvent.keyboard('{Enter}{Alt>}a{/Alt}');
  await expect.element(screen.getByRole('gridcell', { name: 'Karanj Oil 1ltr' })).toBeVisible();
  await userEvent.keyboard('{Enter}');
  await expect.element(alert).toHaveTextContent('before opening another group.');
  expect(path()).toBe('/stock/groups/neem?item=i-1LTR');
  await expect.element(screen.getByRole('gridcell', { name: '90.00' })).toBeVisible();
});

test('a packing that was added and saved keeps the cursor, though the list has it elsewhere', async () => {
  const { screen, sent } = await openApp('/stock/groups/neem?item=i-5LTR', { answers: books([], [neem]) });
  await expect.element(screen.getByRole('grid', { name: 'Packings of the group' })).toHaveFocus();
  await userEvent.keyboard('{F9}100{Enter}N100{Enter}{F3}');
  await expect.element(screen.getByText('NEEM OIL saved.')).toBeVisible();
  await userEvent.keyboard('{End}{ArrowLeft}{ArrowLeft}{ArrowLeft}500{F3}');
  await expect.poll(() => sent(updateStockGroup)).toHaveLength(2);
  expect(sent(updateStockGroup)[1]?.body.items).toMatchObject([{ id: 'i-100ML', mrp: 500 }]);
});
