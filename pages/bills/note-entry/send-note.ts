import {
  createNote,
  createOtherPurchase,
  createOtherSale,
  type NoteDocument,
  updateNote,
  updateOtherPurchase,
  updateOtherSale,
} from '@zarvo/native-contract/books/notes/notes';
import { callBooks } from '~/runtime/books/call-books';
import type { SaveManner } from '~/runtime/drafts/draft-keeper';

/**
 * Sends the note to the books in the way of its kind. `savedId` is the id of the saved note that is changed; else
 * empty.
 */
export function sendNote(note: NoteDocument, savedId: string, manner: SaveManner): Promise<unknown> {
  const { invoice_type } = note;
  const saved = { parameters: { id: savedId }, ...manner };
  if (invoice_type === 'OPN') {
    const body = { ...note, invoice_type };
    return savedId
      ? callBooks(updateOtherPurchase, { ...saved, body })
      : callBooks(createOtherPurchase, { body, ...manner });
  }
  if (invoice_type === 'OSL') {
    const body = { ...note, invoice_type };
    return savedId
      ? callBooks(updateOtherSale, { ...saved, body })
      : callBooks(createOtherSale, { body, ...manner });
  }
  const body = { ...note, invoice_type };
  return savedId ? callBooks(updateNote, { ...saved, body }) : callBooks(createNote, { body, ...manner });
}
