/*
 * Types into number fields in a real browser and checks both what they show and which values they
 * report. A small form keeps the reported figures in state and hands them back as props, so a test
 * sees the whole round from key to value to formatted text. Each test draws its own form and
 * spies, then goes on from wherever the focus lies, so the order of the keys matters.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '~/app/page.css';
import { handleFormKeyDown } from '~/kit/keyboard/enter-navigation';
import { startPageKeys } from '~/kit/keyboard/page-keys';
import { useScreenKeys } from '~/kit/keyboard/screen-keys';
import { formatGridQuantity } from './grid-formats';
import { NumberCell } from './number-cell';

startPageKeys();

const field = (name: string) => page.getByLabelText(name, { exact: true });
const rate = field('Rate');
const hint = page.getByRole('alert');

interface FiguresProps {
  heard: (changed: object) => void;
  save: () => void;
}

function Figures({ heard, save }: FiguresProps) {
  const [figures, setFigures] = useState({ rate: 118, units: 0 });
  useScreenKeys({ save });
  // The spy hears only the changed part, such as { units: 1180 }, and the merge keeps the other
  // figure.
  const change = (changed: Partial<typeof figures>) => {
    heard(changed);
    setFigures(before => ({ ...before, ...changed }));
  };
  return (
    <form onKeyDown={handleFormKeyDown}>
      <NumberCell label="Rate" value={figures.rate} onValue={value => change({ rate: value })} />
      <NumberCell
        label="Units"
        format={formatGridQuantity}
        value={figures.units}
        emptyIsNull
        onValue={value => change({ units: value ?? 0 })}
      />
    </form>
  );
}

/** Two figures of a form, the first of which has the focus. */
async function open() {
  const told = { heard: vi.fn(), save: vi.fn() };
  await render(<Figures {...told} />);
  // The focus selects the whole 118.00, so the first figure typed replaces it instead of joining
  // it.
  rate.element().focus();
  return told;
}

test('a number is kept as typed, in its format elsewhere', async () => {
  const { heard } = await open();
  // Units isn't signed and already holds a point, so the second point and the minus leave no
  // trace.
  await userEvent.keyboard('{Enter}12345.5.-');
  await expect.element(field('Units')).toHaveValue('12345.5');
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  await expect.element(field('Units')).toHaveValue('12,345.5');
  // A figure put in the middle leaves the caret there.
  await userEvent.keyboard('{Tab}{Home}{ArrowRight}99');
  await expect.element(field('Units')).toHaveValue('1992345.5');
  // Only digits and points are kept of a filled text, here 1180.00, which is reported as 1180.
  await userEvent.fill(field('Units'), '₹ 1,180.00 Cr');
  expect(heard).toHaveBeenLastCalledWith({ units: 1180 });
  // A text without a digit is put back and not reported, so the last call is still the one before.
  await userEvent.fill(field('Units'), 'urea');
  expect(heard).toHaveBeenLastCalledWith({ units: 1180 });
  // An emptied Units reports null, which the form turns into 0.
  await userEvent.clear(field('Units'));
  expect(heard).toHaveBeenLastCalledWith({ units: 0 });
});

// Figures behind a refused letter are refused with it, so UR45 doesn't become 45, until something
// such as Backspace ends that run. Backspace then takes back the refused letter and not a figure:
// 12x, Backspace and 3 give 123.
test.each([
  ['a name', 'urea', '118.00'],
  ['a code with figures', 'UR45', '118.00'],
  ['a fraction', '1/2', '1'],
  ['signs', ', +%', '118.00'],
  ['a figure after a rest', 'ng1{Pause}45', '45'],
  ['a figure after a deletion', 'x{Backspace}45', '45'],
  ['a figure whose slip was taken back', '12x{Backspace}3', '123'],
  ['a figure where the caret was moved to', 'ng{Home}2', '2118.00'],
  ['a figure behind an Enter that was meant for another field', 'urea{Enter}2', '118.00'],
])('typed over a rate, %s leaves what a number makes of it', async (_, keys, left) => {
  await open();
  await userEvent.keyboard(keys);
  // The field still has the focus, so a typed 45 stands there as 45 and not as 45.00.
  await expect.element(rate).toHaveValue(left);
});

test.each(['{Enter}', '{Tab}', '{F3}'])('behind a word %s stays once and says why', async key => {
  const { heard, save } = await open();
  await userEvent.keyboard(`urea${key}`);
  await expect.element(hint).toHaveTextContent('A number belongs here');
  await expect.element(rate).toHaveFocus();
  expect(save).not.toHaveBeenCalled();
  // The same key pressed again goes through: the hint goes, and the focus moves on or the save
  // runs.
  await userEvent.keyboard(key);
  await expect.element(hint).not.toBeInTheDocument();
  if (key === '{F3}') expect(save).toHaveBeenCalledOnce();
  else await expect.element(field('Units')).toHaveFocus();
  expect(heard).not.toHaveBeenCalled();
});

test('Ctrl+Z brings back the figure that was typed over, and none of another field', async () => {
  await open();
  const undo = '{Control>}z{/Control}';
  await userEvent.keyboard(`45${undo}`);
  await expect.element(rate).toHaveValue('118.00');
  await userEvent.keyboard('{Control>}y{/Control}');
  await expect.element(rate).toHaveValue('45');
  // One undo removes the 3, and the two that are left over must not reach back into Rate.
  await userEvent.keyboard(`{Enter}3${undo}${undo}${undo}`);
  await expect.element(field('Units')).toHaveValue('');
  await expect.element(field('Units')).toHaveFocus();
  await expect.element(rate).toHaveValue('45.00');
});

// The value shows the sign − but is reported with a plain minus. The prop stays at -0.34 here, so
// the correction lives in the typed text alone: −0.3 first, then -0.35.
test('a figure below zero stays there when it is corrected', async () => {
  const heard = vi.fn();
  await render(<NumberCell label="Round off" signed value={-0.34} onValue={heard} />);
  await expect.element(field('Round off')).toHaveValue('−0.34');
  field('Round off').element().focus();
  await userEvent.keyboard('{End}{Backspace}5');
  expect(heard).toHaveBeenLastCalledWith(-0.35);
});
