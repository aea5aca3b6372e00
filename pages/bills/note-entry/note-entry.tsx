import { carriesPartyNumber, DOC_NAMES } from '@zarvo/bill-model/document-types';
import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import type { NoteDocument, NoteDocumentType } from '@zarvo/native-contract/books/notes/notes';
import { numberProblem } from '@zarvo/values/document-number';
import { isRegistered } from '@zarvo/values/gstin';
import { useState } from 'react';
import { EntryDraftHost } from '~/entry/draft-host';
import { EntryFrame } from '~/entry/entry-frame';
import { DocTag } from '~/kit/document/doc-section';
import { numberNotices } from '~/masters/document-books';
import { useForgetPrepared } from '~/runtime/navigation/prepared-note';
import { MissingBillBook } from '../missing-book';
import { NoteControls } from './note-controls';
import { NoteHeader } from './note-header';
import { NoteHelp } from './note-help';
import { NoteLines } from './note-lines';
import { NoteTotalsBar } from './note-totals-bar';
import { isNoteDraftValue } from './note-value';
import { type NoteEntryState, useNote } from './use-note';
import type { NoteGiven } from './use-note-sheet';

const FIRST_ROUND = '0';

interface NoteEntryProps {
  /** The saved note that is changed. */
  saved?: SavedInvoice;
  initialType?: NoteDocumentType | undefined;
  /** A note that another screen has made, for the user to look at and save. */
  prepared?: NoteDocument | undefined;
}

/** Where credit and debit notes, other purchases and other sales are typed: documents that move no goods. */
export function NoteEntry({ saved, initialType = 'CNI', prepared }: NoteEntryProps) {
  // How many notes were saved on this screen, and the type of the last one, with which the next begins.
  const [last, setLast] = useState({ saves: 0, typeId: '' });
  return (
    <EntryDraftHost family="note" document={saved?.id} valid={isNoteDraftValue}>
      {(context, roundKey) => (
        <NoteForm
          key={`${roundKey}-${last.saves}`}
          saved={saved}
          initialType={initialType}
          prepared={roundKey === FIRST_ROUND && !last.saves ? prepared : undefined}
          lastTypeId={last.typeId}
          context={context}
          onSaved={typeId => setLast(({ saves }) => ({ saves: saves + 1, typeId }))}
        />
      )}
    </EntryDraftHost>
  );
}

function NoteForm(given: NoteGiven) {
  const { context, saved, prepared } = given;
  // The edit goes on from the saved note as it was when the edit began, whatever others do to it meanwhile.
  const [before] = useState(saved);
  const entry = useNote({ ...given, saved: before });
  const { note, totals, keeping, saving } = entry;
  const { submitting, submit, canPrint } = saving;
  useForgetPrepared(!prepared);
  return (
    <EntryFrame
      saving={saving}
      loading={entry.loading}
      loadError={entry.loadError}
      markTouched={entry.markTouched}
      edited={entry.edit}
      title={titleOf(entry)}
      number={numberOf(entry)}
      help={<NoteHelp type={note.invoice_type} />}
      tags={<NoteTags note={note} />}
      notices={{
        'The date of this note': entry.oldDate ? [entry.oldDate] : [],
        'The number of this note': numberWarnings(entry),
      }}
      totals={<NoteTotalsBar totals={totals} isIgst={note.is_igst} />}
      controls={
        <NoteControls
          submitting={submitting}
          submit={submit}
          canPrint={canPrint}
          keeping={keeping}
          number={before?.invoice_number}
          isTyped={entry.isTyped}
          isDraft={context.loaded !== undefined}
        />
      }
    >
      <NoteHeader state={entry.header} />
      <MissingBillBook lack={entry.header.lack} />
      <NoteLines entry={entry} />
    </EntryFrame>
  );
}

function titleOf({ note, header: { savedNumber } }: NoteEntryState): string {
  const word = DOC_NAMES[note.invoice_type]?.toLowerCase();
  return savedNumber === undefined ? `New ${word}` : `Edit ${word} ${savedNumber}`;
}

function numberOf({ note, book, header: { savedNumber } }: NoteEntryState) {
  if (savedNumber !== undefined) return { text: savedNumber, meaning: 'Document number' };
  if (carriesPartyNumber(note.invoice_type) || !book) return undefined;
  return { text: `${book.series}${book.current_number}`, meaning: 'Next number' };
}

/**
 * Sentences on what is wrong with the note's number. It may be typed on an other sale; all else that the shop issues is
 * numbered by its book.
 */
function numberWarnings({ edit, note, book }: NoteEntryState): string[] {
  const typed = note.invoice_number.trim();
  if (note.invoice_type === 'OSL' && typed) return [numberProblem(typed)].filter(Boolean);
  return edit || !book ? [] : numberNotices(note.invoice_type, [book]);
}

function NoteTags({ note: { party, is_igst } }: Pick<NoteEntryState, 'note'>) {
  return (
    <>
      {isRegistered(party.gstin) ? (
        <DocTag tone="primary">Registered party</DocTag>
      ) : (
        party.name && <DocTag>Unregistered party</DocTag>
      )}
      <DocTag>{is_igst ? 'IGST (other state)' : 'CGST + SGST'}</DocTag>
    </>
  );
}
