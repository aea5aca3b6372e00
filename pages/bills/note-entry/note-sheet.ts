import { inheritLineTax } from '@zarvo/bill-model/note-lines';
import type { BillParty, PaymentMode } from '@zarvo/native-contract/books/document-fields';
import type { NoteDocument, NoteLine } from '@zarvo/native-contract/books/notes/notes';
import { EntrySheet } from '~/entry/entry-sheet';
import { PaperDate } from '~/runtime/bill-dates';
import { type PartyOption, partyFromAccount, withGstinState } from '../bill-party';
import type { ListedBooks, NoteType } from './note-books';
import {
  blankNoteParty,
  withIgst,
  withNoteDates,
  withNoteParty,
  withNoteType,
  withPartyAccount,
} from './note-changes';
import { type NoteEntryDraftValue, withBlankLine } from './note-value';

/** What changes of a note depend on beside the note itself. */
export interface NoteFacts extends ListedBooks {
  /** The code of the company's state; empty as long as it isn't known. */
  companyState: string;
}

/** The note under entry and all that a user can do to it. */
export class NoteSheet extends EntrySheet<NoteEntryDraftValue> {
  #facts: NoteFacts = { companyState: '', types: [], series: [] };

  readonly #paperDate = new PaperDate();

  /** The lines as they were before the party was changed, until the user changes them: also taxes that he typed. */
  #underParty: { lines: NoteEntryDraftValue['lines']; is_igst: boolean } | undefined;

  know(facts: NoteFacts): void {
    this.#facts = facts;
  }

  protected settled(value: NoteEntryDraftValue): NoteEntryDraftValue {
    const lines = withBlankLine(value.lines);
    return lines === value.lines ? value : { ...value, lines };
  }

  #changeLines(next: (value: NoteEntryDraftValue) => NoteEntryDraftValue): void {
    this.#underParty = undefined;
    this.change(next);
  }

  #changeNote(next: (note: NoteDocument) => NoteDocument): void {
    this.change(value => ({ ...value, note: next(value.note) }));
  }

  #type(): NoteType | undefined {
    return this.#facts.types.find(({ id }) => id === this.value().typeId);
  }

  readonly chooseType = (type: NoteType): void =>
    this.change(value => withNoteType(value, type, this.#facts));

  readonly leaveTypeOpen = (): void =>
    this.change(value => ({ ...value, typeId: '', note: { ...value.note, document_series: '' } }));

  readonly patch = (patch: Partial<NoteDocument>): void => this.#changeNote(note => ({ ...note, ...patch }));

  readonly setDates = (typed: Partial<Pick<NoteDocument, 'invoice_date' | 'posting_date'>>): void =>
    this.#paperDate.change(
      typed,
      () => this.value().note.invoice_date,
      dates => this.#changeNote(note => withNoteDates(note, dates)),
    );

  readonly setPaymentMode = (payment_mode: PaymentMode): void =>
    this.#changeNote(note =>
      payment_mode === note.payment_mode
        ? note
        : withPartyAccount({ ...note, payment_mode, settlement_account: '' }, this.#type()),
    );

  readonly setSettlement = (settlement_account: string): void =>
    this.#changeNote(note => withPartyAccount({ ...note, settlement_account }, this.#type()));

  readonly setIgst = (isIgst: boolean): void => this.#changeLines(value => withIgst(value, isIgst));

  #setParty(party: BillParty): void {
    const { lines, note } = this.value();
    const before = this.#underParty ?? { lines, is_igst: note.is_igst };
    this.#underParty = before;
    this.change(value => {
      const left = { ...value, lines: before.lines, note: { ...value.note, is_igst: before.is_igst } };
      return withNoteParty(left, party, this.#facts.companyState);
    });
  }

  readonly selectParty = ({ account, address }: PartyOption): void =>
    this.#setParty(partyFromAccount(account, address));

  readonly clearParty = (): void => {
    this.#setParty(blankNoteParty(this.#facts.companyState));
    if (this.value().note.is_igst) this.setIgst(false);
  };

  /** Takes a typed name for the party: an other sale can go to somebody who has no account. */
  readonly typePartyName = (name: string): void => {
    if (this.value().note.party.account_id) {
      this.#setParty({ ...blankNoteParty(this.#facts.companyState), name });
    } else this.patchParty({ name });
  };

  /**
   * Changes the party's particulars. Where they name a state, the tax follows that, and a choice of it is taken back.
   */
  readonly patchParty = (patch: Partial<BillParty>): void => {
    const known = withGstinState(patch);
    const party = { ...this.value().note.party, ...known, id: '' };
    if (known.state_code === undefined) this.patch({ party });
    else this.#setParty(party);
  };

  readonly updateLine = (key: string, change: (line: NoteLine, isIgst: boolean) => NoteLine): void =>
    this.#changeLines(value => ({
      ...value,
      lines: value.lines.map((line, index, lines) =>
        line.key === key
          ? { key, item: change(inheritLineTax(line.item, lines[index - 1]?.item), value.note.is_igst) }
          : line,
      ),
    }));

  readonly removeLine = (key: string): void =>
    this.#changeLines(value => ({ ...value, lines: value.lines.filter(line => line.key !== key) }));
}
