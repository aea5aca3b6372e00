import {
  createMemoryHistory,
  createRootRoute,
  createRoute,
  createRouter,
  Outlet,
  RouterProvider,
} from '@tanstack/react-router';
import { useState } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '~/app/page.css';
import { accessibilityFaults } from '~/testing/accessibility';
import { Select } from '../fields/select';
import { TextField } from '../fields/text-field';
import { KeyLegend } from '../legend/key-legend';
import { handleFormKeyDown } from './enter-navigation';
import { registerListState } from './list-states';
import { PageKeys, startPageKeys } from './page-keys';
import { type ScreenKeyBindings, useScreenKeys } from './screen-keys';

let stopPageKeys = () => {};
beforeEach(() => {
  stopPageKeys = startPageKeys();
});
afterEach(() => stopPageKeys());

function Report() {
  return (
    <main id="main-content" tabIndex={-1}>
      <div data-focus-region="filters">
        <input aria-label="From" />
        <input aria-label="Find" data-autofocus="" defaultValue="ram" />
      </div>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: it stands for a grid. */}
      <div data-focus-region="list" tabIndex={0} title="Sales" />
      <div data-focus-region="list">
        <button type="button">Purchases</button>
      </div>
      <textarea aria-label="Note" defaultValue="As agreed" />
    </main>
  );
}

test('wherever the focus is, the keys of filters and list lead there', async () => {
  const screen = await render(<Report />);
  await userEvent.keyboard('{Control>}{ArrowUp}{/Control}');
  await expect.element(screen.getByLabelText('Find')).toHaveFocus();
  await userEvent.keyboard('{Control>}{ArrowDown}{/Control}');
  await expect.element(screen.getByTitle('Sales')).toHaveFocus();
  await userEvent.keyboard('{Control>}{ArrowDown}{/Control}');
  await expect.element(screen.getByRole('button', { name: 'Purchases' })).toHaveFocus();
  await userEvent.keyboard('{Control>}{ArrowDown}{/Control}');
  await expect.element(screen.getByTitle('Sales')).toHaveFocus();
});

test('Escape stops editing, then lets go of the field; a text of several lines it leaves alone', async () => {
  const screen = await render(<Report />);
  const find = screen.getByLabelText('Find');
  await userEvent.keyboard('{Control>}{ArrowUp}{/Control}{End}{Escape}');
  await expect.element(find).toHaveFocus();
  await expect.element(find).toHaveSelection('ram');
  await userEvent.keyboard('{Escape}');
  await expect.element(screen.getByRole('main')).toHaveFocus();

  screen.getByLabelText('Note').element().focus();
  await userEvent.keyboard('{Escape}{Escape}');
  await expect.element(screen.getByLabelText('Note')).toHaveFocus();
});

function Form() {
  const box = (left: number, top: number) =>
    ({ position: 'absolute', left, top, width: 90, height: 20 }) as const;
  return (
    <form onKeyDown={handleFormKeyDown}>
      <input aria-label="Middle" style={box(110, 0)} />
      <input aria-label="Below left" style={box(0, 40)} />
      <input aria-label="Below, a little lower" style={box(120, 47)} />
      <input aria-label="Far below" style={box(110, 56)} />
      <input type="number" aria-label="Number" defaultValue="5" style={box(110, 90)} />
      <select aria-label="One choice" style={box(0, 120)}>
        <option value="">None</option>
        <option value="a">Godown A</option>
      </select>
      <select aria-label="Chosen" defaultValue="a" style={box(0, 150)}>
        <option value="a">A</option>
        <option value="b">B</option>
      </select>
    </form>
  );
}

test('arrows go to the nearest field of the next row, and change no number at the edge', async () => {
  const screen = await render(<Form />);
  await userEvent.keyboard('{Tab}{ArrowDown}');
  await expect.element(screen.getByLabelText('Below, a little lower')).toHaveFocus();
  screen.getByLabelText('Number').element().focus();
  await userEvent.keyboard('{ArrowUp}');
  await expect.element(screen.getByLabelText('Far below')).toHaveFocus();
  await expect.element(screen.getByLabelText('Number')).toHaveValue(5);
});

test('an amount stays as typed, whichever arrow is pressed and wherever the mouse wheel turns', async () => {
  const screen = await render(<TextField label="Amount" type="number" step="0.01" />);
  const amount = screen.getByLabelText('Amount');
  await userEvent.type(amount, '1500{ArrowDown}{ArrowDown}');
  await userEvent.wheel(amount, { direction: 'down' });
  await userEvent.keyboard('0');
  await expect.element(amount).toHaveValue(15000);
});

