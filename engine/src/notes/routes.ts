/*
 * Connects the paths for notes, other purchases and other sales with the code that does the work.
 * The three kinds share createNote and updateNote and differ only in their contracts. Creating
 * answers with the new id and asks for no PIN, while changing a saved document asks for one and
 * answers with no data. The one read looks up a code for a line that need not be saved.
 */
import * as contract from '@zarvo/native-contract/books/notes/notes';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../area';
import { type WriteRoute, writeRoute } from '../writing/write-route';
import { createNote, updateNote } from './save-note';
import { codeOfLine } from './settled-code';

export const reads: Route<ReadContext>[] = [
  route(contract.findNoteCode, ({ query, context: { database } }) => {
    // The query's short names are turned into those of a note and its line, so that codeOfLine
    // gives the same answer here as when the note is saved.
    const { account: account_id, gstin, name, product: product_id, number, date, rate: tax_rate } = query;
    const named = { product_id, original_invoice_number: number, original_invoice_date: date };
    // The type must be neither ADD nor LESS, since codeOfLine would return for those without
    // looking anything up.
    const line = { ...named, tax_rate, hsn: '', line_type: 'ITEM' } as const;
    return { data: codeOfLine(database, { party: { account_id, gstin, name } }, line) };
  }),
];

export const writes: WriteRoute[] = [
  writeRoute('createNote', contract.createNote, { asksPin: false }, ({ body, context }) => ({
    data: createNote(context.change, body),
  })),
  writeRoute(
    'createOtherPurchase',
    contract.createOtherPurchase,
    { asksPin: false },
    ({ body, context }) => ({
      data: createNote(context.change, body),
    }),
  ),
  writeRoute('createOtherSale', contract.createOtherSale, { asksPin: false }, ({ body, context }) => ({
    data: createNote(context.change, body),
  })),
  writeRoute('updateNote', contract.updateNote, { asksPin: true }, ({ parameters, body, context }) =>
    updateNote(context.change, parameters.id, body, context.now),
  ),
  writeRoute(
    'updateOtherPurchase',
    contract.updateOtherPurchase,
    { asksPin: true },
    ({ parameters, body, context }) => updateNote(context.change, parameters.id, body, context.now),
  ),
  writeRoute(
    'updateOtherSale',
    contract.updateOtherSale,
    { asksPin: true },
    ({ parameters, body, context }) => updateNote(context.change, parameters.id, body, context.now),
  ),
];
