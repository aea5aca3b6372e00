/*
 * Feeds a long printer listing to printerDescriptions: Counter keeps its description, while
 * Office, whose description is blank, gets no entry at all.
 */
import { expect, test } from 'vitest';
import { printerDescriptions } from './printers';

test('a printer is known by the description that people gave it', () => {
  const listing = `printer Counter is idle.  enabled since Mon Apr  6 10:00:00 2026
	Form mounted:
	Description: Bills at the counter
	Location: Shop
printer Office disabled since Mon Apr  6 10:00:00 2026 -
	reason unknown
	Description:
`;
  expect([...printerDescriptions(listing)]).toEqual([['Counter', 'Bills at the counter']]);
});
