/*
 * Holds the help text of the bill entry screen, with the document type as its single input. The
 * type decides whether the paragraph on UPI appears and whether batches are explained for goods
 * coming in or going out. Keys are mostly written as jobs that KeyName turns into a label, so the
 * sentences describe behaviour that the entry code carries out elsewhere and have to be changed
 * along with it.
 */
import { isInwardType } from '@zarvo/bill-model/bill-line';
import type { BillType } from '@zarvo/native-contract/books/document-fields';
import { memo } from 'react';
import { KeyName } from '~/entry/key-name';
import { ContextHelp } from '~/kit/fields/context-help';
import { Kbd } from '~/kit/keyboard/key-hint';

/**
 * The type is a plain string, so memo skips this long text at each render of the form until
 * another type is chosen. React's tools list it under the inner name, EntryHelp.
 */
export const BillHelp = memo(function EntryHelp({ docType }: { docType: BillType }) {
  // JSX drops a space at a line break, which is why {' '} stands wherever a key name and a word
  // meet across lines.
  return (
    <ContextHelp label="Bill entry help">
      <p>
        <KeyName job="next" /> goes to the next field, the arrows to the one beside or below it.{' '}
        <KeyName job="edit" /> and <Kbd>Home</Kbd> edit the text; <KeyName job="stopEdit" /> stops editing,
        and pressed once more it leaves the field. In a dropdown a letter chooses, <KeyName job="list" /> or{' '}
        <Kbd>Space</Kbd> opens it. In a lookup type any part of the name or code; <KeyName job="list" />, or{' '}
        <KeyName job="next" /> where it is empty, lists everything, and <KeyName job="stopEdit" /> cancels. On
        a cash bill the customer is the name you type. Saved accounts are listed only when{' '}
        <KeyName job="list" /> asks for them, and <KeyName job="next" /> on an empty name bills “Cash”.
      </p>
      {docType === 'SIN' && (
        <p>
          What a customer pays by UPI is a cash bill, too. The day's UPI then goes from Cash to the bank by
          one payment (1 C), whose row names the bank.
        </p>
      )}
      <p>
        Rates are before GST for a party with a GSTIN, and include GST for everybody else. A typed Gross fixes
        the line's total; clear it to go back to units × rate. Disc. % and Disc. amt follow each other.{' '}
        <KeyName job="details" /> shows all discounts of the line, <KeyName job="priceHistory" /> what the
        item was billed for before, <KeyName job="alternatives" /> what could be billed instead.
      </p>
      <p>{isInwardType(docType) ? <InwardBatches docType={docType} /> : <OutwardBatches />}</p>
      <p>
        <KeyName job="save" /> saves and <KeyName job="print" /> saves and prints. The desktop application
        prints without asking, on the printer chosen in Print Settings (8 W).
      </p>
      <p>
        <KeyName job="addNew" /> adds an account (Setup Accounts) or an item (Setup Stock 3 C) that is
        missing. Saving there brings you back with it chosen; the bill waits in Drafts meanwhile.
      </p>
      <p>
        The bill is kept in Drafts as you type. <KeyName job="hold" /> puts it aside for another one,{' '}
        <KeyName job="drafts" /> switches between them, and 1 Z lists every draft. A tab opened from this one
        starts a new bill; a draft that is open in another tab opens only there. <KeyName job="clear" /> asks,
        then clears the bill. To clear the customer alone, use the × at the end of the field (or erase the
        name and press <KeyName job="next" />
        ).
      </p>
    </ContextHelp>
  );
});

/**
 * Serves each inward type. What concerns manufacturing dates, expiry and the D.C. column is added
 * for a purchase alone.
 */
function InwardBatches({ docType }: { docType: BillType }) {
  const isPurchase = docType === 'PIN';
  // The first added part brings its own semicolon, and the full stop after it stands outside the
  // condition, so that sentence reads right with or without it.
  return (
    <>
      <KeyName job="anotherBatch" /> copies the line below with everything but the batch
      {isPurchase && '; the dates stay'}. <KeyName job="next" /> after the units then goes to its batch
      {isPurchase &&
        ', and on to Mfg. and Exp., which lines with the same batch number share. Goods that came before this bill are linked in their D.C. column (the arrows go from line to line).'}
    </>
  );
}

/**
 * The example runs like this: the first batch takes 4 of 10 and 6 move to a new line, the second
 * takes 4 and leaves 2, and the third has just those 2, so no further line is made. The tests of
 * the bill sheet use the same numbers.
 */
function OutwardBatches() {
  return (
    <>
      The batch list shows what each batch has left after the bill's other lines. A batch with fewer left than
      the units takes them and moves the rest to a new line: 10 over batches of 4, 4 and 2 is three picks.
    </>
  );
}
