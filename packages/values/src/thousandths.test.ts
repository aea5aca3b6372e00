import { expect, test } from 'vitest';
import { countThousandths, type Thousandths, thousandths, wholeUnits } from './thousandths';

test('thousandths and whole units are turned over, and neither compiles in the place of the other', () => {
  const travelled = thousandths(2500);
  expect([wholeUnits(travelled), countThousandths(travelled), wholeUnits(undefined)]).toEqual([2.5, 2500, 0]);
  // @ts-expect-error A list in whole units doesn't take them as they are.
  const quantity: number = travelled;
  // @ts-expect-error Nor do whole units travel in their place.
  const wrong: Thousandths = 2.5;
  expect([quantity, wrong]).toEqual([2500, 2.5]);
});