test('Enter takes the only choice of a select and goes on by itself', async () => {
  const screen = await render(<Form />);
  screen.getByLabelText('Number').element().focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByLabelText('Chosen')).toHaveFocus();
  await expect.element(screen.getByLabelText('One choice')).toHaveValue('a');
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByLabelText('Chosen')).toHaveFocus();
});

function Screen({ bindings }: { bindings: ScreenKeyBindings }) {
  useScreenKeys(bindings);
  return (
    <main id="main-content" tabIndex={-1}>
      <input aria-label="Name" defaultValue="Ram Traders" />
      <KeyLegend keys={['save', 'print']} />
    </main>
  );
}

test('a print pressed while the list loads runs once it has loaded; a save does not wait', async () => {
  const list = {};
  registerListState(list, { rows: 0, loading: true });
  const print = vi.fn();
  const save = vi.fn();
  await render(<Screen bindings={{ print, save }} />);
  await userEvent.keyboard('{F10}{F3}');
  expect([print.mock.calls.length, save.mock.calls.length]).toEqual([0, 1]);
  registerListState(list, { rows: 3, loading: false });
  await expect.poll(() => print).toHaveBeenCalledOnce();
  registerListState(list, null);
});

test('Escape first stops editing and then goes back; a text keeps the key that deletes a word', async () => {
  const ran: string[] = [];
  const job = (name: string) => () => void ran.push(name);
  stopPageKeys();
  const bindings = {
    back: job('back'),
    stopEdit: job('stop'),
    delete: { run: job('delete'), when: () => true },
  };
  await render(<Screen bindings={bindings} />);
  await userEvent.keyboard('{Tab}{End}{Escape}{Control>}{Delete}{/Control}');
  await userEvent.keyboard('{Control>}a{/Control}{Escape}');
  expect(ran).toEqual(['stop', 'back']);
});

test('a press on the legend does what the key does and leaves the focus in the field', async () => {
  const save = vi.fn();
  const screen = await render(<Screen bindings={{ save }} />);
  await userEvent.keyboard('{Tab}');
  await userEvent.click(screen.getByRole('button', { name: 'F3 Save' }));
  expect(save).toHaveBeenCalledOnce();
  await expect.element(screen.getByLabelText('Name')).toHaveFocus();
});

test('for a finger the legend is a bar of buttons that stay where they are', async () => {
  document.documentElement.dataset.input = 'touch';
  const save = vi.fn();
  const screen = await render(<Screen bindings={{ save, new: () => {} }} />);
  const bar = screen.getByRole('toolbar', { name: 'Actions' });
  const buttons = () =>
    bar
      .getByRole('button')
      .elements()
      .map(button => button.textContent);
  expect(buttons()).toEqual(['Save', 'New']);
  await userEvent.click(bar.getByRole('button', { name: 'Save' }));
  expect(save).toHaveBeenCalledOnce();
  await screen.rerender(<Screen bindings={{ save: { run: save, enabled: false }, new: () => {} }} />);
  await expect.element(bar.getByRole('button', { name: 'Save' })).toBeDisabled();
  expect(buttons()).toEqual(['Save', 'New']);
  delete document.documentElement.dataset.input;
});

function routerOf(screens: Record<string, () => React.ReactNode>) {
  const root = createRootRoute({
    component: () => (
      <main id="main-content" tabIndex={-1}>
        <PageKeys />
        <Outlet />
      </main>
    ),
  });
  const routes = Object.entries(screens).map(([path, component]) =>
    createRoute({ getParentRoute: () => root, path, component }),
  );
  return createRouter({ routeTree: root.addChildren(routes), history: createMemoryHistory() });
}

test('every new screen gets the focus at its start; other choices on the same one leave it', async () => {
  const router = routerOf({
    '/': () => <input aria-label="Name" data-autofocus="" />,
    '/day-book': () => (
      <>
        <h1>Day book</h1>
        <input aria-label="From" />
      </>
    ),
  });
  const screen = await render(<RouterProvider router={router} />);
  await expect.element(screen.getByLabelText('Name')).toHaveFocus();
  await router.navigate({ href: '/day-book' });
  await expect.element(screen.getByRole('heading')).toHaveFocus();
  await userEvent.keyboard('{Tab}');
  await router.navigate({ href: '/day-book/?from=2024-04-01' });
  await expect.element(screen.getByLabelText('From')).toHaveFocus();
});

