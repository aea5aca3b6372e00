/*
 * Draws the entry screen for receipts, payments, journals and non-GST notes, new or saved.
 * VoucherEntry outlives the single entry: EntryDraftHost hands it a round key, which is the React
 * key of VoucherForm, so a new round begins with fresh form state. What has to cross from one
 * round to the next goes through `last`, set when a save reports its header. Within a round,
 * useVoucher supplies the entry that headers, grid, hints, totals and controls share, and the note
 * type decides between the note's fields and the grid.
 */
import { Link } from '@tanstack/react-router';
import type { VoucherKind } from '@zarvo/bill-model/voucher';
import type { NoteType } from '@zarvo/native-contract/books/notes/notes';
import { useState } from 'react';
import { EntryDraftHost } from '~/entry/draft-host';
import { EntryControls } from '~/entry/entry-controls';
import { EntryFrame } from '~/entry/entry-frame';
import { focusBillCell } from '~/entry/grid-cells';
import { MissingBook } from '~/entry/missing-book';
import { DocTag } from '~/kit/document/doc-section';
import { focusWhen } from '~/kit/keyboard/focus-rules';
import { useScreenKeys } from '~/kit/keyboard/screen-keys';
import type { LegendKey } from '~/kit/legend/legend-items';
import { isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { NoteHint, RowHint } from './entry-hints';
import { VoucherGrid } from './grid/voucher-grid';
import { MoneyHeader } from './money-header';
import { NoteHeader, noteTitle } from './note-header';
import { NoteParticulars } from './note-particulars';
import { useFirstChoice } from './use-first-choice';
import { useVoucher, type VoucherEntryState, type VoucherGiven } from './use-voucher';
import { type CarriedHeader, isVoucherDraftValue, type SavedVoucher } from './voucher-draft-value';
import { VoucherHelp } from './voucher-help';
import { differenceText, VoucherTotals } from './voucher-totals';

interface VoucherEntryProps {
  kind?: VoucherKind | undefined;
  noteType?: NoteType | undefined;
  /** The id of an account to put on the first row. */
  accountId?: string | undefined;
  /** The voucher that is changed. */
  saved?: SavedVoucher;
}

/**
 * The round in which `accountId` is put on the first row. Later rounds get an empty id, so the
 * account that the screen was opened with doesn't come back in the entries that follow.
 */
const FIRST_ROUND = '0';

/** Where receipts, payments, journals and notes outside GST are typed, and saved ones changed. */
export function VoucherEntry(props: VoucherEntryProps) {
  const { kind = 'receipt', noteType = 'CNI', accountId = '', saved } = props;
  // The header of the last save with the round it was made in. The round is needed to tell the
  // entry right after the save from later ones.
  const [last, setLast] = useState<{ header: CarriedHeader; round: string }>();
  return (
    <EntryDraftHost family="voucher" document={saved?.detail.id} valid={isVoucherDraftValue}>
      {(context, roundKey) => (
        <VoucherForm
          key={roundKey}
          kind={kind}
          noteType={noteType}
          accountId={roundKey === FIRST_ROUND ? accountId : ''}
          saved={saved}
          carried={last && carriedInto(last.header, Number(roundKey) === Number(last.round) + 1)}
          context={context}
          onSaved={header => {
            // The header is stored under the round that is being left. If that was round 0, the
            // form of round 1 finds itself to be the next one and takes the date too.
            setLast({ header, round: roundKey });
            context.restart();
          }}
        />
      )}
    </EntryDraftHost>
  );
}

/**
 * What the next entry begins with. The typed date is only carried to an entry that follows a save: a pile of papers of
 * one day is over once an entry was held or cleared, or another one was begun.
 */
function carriedInto({ transaction_date, ...header }: CarriedHeader, isNext: boolean): CarriedHeader {
  // Saved in round 3, the date reaches round 4 but not round 5, while the rest of the header
  // reaches both. An empty date is left out altogether instead of being carried as a blank.
  return isNext && transaction_date ? { ...header, transaction_date } : header;
}

function VoucherForm(given: VoucherGiven) {
  // The edit goes on from the saved voucher as it was when the edit began, whatever others do to it meanwhile.
  const [saved] = useState(given.saved);
  // `saved` has to come after the spread, or the current prop would replace the copy kept from the
  // first render.
  const entry = useVoucher({ ...given, saved });
  // What the grid last reported through onActiveRow, kept here because the hint below the grid
  // needs it.
  const [active, setActive] = useState('');
  const { header, value, growable, submitting } = entry;
  const { edit, kind, noteType, voucher, book } = header;
  const readOnly = isReadOnlyRuntime(useRuntime());
  // Decides both whether the key for a blank row works and whether the legend offers row removal,
  // so the two can't disagree.
  const canAdd = growable && !readOnly;
  const title = titleOf(header);
  useFirstChoice(entry);
  useScreenKeys({
    new: canAdd
      ? {
          // Where rows can be added, the sheet keeps a blank row at the end, so the last key is
          // the one to go to.
          run: () => focusBillCell(value.rows.at(-1)?.key ?? '', 'account'),
          label: 'Blank row',
          enabled: !submitting,
          when: focusWhen.offBlankLine,
        }
      : undefined,
  });
  // An edit shows the number that the voucher has; a new entry shows the one its series would give
  // next, so series "RC" at 12 reads "RC12". Without a book there is no number to show.
  return (
    <EntryFrame
      saving={entry}
      loading={entry.loading}
      loadError={entry.loadError}
      markTouched={entry.markTouched}
      edited={edit}
      title={edit ? `Edit ${title} ${saved?.detail.voucher_number}` : `New ${title}`}
      number={
        edit
          ? { text: saved?.detail.voucher_number ?? '', meaning: noteType ? 'Note number' : 'Voucher number' }
          : book && { text: `${book.series}${book.current_number}`, meaning: 'Next number' }
      }
      help={
        <VoucherHelp kind={kind} type={voucher.transaction_type} adjustment={voucher.adjustment_type ?? ''} />
      }
      tags={<EntryTag entry={entry} />}
      notices={{ 'The date of this entry': entry.oldDate ? [entry.oldDate] : [] }}
      totals={<VoucherTotals entry={entry} />}
      controls={
        <EntryControls
          submitting={submitting}
          submit={entry.submit}
          canPrint={entry.canPrint}
          keeping={entry.keeping}
          clear={edit ? CLEAR_EDIT : CLEAR_NEW}
          isTyped={entry.isTyped}
          isDraft={given.context.loaded !== undefined}
          keys={canAdd ? GROWING_KEYS : KEYS}
        />
      }
    >
      {noteType ? (
        <>
          <NoteHeader entry={header} noteType={noteType} value={value} />
          <NoSeries entry={entry} />
          <NoteParticulars particulars={voucher.note_description ?? ''} sheet={header.sheet} />
          <NoteHint entry={entry} noteType={noteType} />
        </>
      ) : (
        <>
          <MoneyHeader entry={header} />
          <NoSeries entry={entry} />
          <VoucherGrid entry={entry} onActiveRow={setActive} />
          <RowHint entry={entry} active={active} />
        </>
      )}
    </EntryFrame>
  );
}

const CLEAR_NEW = { noun: 'entry' };
const CLEAR_EDIT = { noun: 'entry', saved: 'this entry' };
const KEYS: readonly LegendKey[] = ['next', 'move', 'edit', 'stopEdit', ['list', 'Accounts'], 'back'];
/**
 * KEYS stays in use for notes, for saved receipts and payments, and in a read-only runtime.
 */
const GROWING_KEYS: readonly LegendKey[] = [...KEYS, ['delete', 'Remove row']];

function titleOf({ kind, noteType }: VoucherEntryState['header']): string {
  // The note type is asked first, since a note's kind alone can't tell credit from debit: "CNR"
  // and "CNI" both give "credit note - non GST".
  if (noteType) return `${noteType.startsWith('C') ? 'credit' : 'debit'} note - non GST`;
  return kind === 'journal' ? 'journal entry' : kind;
}

/** Says which entry it is, and whether it balances. */
function EntryTag({ entry: { header, totals } }: { entry: VoucherEntryState }) {
  const { kind, noteType, voucher } = header;
  if (noteType) return <DocTag>{noteTitle(noteType)}</DocTag>;
  if (kind !== 'journal') return <DocTag>{`${voucher.payment_mode} ${kind}`}</DocTag>;
  // A difference on either side counts, as any figure but 0 passes this test.
  if (totals.difference)
    return <DocTag tone="warn">{`Difference ${differenceText(totals.difference)}`}</DocTag>;
  // No difference isn't enough to call a journal balanced, since one without rows has none either;
  // the row count tells the two apart.
  return <DocTag>{totals.rows ? 'Balanced' : 'Journal'}</DocTag>;
}

/** Says that there is no series, without which an entry gets no number. */
function NoSeries({ entry: { header, loading } }: { entry: VoucherEntryState }) {
  const { edit, type, typeOptions, seriesOptions } = header;
  // With entry types to choose from but none chosen, an empty series list proves nothing yet, so
  // the notice waits. It appears when a chosen type has no series, or when there are no types at
  // all; the second case is passed on as `ofCompany`.
  if (edit || loading || seriesOptions.length || (typeOptions.length && !type)) return null;
  return (
    <MissingBook ofCompany={!typeOptions.length}>
      No series is set up for this entry type.{' '}
      <Link to="/settings/bill-books" search={{ view: 'vouchers' }}>
        Set up a series
      </Link>{' '}
      (menu 8 C).
    </MissingBook>
  );
}
