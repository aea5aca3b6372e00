import { listPlaces, type Place, savePlaces } from '@zarvo/native-contract/books/places/places';
import { Refusal } from '@zarvo/service/refusal';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '~/app/page.css';
import { accessibilityFaults } from '~/testing/accessibility';
import { answered } from '~/testing/answered';
import { openApp } from '~/testing/open-app';

async function openPlaces(...names: string[]) {
  const places = names.map((name, index) => ({ id: `p${index}`, name }));
  // Each message refuses one save and is used up by it, so the next attempt goes through.
  const failures: string[] = [];
  const open = await openApp('/accounts/places', {
    answers: [
      answered(listPlaces, () => ({ data: places })),
      answered(savePlaces, ({ body }) => {
        const message = failures.pop();
        if (message) return new Refusal(400, message);
        // The saved places come back sorted and under new ids, so the page can find its rows again
        // only by their names.
        const saved = body.names.toSorted().map(name => ({ id: `s${name}`, name }));
        // Changed in place, because the stubs and the tests all hold this same array.
        places.splice(0, places.length, ...saved);
        return undefined;
      }),
    ],
  });
  const saved = () => open.sent(savePlaces).map(({ body }) => body.names);
  await expect.element(open.screen.getByRole('grid', { name: 'Places' })).toHaveFocus();
  return { ...open, places, failures, saved };
}

test('places are added, changed and deleted by keys; one added elsewhere meanwhile stays', async () => {
  const { screen, places, saved } = await openPlaces('BAPATLA', 'GUNTUR');
  await expect.element(screen.getByText('2 places')).toBeVisible();
  // The spaces around and inside the first name are surplus: it is saved as OLD TOWN. The second
  // name is refused, since GUNTUR is listed in capitals.
  await userEvent.keyboard('{F9} old   town {Enter}{F9}guntur{Enter}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('GUNTUR is already listed.');
  // A place that is to be deleted leaves its name to another.
  await userEvent.keyboard('{Escape}{ArrowUp}{ArrowUp}{Control>}{Delete}{/Control}{ArrowDown}guntur{Enter}');
  await expect.element(screen.getByText('1 to delete')).toBeVisible();
  expect(await accessibilityFaults('main')).toEqual([]);
  // Comes after the page has read its list, so only a fresh read during the save can bring it in.
  places.push({ id: 'p9', name: 'REPALLE' });
  await userEvent.keyboard('{F3}');
  await expect.element(screen.getByText('Places saved.')).toBeVisible();
  // The old GUNTUR is gone and the new one stands last: places from the books come first, added
  // ones behind them.
  expect(saved()).toEqual([['BAPATLA', 'REPALLE', 'OLD TOWN', 'GUNTUR']]);
  await expect.element(screen.getByRole('button', { name: 'Discard' })).not.toBeInTheDocument();
});

test('a name typed over a place stays when another computer removes that place', async () => {
  const { screen, places, saved } = await openPlaces('BAPATLA', 'REPAL', 'TENALI');
  await userEvent.keyboard('{ArrowDown}repalle{Enter}');
  // Takes REPAL out of the books while its row on the page already reads REPALLE.
  places.splice(1, 1);
  await userEvent.keyboard('{F9}adoni{F3}');
  await expect.element(screen.getByText('Places saved.')).toBeVisible();
  // REPALLE no longer replaces a listed place, so it goes out behind TENALI like an added one.
  expect(saved()).toEqual([['BAPATLA', 'TENALI', 'REPALLE', 'ADONI']]);
  // The cursor stays on what was saved, wherever the list has put it.
  await expect.element(screen.getByRole('gridcell', { selected: true })).toHaveTextContent('ADONI');
});

test('a refused save says why and loses nothing', async () => {
  const { screen, failures, saved } = await openPlaces('BAPATLA');
  failures.push('The books are busy.');
  await userEvent.keyboard('bhattiprolu{Enter}{F3}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('Not saved — The books are busy.');
  await expect.element(screen.getByRole('gridcell')).toHaveTextContent('BHATTIPROLU');
  await userEvent.keyboard('{F3}');
  await expect.element(screen.getByText('Places saved.')).toBeVisible();
  // The second F3 sends the same names with nothing retyped, so the refusal left the change
  // standing.
  expect(saved()).toEqual([['BHATTIPROLU'], ['BHATTIPROLU']]);
});

test('whoever types before the places have come changes the first of them', async () => {
  // The promise runs its function at once, so `come` is the real resolver before the page opens;
  // the empty function only gives it a starting value.
  let come = () => {};
  const places = new Promise<{ data: Place[] }>(resolve => {
    come = () => resolve({ data: [{ id: 'p0', name: 'BAPATLA' }] });
  });
  const { screen } = await openApp('/accounts/places', {
    answers: [answered(listPlaces, () => places)],
  });
  await expect.element(screen.getByRole('grid', { name: 'Places' })).toHaveFocus();
  // Half the name is typed before the list arrives and half after it. Both must end up in one
  // cell, over BAPATLA.
  await userEvent.keyboard('bhatti');
  come();
  await userEvent.keyboard('prolu{Enter}');
  await expect.element(screen.getByRole('gridcell')).toHaveTextContent('BHATTIPROLU');
});

test('an empty copy of the books does not ask for a first place', async () => {
  const { screen } = await openApp('/accounts/places', {
    answers: [answered(listPlaces, { data: [] })],
    mode: 'managed_readonly',
  });
  // `exact` rejects anything beyond the sentence itself, such as a hint to add a place.
  await expect.element(screen.getByText('No places yet.', { exact: true })).toBeVisible();
});

test('places that could not be read are not called none, and stand there after Retry', async () => {
  let isReadable = false;
  const { screen } = await openApp('/accounts/places', {
    answers: [
      answered(listPlaces, () =>
        isReadable ? { data: [{ id: 'p1', name: 'GUNTUR' }] } : new Refusal(400, 'Not now.'),
      ),
    ],
  });
  await expect.element(screen.getByRole('alert')).toHaveTextContent('Not now.');
  // Covers both spots that could claim it, the grid's empty text and the count.
  expect(screen.container.textContent).not.toMatch(/No places|0 places/);
  // Changes only the answer to the next request, which is the one Retry makes.
  isReadable = true;
  await screen.getByRole('button', { name: 'Retry' }).click();
  await expect.element(screen.getByText('GUNTUR')).toBeVisible();
});