function Choices({ inAddress = false }) {
  const [category, setCategory] = useState('');
  const setLater = (value: string) => void setTimeout(() => setCategory(value));
  return (
    <form onKeyDown={handleFormKeyDown}>
      <input aria-label="Name" />
      <Select
        aria-label="Category"
        required
        value={category}
        onValueChange={inAddress ? setLater : setCategory}
        options={['', 'Seeds', 'Pesticides', 'Bio pesticides'].map(value => ({ value, label: value }))}
      />
      <input aria-label="HSN" />
    </form>
  );
}

test.each([
  ['arrows', '{ArrowDown}{ArrowDown}{Enter}3808', 'Pesticides', '3808'],
  ['letters', 'bio p{Enter}3808', 'Bio pesticides', '3808'],
  ['letters and Tab', 'p{Tab}3808', 'Pesticides', '3808'],
  ['Escape, F2 and End', '{Escape}{F2}{End}{Enter}3808', 'Bio pesticides', '3808'],
  ['Escape and letters on the closed field', '{Escape}bio p{Enter}3808', 'Bio pesticides', '3808'],
  ['Enter alone', '{Enter}3808', '', ''],
])(
  'a list that Enter reaches opens; by %s a choice is made and no key after it is lost',
  async (_, keys, category, hsn) => {
    const screen = await render(<Choices />);
    await userEvent.keyboard(`{Tab}neem{Enter}${keys}`);
    await expect.element(screen.getByLabelText('Category')).toHaveValue(category);
    await expect.element(screen.getByLabelText('HSN')).toHaveValue(hsn);
  },
);

test('Enter takes no choice that nobody has gone to, and says how to take one', async () => {
  const screen = await render(<Choices />);
  await userEvent.keyboard('{Tab}neem{Enter}{Enter}');
  await expect
    .element(screen.getByRole('listbox'))
    .toHaveTextContent('Go to a choice with ↓, or type its name.');
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await expect.element(screen.getByLabelText('Category')).toHaveValue('Seeds');
});

test('a choice goes on to the next field also where the screen takes it up a moment later', async () => {
  const screen = await render(<Choices inAddress />);
  await userEvent.keyboard('{Tab}neem{Enter}{ArrowDown}{Enter}3808');
  await expect.element(screen.getByLabelText('HSN')).toHaveValue('3808');
  await expect.element(screen.getByLabelText('Category')).toHaveValue('Seeds');
});

test('a name that nothing has chooses nothing, though the screen takes up its first letter a moment later', async () => {
  const screen = await render(<Choices inAddress />);
  await userEvent.keyboard('{Tab}{Tab}px{Enter}');
  await expect.element(screen.getByRole('listbox')).toHaveTextContent('No choice begins with “px”.');
  await expect.element(screen.getByLabelText('Category')).toHaveValue('');
});

test('a press opens the same list, and a second one closes it', async () => {
  const screen = await render(<Choices />);
  const category = screen.getByLabelText('Category');
  await userEvent.click(category);
  await expect.element(screen.getByRole('listbox')).toBeVisible();
  expect(await accessibilityFaults()).toEqual([]);
  await userEvent.click(category);
  await expect.element(screen.getByRole('listbox')).not.toBeInTheDocument();
  await userEvent.click(category);
  await userEvent.click(screen.getByRole('listbox').getByText('Seeds'));
  await expect.element(category).toHaveValue('Seeds');
  await expect.element(category).toHaveFocus();
});

test.each(['sto', 'stores', '{F2}stores'])(
  'Enter goes on behind %s only where a choice begins so',
  async keys => {
    const screen = await render(
      <form onKeyDown={handleFormKeyDown}>
        <Kinds />
        <input aria-label="Next" />
      </form>,
    );
    await userEvent.keyboard(`{Tab}${keys}{Enter}`);
    if (keys === 'sto') await expect.element(screen.getByLabelText('Next')).toHaveFocus();
    else await expect.element(screen.getByRole('listbox')).toHaveTextContent('or type its name.');
  },
);

function Kinds() {
  const [kind, setKind] = useState('Sales');
  const options = ['Sales', 'Sales returns', 'Stock'].map(value => ({ value, label: value }));
  return <Select aria-label="Kind" value={kind} onValueChange={setKind} options={options} />;
}

