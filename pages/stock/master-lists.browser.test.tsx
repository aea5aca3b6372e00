/*
 * Drives the lists of companies, technical names and packings and the opening stock screen in a
 * browser. Each test opens the app at a path with prepared answers and waits for what the screen
 * shows; where something is saved, it compares the bodies that were sent with those expected.
 * Answers given as functions read local variables when they are called, so a test can change what
 * the next read returns. Keys go to whatever holds the focus, which is why a test waits for the
 * screen to be ready before it types.
 */
import {
  listItemCompanies,
  listTechnicalNames,
  saveItemCompanies,
  saveTechnicalNames,
} from '@zarvo/native-contract/books/item-names/item-names';
import { listItems } from '@zarvo/native-contract/books/items/items';
import {
  type OpeningLot,
  readOpeningLots,
  saveOpeningLots,
} from '@zarvo/native-contract/books/opening-stock/opening-lots';
import { listPackings, type Packing, savePackings } from '@zarvo/native-contract/books/packings/packings';
import { Refusal } from '@zarvo/service/refusal';
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '~/app/page.css';
import { announceDataChanged } from '~/runtime/books/data-changes';
import { accessibilityFaults } from '~/testing/accessibility';
import { answered, lateAnswer } from '~/testing/answered';
import { closeApp, openApp } from '~/testing/open-app';
import { stockItem } from './testing/stock-item';

// Each test opens an app of its own, so the last one is closed before the next begins.
afterEach(closeApp);

test('companies are renamed, merged, deleted and added in one save, which is asked about first', async () => {
  // The numbers are counts of groups. OLD has none, so it can be deleted, while the others can
  // only be renamed or merged.
  const names = { ACME: 4, 'ACME AGRO': 1, OLD: 0, ZEN: 2 };
  const data = Object.entries(names).map(([name, groups]) => ({ id: name, name, groups }));
  const { screen, sent, path } = await openApp('/stock/companies', {
    answers: [answered(listItemCompanies, { data }), answered(saveItemCompanies, undefined)],
  });
  await expect.element(screen.getByText('4 companies')).toBeVisible();
  await expect.element(screen.getByRole('grid', { name: 'Companies' })).toHaveFocus();
  // The cursor begins on ACME, whose 4 groups forbid its deletion.
  await userEvent.keyboard('{Control>}{Delete}{/Control}');
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent(
      "ACME is the company of 4 groups: type another company's name on it to merge it there.",
    );
  // Ctrl+Delete moves the cursor down even when it is refused, so acme is typed on ACME AGRO and
  // merges it. Then OLD is struck, ZEN becomes ZEN CROP, F9 adds NEO, and F3 brings up the
  // question because one row merges.
  await userEvent.keyboard('acme{Enter}{Control>}{Delete}{/Control}zen crop{Enter}{F9}neo{F3}');
  await expect.element(screen.getByRole('button', { name: 'Cancel' })).toHaveFocus();
  await expect
    .element(screen.getByRole('dialog', { name: 'Merge this company?' }))
    .toHaveTextContent('ACME AGRO into ACME: 1 group moves with its items, and ACME AGRO leaves the list.');
  // Nothing may reach the books before the question is answered, not even the changes that have no
  // part in the merge.
  expect(sent(saveItemCompanies)).toEqual([]);
  // One Tab leads from Cancel to the button that merges and saves.
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(screen.getByText('Companies saved.')).toBeVisible();
  // One step for each touched row, in the order of the list; ACME is absent because nothing
  // changed on it. A merge carries only the two ids, and the new name has no id.
  expect(sent(saveItemCompanies).map(({ body }) => body)).toEqual([
    {
      companies: [
        { id: 'ACME AGRO', merge_into: 'ACME' },
        { id: 'OLD', delete: true },
        { id: 'ZEN', name: 'ZEN CROP' },
        { name: 'NEO' },
      ],
    },
  ]);
  await expect.element(screen.getByRole('grid')).toHaveFocus();
  // The prepared answer still lists ACME first. ArrowRight leaves the editable name, and Enter
  // then opens the groups of that company.
  await userEvent.keyboard('{Control>}{Home}{/Control}{ArrowRight}{Enter}');
  await expect.poll(path).toBe('/stock/groups?company=ACME');
});

