/*
 * Explains how a note is typed, in wording that follows the note's type. The keys are drawn by
 * KeyName from the names of their jobs, so the text here doesn't spell them out. It ends with a
 * link to the saved documents of the same kind, filtered by a comma-separated list of types.
 */
import { Link } from '@tanstack/react-router';
import { printsAsBill } from '@zarvo/bill-model/document-types';
import type { NoteDocumentType } from '@zarvo/native-contract/books/notes/notes';
import { memo } from 'react';
import { KeyName } from '~/entry/key-name';
import { ContextHelp } from '~/kit/fields/context-help';
import { Kbd } from '~/kit/keyboard/key-hint';

/**
 * The type is a plain string, so the memo keeps the text from being drawn again while the note is
 * typed.
 */
export const NoteHelp = memo(function NoteHelp({ type }: { type: NoteDocumentType }) {
  // Picks the opening sentence and the link. The key for printing depends on printsAsBill instead.
  // In the paragraph on keys the commas lead their phrases, since JSX drops white space that holds
  // a line break and the comma then joins the word before it.
  const isPurchase = type === 'OPN';
  return (
    <ContextHelp label="Note entry help">
      <p>
        {isPurchase
          ? 'An other purchase records an expense and its input GST without moving stock.'
          : 'A credit or debit note changes the party’s balance and the GST return without moving stock.'}
      </p>
      <p>
        Each line is one amount: say what it is for, its HSN, the bill it corrects and the GST rate. Type the
        amount before GST, or leave it empty and type the Total to work it out from the amount including GST.
        Add and Less are plain amounts without GST, for example a round-off.
      </p>
      <p>
        The GST split follows the party’s state; change it in the GST field and every line is worked out
        again. Extra columns — line account, narration, reference quantity and price difference — are under
        the column button at the end of the grid header.
      </p>
      <p>
        <KeyName job="save" /> saves
        {printsAsBill(type) && (
          <>
            , <KeyName job="print" /> saves and prints
          </>
        )}
        , <KeyName job="new" /> goes to the blank line, <KeyName job="delete" /> removes a line and{' '}
        <Kbd>/</Kbd> goes to the party. <KeyName job="hold" /> holds the entry in Drafts and starts a fresh
        one, and <KeyName job="drafts" /> switches to another draft. An unfinished entry is kept in Drafts (1
        Z) anyway when you leave it. <KeyName job="clear" /> clears the entry instead (it asks first), and it
        leaves Drafts. <KeyName job="help" /> lists every key.{' '}
        <Link to="/transactions/invoices" search={{ invoice_types: isPurchase ? 'OPN' : 'CNI,CNR,DNI,DNR' }}>
          {isPurchase ? 'Saved other purchases' : 'Saved notes'}
        </Link>
      </p>
    </ContextHelp>
  );
});