test.each([
  ['sales', 'Sales'],
  ['sales r', 'Sales returns'],
  ['{F2}sales{Tab}', 'Sales'],
  ['{F2}sales r{Tab}', 'Sales returns'],
  ['stores', 'Sales'],
  ['{F2}stores{Tab}', 'Sales'],
  ['stores{Enter}{ArrowDown}{ArrowDown}{Enter}', 'Sales returns'],
])(
  'a typed name chooses what it names as a whole, and nothing where nothing has it: %s',
  async (keys, chosen) => {
    const screen = await render(
      <form onKeyDown={handleFormKeyDown}>
        <Kinds />
      </form>,
    );
    await userEvent.keyboard(`{Tab}${keys}`);
    await expect.element(screen.getByLabelText('Kind')).toHaveValue(chosen);
  },
);

/** As most screens have it: "Choose" is offered only as long as nothing is chosen. */
function Types() {
  const [type, setType] = useState('');
  const types = ['Seeds purchase', 'Fertilizers purchase', 'Fertilizers purchase return'];
  const offered = type ? types : ['', ...types];
  return (
    <form onKeyDown={handleFormKeyDown}>
      <input aria-label="Party" />
      <Select
        aria-label="Type"
        required
        value={type}
        onValueChange={setType}
        options={offered.map(value => ({ value, label: value || 'Choose' }))}
      />
      <input aria-label="Date" />
    </form>
  );
}

test.each([
  ['fert return', '{Enter}'],
  ['fert return', '{Tab}'],
  ['fert return', '{Shift>}{Tab}{/Shift}'],
  ['fert return', '{F3}'],
  ['{F2}fert return', '{Enter}'],
  ['{F2}fert return', '{Tab}'],
  ['{F2}fert return', '{Shift>}{Tab}{/Shift}'],
])('%s chooses nothing where no choice is called so, and %s says it', async (keys, leave) => {
  const screen = await render(<Types />);
  await userEvent.keyboard(`{Tab}{Tab}${keys}${leave}`);
  await expect.element(screen.getByRole('listbox')).toHaveTextContent('No choice begins with “fert return”.');
  await expect.element(screen.getByLabelText('Type')).toHaveFocus();
  await expect.element(screen.getByLabelText('Type')).toHaveValue('');
});

test.each([
  ['f{Pause}e{Pause}r{Pause}t', 'Fertilizers purchase'],
  ['s{Pause}e{Pause}e{Pause}d{Pause}s{Pause} {Pause}p', 'Seeds purchase'],
  ['{F2}f{Pause}e{Pause}r{Pause}t', 'Fertilizers purchase'],
  ['fery{Backspace}tilizers purchase r', 'Fertilizers purchase return'],
  ['{F2}fery{Backspace}tilizers purchase r', 'Fertilizers purchase return'],
  ['xyz{Pause}seeds', 'Seeds purchase'],
])('a type is chosen by %s, and the next key is the next field’s', async (keys, type) => {
  const screen = await render(<Types />);
  await userEvent.keyboard(`{Tab}{Tab}${keys}{Tab}3112`);
  await expect.element(screen.getByLabelText('Type')).toHaveValue(type);
  await expect.element(screen.getByLabelText('Date')).toHaveValue('3112');
});

function TypesScreen({ bindings }: { bindings: ScreenKeyBindings }) {
  useScreenKeys(bindings);
  return <Types />;
}

test('a key that leads elsewhere closes an open list first', async () => {
  const hold = vi.fn();
  const screen = await render(<TypesScreen bindings={{ hold }} />);
  await userEvent.keyboard('{Tab}{Tab}{F2}{F7}');
  expect(hold).toHaveBeenCalledOnce();
  await expect.element(screen.getByRole('listbox')).not.toBeInTheDocument();
  await expect.element(screen.getByLabelText('Type')).toHaveFocus();
});

test.each([
  [true, 'Seeds purchase'],
  [false, ''],
])('a print key settles what stands in the fields only where it saves: %s', async (saves, type) => {
  const print = vi.fn();
  const screen = await render(<TypesScreen bindings={{ print: { run: print, saves } }} />);
  await userEvent.keyboard('{Tab}{Tab}{F2}seeds{F10}');
  expect(print).toHaveBeenCalledOnce();
  await expect.element(screen.getByLabelText('Type')).toHaveValue(type);
});