test('a company that was renamed stays where it is until the cursor leaves it', async () => {
  // Maps each id to its present name. Saves write into it, so the next read returns what was
  // saved.
  const names = new Map(['ACME', 'BAYLEAF', 'CROPS', 'DELTA'].map(name => [name, name]));
  const { screen, sent } = await openApp('/stock/companies', {
    answers: [
      answered(listItemCompanies, () => {
        const data = [...names].map(([id, name]) => ({ id, name, groups: 1 }));
        // Sorted by name, so a fresh read puts ZEN last, although the grid is expected to keep it
        // first while the cursor is on it.
        return { data: data.sort((a, b) => (a.name < b.name ? -1 : 1)) };
      }),
      answered(saveItemCompanies, ({ body }) => {
        // Takes up renames only: an added name has no id, and a merge or a deletion has no name.
        for (const change of body.companies) {
          if ('name' in change && change.id) names.set(change.id, change.name);
        }
      }),
    ],
  });
  const grid = screen.getByRole('grid', { name: 'Companies' });
  await expect.element(screen.getByText('4 companies')).toBeVisible();
  await expect.element(grid).toHaveFocus();
  const first = () =>
    screen
      .getByRole('row')
      .elements()
      .slice(0, 2)
      .map(row => row.textContent);
  await userEvent.keyboard('zen{F3}');
  await expect.element(screen.getByText('Companies saved.')).toBeVisible();
  // A row's text is its name followed by its count of groups, so ZEN with 1 group reads ZEN1.
  expect(first()).toEqual(['ZEN1', 'BAYLEAF1']);
  // The step down has to reach BAYLEAF. Had the list been sorted at once, the cursor would stand
  // on ZEN at the end, and bay leaf would not be typed on that row.
  await userEvent.keyboard('{ArrowDown}bay leaf{F3}');
  // Waits until the second save has reached the answer function, after which the number of saves
  // can be counted.
  await expect.poll(() => names.get('BAYLEAF')).toBe('BAY LEAF');
  expect(sent(saveItemCompanies)).toHaveLength(2);
  expect(names.get('ACME')).toBe('ZEN');
});

test('technical names show the ingredients that they state, until others are typed', async () => {
  // The books state no ingredients here, so the NEEM that the grid shows is drawn from the name
  // NEEM 1% EC.
  const data = [{ id: 't1', name: 'NEEM 1% EC', groups: 0, ingredients: [] }];
  const { screen, sent } = await openApp('/stock/technical-names', {
    answers: [answered(listTechnicalNames, { data }), answered(saveTechnicalNames, undefined)],
  });
  await expect.element(screen.getByRole('gridcell', { name: 'NEEM', exact: true })).toBeVisible();
  expect(await accessibilityFaults('main')).toEqual([]);
  // Case and hyphen do not make another ingredient: neem oil and Neem-Oil become one NEEM OIL, and
  // three typed entries are sent as two.
  await userEvent.keyboard('{ArrowRight}neem oil + Neem-Oil + karanj{F3}');
  await expect.element(screen.getByText('Technical Names saved.')).toBeVisible();
  expect(sent(saveTechnicalNames).map(({ body }) => body)).toEqual([
    { technical_names: [{ id: 't1', name: 'NEEM 1% EC', ingredients: ['NEEM OIL', 'KARANJ'] }] },
  ]);
});

