import type { NoteDocument } from '@zarvo/native-contract/books/notes/notes';

declare module '@tanstack/react-router' {
  interface HistoryState {
    /** A new note that another screen has prepared; the entry of notes opens with it. */
    noteDraft?: NoteDocument;
  }
}
