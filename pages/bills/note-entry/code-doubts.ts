import { isPlainAmountLine, isReceivedNoteType } from '@zarvo/bill-model/note';
import { isBlankNoteLine } from '@zarvo/bill-model/note-lines';
import { findNoteCode } from '@zarvo/native-contract/books/notes/notes';
import { isHsnCode } from '@zarvo/values/hsn';
import type { AskedDoubt } from '~/entry/use-entry-save';
import { DOUBT_ANSWER_MS } from '~/kit/form/doubts';
import { callBooks } from '~/runtime/books/call-books';
import { stableStringify } from '~/runtime/drafts/stable-json';
import type { NoteEntryDraftValue, NoteEntryLine } from './note-value';

// Doubts about lines of a note without an HSN code: one of them keeps the whole month's GSTR-1 from being filed.

interface CodeDoubt extends AskedDoubt {
  /** The books may find the code by its item, or by the bill that it names. */
  mayBeKnown: boolean;
  item: NoteEntryLine['item'];
}

/**
 * The doubts about a note that the shop issues; each has the key of its line as its field. The lines that the note was
 * saved with have been asked about.
 */
export function codeDoubts(
  { note, lines }: NoteEntryDraftValue,
  saved: NoteEntryDraftValue | undefined,
): CodeDoubt[] {
  if (isReceivedNoteType(note.invoice_type)) return [];
  const asked = new Set(saved?.lines.map(({ item }) => stableStringify(item)));
  const filled = lines.filter(({ item }) => !isBlankNoteLine(item));
  return filled.flatMap(({ key, item }, index) => {
    if (isPlainAmountLine(item) || isHsnCode(item.hsn) || asked.has(stableStringify(item))) return [];
    const text = `Line ${index + 1} (${item.name}) has no HSN code of 4, 6 or 8 digits, and GSTR-1 cannot be filed without it. Type it, or save again to leave it for later.`;
    const mayBeKnown = Boolean(item.product_id || item.original_invoice_number.trim());
    return [{ field: key, text, mayBeKnown, item }];
  });
}

/** The doubts that are left once the books have looked for the codes. */
export async function askCodeDoubts(
  value: NoteEntryDraftValue,
  saved: NoteEntryDraftValue | undefined,
): Promise<AskedDoubt[]> {
  const { account_id: account, gstin, name } = value.note.party;
  const asked = codeDoubts(value, saved).filter(({ mayBeKnown }) => mayBeKnown);
  const codes = await Promise.all(
    asked.map(({ item }) =>
      callBooks(findNoteCode, {
        query: {
          account,
          gstin,
          name,
          product: item.product_id,
          number: item.original_invoice_number,
          date: item.original_invoice_date,
          rate: item.tax_rate,
        },
        answerWithinMs: DOUBT_ANSWER_MS,
      }),
    ),
  );
  return asked.filter((_, index) => !isHsnCode(codes[index]?.data ?? ''));
}