test('a packing without its size is not saved, and one in use is not deleted', async () => {
  const data: Packing[] = [
    { id: 'p1', label: '500ML', quantity: 500, unit: 'ml', items: 3 },
    { id: 'p2', label: 'TIN', quantity: 5, unit: 'kg', items: 0 },
  ];
  const { screen, sent } = await openApp('/stock/packings', {
    answers: [answered(listPackings, { data }), answered(savePackings, undefined)],
  });
  await expect.element(screen.getByText('2 packings')).toBeVisible();
  await userEvent.keyboard('{Control>}{Delete}{/Control}');
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent('500ML is the packing of 3 items; it stays. Rename it instead.');
  // The refused deletion has moved the cursor to TIN, which no item uses, so the same key strikes
  // it. F9 then adds an empty row.
  await userEvent.keyboard('{Control>}{Delete}{/Control}{F9}');
  await expect.element(screen.getByRole('textbox', { name: 'Packing' })).toHaveFocus();
  // The empty row brings no complaint until it is saved.
  await expect.element(screen.getByText(/Enter how much/)).not.toBeInTheDocument();
  await userEvent.keyboard('bag{F3}');
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent('BAG: Enter how much one pack holds, more than zero.');
  // End goes to the last column, and two steps left reach the size. 1e300 is a valid number and is
  // stopped only by the upper limit; the letter k is enough to choose kg.
  await userEvent.keyboard('{End}{ArrowLeft}{ArrowLeft}1e300{Enter}k{Enter}{F3}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('BAG: One pack holds up to 10,00,000.');
  await userEvent.keyboard('{End}{ArrowLeft}{ArrowLeft}50{Enter}{F3}');
  await expect.element(screen.getByText('Packings saved.')).toBeVisible();
  expect(sent(savePackings).map(({ body }) => body)).toEqual([
    {
      packings: [
        { id: 'p2', delete: true },
        { label: 'BAG', quantity: 50, unit: 'kg' },
      ],
    },
  ]);
});

test('opening stock is changed only once its lots are there, and keeps those that others add', async () => {
  const lot = { stock_batch: 'b1', batch: 'B1', manufactured: '', expiry: '', quantity: 4, on_hand: 4 };
  const lots = [{ ...lot, id: 'l1', lines: 0, out: 0 }];
  const batch = { id: 'b1', number: 'B1', manufacturing_date: '', expiry_date: '', closing_stock: 4 };
  const items = [stockItem({ batches: [{ ...batch, opening_stock: 4 }] })];
  // Read at each answer, so the test can turn the refusal into lots without opening the app again.
  let isReady = false;
  const { screen, sent } = await openApp('/stock/opening-stock?product=neem1', {
    answers: [
      answered(listItems, items),
      answered(readOpeningLots, () =>
        isReady
          ? { data: { declared_quantity: 4, allocated_quantity: 4, difference: 0, lots } }
          : new Refusal(400, 'The books are busy.'),
      ),
      answered(saveOpeningLots, undefined),
    ],
  });
  await expect.element(screen.getByRole('alert')).toHaveTextContent('The books are busy.');
  await userEvent.click(screen.getByRole('gridcell', { name: '4' }));
  // Without the lots, neither typing over the quantity nor F9 may change anything.
  await userEvent.keyboard('9{Enter}{F9}');
  await expect.element(screen.getByText(/stock change/)).not.toBeInTheDocument();
  // Still the single row, batch B1 followed by its quantity 4.
  await expect.element(screen.getByRole('row')).toHaveTextContent('B14');

  isReady = true;
  // Makes the screen read again, and this time the lots are there.
  announceDataChanged();
  await expect.element(screen.getByRole('button', { name: 'Add batch' }).first()).toBeVisible();
  await userEvent.keyboard('{F9}N1{Enter}{End}7{Enter}');
  // Stands for a lot that somebody else adds after the screen has read its own. The save sends the
  // whole list, so B2 has to be in it beside B1 and N1.
  lots.push({ ...lot, id: 'l2', stock_batch: 'b2', batch: 'B2', lines: 0, out: 0 });
  await userEvent.keyboard('{F3}');
  await expect.element(screen.getByText('Opening stock saved.')).toBeVisible();
  expect(sent(saveOpeningLots)[0]?.body).toMatchObject([
    { batch: 'B1' },
    { batch: 'B2' },
    { batch: 'N1', quantity: 7 },
  ]);
});

test('opening stock that was saved without an answer is not added once more', async () => {
  const lots: OpeningLot[] = [];
  const { screen, sent } = await openApp('/stock/opening-stock?product=neem1', {
    answers: [
      answered(listItems, [stockItem()]),
      answered(readOpeningLots, () => ({
        data: { declared_quantity: 0, allocated_quantity: 0, difference: 0, lots },
      })),
      answered(saveOpeningLots, ({ body: [lot] }) => {
        // The first save stores the lot and still answers with a refusal, as when the answer is
        // lost on its way. A later one finds a lot there and is accepted without storing another.
        if (lots.length || !lot) return undefined;
        lots.push({ ...lot, id: 'l1', stock_batch: 'b1', lines: 0, out: 0, on_hand: 7 });
        return new Refusal(502, 'No answer came.');
      }),
    ],
  });
  await expect.element(screen.getByRole('button', { name: 'Add batch' }).first()).toBeVisible();
  await userEvent.keyboard('{F9}N1{Enter}{End}7{Enter}{F3}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('No answer came.');
  await userEvent.keyboard('{F3}');
  await expect.element(screen.getByText('Opening stock saved.')).toBeVisible();
  // The second save recognises the stored N1 and names it by its id l1, so the 7 are not entered
  // twice.
  expect(sent(saveOpeningLots)[1]?.body).toMatchObject([{ id: 'l1', batch: 'N1', quantity: 7 }]);
});

test('while its answers are on their way, opening stock shows neither codes nor counts', async () => {
  // Neither promise is ever settled, so the screen stays in its loading state throughout the test.
  const { screen } = await openApp('/stock/opening-stock?product=neem1', {
    answers: [
      answered(listItems, () => lateAnswer<never>().promise),
      answered(readOpeningLots, () => lateAnswer<never>().promise),
    ],
  });
  await expect.element(screen.getByRole('combobox', { name: 'Item' })).toHaveTextContent('Loading…');
  await expect.element(screen.getByRole('grid')).toHaveTextContent('Loading…');
  // Neither the bare code from the address nor a count of zero may stand in for what is not known
  // yet.
  await expect.element(screen.getByText(/neem1|0 batches/)).not.toBeInTheDocument();
});

test('opening stock is typed batch by batch, and goes back to the group with a warning', async () => {
  // Of the 10 that were opened 4 are on hand, so 6 have gone out.
  const lot = { stock_batch: 'b1', batch: 'B7', manufactured: '', expiry: '', quantity: 10, on_hand: 4 };
  const { screen, sent, path } = await openApp('/stock/opening-stock?product=neem1&group=neem', {
    answers: [
      answered(listItems, [stockItem({ quantity_on_hand: 9 })]),
      answered(readOpeningLots, {
        data: {
          declared_quantity: 15,
          allocated_quantity: 10,
          difference: 5,
          lots: [{ ...lot, id: 'l1', lines: 3, out: 6 }],
        },
      }),
      answered(saveOpeningLots, undefined),
    ],
  });
  // The declared 15 less the 10 held in batches leaves 5.
  await expect.element(screen.getByText('Batches hold 10, 5 short')).toBeVisible();
  await expect.element(screen.getByRole('grid', { name: 'Opening batches' })).toHaveFocus();
  expect(await accessibilityFaults('main')).toEqual([]);
  await userEvent.keyboard('{Control>}{Delete}{/Control}');
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent('Batch B7 is on 3 bill or stock lines; it stays in the opening stock');
  // Three steps right lead from the batch past both dates to its quantity. A quantity of 5 is less
  // than the 6 that have gone out, which brings the warning.
  await userEvent.keyboard('{Control>}{Home}{/Control}{ArrowRight}{ArrowRight}{ArrowRight}5{Enter}');
  await expect.element(screen.getByText('6 have gone out of batch B7 on bills')).toBeVisible();
  // The 5 is corrected to 8 and batch N1 is added with 12. Dates are read day first, so 1/6/26
  // becomes 2026-06-01; ArrowRight passes over the expiry.
  await userEvent.keyboard('{Backspace}8{F9}n1{Enter}1/6/26{Enter}{ArrowRight}12{Enter}');
  // 8 and 12 make 20, which is 5 more than the declared 15.
  await expect.element(screen.getByText('Opening 15 → 20 · stock change +5')).toBeVisible();
  await userEvent.keyboard('{Escape}{Escape}');
  const question = screen.getByRole('alertdialog', { name: /^This screen has unsaved changes/ });
  await expect.element(question).toBeVisible();
  // Escape closes the question without leaving, and the edits are still there for F3 to save.
  await userEvent.keyboard('{Pause}{Escape}');
  await expect.element(question).not.toBeInTheDocument();
  await userEvent.keyboard('{F3}');
  await expect.element(screen.getByText('Opening stock saved. (Esc returns to the group)')).toBeVisible();
  expect(sent(saveOpeningLots).map(({ body }) => body)).toEqual([
    [
      { id: 'l1', stock_batch: 'b1', batch: 'B7', manufactured: '', expiry: '', quantity: 8 },
      { stock_batch: '', batch: 'N1', manufactured: '2026-06-01', expiry: '', quantity: 12 },
    ],
  ]);
  // With nothing unsaved, the same two keys now leave without a question, for the group in the
  // address and the item within it.
  await userEvent.keyboard('{Escape}{Escape}');
  await expect.poll(path).toBe('/stock/groups/neem?item=neem1');
});
