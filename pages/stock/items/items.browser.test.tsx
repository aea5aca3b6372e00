/*
 * Drives the items grid inside the opened application, almost wholly by keys. openItems answers
 * the calls from one array of four records, and a save writes into that array, so later reads give
 * what was saved. It returns only when the grid has the focus and the count is shown, so that
 * typing meets a loaded list. The tests then compare the screen with the bodies that were sent.
 */
import {
  listItemAlternatives,
  listItems,
  type StockItem,
  saveItem,
} from '@zarvo/native-contract/books/items/items';
import { Refusal } from '@zarvo/service/refusal';
import { afterEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import '~/app/page.css';
import { accessibilityFaults } from '~/testing/accessibility';
import { answered, lateAnswer } from '~/testing/answered';
import { closeApp, openApp } from '~/testing/open-app';
import { stockItem } from '../testing/stock-item';

afterEach(closeApp);

const neem = { mrp: 200, sale_price: 180, purchase_price: 120 };

/**
 * The refusals go by item id: a save of such an item is answered with the given message.
 */
async function openItems(address = '/stock/items', refusals: Record<string, string> = {}) {
  const items: StockItem[] = [
    stockItem({ ...neem, id: 'a', name: 'Neem Oil 1ltr', sku: 'N1' }),
    stockItem({ ...neem, id: 'b', name: 'Karanj Oil 1ltr', sku: 'K1', alternate_sale_price: 150 }),
    stockItem({ ...neem, id: 'c', name: 'Urea Gold 50kg', sku: 'U50', quantity_on_hand: -3 }),
    stockItem({ id: 'd', name: 'Hamali', entry_type: 'ADD' }),
  ];
  const open = await openApp(address, {
    answers: [
      answered(listItems, () => items),
      answered(listItemAlternatives, () => {
        // Item c is the answer whichever item is asked about.
        const other = items.find(({ id }) => id === 'c');
        return { data: other ? [{ ...other, match: 'actives' as const, shared: [] }] : [] };
      }),
      answered(saveItem, ({ parameters, body }) => {
        const message = refusals[parameters.id];
        // Returns before the array is touched, so a refused item stays as it was in the books.
        if (message) return new Refusal(400, message);
        const index = items.findIndex(({ id }) => id === parameters.id);
        const item = items[index];
        // The body is laid over the record, because it lacks what a line doesn't have, such as the
        // name and the stock.
        if (item) items[index] = { ...item, ...body };
        return undefined;
      }),
    ],
  });
  const sent = () => open.sent(saveItem).map(({ parameters, body }) => ({ ...parameters, ...body }));
  await expect.element(open.screen.getByRole('grid', { name: 'Items' })).toHaveFocus();
  // Three of the four records: Hamali has the entry type ADD, and itemRows keeps only ITEM.
  await expect.element(open.screen.getByText('3 items')).toBeVisible();
  return { ...open, items, sent };
}

/**
 * The grid itself holds the focus and names its current cell in aria-activedescendant, so the cell
 * is found by that id and not by document.activeElement. The result is undefined as long as no
 * cell is named.
 */
const active = () => {
  const grid = document.querySelector('[role$=grid]');
  return document.getElementById(grid?.getAttribute('aria-activedescendant') ?? '')?.textContent;
};

test('a price that is typed before the items have come gets to its item', async () => {
  const items = lateAnswer<StockItem[]>();
  const { screen, sent } = await openApp('/stock/items', {
    answers: [answered(listItems, () => items.promise), answered(saveItem, undefined)],
  });
  await expect.element(screen.getByRole('grid', { name: 'Items' })).toHaveFocus();
  // All keys are pressed while the items are still awaited: find karanj, go five columns right
  // from the name to the sale price, type 175 and save. None of them may be lost or land on
  // another item.
  await userEvent.keyboard(`{F2}karanj{Enter}${'{ArrowRight}'.repeat(5)}175{Enter}{F3}`);
  items.resolve([
    stockItem({ ...neem, id: 'a', name: 'Neem Oil 1ltr', sku: 'N1' }),
    stockItem({ ...neem, id: 'b', name: 'Karanj Oil 1ltr', sku: 'K1' }),
  ]);
  await expect
    .poll(() => sent(saveItem).map(({ parameters, body }) => [parameters.id, body?.sale_price]))
    .toEqual([['b', 175]]);
});

test('the list takes all the room down to the keys at the window’s foot', async () => {
  const { screen } = await openItems();
  // As in the application's page, which stretches a short screen.
  screen.container.id = 'root';
  // In the tall window the grid must end less than 100 pixels above the foot; in the lower one the
  // page must not become taller than the window.
  await page.viewport(1280, 900);
  const bottom = () => screen.getByRole('grid').element().getBoundingClientRect().bottom;
  await expect.poll(() => window.innerHeight - bottom()).toBeLessThan(100);
  await page.viewport(1280, 720);
  await expect.poll(() => document.documentElement.scrollHeight).toBe(720);
});

test('code and name stay in sight when the columns move', async () => {
  await page.viewport(900, 720);
  const { screen } = await openItems();
  const leftOf = (name: string) =>
    screen.getByRole('gridcell', { name }).element().getBoundingClientRect().left;
  const before = leftOf('Neem Oil 1ltr');
  await userEvent.keyboard('{End}');
  // The grid's left edge far outside the window proves that the columns have moved. Without this
  // step the name would be in its old place simply because nothing had happened yet.
  await expect.poll(() => screen.getByRole('grid').element().getBoundingClientRect().left).toBeLessThan(-100);
  await expect.poll(() => leftOf('Neem Oil 1ltr')).toBe(before);
  // Set back so that the tests after this one don't run in the narrow window.
  await page.viewport(1280, 800);
});

test('a cell takes only what can be saved, and shows it until it is', async () => {
  const { screen } = await openItems('/stock/items?at=b');
  await expect.poll(active).toBe('Karanj Oil 1ltr');
  expect(await accessibilityFaults('main')).toEqual([]);
  // 12.001 is a figure within the limit, so it is the rule for whole numbers that refuses it. The
  // 100001 after it is one more than MOST_PER_CASE. The emptied sale price is refused as well,
  // though an emptied purchase price would count as 0.
  await userEvent.keyboard('{ArrowRight}{ArrowRight}12.001{Enter}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('Per case must be a whole number.');
  await userEvent.keyboard('{Escape}100001{Enter}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('Per case is too large.');
  await userEvent.keyboard('{Escape}{ArrowRight}{ArrowRight}{ArrowRight}{Delete}{Enter}');
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent('S.Pr incl must be a number of 0 or more.');
  // The cell takes this text as 1250.5, since its own limit is far higher. Only the check of the
  // whole row, which F3 brings about, compares it with the MRP of 200.
  await userEvent.keyboard('1,250.50{F3}');
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent('Karanj Oil 1ltr: the sale price 1250.50 is above the MRP 200.00.');
  // The refused price is still among the row's changes and is therefore shown without the column's
  // format.
  await expect.element(screen.getByRole('gridcell', { name: '1250.5' })).toBeVisible();
  await userEvent.keyboard('{F4}');
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent('Save (F3) or discard the changed prices before opening a group.');
  // What the books have already is no change.
  await userEvent.keyboard('180{Enter}');
  await expect.element(screen.getByRole('button', { name: 'Discard' })).not.toBeInTheDocument();
});

test('each item is saved by itself, over what was changed elsewhere meanwhile', async () => {
  const { screen, items, sent } = await openItems('/stock/items', { b: 'The disk is full.' });
  // Enter moves on to the next cell that can be edited. From the code it goes to Per case, two
  // steps right is the purchase price, and after the sale price comes S.Pr excl. The last Enter
  // ends at the MRP, where ArrowDown leads to Neem Oil.
  await userEvent.keyboard(
    '{ArrowLeft}k2{Enter}{ArrowRight}{ArrowRight}{Delete}{Enter}{ArrowRight}{Delete}{Enter}',
  );
  await userEvent.keyboard('{ArrowDown}210{Enter}');
  await expect.element(screen.getByText('2 changed — F3 saves')).toBeVisible();
  // Changed elsewhere after 210 was typed. The save must send this 175 along with the typed MRP; a
  // body made from the row as first loaded would put 180 back.
  items[0] = stockItem({ ...neem, id: 'a', name: 'Neem Oil 1ltr', sku: 'N1', sale_price: 175 });
  await userEvent.keyboard('{F3}');
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent('Not saved — Karanj Oil 1ltr: The disk is full.');
  // The emptied purchase price is sent as 0 and the emptied S.Pr excl as null. Item a is sent even
  // though b is refused, which leaves b as the one changed item.
  expect(sent()).toMatchObject([
    { id: 'b', sku: 'k2', purchase_price: 0, sale_price: 180, alternate_sale_price: null, mrp: 200 },
    { id: 'a', sku: 'N1', purchase_price: 120, sale_price: 175, mrp: 210 },
  ]);
  await expect.element(screen.getByText('1 changed — F3 saves')).toBeVisible();
});

test('who types on while a price is saved changes the next one', async () => {
  const { screen, sent } = await openItems('/stock/items?at=a');
  await expect.poll(active).toBe('Neem Oil 1ltr');
  // Nothing waits between F3 and the next keys. The 24 belongs to Urea Gold, the row below Neem
  // Oil, and must outlast the end of the first save.
  await userEvent.keyboard('{ArrowRight}{ArrowRight}12{Enter}{F3}{ArrowDown}24{Enter}');
  await expect.element(screen.getByText('1 changed — F3 saves')).toBeVisible();
  await userEvent.keyboard('{F3}');
  // The arrays must be equally long, so the second F3 may not send item a again.
  await expect.poll(sent).toMatchObject([
    { id: 'a', pieces_per_case: 12 },
    { id: 'c', purchase_price: 24 },
  ]);
  await expect.element(screen.getByText('Changes saved.')).toBeVisible();
  await expect.element(screen.getByLabelText('Search items')).toHaveValue('');
});

test('a letter on a figure searches, and an alternative is gone to from there', async () => {
  const { router, screen, path } = await openItems();
  // Two steps right of the name is Per case, a column of figures, where a letter can't begin a
  // value.
  await userEvent.keyboard('{ArrowRight}{ArrowRight}karanj');
  await expect.element(screen.getByLabelText('Search items')).toHaveValue('karanj');
  await expect.element(screen.getByText('1 item')).toBeVisible();
  // Goes back to the name column, since active gives the text of the current cell.
  await userEvent.keyboard('{Enter}{ArrowLeft}{ArrowLeft}');
  await expect.poll(active).toBe('Karanj Oil 1ltr');
  await expect.poll(() => router.state.location.search).toEqual({ q: 'karanj', at: 'b' });
  await userEvent.keyboard('{Alt>}a{/Alt}');
  const alternatives = screen.getByRole('grid', { name: 'Alternatives to Karanj Oil 1ltr' });
  await expect.element(alternatives).toHaveFocus();
  await expect.element(alternatives.getByText('Urea Gold 50kg')).toBeVisible();
  // The search had left only Karanj Oil, so the list has to bring Urea Gold back before the cursor
  // can stand on it.
  await userEvent.keyboard('{Enter}');
  await expect.poll(active).toBe('Urea Gold 50kg');
  await expect.element(screen.getByRole('grid', { name: 'Items' })).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.poll(path).toBe('/stock/groups/neem?item=c');
});

test('what is found stands in the order of the whole list, and the cursor goes to what was meant', async () => {
  const { screen } = await openItems();
  // The other two are found by what their makers call them.
  await userEvent.keyboard('neem{Enter}');
  // Neem Oil is the second of the three rows found, so a cursor that simply went to the first row
  // would fail here.
  await expect.poll(active).toBe('Neem Oil 1ltr');
  await expect.element(screen.getByLabelText('Search items')).toHaveValue('neem');
  // The pack at the end of each name picks out the name cells.
  const names = screen.getByRole('gridcell', { name: /1ltr|50kg/ });
  expect(names.elements().map(({ textContent }) => textContent)).toEqual([
    'Karanj Oil 1ltr',
    'Neem Oil 1ltr',
    'Urea Gold 50kg',
  ]);
});
