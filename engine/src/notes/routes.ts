import * as contract from '@zarvo/native-contract/books/notes/notes';
import { type WriteRoute, writeRoute } from '../writing/write-route';
import { createNote, updateNote } from './save-note';

export const writes: WriteRoute[] = [
  writeRoute('createNote', contract.createNote, ({ body, context }) => ({
    data: createNote(context.change, body),
  })),
  writeRoute('createOtherPurchase', contract.createOtherPurchase, ({ body, context }) => ({
    data: createNote(context.change, body),
  })),
  writeRoute('createOtherSale', contract.createOtherSale, ({ body, context }) => ({
    data: createNote(context.change, body),
  })),
  writeRoute('updateNote', contract.updateNote, ({ parameters, body, context }) =>
    updateNote(context.change, parameters.id, body, context.now),
  ),
  writeRoute('updateOtherPurchase', contract.updateOtherPurchase, ({ parameters, body, context }) =>
    updateNote(context.change, parameters.id, body, context.now),
  ),
  writeRoute('updateOtherSale', contract.updateOtherSale, ({ parameters, body, context }) =>
    updateNote(context.change, parameters.id, body, context.now),
  ),
];
