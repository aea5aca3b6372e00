/*
 * Holds the help of the bill register as two texts, one for the list of changes and one for the
 * plain list, and picks between them by `changed`. It keeps no state and reads nothing else from
 * the screen.
 */
import { keyText } from '~/runtime/keyboard/key-text';

/**
 * The delete key's name is asked from `keyText` when the help is drawn. The other keys, such as
 * F2, F8, F10 and F12, are written out in the sentences, as are column and field names like
 * Received, Show and Cnl. Whoever changes a key or a label elsewhere must therefore change the
 * wording here by hand, in both texts where it occurs twice.
 */
export function RegisterHelp({ changed }: { changed: boolean }) {
  return changed ? (
    <>
      <p>
        Every change made to a bill after it was saved, as recorded when it was modified, cancelled or deleted
        (Utilities, 8 S), by the date of the change. Enter opens the bill as it was before the change.
      </p>
      <p>
        F2 marks bills and F8 marks them all. F10 prints the list of the marked changes, or all. F12 exports
        the list to Excel. Every choice is kept in the page address.
      </p>
    </>
  ) : (
    <>
      <p>
        The bills of the period in one list, to view, change, delete and print them. The screen starts in
        Find: type part of a bill number, party name, place, phone or GSTIN and the matching bills of the
        period (the year so far) are listed as you type. Enter or ↓ moves to the list. A supplier's bill or a
        return is in the period of the day it was received, which Received shows beside its own date when that
        differs. Enter opens a bill ({keyText('delete')} deletes it there), F4 edits it and F9 starts a new
        one of the kind shown. Show chooses the kind of bill; choose a book, cash or credit or a category to
        narrow the list; click a column title to sort. IRN and EWB tick a bill's e-invoice and e-way bill; Cnl
        marks one that was cancelled.
      </p>
      <p>
        F2 marks bills and F8 marks them all. F10 prints the marked bills (or the bill under the cursor) in
        the chosen layout. Print list prints the check list of the marked bills, or all: a line per bill, GST
        % wise (a line per bill and rate of GST under each day with its totals) or the summary of each day by
        rate of GST, as chosen beside it. Mode picks cash or credit bills, or both. F12 exports the list to
        Excel. Every choice is kept in the page address.
      </p>
    </>
  );
}
